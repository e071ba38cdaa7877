#pragma once

#include <array>

#include "workspace/mat/mat_picture.h"
#include "workspace/mat/mat_scene.h"
#include "workspace/mat/moving_picture.h"
#include "workspace/tools/mat_tool.h"

// What the mat's window is to show.
struct MatShown {
    const MatView& view;
    CRV_VexoPage* page = nullptr;
    const MatOverlay& overlay;
    MatToolId tool = MatToolId::Selection;
    CRV_Point cursor;  // of the mouse, in the window
    bool outlines_only = false;
    bool rulers = true;
    bool caret = false;  // its blinking shows it now
};

// The mat's window as a picture: the page on its mat, over it what the tool in use shows, and the
// rulers. Only places that have changed are put together again, and they come out as if all of it
// had been.
class MatDisplay {
public:
    // Pictures of TransformHandles, if the window has them.
    std::array<CRV_DrawSurface, 8> handle_pictures;
    // Shown in green while a dialog tries its settings.
    std::vector<CRV_VexoObject*> previews;

    [[nodiscard]] bool Resize(int width, int height, double device_scale);
    // The mat itself looks different now, or lies elsewhere.
    void RenderMatPicture(const MatView& view, const MatPictureOptions& options);
    // Objects may have changed; without this, Compose shows them as they were.
    void MarkObjects() { objects_changed_ = nodes_changed_ = true; }
    // Other nodes may be selected.
    void MarkNodes() { nodes_changed_ = true; }

    // Brings the picture up to date and answers where it has changed.
    PixelRegion Compose(const MatShown& shown);
    [[nodiscard]] const CRV_DrawSurface& Picture() const { return picture_; }

    // For what takes the place of the page for a while: draws on the bare mat. The next Compose
    // shows the page again.
    template <class Draw>
    void ShowInstead(const MatShown& shown, Draw&& draw) {
        BeginInstead();
        draw(picture_);
        drawn_.Add(picture_.extent);
        DrawRulerMarkers(shown);
    }

private:
    void BeginInstead();
    void UpdateNodePicture(const MatShown& shown, PixelRegion& changes);
    void DrawOverlay(const MatShown& shown);
    void DrawSelectionFrame(const MatShown& shown);
    void DrawMovingSelection(const MatShown& shown);
    void DrawPath(const MatShown& shown, CRV_VexoObject& object, std::uint32_t flags,
                  std::uint32_t color);
    void DrawBand(const MatShown& shown);
    void DrawPins(const MatShown& shown);
    void DrawSelectedLetters(const MatShown& shown);
    void DrawCaret(const MatShown& shown);
    void DrawRulerMarkers(const MatShown& shown);

    MatScene scene_;
    MovingPicture moving_;
    CRV_DrawSurface nodes_;  // the scene with the nodes of the selected objects, for the shape tool
    CRV_DrawSurface picture_;
    CRV_DrawSurface ruler_across_, ruler_down_;
    PixelRegion drawn_;        // by the overlay, this time
    bool with_nodes_ = false;  // `nodes_` is what lies below the overlay
    bool nodes_changed_ = true;
    bool objects_changed_ = true;
    std::vector<CRV_VexoObject*> node_objects_;  // shown in `nodes_`, only ever compared
};
