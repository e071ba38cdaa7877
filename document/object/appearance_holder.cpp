#include "document/object/appearance_holder.h"

#include "foundation/files.h"

void AppearanceHolderReset(AppearanceHolder& holder) {
    holder = {};
}

void SetFillPatternCopy(AppearanceHolder& holder, const CRV_VexoPatternFill* fill) {
    holder.pattern_fill.reset();
    if (fill && !fill->source_path.empty() && FileExists(fill->source_path)) {
        holder.pattern_fill = *fill;
    }
}

void SetStrokePenCopy(AppearanceHolder& holder, const CRV_VexoStrokePen* pen) {
    holder.stroke_pen = pen ? std::optional(*pen) : std::nullopt;
}
