#include "objects/pictures/picture_painting.h"

#include <algorithm>
#include <cmath>

#include "raster/image.h"
#include "raster/surface_image.h"

std::shared_ptr<CRV_DrawSurface> PictureMakeSurface(const CRV_Image& picture) {
    auto surface = std::make_shared<CRV_DrawSurface>();
    if (picture.IsEmpty() ||
        !DrawSurfaceCreate(*surface, picture.width, picture.height, DrawSurfaceKind::Image))
        return nullptr;
    DrawSurfaceDrawImage(picture, *surface, 0, 0, false);
    return surface;
}

namespace {

cairo_matrix_t ToCairo(const CRV_Matrix3& matrix) {
    return {matrix[0], matrix[1], matrix[3], matrix[4], matrix[6], matrix[7]};
}

}  // namespace

std::shared_ptr<CRV_DrawSurface> PictureReduceSurface(std::shared_ptr<CRV_DrawSurface> pixels,
                                                      int longer_side) {
    constexpr double kAlmost = 0.99;
    if (!pixels) return pixels;
    const double share =
        static_cast<double>(longer_side) / std::max(pixels->Width(), pixels->Height());
    if (share > kAlmost) return pixels;
    auto reduced = std::make_shared<CRV_DrawSurface>();
    const int width = std::max(1, static_cast<int>(std::round(pixels->Width() * share)));
    const int height = std::max(1, static_cast<int>(std::round(pixels->Height() * share)));
    if (!DrawSurfaceCreate(*reduced, width, height, DrawSurfaceKind::Image)) return pixels;
    PicturePaint(*reduced, pixels->surface.get(), {},
                 {static_cast<double>(width), static_cast<double>(height)});
    return reduced;
}

CRV_Point PictureDotsPerUnit(const CRV_DrawSurface& surface, const CRV_Matrix3& placement) {
    const cairo_matrix_t placed = ToCairo(placement);
    cairo_matrix_t to_device;
    cairo_get_matrix(surface.Cairo(), &to_device);
    cairo_matrix_multiply(&to_device, &placed, &to_device);
    double real_x = 1, real_y = 1;
    cairo_surface_get_device_scale(cairo_get_target(surface.Cairo()), &real_x, &real_y);
    return {std::hypot(to_device.xx, to_device.yx) * real_x,
            std::hypot(to_device.xy, to_device.yy) * real_y};
}

void PicturePaint(const CRV_DrawSurface& surface, cairo_surface_t* pixels,
                  const CRV_Matrix3& placement, CRV_Point size) {
    const double area = placement[0] * placement[4] - placement[1] * placement[3];
    if (!pixels || !std::isfinite(area) || !(std::abs(area) > 1e-12)) return;
    const cairo_matrix_t matrix = ToCairo(placement);
    cairo_t* const cairo = surface.Cairo();
    cairo_save(cairo);
    cairo_transform(cairo, &matrix);
    cairo_scale(cairo, size.x / cairo_image_surface_get_width(pixels),
                size.y / cairo_image_surface_get_height(pixels));
    cairo_set_source_surface(cairo, pixels, 0, 0);
    // Sharp edges, however large it is.
    cairo_pattern_set_extend(cairo_get_source(cairo), CAIRO_EXTEND_PAD);
    cairo_rectangle(cairo, 0, 0, cairo_image_surface_get_width(pixels),
                    cairo_image_surface_get_height(pixels));
    cairo_fill(cairo);
    cairo_restore(cairo);
}
