#include "toolkit/drawing/ruler_scale.h"

#include <string>

#include "document/object/object_defaults.h"

RulerScale GetRulerScale(MatUnits units, double zoom) {
    constexpr double kCentimetresPerInch = 2.54, kClosest = 3;  // pixels between two ticks
    const double inch = zoom * InternalUnitsPerInch;
    RulerScale scale{inch, 4, 1, 1};
    if (units != MatUnits::Inches)
        scale = {inch / kCentimetresPerInch, zoom >= 2 ? 10 : 5,
                 units == MatUnits::Millimetres ? 10 : 1, kCentimetresPerInch};
    if (scale.pixels_per_unit < kClosest)
        scale = {scale.pixels_per_unit * 10, 10, scale.number_step * 10, scale.units_per_inch / 10};
    while (scale.ticks_per_unit > 1 && scale.pixels_per_unit / scale.ticks_per_unit < kClosest)
        scale.ticks_per_unit /= 2;
    return scale;
}

int GetNumberStride(const CRV_DrawSurface& surface, const RulerScale& scale, double highest) {
    constexpr double kApart = 4;
    const std::string widest = std::to_string(static_cast<int>(highest) * scale.number_step);
    cairo_text_extents_t size;
    cairo_text_extents(surface.Cairo(), widest.c_str(), &size);
    const double needed = size.width + kApart;
    for (const int stride : {1, 2, 5, 10, 20})
        if (stride * scale.pixels_per_unit >= needed) return stride;
    return 50;
}
