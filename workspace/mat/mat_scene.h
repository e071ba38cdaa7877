#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "document/object/dash_object.h"
#include "foundation/draw_surface.h"
#include "workspace/mat/mat_view.h"
#include "workspace/mat/pixel_rects.h"
#include "workspace/tools/drawn_object.h"

class CRV_VexoLayer;
class CRV_VexoPage;

// The page's objects as they lie on the mat. It remembers what it has drawn: after a change only
// the places that look different now are drawn again, to the same pixels as all at once.
class MatScene {
public:
    // False when there is no picture of that size.
    [[nodiscard]] bool Resize(int width, int height, double device_scale);
    // Draws the mat below the objects. After scrolling, most of the picture only moves along.
    template <class DrawMat>
    void RenderMat(const MatView& view, DrawMat&& draw_mat) {
        const bool moved = BeginMat(view);
        draw_mat(background_);
        EndMat(moved);
    }

    // Brings the picture in line with the page and answers where it has changed. `previews` show in
    // green below the page's objects; the one that is still being drawn can be left out.
    PixelRegion Update(const CRV_VexoPage* page, const std::vector<CRV_VexoObject*>& previews,
                       const MatView& view, bool outlines_only,
                       const CRV_VexoObject* left_out = nullptr);

    [[nodiscard]] const CRV_DrawSurface& Picture() const { return picture_; }
    [[nodiscard]] const CRV_DrawSurface& Mat() const { return background_; }

private:
    struct Item {
        CRV_VexoObject* object;
        int id;
        bool preview;
        DrawnLook look;
        CRV_IntRect box;  // pixels; empty when it lies outside the window
        bool cut;         // reaches out of the window
        // The box with a photo in it, which takes long to scale.
        std::shared_ptr<CRV_DrawSurface> scaled;
        CRV_VexoObject* dashes = nullptr;  // drawn in place of its pattern
    };

    bool BeginMat(const MatView& view);
    void EndMat(bool moved);
    void Collect(const CRV_VexoLayer& layer, const CRV_VexoObject* left_out, const MatView& view);
    void Add(CRV_VexoObject& object, bool preview, const MatView& view);
    // Where dashed sides lie on each other, those dashes show that are cut.
    void ShareDashes(const CRV_VexoPage& page);
    // Takes over what has been scaled and looks the same.
    [[nodiscard]] PixelRegion FindChanges(const std::vector<Item>& before);
    [[nodiscard]] static bool IsDrawn(const Item& item, const PixelRegion* places) {
        return !IsEmptyRect(item.box) && (!places || places->Touches(item.box));
    }
    void ReadPictures(const CRV_DrawSurface& surface, const PixelRegion* places) const;
    // Without places it draws all.
    void Draw(CRV_DrawSurface& surface, const PixelRegion* places, const MatView& view);
    void DrawItem(CRV_DrawSurface& surface, const Item& item) const;
    void DrawScaled(CRV_DrawSurface& surface, Item& item, const MatView& view) const;

    CRV_DrawSurface background_;  // the mat
    CRV_DrawSurface picture_;
    CRV_DrawSurface scratch_;  // changed places are put together here
    std::vector<Item> items_;  // in the order of drawing
    std::unordered_map<const CRV_VexoObject*, std::unique_ptr<CRV_VexoObjectDash>> shared_dashes_;
    std::uint64_t dashed_digest_ = 0;  // of the objects that they were made for
    MatView view_;                     // that `background_` was drawn for
    PixelRegion uncovered_;            // where the mat has come in or changed since
    bool all_changed_ = true;
    bool moved_ = false;
    bool outlines_only_ = false;
    double fill_alpha_ = 1;  // of translucent fills, when they were drawn
};

// Makes the surface draw in the mat's units: 1/96 inch from the mat's corner.
void ApplyViewTransform(CRV_DrawSurface& surface, const MatView& view);
