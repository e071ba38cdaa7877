#pragma once

#include <vector>

#include "foundation/draw_surface.h"
#include "workspace/mat/mat_view.h"
#include "workspace/mat/pixel_rects.h"

class CRV_VexoObject;
class CRV_VexoSelection;

// The outlines of a selection that is being moved. They are drawn once, and then only their picture
// moves.
class MovingPicture {
public:
    // Between two calls the selection may only have changed its place. Adds where it has drawn.
    void DrawOnto(const CRV_DrawSurface& target, const CRV_VexoSelection& selection,
                  const MatView& view, std::uint32_t flags, PixelRegion& drawn);
    void Forget() { *this = {}; }

private:
    void DrawOutlines(const CRV_DrawSurface& target, const CRV_VexoSelection& selection,
                      std::uint32_t flags);

    CRV_DrawSurface picture_;
    CRV_IntRect covered_;  // by the picture, in the window
    CRV_IntRect whole_;    // what the outlines touch, in and around the window
    PixelRegion touched_;
    MatView view_;
    CRV_Bounds frame_;                      // around the selection when it was drawn
    std::vector<CRV_VexoObject*> objects_;  // only ever compared
};

// What the object and the marks on its nodes can touch.
[[nodiscard]] CRV_IntRect PixelsWithNodes(const CRV_VexoObject& object, const MatView& view);
