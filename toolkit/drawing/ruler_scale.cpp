#include "toolkit/drawing/ruler_scale.h"

#include <string>

#include "document/object/object_defaults.h"

RulerScale GetRulerScale(MatUnits units, double zoom) {
    constexpr double kCentimetresPerInch = 2.54;
    const double inch = zoom * InternalUnitsPerInch;
    if (units == MatUnits::Inches) return {inch, 4, 1, 1};
    return {inch / kCentimetresPerInch, zoom >= 2 ? 10 : 5, units == MatUnits::Millimetres ? 10 : 1,
            kCentimetresPerInch};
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
