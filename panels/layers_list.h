#pragma once

#include <optional>
#include <vector>

#include "foundation/draw_surface.h"
#include "panels/layer_row_painter.h"
#include "toolkit/controls/scroll_bar.h"
#include "toolkit/drawing/self_drawn_control.h"

class CRV_VexoLayer;
class CRV_VexoWorkspaceUI;

// The rows of the current page in the layers panel: what lies in front stands on top. A click
// selects, shows, locks, recolours or unfolds a row; dragging moves it to another place or folder.
class CRV_VexoControlLayers : public SelfDrawnControl {
public:
    CRV_VexoControlLayers(CRV_VexoWorkspaceUI& workspace, CRV_ControlScrollBar& scroll_bar);

    // How many rows can be scrolled away in a window of that height.
    [[nodiscard]] int CountHiddenRows(int height);
    // Shows the rows that the scroll bar stands at with the next paint.
    void SyncScrollPosition();
    // Brings the row of what was just selected on the mat, or is new, into sight.
    void ShowChosenRow();
    // Rows that are being dragged are gone.
    void ForgetRows();
    [[nodiscard]] CRV_VexoLayer* LayerAtY(int y) const;

protected:
    void Paint(CRV_DrawSurface& picture) override;
    void OnPress(const MouseAt& mouse) override;
    void OnDoubleClick(const MouseAt& mouse) override;
    void OnMenu(const MouseAt& mouse) override;
    bool OnWheel(int delta) override;

private:
    // Where a dragged row would go: above the row of that index, as deep as `depth`.
    struct DropPlace {
        int index = 0;
        int depth = 0;
    };

    // What the user has chosen last, here or on the mat.
    struct Choice {
        int layer = 0;  // its id
        bool is_selected = false;
    };
    [[nodiscard]] Choice GetChoice() const;

    void RebuildRows();
    void AddRow(CRV_VexoLayer& layer);
    [[nodiscard]] int TopRow() const;

    // A click on one of the marks in front of the name; true when it was one.
    bool ClickMark(CRV_VexoLayer& layer, int x);
    void ChooseLayerColor(CRV_VexoLayer& layer);
    void SelectLayer(CRV_VexoLayer& layer);
    void DragCurrentLayer(const MouseAt& press);
    [[nodiscard]] DropPlace FindDropPlace(int x, int y) const;
    void DropCurrentLayer(const DropPlace& place);
    void ShowContextMenu(const CRV_VexoLayer& layer);

    CRV_VexoWorkspaceUI& workspace_;
    CRV_ControlScrollBar& scroll_bar_;
    Choice shown_;
    std::vector<CRV_VexoLayer*> rows_;     // as they stand from top to bottom, folded ones left out
    std::optional<DropPlace> drop_place_;  // while a row is dragged
    LayerRowPainter painter_;
};
