/*
 * Fits a drawing into a box by scaling and shifting the surface, and restores the surface when a
 * keeper goes out of scope. BoxFit neither saves the state nor sets the surface's own scale, so
 * its caller puts a DrawStateKeeper around it and uses the result.
 */
#include "document/outline/box_fit.h"

#include "document/object/object_defaults.h"

double BoxFit(CRV_DrawSurface& surface, const CRV_IntRect& box, CRV_Point position,
              CRV_Point size) {
    constexpr double units = InternalUnitsPerInch;
    const double width = size.x == 0 ? 1 : size.x;
    const double height = size.y == 0 ? 1 : size.y;
    const double box_width = box.Width() / units;
    const double box_height = box.Height() / units;
    double fit_width = box_width;
    double fit_height = box_width * height / width;
    // Too tall when fitted by width, so the height decides. A square inch in a box of 2 by 1
    // inches would be 2 high; it becomes 1 by 1.
    if (box_height < fit_height) {
        fit_width = box_height * width / height;
        fit_height = box_height;
    }
    const double scale = fit_width / width;
    // Returns before the surface is touched.
    if (!(scale > 0)) return 1;

    cairo_t* cairo = surface.Cairo();
    cairo_scale(cairo, scale, scale);
    cairo_translate(cairo, -(units * position.x - units * (box_width - fit_width) * 0.5 / scale),
                    -(units * position.y - units * (box_height - fit_height) * 0.5 / scale));
    cairo_translate(cairo, box.left / scale, box.top / scale);
    return scale;
}

DrawStateKeeper::DrawStateKeeper(CRV_DrawSurface& surface)
    : surface_(surface), scale_(surface.scale) {
    cairo_save(surface_.Cairo());
}

DrawStateKeeper::~DrawStateKeeper() {
    cairo_restore(surface_.Cairo());
    surface_.scale = scale_;
}
