/*
 * Asks for a shift, an angle or percentages and applies them to the selection on OK. OnInitDialog
 * ties the fields to members, from which Accept takes the entered values. An entry that would
 * change nothing skips the change.
 */
#include "dialogs/transform_dialogs.h"

#include "document/page/selection.h"

namespace {

constexpr int kAcross = 3401, kDown = 3402;
constexpr int kAcrossUnit = 3403, kDownUnit = 3404;
constexpr int kAngle = 3411;
constexpr int kWidth = 3421, kHeight = 3422;
constexpr int kKeepProportions = 3423;

}  // namespace

bool CRV_VexoObjectMoveDialog::OnInitDialog() {
    BindLength(kAcross, kAcrossUnit, across_, units_, EditKind::SignedDecimal);
    BindLength(kDown, kDownUnit, down_, units_, EditKind::SignedDecimal);
    return true;
}

bool CRV_VexoObjectMoveDialog::Accept() {
    double x = 0;
    double y = 0;
    SelectionGetPosition(selection_, x, y);
    // SelectionMoveTo takes a place and not a distance, hence the sum: from x = 2, a shift of -0.5
    // leads to 1.5.
    if (across_ != 0 || down_ != 0) SelectionMoveTo(selection_, x + across_, y + down_);
    return true;
}

bool CRV_VexoObjectRotateDialog::OnInitDialog() {
    Bind(kAngle, angle_, EditKind::SignedDecimal);
    return true;
}

bool CRV_VexoObjectRotateDialog::Accept() {
    if (angle_ == 0) return true;
    // The dialog counts clockwise and SelectionTurn the other way, so 90 is passed as -90.
    SelectionTurn(selection_, -angle_);
    return true;
}

bool CRV_VexoObjectScaleDialog::OnInitDialog() {
    // With the proportions kept, each field follows the other.
    CRV_ControlEditBox& width = Bind(kWidth, percent_[0]);
    CRV_ControlEditBox& height = Bind(kHeight, percent_[1]);
    const CRV_ControlCheckBox& keep = Bind(kKeepProportions, keep_proportions_);
    const auto follow = [&keep](const CRV_ControlEditBox& from, CRV_ControlEditBox& to) {
        // The listeners hold references to both boxes, which therefore have to outlive this
        // method.
        return [&] {
            if (keep.IsChecked()) to.SetText(from.GetText());
        };
    };
    width.SetListener(follow(width, height));
    height.SetListener(follow(height, width));
    return true;
}

bool CRV_VexoObjectScaleDialog::Accept() {
    const double across = percent_[0] / 100;
    const double down = percent_[1] / 100;
    // Turns away zero, negative numbers and NaN, and names the field at fault.
    if (!(across > 0)) return Refuse(kWidth);
    if (!(down > 0)) return Refuse(kHeight);
    if (across == 1 && down == 1) return true;
    double x = 0;
    double y = 0;
    double width = 0;
    double height = 0;
    // Read before the resizing and set again after it, so that the corner stays: at 150 percent a
    // width of 4 becomes 6 with the same x.
    SelectionGetPosition(selection_, x, y);
    SelectionGetSize(selection_, width, height);
    SelectionSetSize(selection_, false, width * across, height * down);
    SelectionMoveTo(selection_, x, y);
    return true;
}
