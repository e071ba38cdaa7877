#pragma once

#include <functional>

#include "toolkit/controls/event.h"
#include "toolkit/controls/scroll_bar.h"
#include "toolkit/drawing/self_drawn_control.h"

// Pictures in rows of square cells, from which the user picks one.
class CRV_CellGrid : public SelfDrawnControl {
public:
    // Draws the picture of an index into its cell.
    using DrawCellFunction =
        std::function<void(CRV_DrawSurface& surface, int index, const CRV_IntRect&)>;

    void SetCells(int count, DrawCellFunction draw);
    // -1 for none.
    void Choose(int index);
    [[nodiscard]] int GetChosen() const { return chosen_; }

    // The bar and the wheel then move the rows; its range is the owner's to set.
    void ScrollWith(CRV_ControlScrollBar& bar);
    // How far the rows are moved up, in pixels.
    void SetScrollOffset(int offset);
    // Of all rows.
    [[nodiscard]] int GetContentHeight() const;

    TRV_Event<int> chosen_event;  // the user has picked a cell

protected:
    CRV_CellGrid(const char* window_class, std::uint32_t background, int cell_size);

    void Paint(CRV_DrawSurface& picture) override;
    void OnClick(const MouseAt& mouse) override;
    bool OnWheel(int delta) override;
    [[nodiscard]] int IndexAt(const MouseAt& mouse) const override;

private:
    [[nodiscard]] int GetColumnCount() const;

    int cell_size_;
    DrawCellFunction draw_;
    int count_ = 0;
    int chosen_ = -1;
    int scroll_offset_ = 0;
    CRV_ControlScrollBar* bar_ = nullptr;
};

// The patterns that objects can be filled with.
class CRV_VexoControlFillPatterns : public CRV_CellGrid {
public:
    CRV_VexoControlFillPatterns();
};

// The letters of a font.
class CRV_VexoControlFontTable : public CRV_CellGrid {
public:
    CRV_VexoControlFontTable();
};

// The shapes that stones can have.
class CRV_VexoControlRhinestoneStones : public CRV_CellGrid {
public:
    CRV_VexoControlRhinestoneStones();
};
