#include "cutdialogs/color_group_list.h"

#include "foundation/string_buffer.h"
#include "platform/drawing/bitmap.h"
#include "platform/drawing/device_context.h"
#include "platform/system/resources.h"
#include "raster/image.h"
#include "toolkit/text_ids.h"

namespace {

constexpr int kSwatchSize = 16;

void DrawSwatch(HDC dc, const CRV_VexoCutColorGroup& group) {
    const RECT box{0, 0, kSwatchSize, kSwatchSize};
    if (group.kind == ColorGroupKind::Color) {
        const HBRUSH brush = CreateSolidBrush(group.color);
        FillRect(dc, box, brush);
        DeleteObject(brush);
    } else {
        CRV_Image image;
        if (!image.SetPixels(24, kSwatchSize, kSwatchSize)) return;
        CutColorGroupDrawSwatch(group, image);
        DrawPixels(dc, 0, 0,
                   {image.pixels.data(), image.width, image.height,
                    static_cast<int>(image.RowBytes()), image.bits_per_pixel},
                   false);
    }
    FrameRect(dc, box, static_cast<HBRUSH>(GetStockObject(GRAY_BRUSH)));
}

void AddSwatch(HIMAGELIST images, const CRV_VexoCutColorGroup& group) {
    const HDC dc = CreateCompatibleDC(nullptr);
    const HBITMAP bitmap = CreateCompatibleBitmap(nullptr, kSwatchSize, kSwatchSize);
    const HGDIOBJ before = SelectObject(dc, bitmap);
    DrawSwatch(dc, group);
    SelectObject(dc, before);
    DeleteDC(dc);
    ImageList_Add(images, bitmap);
    DeleteObject(bitmap);
}

}  // namespace

void ColorGroupList::ShowGroups(const CRV_VexoCutByColor::CUT_COLOR_GROUPS& groups) {
    constexpr std::size_t kShownRows = 4;
    const bool scrolls = groups.groups.size() > kShownRows;
    const int width = GetWidth() - (scrolls ? GetSystemMetrics(SM_CXVSCROLL) : 0);
    InsertColumn({.width = width, .text = {}, .text_id = TextId::ColorsToCut}, 0);
    const HIMAGELIST images = ImageList_Create(kSwatchSize, kSwatchSize);
    for (const CRV_VexoCutColorGroup& group : groups.groups) AddSwatch(images, group);
    SetImageList(images);
    int row = 0;
    for (const CRV_VexoCutColorGroup& group : groups.groups) {
        const auto count = static_cast<int>(group.objects.size());
        const std::string format = LoadString(count == 1 ? TextId::OneShape : TextId::SomeShapes);
        ListViewItem item;
        item.mask = LVIF_TEXT | LVIF_IMAGE | LVIF_CHECKBOX;
        item.item = item.image = row++;
        item.text = FormatText(format.c_str(), count);
        item.checked = group.enabled;
        InsertItem(item);
    }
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
