#include "cutdialogs/color_group_list.h"

#include "foundation/string_buffer.h"
#include "platform/system/resources.h"
#include "raster/image.h"
#include "toolkit/resources/text_ids.h"

namespace {

constexpr int kSwatchSize = 16;

void DrawSwatch(CRV_GdiCanvas& canvas, const CRV_VexoCutColorGroup& group) {
    if (group.kind == ColorGroupKind::Color) {
        canvas.Fill(group.color);
    } else {
        CRV_Image image;
        if (!image.SetPixels(24, kSwatchSize, kSwatchSize)) return;
        CutColorGroupDrawSwatch(group, image);
        canvas.DrawImage(image, 0, 0);
    }
    canvas.FrameRect(0x808080, canvas.GetRect());
}

}  // namespace

void ColorGroupList::ShowGroups(const CRV_VexoCutByColor::CUT_COLOR_GROUPS& groups) {
    InsertColumn({.text = {}, .text_id = TextId::ColorsToCut}, 0);
    SetPictures(static_cast<int>(groups.groups.size()), kSwatchSize,
                [&](CRV_GdiCanvas& canvas, int index) {
                    DrawSwatch(canvas, groups.groups[static_cast<std::size_t>(index)]);
                });
    int row = 0;
    for (const CRV_VexoCutColorGroup& group : groups.groups) {
        const auto count = static_cast<int>(group.objects.size());
        const std::string format = LoadString(count == 1 ? TextId::OneShape : TextId::SomeShapes);
        ListViewItem item;
        item.mask = LVIF_TEXT | LVIF_IMAGE | LVIF_CHECKBOX;
        item.item = item.image = row++;
        item.text = FormatText(format.c_str(), count);
        if (group.is_drawn) item.text += LoadString(TextId::DrawnShapes);
        if (group.lacks_border) item.text += LoadString(TextId::BorderlessShapes);
        item.checked = group.enabled;
        InsertItem(item);
    }
}

void ColorGroupList::ShowBoxes(const CRV_VexoCutByColor::CUT_COLOR_GROUPS& groups) {
    int row = 0;
    for (const CRV_VexoCutColorGroup& group : groups.groups)
        SetItem({.mask = LVIF_CHECKBOX, .item = row++, .text = {}, .checked = group.enabled});
}

bool ColorGroupList::ReadBoxes(CRV_VexoCutByColor::CUT_COLOR_GROUPS& groups) const {
    bool changed = false;
    int row = 0;
    for (CRV_VexoCutColorGroup& group : groups.groups) {
        ListViewItem item;
        item.mask = LVIF_CHECKBOX;
        item.item = row++;
        if (!GetItem(item) || item.checked == group.enabled) continue;
        group.enabled = item.checked;
        changed = true;
    }
    return changed;
}
