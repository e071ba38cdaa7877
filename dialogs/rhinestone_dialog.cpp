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
    const Action show = [this] { ShowStones(); };
    Bind(stones_, kStones, show);
    Bind(bar_, kBar);
    bar_.change_event.AddListener(
        [this](long position) { stones_.SetScrollOffset(static_cast<int>(position)); });
    Bind(kSize, settings_.size, EditKind::Decimal, show);
    Bind(kSpacing, settings_.spacing, EditKind::Decimal, show);
    Bind(kColor, settings_.color, show);
    Bind(kFill, settings_.fill, show);

    if (const CRV_VexoSvgShapeLibrary* const library = GetSvgShapeLibrary()) {
        const auto& entries = library->entries;
        stones_.SetCells(static_cast<int>(entries.size()),
                         [&entries](CRV_DrawSurface& surface, int index, const CRV_IntRect& cell) {
                             entries[static_cast<std::size_t>(index)]->DrawScaledInBox(
                                 surface, cell, DrawFlags::Fill | DrawFlags::GroupMembers);
                         });
        bar_.SetRange(std::max(0, stones_.GetContentHeight() - stones_.GetHeight()));
        const auto chosen =
            std::ranges::find(entries, settings_.stone, &std::unique_ptr<CRV_VexoObject>::get);
        if (!entries.empty())
            stones_.Choose(chosen == entries.end() ? 0
                                                   : static_cast<int>(chosen - entries.begin()));
    }
    ShowStones();
    return true;
}

bool CRV_VexoRhinestoneDialog::Accept() {
    return settings_.size > 0;
}

void CRV_VexoRhinestoneDialog::ShowStones() {
    TakeValues();
    const CRV_VexoSvgShapeLibrary* const library = GetSvgShapeLibrary();
    if (library && stones_.GetChosen() >= 0) {
        settings_.stone = library->entries[static_cast<std::size_t>(stones_.GetChosen())].get();
        settings_.missing_stone.clear();
    }
    if (Accept()) show_(settings_);
}
