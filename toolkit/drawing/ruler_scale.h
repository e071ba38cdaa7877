#pragma once

#include "document/project/document.h"
#include "foundation/draw_surface.h"

// How a ruler and the mat's border count in a unit, or in tens of it where a whole roll is seen.
struct RulerScale {
    double pixels_per_unit;
    int ticks_per_unit;
    int number_step;
    double units_per_inch;
};
[[nodiscard]] RulerScale GetRulerScale(MatUnits units, double zoom);

// How many units lie from one number to the next, so that numbers up to the highest one don't run
// into each other in the font selected now.
[[nodiscard]] int GetNumberStride(const CRV_DrawSurface& surface, const RulerScale& scale,
                                  double highest);
