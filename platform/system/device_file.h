#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "platform/system/clock.h"

// How a serial line runs: always 8-bit clean, without parity and with one stop bit.
struct SerialLine {
    unsigned baudRate = 9600;
    int dataBits = 8;
    bool xonXoff = false;  // the machine holds the line with characters
    bool rtsCts = false;   // the machine holds the line with a wire
    unsigned char xonChar = 17;
    unsigned char xoffChar = 19;
};

// Why a device that is there can't be opened.
enum class DeviceRefusal {
    None,
    NotAllowed,  // to this user
    Busy,        // with another program
};

// A serial port or USB printer that is open for this program alone. No call waits for the machine.
class DeviceFile {
public:
    DeviceFile() = default;
    DeviceFile(const DeviceFile&) = delete;
    DeviceFile& operator=(const DeviceFile&) = delete;
    ~DeviceFile() { Close(); }

    [[nodiscard]] bool Open(const std::string& path);
    // Whatever is still waiting to go out is dropped.
    void Close();
    [[nodiscard]] bool IsOpen() const { return handle_ >= 0; }

    // True also for what isn't a serial line and has nothing to set.
    [[nodiscard]] bool Configure(const SerialLine& line);

    // How many bytes were taken or came, which may be none; nothing when the device has failed or
    // is gone.
    [[nodiscard]] std::optional<std::size_t> WriteSome(std::span<const std::uint8_t> bytes);
    [[nodiscard]] std::optional<std::size_t> ReadSome(std::span<std::uint8_t> buffer);
    // Bytes taken that haven't left the computer yet; nothing when the device is gone.
    [[nodiscard]] std::optional<std::size_t> OutputWaiting() const;

    void WaitReadable(Clock& clock, Clock::Duration duration) const;
    void WaitWritable(Clock& clock, Clock::Duration duration) const;

    // What the system said to the last failure.
    [[nodiscard]] DeviceRefusal GetRefusal() const;

private:
    // Notes the system's number of the failure; false.
    bool Fail(int error);
    [[nodiscard]] std::optional<std::size_t> ResultOf(long count);

    int handle_ = -1;
    bool serial_ = false;
    std::size_t lastPiece_ = 0;  // that the device has taken, in bytes
    int error_ = 0;
};
