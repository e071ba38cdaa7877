#pragma once

#include <array>
#include <memory>
#include <vector>

#include "cutter/byte_device.h"
#include "platform/system/shared_library.h"

// One FTDI chip in the list of the chip maker's driver library, as the library fills it in.
struct FtdiDeviceNode {
    std::uint32_t flags = 0;
    std::uint32_t type = 0;
    std::uint32_t id = 0;  // vendor in the high half, product in the low one
    std::uint32_t location = 0;
    std::array<char, 16> serialNumber{};
    std::array<char, 64> description{};
    void* handle = nullptr;
};

// The calls of the chip maker's driver library. A status of 0 is success.
struct FtdiCalls {
    using Handle = void*;
    using Status = std::uint32_t;

    Status (*ListDevices)(void*, void*, std::uint32_t) = nullptr;
    Status (*CreateDeviceInfoList)(std::uint32_t* count) = nullptr;
    Status (*GetDeviceInfoList)(FtdiDeviceNode* nodes, std::uint32_t* count) = nullptr;
    Status (*GetLibraryVersion)(std::uint32_t* version) = nullptr;
    Status (*Open)(int index, Handle* device) = nullptr;
    Status (*Close)(Handle device) = nullptr;
    Status (*SetBaudRate)(Handle device, std::uint32_t baud) = nullptr;
    Status (*SetDivisor)(Handle device, std::uint16_t divisor) = nullptr;
    Status (*ResetDevice)(Handle device) = nullptr;
    Status (*Purge)(Handle device, std::uint32_t mask) = nullptr;
    Status (*ClrRts)(Handle device) = nullptr;
    Status (*ClrDtr)(Handle device) = nullptr;
    Status (*SetTimeouts)(Handle device, std::uint32_t readMs, std::uint32_t writeMs) = nullptr;
    Status (*SetDataCharacteristics)(Handle device, std::uint8_t dataBits, std::uint8_t stopBits,
                                     std::uint8_t parity) = nullptr;
    Status (*SetFlowControl)(Handle device, std::uint16_t mode, std::uint8_t xon,
                             std::uint8_t xoff) = nullptr;
    Status (*Write)(Handle device, void* bytes, std::uint32_t count,
                    std::uint32_t* written) = nullptr;
    Status (*Read)(Handle device, void* buffer, std::uint32_t count, std::uint32_t* read) = nullptr;
    Status (*GetStatus)(Handle device, std::uint32_t* received, std::uint32_t* waiting,
                        std::uint32_t* events) = nullptr;
    Status (*SetEventNotification)(Handle device, std::uint32_t mask, void* event) = nullptr;
    // Null in older libraries.
    Status (*GetDriverVersion)(Handle device, std::uint32_t* version) = nullptr;
    Status (*GetDeviceInfo)(Handle device, std::uint32_t* type, std::uint32_t* id, char* serial,
                            char* description, void* unused) = nullptr;
    Status (*GetDeviceInfoDetail)(std::uint32_t index, std::uint32_t* flags, std::uint32_t* type,
                                  std::uint32_t* id, std::uint32_t* location, void* serial,
                                  void* description, Handle* device) = nullptr;
    Status (*GetComPortNumber)(Handle device, std::int32_t* number) = nullptr;
};

// How a machine wants its chip set once it is open.
struct FtdiLine {
    std::optional<std::uint32_t> baudRate;  // else that of the settings
    bool xonXoff = false;  // instead of setting 8 data bits, one stop bit and no parity
};

// A machine behind an FTDI chip that has no serial port of its own, reached through the chip
// maker's driver library when the user has installed it.
class CRV_FtdiDll : public CRV_Device {
public:
    explicit CRV_FtdiDll(Clock& clock = SystemClock());
    CRV_FtdiDll(std::shared_ptr<SharedLibrary> library, Clock& clock);
    ~CRV_FtdiDll() override;

    // Loads the library on the first call. False when it is missing or too old.
    [[nodiscard]] bool LoadDriver();
    // Every needed call once LoadDriver was true.
    [[nodiscard]] const FtdiCalls& Calls() const { return calls_; }
    [[nodiscard]] std::vector<FtdiDeviceNode> ListDevices() const;

    // The first chip with the numbers; with a description only if it bears that, in any letter
    // case.
    [[nodiscard]] bool Find(int vendorId, int productId, std::string_view description) override;
    void SetLine(const FtdiLine& line) { line_ = line; }

protected:
    bool OpenChannel(const CRV_SerialParams& params) override;
    void CloseChannel() override;
    std::optional<std::size_t> WriteSome(std::span<const std::uint8_t> bytes) override;
    std::optional<std::size_t> ReadSome(std::span<std::uint8_t> buffer) override;
    std::optional<std::size_t> OutputWaiting() override;
    void WaitWritable(Clock::Duration duration) override;
    void WaitReadable(Clock::Duration duration) override;

private:
    [[nodiscard]] bool SetUpLine(std::uint32_t baudRate) const;

    std::shared_ptr<SharedLibrary> library_;
    FtdiCalls calls_;
    FtdiLine line_;
    int deviceIndex_ = -1;
    FtdiCalls::Handle device_ = nullptr;
    bool loaded_ = false;
};
