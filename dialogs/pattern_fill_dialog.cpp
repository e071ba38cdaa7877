#include "dialogs/pattern_fill_dialog.h"

#include <algorithm>

#include "dialogs/choose_image.h"
#include "objects/patterns/pattern_fill.h"
#include "objects/patterns/pattern_library.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/drawing/cursor.h"
#include "toolkit/resources/text_ids.h"

namespace {

constexpr int kPatterns = 3801, kBar = 3802, kFile = 3803;
constexpr int kWidth = 3804, kHeight = 3805, kRotate = 3808, kSkew = 3809, kOffsetType = 3810;

struct Length {
    int id, unit_label;
    double CRV_VexoPatternFill::*value;
    EditKind kind;
};
constexpr Length kLengths[] = {
    {kWidth, 3814, &CRV_VexoPatternFill::width, EditKind::Decimal},
    {kHeight, 3814, &CRV_VexoPatternFill::height, EditKind::Decimal},
    {3806, 3815, &CRV_VexoPatternFill::origin_x, EditKind::SignedDecimal},
    {3807, 3815, &CRV_VexoPatternFill::origin_y, EditKind::SignedDecimal},
    {3811, 3816, &CRV_VexoPatternFill::offset, EditKind::SignedDecimal},
};
struct Check {
    int id;
    bool CRV_VexoPatternFill::*value;
};
constexpr Check kChecks[] = {{3812, &CRV_VexoPatternFill::mirror_h},
                             {3813, &CRV_VexoPatternFill::mirror_v}};

}  // namespace

bool CRV_VexoPatternFillDialog::OnInitDialog() {
    const Action show = [this] { ShowPreview(); };
    Bind(patterns_, kPatterns, [this] { SelectPattern(patterns_.GetChosen()); });
    Bind(bar_, kBar);
    patterns_.ScrollWith(bar_);
    Bind(kFile, [this] { ChooseFile(); });
    for (const Length& length : kLengths)
        BindLength(length.id, length.unit_label, fill_.*length.value, units_, length.kind);
    Bind(kRotate, fill_.rotate, EditKind::SignedDecimal);
    Bind(kSkew, fill_.skew, EditKind::SignedDecimal);
    Bind(kOffsetType, offset_type_, {"None", "Rows", "Columns"}, show);
    for (const Check& check : kChecks) Bind(check.id, fill_.*check.value, show);
    ShowPatterns();
    ShowPreview();
    return true;
}

CRV_VexoPatternFill CRV_VexoPatternFillDialog::GetFill() const {
    CRV_VexoPatternFill fill = fill_;
    if (offset_type_ >= 0) fill.offset_type = static_cast<PatternOffsetType>(offset_type_);
    return fill;
}

int CRV_VexoPatternFillDialog::FindImpossible() const {
    if (fill_.picture.working_copy_path.empty()) return kPatterns;
    if (!(fill_.width > 0)) return kWidth;
    return fill_.height > 0 ? 0 : kHeight;
}

void CRV_VexoPatternFillDialog::ShowPatterns() {
    const CRV_VexoPatternLibrary* const library = GetPatternLibrary();
    if (!library) return;
    const auto& entries = library->entries;
    patterns_.SetCells(static_cast<int>(entries.size()),
                       [&entries](CRV_DrawSurface& surface, int index, const CRV_IntRect& cell) {
                           entries[static_cast<std::size_t>(index)]->PaintSwatch(surface, cell);
                       });
    bar_.SetRange(std::max(0, patterns_.GetContentHeight() - patterns_.GetHeight()));
    const auto chosen = std::ranges::find_if(entries, [&](const auto& entry) {
        return fill_.source_type == PatternSourceType::Library &&
               entry->GetPath() == fill_.source_path;
    });
    if (chosen != entries.end()) patterns_.Choose(static_cast<int>(chosen - entries.begin()));
    // Without a picture yet the first one shows how it works.
    if (fill_.picture.working_copy_path.empty() && !entries.empty()) {
        patterns_.Choose(0);
        TakePicture(entries.front()->GetPath(), PatternSourceType::Library);
    }
}

void CRV_VexoPatternFillDialog::SelectPattern(int index) {
    const auto& entries = GetPatternLibrary()->entries;
    if (TakePicture(entries[static_cast<std::size_t>(index)]->GetPath(),
                    PatternSourceType::Library))
        ShowPreview();
}

void CRV_VexoPatternFillDialog::ChooseFile() {
    const std::string path = ChooseImageFile(GetHandle());
    if (path.empty() || !TakePicture(path, PatternSourceType::File)) return;
    patterns_.Choose(-1);
    ShowPreview();
}

bool CRV_VexoPatternFillDialog::TakePicture(const std::string& path, PatternSourceType source) {
    bool taken = false;
    {
        const WaitCursor wait;
        taken = PatternFillSetSourceFile(fill_, path);
    }
    if (taken)
        fill_.source_type = source;
    else
        ErrorBoxFromResources(GetHandle(), TextId::Error, ImageFailureText(path));
    return taken;
}
