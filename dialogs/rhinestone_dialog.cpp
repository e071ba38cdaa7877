#include "dialogs/rhinestone_dialog.h"

#include <algorithm>

#include "document/object/draw_flags.h"
#include "document/object/object.h"
#include "objects/stones/svg_shape_library.h"

namespace {

constexpr int kStones = 3451, kBar = 3452, kSize = 3453, kSpacing = 3454, kColor = 3455,
              kFill = 3456;

}  // namespace

bool CRV_VexoRhinestoneDialog::OnInitDialog() {
    const Action show = [this] { ShowPreview(); };
    Bind(stones_, kStones, [this] {
        TakeShape();
        ShowPreview();
    });
    Bind(bar_, kBar);
    stones_.ScrollWith(bar_);
    Bind(kSize, settings_.size);
    Bind(kSpacing, settings_.spacing);
    Bind(kColor, settings_.color, show);
    Bind(kFill, settings_.fill, show);
    ShowShapes();
    ShowPreview();
    return true;
}

void CRV_VexoRhinestoneDialog::ShowShapes() {
    const CRV_VexoSvgShapeLibrary* const library = GetSvgShapeLibrary();
    if (!library || library->entries.empty()) return;
    const auto& entries = library->entries;
    stones_.SetCells(static_cast<int>(entries.size()),
                     [&entries](CRV_DrawSurface& surface, int index, const CRV_IntRect& cell) {
                         entries[static_cast<std::size_t>(index)]->DrawScaledInBox(
                             surface, cell, DrawFlags::Fill | DrawFlags::GroupMembers);
                     });
    bar_.SetRange(std::max(0, stones_.GetContentHeight() - stones_.GetHeight()));
    const auto chosen =
        std::ranges::find(entries, settings_.stone, &std::unique_ptr<CRV_VexoObject>::get);
    stones_.Choose(chosen == entries.end() ? 0 : static_cast<int>(chosen - entries.begin()));
    // A shape that this machine lacks stays the one that is meant until the user chooses another.
    if (settings_.missing_stone.empty()) TakeShape();
}

void CRV_VexoRhinestoneDialog::TakeShape() {
    settings_.stone =
        GetSvgShapeLibrary()->entries[static_cast<std::size_t>(stones_.GetChosen())].get();
    settings_.missing_stone.clear();
}

int CRV_VexoRhinestoneDialog::FindImpossible() const {
    if (!(settings_.size > 0)) return kSize;
    return settings_.spacing >= 0 ? 0 : kSpacing;
}
