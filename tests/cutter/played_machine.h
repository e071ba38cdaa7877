#pragma once

#include <fcntl.h>
#include <poll.h>
#include <termios.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <limits>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <utility>

#include "platform/system/clock.h"

// A cutting machine played by the test: it takes its bytes from a pseudo-terminal, and the program
// finds it in a device tree of its own as if it hung on the USB. One at a time.
//
//     PlayedMachine machine({.vendorId = 0x0F0B, .productId = 0x8013});
//     ... cut with the GCC cutter ...
//     EXPECT_EQ(machine.Received(), "IN;SP1;...");
class PlayedMachine {
public:
    enum class Kind { Printer, SerialPort, UsbSerial };
    static constexpr std::size_t kNever = std::numeric_limits<std::size_t>::max();

    struct Setup {
        Kind kind = Kind::Printer;
        int vendorId = 0x0F0B;
        int productId = 0x8013;
        // Troubles, each after so many bytes.
        std::size_t stopsReadingAfter = kNever;
        std::size_t closesAfter = kNever;
        // Takes one byte at a time, with this pause after each.
        std::chrono::microseconds pausePerByte{0};
        // Called with all bytes so far whenever some have come; what it gives is sent back.
        std::function<std::string(const std::string& received)> answer = {};
    };

    PlayedMachine() : PlayedMachine(Setup{}) {}
    explicit PlayedMachine(Setup setup) : setup_(std::move(setup)) {
        master_ = posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC);
        grantpt(master_);
        unlockpt(master_);
        // Kept open, so that the line doesn't end between two connections.
        slave_ = open(ptsname(master_), O_RDWR | O_NOCTTY | O_CLOEXEC);
        termios settings{};
        tcgetattr(slave_, &settings);
        cfmakeraw(&settings);
        tcsetattr(slave_, TCSANOW, &settings);
        LayOutTree(ptsname(master_));
        setenv("VEXORA_DEVICE_ROOT", root_.c_str(), 1);
        thread_ = std::thread([this] { Play(); });
    }
    PlayedMachine(const PlayedMachine&) = delete;
    PlayedMachine& operator=(const PlayedMachine&) = delete;
    ~PlayedMachine() {
        ends_ = true;
        thread_.join();
        if (master_ >= 0) close(master_);
        if (slave_ >= 0) close(slave_);
        unsetenv("VEXORA_DEVICE_ROOT");
        std::error_code error;
        std::filesystem::remove_all(root_, error);
    }

    // All bytes taken so far, once the machine has looked for more so often without finding any:
    // on a busy computer it may come to that only after a while.
    [[nodiscard]] std::string Received() const {
        constexpr int kQuietLooks = 10;
        quietLooks_ = 0;
        while (quietLooks_ < kQuietLooks && !closed_)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return Peek();
    }
    [[nodiscard]] std::size_t ReceivedCount() const { return Peek().size(); }

    // A machine that had stopped reading goes on.
    void ReadOn() { resumed_ = true; }
    void Say(const std::string& text) const {
        if (!text.empty()) (void)!write(master_, text.data(), text.size());
    }
    void Clear() {
        const std::lock_guard lock(mutex_);
        received_.clear();
    }

    // The machine's end of the line, with the settings that the program has made.
    [[nodiscard]] int GetLine() const { return slave_; }

    // The root folder of the tree, as VEXORA_DEVICE_ROOT names it.
    [[nodiscard]] const std::string& Root() const { return root_; }

private:
    [[nodiscard]] std::string Peek() const {
        const std::lock_guard lock(mutex_);
        return received_;
    }

    static void WriteId(const std::filesystem::path& path, int id) {
        char digits[8];
        std::snprintf(digits, sizeof digits, "%04x", id);
        std::ofstream(path) << digits << "\n";
    }

    // As the kernel does it: the entry of the class leads to the port, below the USB device.
    void LayOutTree(const std::string& terminal) {
        namespace fs = std::filesystem;
        std::string pattern = fs::temp_directory_path().string() + "/machine-XXXXXX";
        root_ = mkdtemp(pattern.data());
        const fs::path root = root_;
        const fs::path device = root / "sys/devices/usb1/1-2";
        fs::create_directories(device / "1-2:1.0");
        WriteId(device / "idVendor", setup_.vendorId);
        WriteId(device / "idProduct", setup_.productId);
        std::ofstream(device / "product") << "Cutter\n";

        const bool printer = setup_.kind == Kind::Printer;
        const std::string name = printer                           ? "lp0"
                                 : setup_.kind == Kind::SerialPort ? "ttyUSB0"
                                                                   : "ttyACM0";
        const fs::path entry = root / (printer ? "sys/class/usbmisc" : "sys/class/tty") / name;
        fs::create_directories(entry);
        fs::create_directory_symlink(device / "1-2:1.0", entry / "device");
        const fs::path node = root / (printer ? "dev/usb" : "dev") / name;
        fs::create_directories(node.parent_path());
        fs::create_symlink(terminal, node);
    }

    [[nodiscard]] bool MayRead(std::size_t count) const {
        return resumed_ || count < setup_.stopsReadingAfter;
    }

    void Play() {
        while (!ends_) {
            const std::size_t count = total_;
            if (count >= setup_.closesAfter) {
                close(slave_);
                close(master_);
                master_ = slave_ = -1;
                closed_ = true;
                return;
            }
            pollfd entry{master_, POLLIN, 0};
            if (!MayRead(count) || poll(&entry, 1, 2) <= 0) {
                std::this_thread::sleep_for(std::chrono::microseconds(500));
                ++quietLooks_;
                continue;
            }
            Take(count);
        }
    }

    // On a busy computer the machine makes up for the time that it wasn't let run.
    void Pause() {
        constexpr std::chrono::milliseconds kMostBehind{5};
        const auto now = std::chrono::steady_clock::now();
        nextByte_ = std::max(nextByte_, now - kMostBehind) + setup_.pausePerByte;
        std::this_thread::sleep_until(nextByte_);
    }

    void Take(std::size_t count) {
        char bytes[4096];
        const bool slow = setup_.pausePerByte.count() > 0;
        std::size_t room = slow ? 1 : sizeof bytes;
        if (!resumed_) room = std::min(room, setup_.stopsReadingAfter - count);
        const ssize_t taken = read(master_, bytes, std::min(room, setup_.closesAfter - count));
        if (taken <= 0) return;
        quietLooks_ = 0;
        {
            const std::lock_guard lock(mutex_);
            received_.append(bytes, static_cast<std::size_t>(taken));
        }
        total_ += static_cast<std::size_t>(taken);
        if (slow) Pause();
        if (setup_.answer) Say(setup_.answer(Peek()));
    }

    Setup setup_;
    std::string root_;
    int master_ = -1;
    int slave_ = -1;
    mutable std::mutex mutex_;
    std::string received_;
    std::chrono::steady_clock::time_point nextByte_;
    std::size_t total_ = 0;  // of the playing thread, unlike the above never cleared
    mutable std::atomic<int> quietLooks_ = 0;
    std::atomic<bool> closed_ = false;
    std::atomic<bool> ends_ = false;
    std::atomic<bool> resumed_ = false;
    std::thread thread_;
};

// A clock on which waiting costs next to nothing: each wait that nothing ends, and each sleep, puts
// it forward by its whole length. Real time passes for a played machine only as long as `patience`
// says for each wait.
class PlayedClock : public Clock {
public:
    explicit PlayedClock(std::chrono::microseconds patience = std::chrono::milliseconds(1))
        : patience_(patience) {}

    Time Now() override { return Time(Duration(now_)); }
    void Sleep(Duration duration) override {
        std::this_thread::sleep_for(std::min<Duration>(duration, patience_));
        Pass(duration);
    }
    bool WaitReadable(int file, Duration duration) override { return Wait(file, POLLIN, duration); }
    bool WaitWritable(int file, Duration duration) override {
        return Wait(file, POLLOUT, duration);
    }
    // So much time passes for whoever waits.
    void Pass(Duration duration) { now_ += duration.count(); }
    [[nodiscard]] std::chrono::duration<double> Elapsed() const { return Duration(now_); }

private:
    bool Wait(int file, short events, Duration duration) {
        pollfd entry{file, events, 0};
        const timespec wait{0, static_cast<long>(patience_.count() * 1000)};
        if (ppoll(&entry, 1, &wait, nullptr) > 0) return true;
        Pass(duration);
        return false;
    }

    std::chrono::microseconds patience_;
    std::atomic<Duration::rep> now_ = 1;
};
