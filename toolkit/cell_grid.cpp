/*
 * Lays out equal square cells in rows, scrolls them, and lets the user pick one. Drawing and
 * clicking both derive the place of a cell from the column count and the scroll offset, so the two
 * calculations must stay in step.
 */
#include "toolkit/cell_grid.h"

#include <algorithm>
#include <utility>

#include "platform/drawing/device_context.h"

CRV_CellGrid::CRV_CellGrid(const char* window_class, HBRUSH background, int cell_size)
    : cell_size_(cell_size) {
    RegisterControlClass(window_class, background, CS_DBLCLKS);
}

void CRV_CellGrid::SetCells(int count, DrawCellFunction draw) {
    count_ = count;
    draw_ = std::move(draw);
    Refresh();
}

void CRV_CellGrid::Choose(int index) {
    chosen_ = index;
    Refresh();
}

void CRV_CellGrid::SetScrollOffset(int offset) {
    scroll_offset_ = offset;
    Refresh();
}

int CRV_CellGrid::GetColumnCount() const {
    // At least one column, even in a window narrower than a cell, since other methods divide by
    // this.
    return std::max(GetWidth() / cell_size_, 1);
}

int CRV_CellGrid::GetContentHeight() const {
    const int columns = GetColumnCount();
    // Rounds up to whole rows: 10 cells in 3 columns take 12 / 3 = 4 rows.
    return (count_ + columns - 1) / columns * cell_size_;
}

void CRV_CellGrid::Draw(CRV_DrawSurface& picture) {
    const int columns = GetColumnCount();
    for (int index = 0; index < count_; ++index) {
        const int left = index % columns * cell_size_;
        const int top = index / columns * cell_size_ - scroll_offset_;
        if (top + cell_size_ <= 0 || top >= picture.Height()) continue;
        const CRV_IntRect cell{left, top, left + cell_size_, top + cell_size_};
        // Keeps whatever the draw function changes in the cairo state away from the next cell.
        cairo_save(picture.Cairo());
        draw_(picture, index, cell);
        cairo_restore(picture.Cairo());
        if (index == chosen_) DrawSurfaceStrokeRect(picture, cell, 0xFF0000);
    }
}

void CRV_CellGrid::OnLeftButtonDown(int x, int y) {
    const int columns = GetColumnCount();
    const int row = y + scroll_offset_;
    // Without the test for negatives, -5 / 40 would round to 0 and hit the first column.
    if (x < 0 || row < 0 || x >= columns * cell_size_) return;
    // With 3 columns of 64 pixels, x = 70 and row = 138 give 2 * 3 + 1 = 7.
    const int index = row / cell_size_ * columns + x / cell_size_;
    if (index >= count_) return;
    Choose(index);
    chosen_event.Fire(index);
}

CRV_VexoControlFillPatterns::CRV_VexoControlFillPatterns()
    : CRV_CellGrid("WNDCLASS_CONTROLVEXOPATTERNS", static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)),
                   64) {}

CRV_VexoControlRhinestoneStones::CRV_VexoControlRhinestoneStones()
    : CRV_CellGrid("WNDCLASS_CONTROLVEXOSTONES", Background(), 40) {}
