#pragma once

#include <memory>

#include "cutdialogs/machine_picture.h"
#include "cutter/cut_plan.h"
#include "cutter/cutter_settings.h"
#include "foundation/draw_surface.h"
#include "toolkit/controls/scroll_bar.h"
#include "toolkit/drawing/self_drawn_control.h"

class CRV_VexoDocument;
struct RulerScale;

// Shows in the cut dialogs what will be cut, where the current cutter will cut it: the mat with a
// grid and rulers, and the objects on it.
class CRV_VexoControlCutPreview : public SelfDrawnControl {
public:
    explicit CRV_VexoControlCutPreview(const CRV_VexoDocument& document);

    // The bars move the preview and show how far it can go.
    void SetScrollBars(CRV_ControlScrollBar& horizontal, CRV_ControlScrollBar& vertical);
    // The chosen outlines of the plan, which must stay as long as it shows.
    void ShowPlan(const CutPlan& plan, CutMode mode);
    // The place in the window's corner stays in proportion. Not below a tenth, unless the whole
    // mat is smaller still.
    void ZoomBy(double change);

    [[nodiscard]] double GetZoom() const { return zoom_; }

protected:
    bool OnAttached() override;
    void OnSize(int width, int height) override;
    void Paint(CRV_DrawSurface& picture) override;

private:
    void ComputeLayout();
    // At which the whole mat shows, as it does at first.
    [[nodiscard]] double GetWholeZoom() const;
    [[nodiscard]] CRV_Point GetOriginShift() const;
    // The grid's lines lie so many inches apart.
    void DrawMat(double grid);
    void DrawObjects();
    void DrawFeedArrows();
    // They have a number at each of so many units.
    void DrawRulers(const RulerScale& scale, int stride);
    void UpdateScrollBars();
    void ScrollTo(int x, int y);

    const CRV_VexoDocument& document_;
    const CutPlan* plan_ = nullptr;
    CutMode mode_ = CutMode::Wysiwyg;
    std::unique_ptr<CRV_VexoControlCutPreview_Cutter> machine_;  // null without drawings of it
    bool shows_feed_ = false;
    CRV_ControlScrollBar* horizontal_bar_ = nullptr;
    CRV_ControlScrollBar* vertical_bar_ = nullptr;
    double zoom_ = 1.0;
    int scroll_x_ = 0, scroll_y_ = 0;
    double width_ = 0, height_ = 0;  // of the mat, inches
    CRV_Point offset_;               // of the mat from the machine's corner, inches
    CRV_IntRect mat_;                // 1/96 inch
};
