#pragma once

#include <optional>

#include "document/object/object_settings.h"

// The fill and the stroke that the user chose last, for the next object.
struct AppearanceHolder {
    FillType fill_type = FillType::Color;
    ObjectColor fill_color = 0;
    std::optional<CRV_VexoPatternFill> pattern_fill;
    StrokeType stroke_type = StrokeType::Color;
    ObjectColor stroke_color = 0;
    std::optional<CRV_VexoStrokePen> stroke_pen;
    bool text_is_drawn = false;  // so the cut type of the last text was chosen
};

void AppearanceHolderReset(AppearanceHolder& holder);
// Keeps a copy of a pattern whose picture is there; none drops it.
void SetFillPatternCopy(AppearanceHolder& holder, const CRV_VexoPatternFill* fill);
void SetStrokePenCopy(AppearanceHolder& holder, const CRV_VexoStrokePen* pen);
