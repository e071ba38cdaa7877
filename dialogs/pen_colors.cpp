#include "dialogs/pen_colors.h"

#include <algorithm>

#include "toolkit/drawing/gdi_font.h"

namespace {

constexpr int kRowHeight = 24;
constexpr int kFontSize = 10;

}  // namespace

CRV_VexoControlPenColors::CRV_VexoControlPenColors()
    : SelfDrawnControl("WNDCLASS_CONTROLVEXOPENS", DialogKeys::Passes, 0) {}

void CRV_VexoControlPenColors::SetPens(const CRV_VexoPenSet* set) {
    set_ = set;
    Redraw();
}

void CRV_VexoControlPenColors::SetFirstVisible(int index) {
    first_visible_ = index;
    Redraw();
}

int CRV_VexoControlPenColors::CountVisibleRows() const {
    return GetHeight() / kRowHeight;
}

void CRV_VexoControlPenColors::SelectPen(const CRV_VexoStrokePen* pen) {
    selected_ = pen;
    Redraw();
}

void CRV_VexoControlPenColors::Paint(CRV_DrawSurface& picture) {
    CRV_GdiFont font;
    font.SetPointSize(kFontSize);
    DrawSurfaceSelectGdiFont(picture, font);
    const int count = set_ ? static_cast<int>(set_->pens.size()) : 0;
    int y = 0;
    for (int index = std::max(first_visible_, 0); index < count && y < picture.Height(); ++index) {
        DrawRow(picture, *set_->pens[static_cast<std::size_t>(index)], y);
        y += kRowHeight;
    }
}

void CRV_VexoControlPenColors::DrawRow(const CRV_DrawSurface& picture, const CRV_VexoStrokePen& pen,
                                       int y) const {
    const CRV_IntRect row{0, y, picture.Width(), y + kRowHeight};
    if (selected_ && selected_->id == pen.id) DrawSurfaceFillRect(picture, row, 0xFFD5B5);
    DrawSurfaceStrokeRect(picture, row, 0xCCCCCC);
    DrawSurfaceFillRect(picture, {4, y + 4, 20, y + 20}, pen.color);
    DrawSurfaceSetColor(picture, 0);
    DrawSurfaceDrawTextInRect(picture, {32, y, picture.Width(), y + 17}, pen.name);
}

int CRV_VexoControlPenColors::IndexAt(const MouseAt& mouse) const {
    const bool is_inside = mouse.x >= 0 && mouse.x < GetWidth() && mouse.y >= 0;
    const int index = first_visible_ + mouse.y / kRowHeight;
    return is_inside && set_ && index < static_cast<int>(set_->pens.size()) ? index : -1;
}

void CRV_VexoControlPenColors::OnClick(const MouseAt& mouse) {
    const int index = IndexAt(mouse);
    if (index < 0) return;
    SelectPen(set_->pens[static_cast<std::size_t>(index)].get());
    TellListener();
}
