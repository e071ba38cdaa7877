/*
 * Edits a dash pattern as eight lengths in inches. The constructor fills them from the given
 * style, and each edit runs ShowSample, which reads the fields and draws the pattern. GetStyle
 * turns the final lengths into an entry of the library.
 */
#include "dialogs/line_style_dialog.h"

#include <algorithm>

#include "document/object/object_defaults.h"

namespace {

// The fields follow each other: dash, gap, dash, gap, ...
constexpr int kFirstLength = 3541, kFirstUnit = 3551;
constexpr int kPreview = 3560;

constexpr double kLeast = 0.005, kMost = 10;  // inches
// In internal units, unlike the limits above, as the constructor divides it by
// InternalUnitsPerInch.
constexpr std::array<double, 2> kFirstPattern{6, 6};

CRV_VexoLineStyle MakeStyle(const std::array<double, 8>& inches) {
    std::array<double, 8> lengths{};
    std::ranges::transform(inches, lengths.begin(),
                           [](double length) { return length * InternalUnitsPerInch; });
    return CRV_VexoLineStyle(lengths, true);
}

}  // namespace

CRV_VexoEditLineStyleDialog::CRV_VexoEditLineStyleDialog(const CRV_VexoLineStyle* style,
                                                         MatUnits units)
    : CRV_OkCancelDialog(kTemplate), units_(units) {
    const CRV_VexoLineStyle first =
        style && style->count > 0 ? *style : CRV_VexoLineStyle(kFirstPattern);
    // Places beyond the style's own count stay 0; the default pattern fills two of the eight.
    for (std::size_t i = 0; i < lengths_.size() && static_cast<int>(i) < first.count; ++i)
        lengths_[i] = first.lengths[i] / InternalUnitsPerInch;
}

bool CRV_VexoEditLineStyleDialog::OnInitDialog() {
    Bind(preview_, kPreview);
    for (int i = 0; double& length : lengths_) {
        // The last gap, with i = 7, uses field 3548 and unit 3558.
        BindLength(kFirstLength + i, kFirstUnit + i, length, units_);
        ++i;
    }
    ready_ = true;
    ShowSample();
    return true;
}

void CRV_VexoEditLineStyleDialog::OnTyping() {
    // Until all fields are bound, ShowSample would have TakeValues read an unfinished form.
    if (ready_) ShowSample();
}

void CRV_VexoEditLineStyleDialog::ShowSample() {
    TakeValues();
    // The preview keeps a pointer to the style, so it has to be a member and not a local.
    shown_ = MakeStyle(lengths_);
    preview_.SetLineStyle(&shown_);
}

bool CRV_VexoEditLineStyleDialog::Accept() {
    // An empty pair ends the pattern; the first one is there at least.
    for (std::size_t i = 0; i < lengths_.size(); ++i) {
        const bool may_end = i > 0 && lengths_[i] == 0;
        if (may_end) break;
        if (!(lengths_[i] >= kLeast && lengths_[i] <= kMost))
            return Refuse(kFirstLength + static_cast<int>(i));
    }
    return true;
}

const CRV_VexoLineStyle* CRV_VexoEditLineStyleDialog::GetStyle() const {
    return LineStyleLibraryShare(MakeStyle(lengths_));
}
