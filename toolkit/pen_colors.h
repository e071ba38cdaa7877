#pragma once

#include "document/pen_library.h"
#include "foundation/draw_surface.h"
#include "toolkit/control.h"

// The pens of a marker set, one below the other, from which the user picks one.
class CRV_VexoControlPenColors : public CRV_Control {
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
    bool OnAttached() override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void Render();
    void DrawRow(const CRV_VexoStrokePen& pen, int y);
    void OnClick(int y);

    CRV_DrawSurface buffer_;
    const CRV_VexoPenSet* set_ = nullptr;
    const CRV_VexoStrokePen* selected_ = nullptr;
    int first_visible_ = 0;
};
