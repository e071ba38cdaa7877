#pragma once

#include <optional>

#include "cutter/byte_device.h"

// A device that the system opens as a file: a serial port or a USB printer.
class CRV_FileDevice : public CRV_Device {
public:
    using CRV_Device::CRV_Device;

    [[nodiscard]] DeviceRefusal GetRefusal() const override { return file_.GetRefusal(); }

protected:
    void CloseChannel() override { file_.Close(); }
    std::optional<std::size_t> WriteSome(std::span<const std::uint8_t> bytes) override {
        return file_.WriteSome(bytes);
    }
    std::optional<std::size_t> ReadSome(std::span<std::uint8_t> buffer) override {
        return file_.ReadSome(buffer);
    }
    std::optional<std::size_t> OutputWaiting() override { return file_.OutputWaiting(); }
    void WaitWritable(Clock::Duration duration) override {
        file_.WaitWritable(GetClock(), duration);
    }
    void WaitReadable(Clock::Duration duration) override {
        file_.WaitReadable(GetClock(), duration);
    }

    // Opens the path and sets the line; closed again when the port refuses either.
    [[nodiscard]] bool OpenLine(const std::string& path, const SerialLine& line);

private:
    DeviceFile file_;
};

// How one brand's machines want their serial line: the speed is theirs or that of the settings, and
// they hold the line with a wire or as the settings say.
struct ComPortLine {
    std::optional<unsigned> baudRate;
    bool rtsCts = false;
};

inline constexpr ComPortLine kSettingsLine{std::nullopt, false};

// A serial port, or the one that a USB bridge appears as.
class CRV_FtdiDeviceIO : public CRV_FileDevice {
public:
    explicit CRV_FtdiDeviceIO(ComPortLine line = kSettingsLine, Clock& clock = SystemClock())
        : CRV_FileDevice(clock), line_(line) {}

    void SetPortInfo(const CRV_SerialPortInfo& port) { port_ = port; }

    // The first port with the numbers; its number and identity become this device's port.
    [[nodiscard]] bool Find(int vendorId, int productId, std::string_view description) override;
    // The first port whose description contains the text, given in small letters.
    [[nodiscard]] bool FindByDescription(std::string_view text);
    // Every port that is there, whatever hangs on it.
    [[nodiscard]] static SerialPortList ListComPorts();

protected:
    bool OpenChannel(const CRV_SerialParams& params) override;

private:
    ComPortLine line_;
    CRV_SerialPortInfo port_;
};

// The machines that are USB serial ports themselves, without a bridge, and hold the line as USB
// does.
class CRV_BSDSerialPort : public CRV_FileDevice {
public:
    using CRV_FileDevice::CRV_FileDevice;

    [[nodiscard]] bool Find(int vendorId, int productId, std::string_view description) override;

protected:
    bool OpenChannel(const CRV_SerialParams& params) override;

private:
    int foundPort_ = 0;
};

// A machine that takes its bytes like a USB printer.
class CRV_VexoDevice_HpglPrinter : public CRV_FileDevice {
public:
    using CRV_FileDevice::CRV_FileDevice;

    [[nodiscard]] bool Find(int vendorId, int productId, std::string_view description) override;

protected:
    bool OpenChannel(const CRV_SerialParams& params) override;

private:
    std::string path_;
};
