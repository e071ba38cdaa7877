#include "dialogs/copy_dialogs.h"

#include <cmath>

namespace {

constexpr int kRows = 3431, kColumns = 3432;
constexpr int kHorizontalGap = 3433, kVerticalGap = 3434;
constexpr int kAsGroup = 3435;
constexpr double kFarthest = 1000;  // inches, more than any mat has
constexpr int kMostCopies = 1000;

constexpr int kSize = 3441;
constexpr int kBlackout = 3442;
constexpr int kInset = 3443;

}  // namespace

bool CRV_VexoDuplicateDialog::OnInitDialog() {
    Bind(kRows, settings_.rows);
    Bind(kColumns, settings_.columns);
    Bind(kHorizontalGap, settings_.horizontalGap, EditKind::SignedDecimal);
    Bind(kVerticalGap, settings_.verticalGap, EditKind::SignedDecimal);
    Bind(kAsGroup, settings_.asGroup);
    return true;
}

bool CRV_VexoDuplicateDialog::Accept() {
    const auto is_possible = [](int count) { return count >= 1 && count <= kMostCopies; };
    const auto is_near = [](double gap) { return std::abs(gap) <= kFarthest; };
    return is_possible(settings_.rows) && is_possible(settings_.columns) &&
           settings_.rows * settings_.columns <= kMostCopies && is_near(settings_.horizontalGap) &&
           is_near(settings_.verticalGap);
}

CRV_VexoShadowLayerDialog::CRV_VexoShadowLayerDialog(double size)
    : CRV_OkCancelDialog(kTemplate), size_(std::abs(size)), inset_(size < 0) {}

bool CRV_VexoShadowLayerDialog::OnInitDialog() {
    Bind(kSize, size_);
    Bind(kBlackout, blackout_);
    Bind(kInset, inset_);
    return true;
}

bool CRV_VexoShadowLayerDialog::Accept() {
    return size_ != 0 && size_ <= kFarthest;
}
