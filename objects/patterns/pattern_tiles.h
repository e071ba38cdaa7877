#pragma once

#include <memory>

#include "document/object/object_settings.h"
#include "foundation/draw_surface.h"
#include "foundation/point.h"

enum class TileSource { Thumbnail, FullSize };

// The tiles of a pattern repeat in cells of one, two or four, depending on what is mirrored and
// shifted. A cell has as many pixels as the surface has for it; the same one serves all fills that
// look alike. None without a picture.
[[nodiscard]] std::shared_ptr<CRV_DrawSurface> PatternFillRenderTiles(
    const CRV_VexoPatternFill& fill, const CRV_DrawSurface& surface, TileSource source);

// Paints the cells side by side over all that isn't clipped. The box is that of the filled object:
// tiles start at its corner and turn about its centre.
void PatternFillPaint(const CRV_VexoPatternFill& fill, const CRV_DrawSurface& surface,
                      const CRV_DrawSurface& cell, const CRV_Bounds& box);
