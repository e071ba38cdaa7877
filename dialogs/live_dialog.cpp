/*
 * Delays ShowEffect with a timer that typing sets again, and fits the pause to the time the effect
 * takes.
 */
#include "dialogs/live_dialog.h"

#include "platform/system/clock.h"
#include "toolkit/drawing/cursor.h"

void LiveDialog::ShowEffectSoon() {
    is_open_ = true;
    StartTimer(pause_, [this] {
        const WaitCursor wait;
        // Stopped first, so that one change shows the effect once.
        StopTimer();
        TakeValues();
        const Clock::Time start = SystemClock().Now();
        ShowEffect();
        const Clock::Duration taken = SystemClock().Now() - start;
        // An effect of 400 ms makes the next pause 1000 ms; one of 90 ms brings back 150.
        const bool is_slow = taken > std::chrono::milliseconds(kShortPause);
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
