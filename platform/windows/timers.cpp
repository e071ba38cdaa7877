#include <QObject>
#include <QTimerEvent>
#include <map>

#include "platform/windows/message_queue.h"
#include "platform/windows/window_record.h"

namespace {

struct Timer {
    HWND window = nullptr;
    std::uintptr_t id = 0;
    TIMERPROC procedure = nullptr;
    bool due = false;
};

// All timers of the program. One that is due waits until nothing else does, and waits once only.
class Timers : public QObject {
public:
    std::uintptr_t Start(HWND window, std::uintptr_t id, UINT milliseconds, TIMERPROC procedure) {
        if (!window) id = ++last_free_;
        Stop(window, id);
        const int native = startTimer(static_cast<int>(std::max(milliseconds, 10U)));
        if (native == 0) return 0;
        timers_[native] = {window, id, procedure, false};
        return id ? id : 1;
    }

    bool Stop(HWND window, std::uintptr_t id) {
        return Remove([&](const Timer& timer) { return timer.window == window && timer.id == id; });
    }

    void Forget(HWND window) {
        Remove([&](const Timer& timer) { return timer.window == window; });
    }

    std::optional<MSG> Due(bool remove) {
        for (auto& [native, timer] : timers_) {
            if (!timer.due) continue;
            if (remove) timer.due = false;
            return MSG{
                timer.window, WM_TIMER, timer.id, reinterpret_cast<LPARAM>(timer.procedure), 0,
                {},           0};
        }
        return std::nullopt;
    }

protected:
    void timerEvent(QTimerEvent* event) override {
        const auto found = timers_.find(event->timerId());
        if (found == timers_.end()) return;
        found->second.due = true;
        WakeLoop();
    }

private:
    template <typename Condition>
    bool Remove(Condition condition) {
        return std::erase_if(timers_, [&](const auto& entry) {
                   if (!condition(entry.second)) return false;
                   killTimer(entry.first);
                   return true;
               }) > 0;
    }

    std::map<int, Timer> timers_;
    std::uintptr_t last_free_ = 0x7000;
};

Timers& AllTimers() {
    static Timers timers;
    return timers;
}

}  // namespace

std::uintptr_t SetTimer(HWND window, std::uintptr_t id, UINT milliseconds, TIMERPROC procedure) {
    EnsureApplication();
    if (window && !IsWindow(window)) return 0;
    return AllTimers().Start(window, id, milliseconds, procedure);
}

BOOL KillTimer(HWND window, std::uintptr_t id) {
    return AllTimers().Stop(window, id);
}
std::optional<MSG> DueTimer(bool remove) {
    return AllTimers().Due(remove);
}
void ForgetTimers(HWND window) {
    AllTimers().Forget(window);
}
