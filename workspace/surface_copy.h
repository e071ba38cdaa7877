#pragma once

#include "foundation/draw_surface.h"
#include "workspace/pixel_rects.h"

// Copies places from one surface to another of the same size, scale and format, pixel by pixel:
// where the screen's scale cuts a pixel in two, it is copied whole.
void CopySurface(const CRV_DrawSurface& from, const CRV_DrawSurface& to, const CRV_IntRect& place);
void CopySurface(const CRV_DrawSurface& from, const CRV_DrawSurface& to, const PixelRects& places);
