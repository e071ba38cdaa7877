/*
 * Lays a weeding frame around the selected objects and lets the user put lines into it. The weed
 * box holds frame and lines; the preview works on that same box, so MakeResult finds there what
 * was drawn.
 */
#include "dialogs/weed_dialog.h"

namespace {

constexpr int kPreview = 3481, kBorderOffset = 3482, kBorderUnit = 3492, kReset = 3483,
              kFirstTool = 3484;

struct Tool {
    WeedLineKind kind;
    bool horizontal;
};
// In the order of their buttons.
constexpr Tool kTools[] = {
    {WeedLineKind::AroundShapes, true},  {WeedLineKind::InsideShapes, true},
    {WeedLineKind::AllWaste, true},      {WeedLineKind::OneGap, true},
    {WeedLineKind::AroundShapes, false}, {WeedLineKind::InsideShapes, false},
    {WeedLineKind::AllWaste, false},     {WeedLineKind::OneGap, false},
};

}  // namespace

bool CRV_VexoWeedDialog::OnInitDialog() {
    Bind(preview_, kPreview);
    BindLength(kBorderOffset, kBorderUnit, border_offset_, units_, EditKind::Decimal,
               [this] { ShowBox(); });
    Bind(kReset, [this] {
        weed_box_.ClearLines();
        preview_.Redraw();
    });
    // The buttons' ids must follow one another in the table's order: the fifth, 3488, is the first
    // with lines that aren't horizontal.
    for (int button = kFirstTool; const Tool& tool : kTools)
        Bind(button++, [this, &tool] { preview_.SetTool(tool.kind, tool.horizontal); });
    CheckItem(kFirstTool, true);
    ShowBox();
    return true;
}

void CRV_VexoWeedDialog::ShowBox() {
    TakeValues();
    // Runs again whenever the border changes. Without a frame the preview isn't given the box, and
    // MakeResult returns null.
    has_box_ = weed_box_.SetBoxAroundSource(border_offset_);
    if (has_box_) preview_.SetContent(weed_box_, objects_);
}

std::unique_ptr<CRV_VexoObject> CRV_VexoWeedDialog::MakeResult() const {
    return has_box_ ? weed_box_.BuildWeedObject() : nullptr;
}
