#include "objects/pictures/picture_painting.h"

#include <algorithm>
#include <cmath>

#include "document/object/object.h"
#include "raster/image.h"
#include "raster/surface_image.h"

std::shared_ptr<CRV_DrawSurface> PictureMakeSurface(const CRV_Image& picture) {
    // A side that comes near to 32,767 isn't painted in every size.
    constexpr int kLongestSide = 30'000;
    if (std::max(picture.width, picture.height) > kLongestSide)
        return PictureMakeSurface(picture.Reduced(kLongestSide));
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

cairo_matrix_t ToDots(const CRV_DrawSurface& surface, const CRV_Matrix3& placement = {}) {
    const cairo_matrix_t placed = ToCairo(placement);
    cairo_matrix_t matrix;
    cairo_get_matrix(surface.Cairo(), &matrix);
    cairo_matrix_multiply(&matrix, &placed, &matrix);
    double real_x = 1, real_y = 1;
    cairo_surface_get_device_scale(cairo_get_target(surface.Cairo()), &real_x, &real_y);
    const cairo_matrix_t real{real_x, 0, 0, real_y, 0, 0};
    cairo_matrix_multiply(&matrix, &matrix, &real);
    return matrix;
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
    return cairo_status(reduced->Cairo()) == CAIRO_STATUS_SUCCESS ? reduced : pixels;
}

CRV_Point PictureDotsPerUnit(const CRV_DrawSurface& surface, const CRV_Matrix3& placement) {
    const cairo_matrix_t matrix = ToDots(surface, placement);
    return {std::hypot(matrix.xx, matrix.yx), std::hypot(matrix.xy, matrix.yy)};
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

std::optional<PlacedFrame> PlaceOnDots(const CRV_DrawSurface& surface, const CRV_Matrix3& placement,
                                       CRV_Point size) {
    constexpr double kMostDots = 2048, kFine = 1 << 12;
    const cairo_matrix_t matrix = ToDots(surface, placement);
    CRV_Bounds box = EmptyBounds;
    for (const CRV_Point corner : {CRV_Point{0, 0}, {size.x, 0}, {0, size.y}, size}) {
        double x = corner.x, y = corner.y;
        cairo_matrix_transform_point(&matrix, &x, &y);
        BoundsExtend(box, x, y);
    }
    const CRV_Point corner{std::floor(box.min_x) - 1, std::floor(box.min_y) - 1};
    const double width = std::ceil(box.max_x) + 1 - corner.x;
    const double height = std::ceil(box.max_y) + 1 - corner.y;
    if (!(width <= kMostDots && height <= kMostDots)) return std::nullopt;
    const auto fine = [](double value) { return std::llround(value * kFine); };
    // Compared by whole sides: the rounding errors of single pixels would add up.
    return PlacedFrame{
        {{fine(matrix.xx * size.x), fine(matrix.yx * size.x), fine(matrix.xy * size.y),
          fine(matrix.yy * size.y), fine(matrix.x0 - corner.x), fine(matrix.y0 - corner.y)},
         static_cast<int>(width),
         static_cast<int>(height)},
        corner};
}

std::shared_ptr<CRV_DrawSurface> PaintDots(
    const CRV_DrawSurface& surface, const PlacedFrame& frame,
    const std::function<void(const CRV_DrawSurface&)>& paint) {
    auto dots = std::make_shared<CRV_DrawSurface>();
    if (!DrawSurfaceCreate(*dots, frame.dots.width, frame.dots.height, DrawSurfaceKind::Image))
        return nullptr;
    cairo_matrix_t matrix = ToDots(surface);
    matrix.x0 -= frame.corner.x;
    matrix.y0 -= frame.corner.y;
    cairo_set_matrix(dots->Cairo(), &matrix);
    cairo_set_antialias(dots->Cairo(), cairo_get_antialias(surface.Cairo()));
    paint(*dots);
    return cairo_status(dots->Cairo()) == CAIRO_STATUS_SUCCESS ? dots : nullptr;
}

void CopyDots(const CRV_DrawSurface& dots, const CRV_DrawSurface& surface,
              const PlacedFrame& frame) {
    cairo_t* const cairo = surface.Cairo();
    cairo_save(cairo);
    cairo_matrix_t back = ToDots(surface), now;
    cairo_get_matrix(cairo, &now);
    cairo_matrix_invert(&back);
    cairo_matrix_multiply(&back, &back, &now);
    cairo_set_matrix(cairo, &back);
    cairo_set_source_surface(cairo, dots.surface.get(), frame.corner.x, frame.corner.y);
    cairo_pattern_set_filter(cairo_get_source(cairo), CAIRO_FILTER_NEAREST);
    cairo_paint(cairo);
    cairo_restore(cairo);
}
