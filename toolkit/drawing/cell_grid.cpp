#include "toolkit/drawing/cell_grid.h"

#include <algorithm>
#include <utility>

CRV_CellGrid::CRV_CellGrid(const char* window_class, std::uint32_t background, int cell_size)
    : SelfDrawnControl(window_class, DialogKeys::Passes, background), cell_size_(cell_size) {}

void CRV_CellGrid::SetCells(int count, DrawCellFunction draw) {
    count_ = count;
    draw_ = std::move(draw);
    Redraw();
}

void CRV_CellGrid::Choose(int index) {
    chosen_ = index;
    Redraw();
}

void CRV_CellGrid::ScrollWith(CRV_ControlScrollBar& bar) {
    bar_ = &bar;
    bar.SetLineStep(cell_size_);
    bar.change_event.AddListener(
        [this](long position) { SetScrollOffset(static_cast<int>(position)); });
}

void CRV_CellGrid::SetScrollOffset(int offset) {
    scroll_offset_ = offset;
    Redraw();
}

int CRV_CellGrid::GetColumnCount() const {
    return std::max(GetWidth() / cell_size_, 1);
}

int CRV_CellGrid::GetContentHeight() const {
    const int columns = GetColumnCount();
    return (count_ + columns - 1) / columns * cell_size_;
}

void CRV_CellGrid::Paint(CRV_DrawSurface& picture) {
    const int columns = GetColumnCount();
    for (int index = 0; index < count_; ++index) {
        const int left = index % columns * cell_size_;
        const int top = index / columns * cell_size_ - scroll_offset_;
        if (top + cell_size_ <= 0 || top >= picture.Height()) continue;
        const CRV_IntRect cell{left, top, left + cell_size_, top + cell_size_};
        cairo_save(picture.Cairo());
        draw_(picture, index, cell);
        cairo_restore(picture.Cairo());
        if (index == chosen_) DrawSurfaceStrokeRect(picture, cell, 0xFF0000);
    }
}

int CRV_CellGrid::IndexAt(const MouseAt& mouse) const {
    const int columns = GetColumnCount();
    const int row = mouse.y + scroll_offset_;
    if (mouse.x < 0 || row < 0 || mouse.x >= columns * cell_size_) return -1;
    const int index = row / cell_size_ * columns + mouse.x / cell_size_;
    return index < count_ ? index : -1;
}

void CRV_CellGrid::OnClick(const MouseAt& mouse) {
    const int index = IndexAt(mouse);
    if (index < 0) return;
    Choose(index);
    chosen_event.Fire(index);
    if (IsAlive(this)) TellListener();
}

bool CRV_CellGrid::OnWheel(int delta) {
    constexpr int kNotch = 120;
    if (!bar_) return false;
    if (bar_->ScrollBy(-delta * cell_size_ / kNotch) != 0) SetScrollOffset(bar_->GetPosition());
    return true;
}

CRV_VexoControlFillPatterns::CRV_VexoControlFillPatterns()
    : CRV_CellGrid("WNDCLASS_CONTROLVEXOPATTERNS", 0, 64) {}

CRV_VexoControlRhinestoneStones::CRV_VexoControlRhinestoneStones()
    : CRV_CellGrid("WNDCLASS_CONTROLVEXOSTONES", 0x97D5B3, 40) {}

CRV_VexoControlFontTable::CRV_VexoControlFontTable()
    : CRV_CellGrid("WNDCLASS_CONTROLVEXOFONTTABLE", 0xFFFFFF, 36) {}
