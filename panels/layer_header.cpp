#include "panels/layer_header.h"

#include "panels/layer_row_painter.h"
#include "toolkit/drawing/gdi_canvas.h"
#include "toolkit/resources/picture_ids.h"

namespace {

constexpr int kIconSize = 16;
constexpr int kNameLeft = 72;
constexpr int kNameRight = 272;

}  // namespace

CRV_VexoControlLayerHeader::CRV_VexoControlLayerHeader()
    : SelfDrawnControl("WNDCLASS_CONTROLLAYERHEADER", DialogKeys::Takes),
      visible_(IconId::Visible),
      locked_(IconId::Locked) {
    font_.SetPointSize(12);
}

void CRV_VexoControlLayerHeader::Paint(CRV_DrawSurface& picture) {
    const int width = picture.Width();
    const int height = picture.Height();
    const int middle = height / 2;
    CRV_GdiCanvas canvas(picture);
    canvas.SelectFont(font_);
    canvas.FillRect(0x969696, {0, 0, width, middle});
    canvas.FillRect(0x878787, {0, middle, width, height});
    // The marks stand above those of the rows, on the same ground.
    canvas.FillRect(0xC8C8C8, {0, 0, LayerRow::kNameStart, height});
    const int icon_top = middle - kIconSize / 2;
    visible_.Draw(picture, LayerRow::kVisibleLeft, icon_top);
    locked_.Draw(picture, LayerRow::kLockedLeft, icon_top);
    RECT name{kNameLeft, 0, kNameRight, height};
    canvas.DrawText("Layer Name", name, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    canvas.FrameRect(0x646464, {0, 0, width + 8, height});
}
