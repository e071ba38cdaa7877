#include "platform/system/device_file.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/file.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <termios.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <utility>

#include "platform/system/line_speed.h"

namespace {

constexpr std::array kSpeeds = {
    std::pair{300U, B300},       std::pair{600U, B600},       std::pair{1200U, B1200},
    std::pair{2400U, B2400},     std::pair{4800U, B4800},     std::pair{9600U, B9600},
    std::pair{19200U, B19200},   std::pair{38400U, B38400},   std::pair{57600U, B57600},
    std::pair{115200U, B115200}, std::pair{230400U, B230400}, std::pair{460800U, B460800},
    std::pair{921600U, B921600},
};

tcflag_t CharacterSize(int dataBits) {
    constexpr std::array<tcflag_t, 4> kSizes = {CS5, CS6, CS7, CS8};
    return kSizes[static_cast<std::size_t>(std::clamp(dataBits, 5, 8) - 5)];
}

bool SetRaw(int handle) {
    termios settings{};
    if (tcgetattr(handle, &settings) != 0) return false;
    cfmakeraw(&settings);
    settings.c_cflag |= CLOCAL | CREAD;
    return tcsetattr(handle, TCSANOW, &settings) == 0;
}

}  // namespace

bool DeviceFile::Fail(int error) {
    error_ = error;
    return false;
}

DeviceRefusal DeviceFile::GetRefusal() const {
    switch (error_) {
        case EACCES:
        case EPERM:
            return DeviceRefusal::NotAllowed;
        case EBUSY:
        case EWOULDBLOCK:
            return DeviceRefusal::Busy;
        default:
            return DeviceRefusal::None;
    }
}

bool DeviceFile::Open(const std::string& path) {
    Close();
    error_ = 0;
    lastPiece_ = 0;
    handle_ = open(path.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_APPEND | O_CLOEXEC);
    if (handle_ < 0) return Fail(errno);
    serial_ = isatty(handle_) != 0;
    // Two jobs on one machine would cut each other's paths.
    if (flock(handle_, LOCK_EX | LOCK_NB) != 0 || (serial_ && !SetRaw(handle_))) {
        const int error = errno;
        Close();
        return Fail(error);
    }
    if (serial_) (void)ioctl(handle_, TIOCEXCL);
    // What a plain file holds already is no answer of a machine.
    struct stat status {};
    if (fstat(handle_, &status) == 0 && S_ISREG(status.st_mode)) lseek(handle_, 0, SEEK_END);
    return true;
}

void DeviceFile::Close() {
    if (handle_ < 0) return;
    if (serial_) {
        // The system would wait half a minute for a machine that takes nothing.
        if (OutputWaiting().value_or(1) > 0) (void)tcflush(handle_, TCOFLUSH);
        (void)ioctl(handle_, TIOCNXCL);
    }
    close(handle_);
    handle_ = -1;
}

bool DeviceFile::Configure(const SerialLine& line) {
    if (!serial_) return IsOpen();
    const auto speed = std::ranges::find(kSpeeds, line.baudRate, &std::pair<unsigned, int>::first);
    const bool usual = speed != kSpeeds.end();
    termios settings{};
    if (tcgetattr(handle_, &settings) != 0) return Fail(errno);
    cfmakeraw(&settings);
    if (usual) cfsetspeed(&settings, static_cast<speed_t>(speed->second));
    settings.c_cflag &= ~static_cast<tcflag_t>(CSIZE | PARENB | CSTOPB | CRTSCTS);
    settings.c_cflag |= CLOCAL | CREAD | CharacterSize(line.dataBits);
    if (line.rtsCts) settings.c_cflag |= CRTSCTS;
    if (line.xonXoff) settings.c_iflag |= IXON | IXOFF;
    settings.c_cc[VSTART] = line.xonChar;
    settings.c_cc[VSTOP] = line.xoffChar;
    settings.c_cc[VMIN] = 1;
    settings.c_cc[VTIME] = 0;
    if (tcsetattr(handle_, TCSANOW, &settings) != 0) return Fail(errno);
    return usual || SetLineSpeed(handle_, line.baudRate) || Fail(EINVAL);
}

std::optional<std::size_t> DeviceFile::ResultOf(long count) {
    if (count >= 0) return static_cast<std::size_t>(count);
    if (errno == EAGAIN || errno == EINTR) return 0;
    error_ = errno;
    return std::nullopt;
}

std::optional<std::size_t> DeviceFile::WriteSome(std::span<const std::uint8_t> bytes) {
    const std::optional<std::size_t> taken = ResultOf(write(handle_, bytes.data(), bytes.size()));
    if (taken.value_or(0) > 0) lastPiece_ = *taken;
    return taken;
}

std::optional<std::size_t> DeviceFile::ReadSome(std::span<std::uint8_t> buffer) {
    const ssize_t count = read(handle_, buffer.data(), buffer.size());
    // A serial line that ends has been pulled out; a printer may well answer with nothing.
    if (count == 0 && serial_ && !buffer.empty()) {
        error_ = EIO;
        return std::nullopt;
    }
    return ResultOf(count);
}

std::optional<std::size_t> DeviceFile::OutputWaiting() const {
    if (serial_) {
        int count = 0;
        if (ioctl(handle_, TIOCOUTQ, &count) != 0) return std::nullopt;
        return static_cast<std::size_t>(std::max(count, 0));
    }
    // A printer takes the next piece when it has the last one.
    pollfd entry{handle_, POLLOUT, 0};
    const int ready = poll(&entry, 1, 0);
    if (ready > 0 && (entry.revents & POLLOUT) == 0) return std::nullopt;
    return ready > 0 ? 0 : lastPiece_;
}

void DeviceFile::WaitReadable(Clock& clock, Clock::Duration duration) const {
    const Clock::Time start = clock.Now();
    if (clock.WaitReadable(handle_, duration) && !serial_ && clock.Now() - start < duration) {
        // Plain files and some printers are always ready to give nothing.
        clock.Sleep(std::min<Clock::Duration>(duration, std::chrono::milliseconds(10)));
    }
}

void DeviceFile::WaitWritable(Clock& clock, Clock::Duration duration) const {
    (void)clock.WaitWritable(handle_, duration);
}
