#include "dialogs/copy_dialogs.h"

#include <cmath>

namespace {

constexpr std::array kCountFields{3431, 3432};
constexpr std::array kGapFields{3433, 3434};
constexpr int kAsGroup = 3435;
constexpr int kMostCopies = 1000;

constexpr int kSizeField = 3441;
constexpr int kBlackout = 3442;
constexpr int kInset = 3443;

}  // namespace

bool CRV_VexoDuplicateDialog::OnInitDialog() {
    for (std::size_t i = 0; i < counts_.size(); ++i) {
        counts_[i].Attach(kCountFields[i], window_);
        counts_[i].SetKind(EditKind::Integer);
        counts_[i].SetTextInt(i == 0 ? settings_.rows : settings_.columns);
        gaps_[i].Attach(kGapFields[i], window_);
        gaps_[i].SetKind(EditKind::SignedDecimal);
        gaps_[i].SetDoubleText(2, 0);
    }
    as_group_.Attach(kAsGroup, window_);
    return true;
}

bool CRV_VexoDuplicateDialog::Accept() {
    settings_.rows = counts_[0].GetIntValue();
    settings_.columns = counts_[1].GetIntValue();
    settings_.horizontalGap = gaps_[0].GetDoubleValue();
    settings_.verticalGap = gaps_[1].GetDoubleValue();
    settings_.asGroup = as_group_.IsChecked();
    const auto is_possible = [](int count) { return count >= 1 && count <= kMostCopies; };
    return is_possible(settings_.rows) && is_possible(settings_.columns) &&
           settings_.rows * settings_.columns <= kMostCopies;
}

bool CRV_VexoShadowLayerDialog::OnInitDialog() {
    size_field_.Attach(kSizeField, window_);
    size_field_.SetKind(EditKind::Decimal);
    size_field_.SetDoubleText(2, std::abs(size_));
    blackout_box_.Attach(kBlackout, window_);
    inset_box_.Attach(kInset, window_);
    inset_box_.SetChecked(size_ < 0);
    return true;
}

bool CRV_VexoShadowLayerDialog::Accept() {
    size_ = size_field_.GetDoubleValue();
    if (inset_box_.IsChecked()) size_ = -size_;
    blackout_ = blackout_box_.IsChecked();
    return size_ != 0;
}
