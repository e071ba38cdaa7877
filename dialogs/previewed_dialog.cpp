#include "dialogs/previewed_dialog.h"

#include <utility>

void PreviewedDialog::SetPreview(const CRV_IntRect& place,
                                 std::function<void(bool possible)> show) {
    place_ = place;
    show_ = std::move(show);
}

void PreviewedDialog::ShowEffect() {
    show_(FindImpossible() == 0);
}

void PreviewedDialog::ShowPreview() {
    if (!show_) return;
    if (!std::exchange(is_placed_, true)) StandBeside(place_);
    ShowEffectSoon();
}
