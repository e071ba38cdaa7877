#pragma once

#include <memory>

#include "foundation/draw_surface.h"
#include "foundation/point.h"

class CRV_VexoObjectImage;

// The pixels that paper shows of a picture, at least two for each of its `dots` across and down
// where it has them. Those of the pictures that the page shows next are read at the same time. None
// for a lost picture, and where there is no memory for it.
[[nodiscard]] std::shared_ptr<CRV_DrawSurface> GetPrintedPixels(const CRV_VexoObjectImage& image,
                                                                const CRV_DrawSurface& surface,
                                                                CRV_Point dots);
