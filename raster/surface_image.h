#pragma once

#include <string>

#include "foundation/draw_surface.h"
#include "raster/image.h"

// Makes the image a 32-bit copy of what is drawn; empty for a surface without pixels of its own.
bool DrawSurfaceToImage(CRV_Image& image, const CRV_DrawSurface& surface);

// Puts the image's pixels, alpha included, in place of the surface's; what reaches past its edges
// is left out. `bottom_up` is for pictures whose last row is the top one.
void DrawSurfaceDrawImage(const CRV_Image& image, const CRV_DrawSurface& surface, int x, int y,
                          bool bottom_up);

// Writes what is drawn as a small picture, 240 pixels wide.
[[nodiscard]] bool DrawSurfaceWriteThumbnailPng(const CRV_DrawSurface& surface,
                                                const std::string& path);
