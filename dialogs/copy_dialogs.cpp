/*
 * Runs two dialogs, one for a grid of copies and one for a shadow. Each binds its fields to
 * members in OnInitDialog and then shows a first preview. FindImpossible judges these members and
 * returns the item that can't be, or 0 when all are possible.
 */
#include "dialogs/copy_dialogs.h"

#include <cmath>

#include "toolkit/resources/text_ids.h"

namespace {

constexpr int kRows = 3431, kColumns = 3432;
constexpr int kHorizontalGap = 3433, kVerticalGap = 3434;
constexpr int kHorizontalUnit = 3436, kVerticalUnit = 3437;
constexpr int kAsGroup = 3435;
constexpr double kFarthest = 1000;  // inches, more than any mat has
constexpr int kMostCopies = 1000;

constexpr int kSize = 3441, kSizeUnit = 3444;
constexpr int kBlackout = 3442;
constexpr int kInset = 3443;
constexpr double kLargestShadow = 50;  // inches

}  // namespace

bool CRV_VexoDuplicateDialog::OnInitDialog() {
    Bind(kRows, settings_.rows);
    Bind(kColumns, settings_.columns);
    BindLength(kHorizontalGap, kHorizontalUnit, settings_.horizontalGap, units_,
               EditKind::SignedDecimal);
    BindLength(kVerticalGap, kVerticalUnit, settings_.verticalGap, units_, EditKind::SignedDecimal);
    Bind(kAsGroup, settings_.asGroup);
    ShowPreview();
    return true;
}

int CRV_VexoDuplicateDialog::FindImpossible() const {
    const auto is_possible = [](int count) { return count >= 1 && count <= kMostCopies; };
    const auto is_near = [](double gap) { return std::abs(gap) <= kFarthest; };
    if (!is_possible(settings_.rows)) return kRows;
    // Each count is at most 1000 by the time they are multiplied, so the product fits an int. 40
    // rows and 30 columns are fine alone, but their 1200 copies are too many, and the columns get
    // the blame.
    if (!is_possible(settings_.columns) || settings_.rows * settings_.columns > kMostCopies)
        return kColumns;
    if (!is_near(settings_.horizontalGap)) return kHorizontalGap;
    return is_near(settings_.verticalGap) ? 0 : kVerticalGap;
}

bool CRV_VexoDuplicateDialog::Accept() {
    const int item = FindImpossible();
    if (item == kRows || item == kColumns)
        ErrorBoxFromResources(GetHandle(), TextId::InvalidInput, TextId::CopiesRange, kMostCopies);
    return PreviewedDialog::Accept();
}

// Splits the signed size into a positive length and a flag: half an inch inwards comes as a
// negative size and becomes 0.5 with inset_ set. GetSize puts the sign back.
CRV_VexoShadowLayerDialog::CRV_VexoShadowLayerDialog(double size, MatUnits units)
    : PreviewedDialog(kTemplate),
      units_(units),
      inches_(std::abs(size) / ShadowUnitsPerInch),
      inset_(size < 0) {}

double CRV_VexoShadowLayerDialog::GetSize() const {
    const double size = inches_ * ShadowUnitsPerInch;
    return inset_ ? -size : size;
}

bool CRV_VexoShadowLayerDialog::OnInitDialog() {
    const Action show = [this] { ShowPreview(); };
    BindLength(kSize, kSizeUnit, inches_, units_);
    Bind(kBlackout, blackout_, show);
    Bind(kInset, inset_, show);
    ShowPreview();
    return true;
}

int CRV_VexoShadowLayerDialog::FindImpossible() const {
    // Zero and NaN fail the first comparison; exactly 50 inches still passes.
    return inches_ > 0 && inches_ <= kLargestShadow ? 0 : kSize;
}
