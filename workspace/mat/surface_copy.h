#pragma once

#include "foundation/draw_surface.h"
#include "workspace/mat/pixel_rects.h"

// Pixel by pixel, between surfaces of the same size, scale and format. Where the screen's scale
// cuts a pixel in two, it is copied whole.
void CopySurface(const CRV_DrawSurface& from, const CRV_DrawSurface& to, const CRV_IntRect& place);
void CopySurface(const CRV_DrawSurface& from, const CRV_DrawSurface& to, const PixelRegion& places);

// Moves the picture within its surface; what comes in from outside is left as it was. False when
// the screen's scale makes no whole pixels of the way.
[[nodiscard]] bool ShiftSurface(const CRV_DrawSurface& surface, int dx, int dy);
// The places where two surfaces differ, roughly.
[[nodiscard]] PixelRegion FindDifferences(const CRV_DrawSurface& a, const CRV_DrawSurface& b);
