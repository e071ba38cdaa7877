#pragma once

#include <functional>
#include <string>
#include <vector>

#include "fileio/packages/shape_library.h"
#include "panels/closable_panel.h"
#include "panels/panel_ids.h"
#include "toolkit/controls/scroll_bar.h"
#include "toolkit/controls/static_texts.h"
#include "toolkit/drawing/cell_grid.h"

// The shapes of a library as pictures. One that is pressed can be dragged away.
class CRV_VexoControlShapes : public CRV_CellGrid {
public:
    CRV_VexoControlShapes();

    std::function<void(int index)> on_hover, on_press;

    // Follows the mouse until its release; tells its place on the screen. False after Escape.
    bool Drag(const std::function<void(const POINT& screen)>& move);

protected:
    void OnPress(const MouseAt& mouse) override;
    void OnMove(const MouseAt& mouse) override;
};

// Ready-made shapes, to be dragged onto the mat.
class CRV_VexoShapesDialog : public ClosablePanel {
public:
    static constexpr int kTemplate = PanelId::Shapes;
    explicit CRV_VexoShapesDialog(CRV_VexoWorkspaceUI& workspace);

    void Refresh(unsigned parts) override;

protected:
    bool OnInitDialog() override;
    void CatchUp() override { ShowLibraries(); }
    void OnResized() override { ShowScrollBar(); }

private:
    enum class Choice { All, Favorites, ThisProject };

    [[nodiscard]] std::vector<CRV_VexoShapeLibrary*> ListLibraries() const;
    void ShowLibraries();
    void ShowShapes();
    void ShowScrollBar();
    void MarkFavorite();
    void DragShape(int index);

    CRV_ControlDropList choice_, library_list_;
    CRV_ControlCheckBox favorite_;
    CRV_VexoControlShapes shapes_;
    CRV_ControlScrollBar scroll_bar_;
    CRV_ControlStaticText name_;
    std::vector<CRV_VexoShapeLibrary*> libraries_;  // in the list
    CRV_VexoShapeLibrary* library_ = nullptr;       // the one shown
};
