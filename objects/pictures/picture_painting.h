#pragma once

#include <memory>

#include "foundation/draw_surface.h"
#include "foundation/matrix.h"
#include "foundation/point.h"

class CRV_Image;

// The pixels as something to paint with; none when there is no room for them.
[[nodiscard]] std::shared_ptr<CRV_DrawSurface> PictureMakeSurface(const CRV_Image& picture);

// How many dots the surface has along a placed unit across and a placed unit down.
[[nodiscard]] CRV_Point PictureDotsPerUnit(const CRV_DrawSurface& surface,
                                           const CRV_Matrix3& placement = {});

// Fills the frame from (0, 0) to `size` with the pixels, and the matrix places the frame. Nothing
// is painted without pixels or in a frame that is flattened to a line.
void PicturePaint(const CRV_DrawSurface& surface, cairo_surface_t* pixels,
                  const CRV_Matrix3& placement, CRV_Point size);
