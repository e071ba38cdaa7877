#include "dialogs/pattern_fill_dialog.h"

#include <algorithm>

#include "objects/patterns/pattern_fill.h"
#include "objects/patterns/pattern_library.h"
#include "toolkit/cursor.h"
#include "toolkit/file_dialogs.h"
#include "toolkit/message_boxes.h"
#include "toolkit/text_ids.h"

namespace {

constexpr int kPatterns = 3801, kBar = 3802, kFile = 3803, kOffsetType = 3810;

struct Number {
    int id;
    double CRV_VexoPatternFill::*value;
    EditKind kind;
};
constexpr Number kNumbers[] = {
    {3804, &CRV_VexoPatternFill::width, EditKind::Decimal},
    {3805, &CRV_VexoPatternFill::height, EditKind::Decimal},
    {3806, &CRV_VexoPatternFill::origin_x, EditKind::SignedDecimal},
    {3807, &CRV_VexoPatternFill::origin_y, EditKind::SignedDecimal},
    {3808, &CRV_VexoPatternFill::rotate, EditKind::SignedDecimal},
    {3809, &CRV_VexoPatternFill::skew, EditKind::SignedDecimal},
    {3811, &CRV_VexoPatternFill::offset, EditKind::SignedDecimal},
};
struct Check {
    int id;
    bool CRV_VexoPatternFill::*value;
};
constexpr Check kChecks[] = {{3812, &CRV_VexoPatternFill::mirror_h},
                             {3813, &CRV_VexoPatternFill::mirror_v}};

}  // namespace

bool CRV_VexoPatternFillDialog::OnInitDialog() {
    const Action show = [this] { ShowFill(); };
    Bind(patterns_, kPatterns, [this] { SelectPattern(patterns_.GetChosen()); });
    Bind(bar_, kBar);
    bar_.change_event.AddListener(
        [this](long position) { patterns_.SetScrollOffset(static_cast<int>(position)); });
    Bind(kFile, [this] { ChooseFile(); });
    for (const Number& number : kNumbers) Bind(number.id, fill_.*number.value, number.kind, show);
    offset_type_ = static_cast<int>(fill_.offset_type);
    Bind(kOffsetType, offset_type_, {"None", "Rows", "Columns"}, show);
    for (const Check& check : kChecks) Bind(check.id, fill_.*check.value, show);
    ShowPatterns();
    return true;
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
        SelectPattern(0);
    }
}

void CRV_VexoPatternFillDialog::SelectPattern(int index) {
    const CRV_VexoPatternLibrary* const library = GetPatternLibrary();
    if (library && index >= 0 && index < static_cast<int>(library->entries.size()))
        TakePicture(library->entries[static_cast<std::size_t>(index)]->GetPath(),
                    PatternSourceType::Library);
}

void CRV_VexoPatternFillDialog::ChooseFile() {
    const CRV_FileFilterList filters = ImageFileFilters();
    FileDialogRequest request;
    request.title = "Choose an image";
    request.filters = &filters;
    FileDialogResult result;
    if (!ShowFileDialog(GetHandle(), request, FileDialogKind::Open, result)) return;
    patterns_.Choose(-1);
    TakePicture(result.path, PatternSourceType::File);
}

void CRV_VexoPatternFillDialog::TakePicture(const std::string& path, PatternSourceType source) {
    bool taken = false;
    {
        const WaitCursor wait;
        taken = PatternFillSetSourceFile(fill_, path);
    }
    if (!taken) {
        ErrorBoxFromResources(GetHandle(), TextId::Error, TextId::ImageNotLoaded);
        return;
    }
    fill_.source_type = source;
    ShowFill();
}

bool CRV_VexoPatternFillDialog::Accept() {
    return !fill_.picture.working_copy_path.empty() && fill_.width > 0 && fill_.height > 0;
}

void CRV_VexoPatternFillDialog::ShowFill() {
    TakeValues();
    if (offset_type_ >= 0) fill_.offset_type = static_cast<PatternOffsetType>(offset_type_);
    if (Accept()) show_(fill_);
}
