#include "dialogs/previewed_dialog.h"

#include <utility>

void PreviewedDialog::SetPreview(const CRV_IntRect& place,
                                 std::function<void(bool possible)> show) {
    place_ = place;
    show_ = std::move(show);
}

bool PreviewedDialog::Accept() {
    const int item = FindImpossible();
    return item == 0 || Refuse(item);
}

void PreviewedDialog::OnTyping() {
    // Whoever types on doesn't want to wait for what comes in between.
    constexpr int kPause = 150;  // milliseconds
    if (is_shown_) StartTimer(kPause, [this] { ShowPreview(); });
}

void PreviewedDialog::ShowPreview() {
    if (!show_) return;
    if (!std::exchange(is_shown_, true)) StandBeside(place_);
    StopTimer();
    TakeValues();
    show_(FindImpossible() == 0);
}
