/*
 * Tells an edited length from an untouched one by comparing the field's text with the text it was
 * first given, so rounding for display doesn't count as a change.
 */
#include "cutdialogs/length_box.h"

#include "toolkit/message_boxes.h"

void LengthBox::ShowLength(double millimetres, double least, double most) {
    constexpr double kStep = 0.05;
    least_ = least;
    most_ = most;
    SetKind(least < 0 ? EditKind::SignedDecimal : EditKind::Decimal);
    SetDecimals(2);
    SetSpinRange(least, most, kStep);
    SetDoubleText(2, millimetres);
    // Read back last, in the box's own form: 12.3456 is shown with two decimals and still counts
    // as unchanged.
    shown_ = GetText();
}

bool LengthBox::ReadLength(double& millimetres) const {
    return GetText() != shown_ && ReadDouble(millimetres);
}

bool LengthBox::Check() {
    double millimetres = 0;
    if (!ReadLength(millimetres) || (millimetres >= least_ && millimetres <= most_)) return true;
    Beep();
    TakeFocus();
    return false;
}
