#include "cutdialogs/size_dialogs.h"

#include <cmath>

namespace {

constexpr int kWidthItem = 3331, kHeightItem = 3332;
constexpr double kThousandths = 1000.0;

void ReadSize(const RangeBox& box, int& size) {
    double inches = 0;
    if (box.ReadNumber(inches)) size = static_cast<int>(std::lround(inches * kThousandths));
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
    ReadSize(width_box_, width_);
    ReadSize(height_box_, height_);
    return true;
}
