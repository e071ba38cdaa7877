#include "dialogs/transform_dialogs.h"

#include "document/page/selection.h"
#include "document/project/ruler_units.h"

namespace {

constexpr std::array kDistanceFields{3401, 3402};
constexpr std::array kUnitLabels{3403, 3404};
constexpr int kAngleField = 3411;
constexpr std::array kPercentFields{3421, 3422};
constexpr int kKeepProportions = 3423;

void AttachNumber(CRV_ControlEditBox& field, int id, HWND dialog, EditKind kind, double value) {
    field.Attach(id, dialog);
    field.SetKind(kind);
    field.SetDoubleText(2, value);
}

}  // namespace

bool CRV_VexoObjectMoveDialog::OnInitDialog() {
    for (std::size_t i = 0; i < distances_.size(); ++i) {
        AttachNumber(distances_[i], kDistanceFields[i], window_, EditKind::SignedDecimal, 0);
        unit_labels_[i].Attach(kUnitLabels[i], window_);
        unit_labels_[i].SetText(UnitName(units_));
    }
    return true;
}

bool CRV_VexoObjectMoveDialog::Accept() {
    double x = 0;
    double y = 0;
    SelectionGetPosition(selection_, x, y);
    const double dx = distances_[0].GetDoubleValue() / UnitsPerInch(units_);
    const double dy = distances_[1].GetDoubleValue() / UnitsPerInch(units_);
    if (dx != 0 || dy != 0) SelectionMoveTo(selection_, x + dx, y + dy);
    return true;
}

bool CRV_VexoObjectRotateDialog::OnInitDialog() {
    AttachNumber(angle_, kAngleField, window_, EditKind::SignedDecimal, 0);
    return true;
}

bool CRV_VexoObjectRotateDialog::Accept() {
    const double angle = angle_.GetDoubleValue();
    if (angle == 0) return true;
    double x = 0;
    double y = 0;
    SelectionGetCentre(selection_, x, y);
    SelectionSetRotationCentre(selection_, x, y);
    SelectionRotate(selection_, angle);
    return true;
}

bool CRV_VexoObjectScaleDialog::OnInitDialog() {
    for (std::size_t i = 0; i < percent_.size(); ++i)
        AttachNumber(percent_[i], kPercentFields[i], window_, EditKind::Decimal, 100);
    keep_proportions_.Attach(kKeepProportions, window_);
    keep_proportions_.SetChecked(true);
    return true;
}

bool CRV_VexoObjectScaleDialog::OnUserMessage(WPARAM, LPARAM lParam) {
    if (!keep_proportions_.IsChecked()) return false;
    for (std::size_t i = 0; i < percent_.size(); ++i) {
        if (reinterpret_cast<HWND>(lParam) == percent_[i].GetHandle())
            percent_[1 - i].SetText(percent_[i].GetText());
    }
    return true;
}

bool CRV_VexoObjectScaleDialog::Accept() {
    // Enter comes without leaving the field.
    OnUserMessage(0, reinterpret_cast<LPARAM>(GetFocus()));
    const double across = percent_[0].GetDoubleValue() / 100;
    const double down = percent_[1].GetDoubleValue() / 100;
    if (!(across > 0) || !(down > 0)) return false;
    if (across == 1 && down == 1) return true;
    double x = 0;
    double y = 0;
    double width = 0;
    double height = 0;
    SelectionGetPosition(selection_, x, y);
    SelectionGetSize(selection_, width, height);
    SelectionSetSize(selection_, false, width * across, height * down);
    SelectionMoveTo(selection_, x, y);
    return true;
}
