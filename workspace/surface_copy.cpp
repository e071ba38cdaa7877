#include "workspace/surface_copy.h"

#include <algorithm>
#include <cmath>
#include <cstring>

void CopySurface(const CRV_DrawSurface& from, const CRV_DrawSurface& to, const CRV_IntRect& place) {
    cairo_surface_t* const source = from.surface.get();
    cairo_surface_t* const target = to.surface.get();
    if (source == nullptr || target == nullptr) return;
    cairo_surface_flush(source);
    cairo_surface_flush(target);
    const int width =
        std::min(cairo_image_surface_get_width(source), cairo_image_surface_get_width(target));
    const int height =
        std::min(cairo_image_surface_get_height(source), cairo_image_surface_get_height(target));
    double scale = 1, scale_y = 1;
    cairo_surface_get_device_scale(target, &scale, &scale_y);
    const int left = std::clamp(static_cast<int>(std::floor(place.left * scale)), 0, width);
    const int right = std::clamp(static_cast<int>(std::ceil(place.right * scale)), left, width);
    const int top = std::clamp(static_cast<int>(std::floor(place.top * scale)), 0, height);
    const int bottom = std::clamp(static_cast<int>(std::ceil(place.bottom * scale)), top, height);
    if (left == right || top == bottom) return;

    constexpr int kPixelBytes = 4;
    const int source_row = cairo_image_surface_get_stride(source);
    const int target_row = cairo_image_surface_get_stride(target);
    const unsigned char* const read = cairo_image_surface_get_data(source) + left * kPixelBytes;
    unsigned char* const write = cairo_image_surface_get_data(target) + left * kPixelBytes;
    for (int y = top; y < bottom; ++y) {
        std::memcpy(write + static_cast<std::ptrdiff_t>(y) * target_row,
                    read + static_cast<std::ptrdiff_t>(y) * source_row,
                    static_cast<std::size_t>(right - left) * kPixelBytes);
    }
    cairo_surface_mark_dirty(target);
}

void CopySurface(const CRV_DrawSurface& from, const CRV_DrawSurface& to, const PixelRects& places) {
    for (const CRV_IntRect& place : places) CopySurface(from, to, place);
}
