#include "panels/layer_row_painter.h"

#include "document/page/layer.h"

namespace {

constexpr int kThumbnailWidth = 26;
constexpr std::uint32_t kCurrentColor = 0xFFD5B5;
constexpr std::uint32_t kRowColor = 0xC8C8C8;

void HorizontalLine(const CRV_DrawSurface& surface, int left, int right, int y,
                    std::uint32_t color) {
    DrawSurfaceFillRect(surface, {left, y, right, y + 1}, color);
}

void VerticalLine(const CRV_DrawSurface& surface, int x, int top, int bottom, std::uint32_t color) {
    DrawSurfaceFillRect(surface, {x, top, x + 1, bottom}, color);
}

void Box(const CRV_DrawSurface& surface, const CRV_IntRect& rect, std::uint32_t color) {
    DrawSurfaceFillRect(surface, rect, 0);
    DrawSurfaceFillRect(surface, {rect.left + 1, rect.top + 1, rect.right - 1, rect.bottom - 1},
                        color);
}

// Shows where the mark of a hidden or unlocked row would be.
void Plus(const CRV_DrawSurface& surface, int x, int y) {
    HorizontalLine(surface, x - 1, x + 2, y, 0);
    VerticalLine(surface, x, y - 1, y + 2, 0);
}

int LayerIcon(const CRV_VexoLayer& layer) {
    if (layer.stype == LayerStype::Text) return IconId::Text;
    if (layer.stype == LayerStype::TextPath) return IconId::GroupFixed;
    if (!layer.folder) return IconId::Layer;
    if (layer.stype == LayerStype::Group)
        return layer.expanded ? IconId::GroupOpen : IconId::GroupClosed;
    return layer.expanded ? IconId::FolderOpen : IconId::FolderClosed;
}

}  // namespace

bool CanUnfold(const CRV_VexoLayer& layer) {
    return layer.folder && layer.stype != LayerStype::TextPath;
}

void LayerRowPainter::DrawIcon(const CRV_DrawSurface& surface, int icon_id, int x, int y) {
    icons_.try_emplace(icon_id, icon_id).first->second.Draw(surface, x, y);
}

// The marks stand on a raised part, so that they look like what they are: buttons.
void LayerRowPainter::DrawBackground(const CRV_DrawSurface& surface, const CRV_IntRect& row,
                                     bool current) {
    const int edge = row.left + LayerRow::kNameStart;
    const int last = row.bottom - 1;
    DrawSurfaceFillRect(surface, row, current ? kCurrentColor : kRowColor);
    HorizontalLine(surface, row.left, row.right, last, 0x808080);
    VerticalLine(surface, row.left, row.top, row.bottom, 0xFFFFFF);
    HorizontalLine(surface, row.left, edge - 1, row.top, 0xFFFFFF);
    VerticalLine(surface, edge - 1, row.top, last, 0x505050);
    HorizontalLine(surface, row.left + 1, edge, last, 0x505050);
    VerticalLine(surface, edge, row.top, row.bottom, 0);
}

void LayerRowPainter::Draw(CRV_DrawSurface& surface, const CRV_IntRect& row,
                           const CRV_VexoLayer& layer) {
    const int icon_top = row.top + 8;
    DrawBackground(surface, row, layer.IsSelected());
    if (layer.visible) {
        DrawIcon(surface, IconId::Visible, row.left + LayerRow::kVisibleLeft, icon_top);
    } else {
        Plus(surface, row.left + 12, row.top + 16);
    }
    if (layer.locked) {
        DrawIcon(surface, IconId::Locked, row.left + LayerRow::kLockedLeft, icon_top);
    } else {
        Plus(surface, row.left + 28, row.top + 16);
    }
    if (layer.stype != LayerStype::Folder) {
        Box(surface, {row.left + 40, row.top + 4, row.left + 48, row.bottom - 4}, layer.color);
    }

    const int left = row.left + layer.GetDepth() * LayerRow::kIndent + LayerRow::kNameStart + 4;
    int x = left + kThumbnailWidth;
    Box(surface, {left, row.top + 3, x, row.bottom - 3}, 0xFFFFFF);
    layer.DrawThumbnail(surface, {left + 2, row.top + 5, x - 2, row.bottom - 5});
    if (CanUnfold(layer))
        DrawIcon(surface, layer.expanded ? IconId::Collapse : IconId::Expand, x + 4, icon_top);
    DrawIcon(surface, LayerIcon(layer), x + 20, icon_top);

    x += 40;
    DrawSurfaceSelectGdiFont(surface, font_);
    DrawSurfaceSetColor(surface, 0);
    DrawSurfaceDrawTextInRect(surface, {x, row.top, row.right, row.bottom - 12}, layer.name);
}
