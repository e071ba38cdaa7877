#pragma once

#include <atomic>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "cutter/serial_port.h"
#include "platform/system/device_file.h"

enum class StreamResult {
    Done,
    Cancelled,  // the user has stopped the job
    Dead,       // the machine has taken nothing, or not answered, for too long
    Failed,     // the connection is gone, or there is none
};

// A connection to a cutting machine that carries bytes. It writes everything or tells why not,
// however long the machine pauses while it cuts, and no wait on it is without end: a machine is
// given up that takes no first byte within 10 seconds or no further one within 2 minutes; where
// nobody can press Cancel, within 10 seconds as well.
class CRV_Device {
public:
    static constexpr Clock::Duration kFirstByteLimit = std::chrono::seconds(10);
    static constexpr Clock::Duration kNextByteLimit = std::chrono::minutes(2);

    explicit CRV_Device(Clock& clock = SystemClock()) : clock_(clock) {}
    CRV_Device(const CRV_Device&) = delete;
    CRV_Device& operator=(const CRV_Device&) = delete;
    virtual ~CRV_Device() = default;

    // Looks for the machine by its numbers on the USB; `description` where more is known of it.
    [[nodiscard]] virtual bool Find(int vendorId, int productId, std::string_view description) = 0;
    [[nodiscard]] bool Open(const CRV_SerialParams& params);
    [[nodiscard]] bool IsOpen() const { return open_; }
    // Why Open has failed, where the system tells.
    [[nodiscard]] virtual DeviceRefusal GetRefusal() const { return DeviceRefusal::None; }
    // Waits until all that was written has gone out, unless the machine was given up already, and
    // closes. Done also when nothing is open.
    StreamResult Close();

    // The flag by which the user stops the job; null for none.
    void SetCancelFlag(const std::atomic<bool>* cancelled) { cancelled_ = cancelled; }

    // `written` tells how far it came, so that a command cut in two by Cancel can be completed.
    [[nodiscard]] StreamResult Write(std::span<const std::uint8_t> bytes,
                                     std::size_t* written = nullptr);
    // For what must reach the machine after Cancel: the rest of a command, the pen lifted.
    [[nodiscard]] StreamResult WriteAfterCancel(std::span<const std::uint8_t> bytes);
    // Waits so long for the first byte, then takes what follows without a pause of half a second
    // (or what the settings say), until the buffer is full. Dead when nothing came.
    [[nodiscard]] StreamResult Read(std::span<std::uint8_t> buffer, std::size_t& read,
                                    Clock::Duration limit);

    [[nodiscard]] Clock& GetClock() const { return clock_; }

protected:
    // What the kinds of connection do each in their way; none of these waits long.
    [[nodiscard]] virtual bool OpenChannel(const CRV_SerialParams& params) = 0;
    virtual void CloseChannel() = 0;
    // Bytes taken or received, maybe none; nothing when the connection is gone.
    [[nodiscard]] virtual std::optional<std::size_t> WriteSome(
        std::span<const std::uint8_t> bytes) = 0;
    [[nodiscard]] virtual std::optional<std::size_t> ReadSome(std::span<std::uint8_t> buffer) = 0;
    [[nodiscard]] virtual std::optional<std::size_t> OutputWaiting() = 0;
    virtual void WaitWritable(Clock::Duration duration) = 0;
    virtual void WaitReadable(Clock::Duration duration) = 0;

private:
    [[nodiscard]] bool IsCancelled() const { return cancelled_ != nullptr && *cancelled_; }
    [[nodiscard]] StreamResult WriteAll(std::span<const std::uint8_t> bytes, std::size_t& written,
                                        bool stopOnCancel);
    [[nodiscard]] StreamResult Drain();
    // Dead when the machine has taken nothing for too long.
    [[nodiscard]] StreamResult CheckProgress();

    Clock& clock_;
    const std::atomic<bool>* cancelled_ = nullptr;
    Clock::Duration readGap_{};
    Clock::Time lastProgress_;
    std::size_t accepted_ = 0;
    std::size_t gone_ = 0;
    bool open_ = false;
    bool broken_ = false;
};
