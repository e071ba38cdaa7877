#pragma once

#include "document/style/pen_library.h"
#include "toolkit/drawing/self_drawn_control.h"

// The pens of a marker set, one below the other, from which the user picks one.
class CRV_VexoControlPenColors : public SelfDrawnControl {
public:
    CRV_VexoControlPenColors();

    // The set must live as long as it is shown.
    void SetPens(const CRV_VexoPenSet* set);
    // The pen in the top row.
    void SetFirstVisible(int index);
    [[nodiscard]] int CountVisibleRows() const;
    void SelectPen(const CRV_VexoStrokePen* pen);
    // Null when none is chosen.
    [[nodiscard]] const CRV_VexoStrokePen* GetSelectedPen() const { return selected_; }

protected:
    void Paint(CRV_DrawSurface& picture) override;
    void OnClick(const MouseAt& mouse) override;
    [[nodiscard]] int IndexAt(const MouseAt& mouse) const override;

private:
    void DrawRow(const CRV_DrawSurface& picture, const CRV_VexoStrokePen& pen, int y) const;

    const CRV_VexoPenSet* set_ = nullptr;
    const CRV_VexoStrokePen* selected_ = nullptr;
    int first_visible_ = 0;
};
