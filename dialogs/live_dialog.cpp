#include "dialogs/live_dialog.h"

#include <chrono>

#include "toolkit/drawing/cursor.h"

void LiveDialog::ShowEffectSoon() {
    is_open_ = true;
    StartTimer(pause_, [this] {
        using Clock = std::chrono::steady_clock;
        const WaitCursor wait;
        StopTimer();
        TakeValues();
        const Clock::time_point start = Clock::now();
        ShowEffect();
        const bool is_slow = Clock::now() - start > std::chrono::milliseconds(kShortPause);
        pause_ = is_slow ? kLongPause : kShortPause;
    });
}

void LiveDialog::OnTyping() {
    if (is_open_) ShowEffectSoon();
}

bool LiveDialog::Accept() {
    const int item = FindImpossible();
    return item == 0 || Refuse(item);
}
