#include "platform/system/clock.h"

#include <poll.h>

#include <algorithm>
#include <thread>

namespace {

class RealClock final : public Clock {
public:
    Time Now() override { return std::chrono::steady_clock::now(); }
    void Sleep(Duration duration) override { std::this_thread::sleep_for(duration); }
    bool WaitReadable(int file, Duration duration) override { return Wait(file, POLLIN, duration); }
    bool WaitWritable(int file, Duration duration) override {
        return Wait(file, POLLOUT, duration);
    }

private:
    static bool Wait(int file, short events, Duration duration) {
        const auto wait = std::chrono::ceil<std::chrono::milliseconds>(duration).count();
        pollfd entry{file, events, 0};
        return poll(&entry, 1, static_cast<int>(std::clamp<long long>(wait, 0, 3'600'000))) > 0;
    }
};

}  // namespace

Clock& SystemClock() {
    static RealClock clock;
    return clock;
}
