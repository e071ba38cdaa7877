/*
 * Paints an object's pattern fill in two steps, rendering a cell of tiles and then repeating it
 * over the object.
 */
#include "objects/patterns/pattern_object.h"

#include "document/object/object.h"
#include "objects/patterns/pattern_tiles.h"

void CRV_VexoObjectPattern::PaintTiles(CRV_DrawSurface& surface) {
    // Holding the cell keeps it alive between paintings; the full-size one for print is let go at
    // once.
    cell_ = PatternFillRenderTiles(fill_, surface, TileSource::Thumbnail);
    if (cell_) Paint(surface, *cell_);
}

void CRV_VexoObjectPattern::PaintForPrint(CRV_DrawSurface& surface) {
    const auto cell = PatternFillRenderTiles(fill_, surface, TileSource::FullSize);
    if (cell) Paint(surface, *cell);
}

void CRV_VexoObjectPattern::Paint(CRV_DrawSurface& surface, const CRV_DrawSurface& cell) const {
    PatternFillPaint(fill_, surface, cell, OutlineNodeBounds(owner_.DisplayedOutline()));
}
