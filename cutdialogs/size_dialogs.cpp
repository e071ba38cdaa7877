#include "cutdialogs/size_dialogs.h"

#include <cmath>

#include "toolkit/message_boxes.h"

namespace {

constexpr int kWidthItem = 3331, kHeightItem = 3332;
constexpr double kThousandths = 1000.0;
constexpr double kLeast = 1.0, kMost = 72.0;  // inches

void ShowSize(CRV_ControlEditBox& box, int size) {
    constexpr double kStep = 0.25;
    box.SetKind(EditKind::Decimal);
    box.SetDecimals(2);
    box.SetSpinRange(kLeast, kMost, kStep);
    box.SetDoubleText(2, size / kThousandths);
}

// A field with a size that no mat has gets the focus.
bool ReadSize(CRV_ControlEditBox& box, int& size) {
    double inches = 0;
    if (box.ReadDouble(inches) && inches >= kLeast && inches <= kMost) {
        size = static_cast<int>(std::lround(inches * kThousandths));
        return true;
    }
    Beep();
    box.TakeFocus();
    return false;
}

}  // namespace

bool SizeDialog::OnInitDialog() {
    Bind(width_box_, kWidthItem);
    Bind(height_box_, kHeightItem);
    ShowSize(width_box_, width_);
    ShowSize(height_box_, height_);
    return true;
}

bool SizeDialog::Accept() {
    int width = 0;
    int height = 0;
    if (!ReadSize(width_box_, width) || !ReadSize(height_box_, height)) return false;
    width_ = width;
    height_ = height;
    return true;
}
