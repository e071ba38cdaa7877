/*
 * Binds the numbers of an extrusion to settings_, hands them to show_effect_ at the start and on
 * each change, and checks their limits in Accept.
 */
#include "dialogs/extrude_dialog.h"

#include <cmath>
#include <utility>

#include "toolkit/desktop/message_boxes.h"

namespace {

constexpr int kDepth = 3471, kHorizontal = 3472, kVertical = 3473, kPerspective = 3474;
constexpr double kFarthest = 1000;  // inches, more than any mat has

}  // namespace

CRV_VexoFxExtrudeDialog::CRV_VexoFxExtrudeDialog(const CRV_Bounds& bounds, ShowEffect show_effect)
    : CRV_OkCancelDialog(kTemplate), show_effect_(std::move(show_effect)) {
    settings_.bounds = bounds;
}

bool CRV_VexoFxExtrudeDialog::OnInitDialog() {
    const Action show = [this] {
        // Reads the fields into settings_ first, so that the effect is shown with what stands
        // there now.
        TakeValues();
        show_effect_(settings_);
    };
    Bind(kDepth, settings_.depth, EditKind::Decimal, show);
    Bind(kHorizontal, settings_.xOffset, EditKind::SignedDecimal, show);
    Bind(kVertical, settings_.yOffset, EditKind::SignedDecimal, show);
    Bind(kPerspective, settings_.perspective, show);
    show_effect_(settings_);
    return true;
}

bool CRV_VexoFxExtrudeDialog::Accept() {
    // Depth goes one way only, from 0 to 1000; the offsets may be negative, so their absolute
    // value counts: -1000 passes, -1001 does not.
    const bool is_possible = settings_.depth >= 0 && settings_.depth <= kFarthest &&
                             std::abs(settings_.xOffset) <= kFarthest &&
                             std::abs(settings_.yOffset) <= kFarthest;
    if (!is_possible) Beep();
    return is_possible;
}
