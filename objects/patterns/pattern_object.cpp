#include "objects/patterns/pattern_object.h"

#include "document/object/object.h"
#include "objects/patterns/pattern_tiles.h"

void CRV_VexoObjectPattern::PaintTiles(CRV_DrawSurface& surface) {
    cell_ = PatternFillRenderTiles(fill_, surface, TileSource::Thumbnail);
    if (cell_) PatternFillPaint(fill_, surface, *cell_, owner_.bounds);
}

void CRV_VexoObjectPattern::PaintForPrint(CRV_DrawSurface& surface) {
    const auto cell = PatternFillRenderTiles(fill_, surface, TileSource::FullSize);
    if (cell) PatternFillPaint(fill_, surface, *cell, owner_.bounds);
}
