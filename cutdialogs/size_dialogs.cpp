#include "cutdialogs/size_dialogs.h"

#include <cmath>

namespace {

constexpr int kWidthItem = 3331, kHeightItem = 3332;
constexpr double kThousandths = 1000.0;

int ReadSize(const RangeBox& box) {
    return static_cast<int>(std::lround(box.GetNumber() * kThousandths));
}

}  // namespace

bool SizeDialog::OnInitDialog() {
    constexpr RangeBox::Range kInches{1, 72, 0.25};
    Bind(width_box_, kWidthItem);
    Bind(height_box_, kHeightItem);
    width_box_.ShowNumber(width_ / kThousandths, kInches);
    height_box_.ShowNumber(height_ / kThousandths, kInches);
    return true;
}

bool SizeDialog::Accept() {
    if (!width_box_.Check() || !height_box_.Check()) return false;
    width_ = ReadSize(width_box_);
    height_ = ReadSize(height_box_);
    return true;
}
