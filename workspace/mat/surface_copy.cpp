/*
 * Copies, shifts and compares image surfaces directly in their memory. Pixels gathers a surface's
 * data pointer, size, row length and scale, and the functions use it to turn window pixels into
 * device pixels. Functions that write mark the surface as dirty afterwards, so that cairo takes
 * notice of the new bytes. The surfaces must be image surfaces with four bytes to a pixel.
 */
#include "workspace/mat/surface_copy.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

constexpr int kPixelBytes = 4;

// The bytes behind a surface, and how many of its pixels make one of the window's.
struct Pixels {
    explicit Pixels(const CRV_DrawSurface& surface) : target(surface.surface.get()) {
        // Drawing that cairo still holds back must reach the memory before the bytes are read or
        // written.
        cairo_surface_flush(target);
        data = cairo_image_surface_get_data(target);
        width = cairo_image_surface_get_width(target);
        height = cairo_image_surface_get_height(target);
        row = cairo_image_surface_get_stride(target);
        double scale_y = 1;
        cairo_surface_get_device_scale(target, &scale, &scale_y);
    }
    [[nodiscard]] unsigned char* At(int x, int y) const {
        // Rows are found by the stride, which can be longer than the width times four. The product
        // is widened so that it can't overflow an int.
        return data + static_cast<std::ptrdiff_t>(y) * row + x * kPixelBytes;
    }

    cairo_surface_t* target;
    unsigned char* data;
    int width, height, row;
    double scale = 1;
};

std::size_t Bytes(int pixels) {
    return static_cast<std::size_t>(pixels) * kPixelBytes;
}

}  // namespace

void CopySurface(const CRV_DrawSurface& from, const CRV_DrawSurface& to, const CRV_IntRect& place) {
    if (!from.surface || !to.surface) return;
    const Pixels source(from), target(to);
    const int width = std::min(source.width, target.width);
    const int height = std::min(source.height, target.height);
    const double scale = target.scale;
    // At a scale of 1.5, a place from 1 to 3 covers 1.5 to 4.5 and copies columns 1 to 4. Since
    // right is never less than left, a place outside the surface gives zero bytes, not a negative
    // count.
    const int left = std::clamp(static_cast<int>(std::floor(place.left * scale)), 0, width);
    const int right = std::clamp(static_cast<int>(std::ceil(place.right * scale)), left, width);
    const int top = std::clamp(static_cast<int>(std::floor(place.top * scale)), 0, height);
    const int bottom = std::clamp(static_cast<int>(std::ceil(place.bottom * scale)), top, height);
    for (int y = top; y < bottom; ++y)
        std::memcpy(target.At(left, y), source.At(left, y), Bytes(right - left));
    cairo_surface_mark_dirty(target.target);
}

void CopySurface(const CRV_DrawSurface& from, const CRV_DrawSurface& to,
                 const PixelRegion& places) {
    for (const CRV_IntRect& place : places.GetRects()) CopySurface(from, to, place);
}

bool ShiftSurface(const CRV_DrawSurface& surface, int dx, int dy) {
    const Pixels pixels(surface);
    const double real_x = dx * pixels.scale, real_y = dy * pixels.scale;
    // At a scale of 1.5 a step of 1 is refused, while a step of 2 makes 3 device pixels. Nothing
    // has been changed at this point.
    if (real_x != std::trunc(real_x) || real_y != std::trunc(real_y)) return false;
    const int x = static_cast<int>(real_x), y = static_cast<int>(real_y);
    const int width = pixels.width - std::abs(x), height = pixels.height - std::abs(y);
    // The picture would leave the surface entirely, so there is nothing to keep.
    if (width <= 0 || height <= 0) return true;
    // Rows are taken in the order in which none is overwritten before its turn.
    for (int i = 0; i < height; ++i) {
        // With 10 rows and y = 2, rows 7 down to 0 go to 9 down to 2; with y = -3, rows 3 to 9 go
        // to 0 to 6.
        const int from = y > 0 ? height - 1 - i : i - y;
        // When y is 0, source and target share a row and may overlap, which memmove allows and
        // memcpy doesn't.
        std::memmove(pixels.At(std::max(x, 0), from + y), pixels.At(std::max(-x, 0), from),
                     Bytes(width));
    }
    cairo_surface_mark_dirty(pixels.target);
    return true;
}

// Compares in tiles of 32 device pixels and reports a whole tile for one differing byte. Both
// surfaces must have the same size, since only the first one's is used.
PixelRegion FindDifferences(const CRV_DrawSurface& a, const CRV_DrawSurface& b) {
    constexpr int kTile = 32;
    const Pixels first(a), second(b);
    std::vector<CRV_IntRect> different;
    const auto to_window = [&](int pixel) { return pixel / first.scale; };
    for (int top = 0; top < first.height; top += kTile) {
        for (int left = 0; left < first.width; left += kTile) {
            const int right = std::min(left + kTile, first.width);
            const int bottom = std::min(top + kTile, first.height);
            bool same = true;
            for (int y = top; y < bottom && same; ++y)
                same = std::memcmp(first.At(left, y), second.At(left, y), Bytes(right - left)) == 0;
            if (same) continue;
            // Tiles are rounded outward to window pixels: at 1.5 the first ends at 21.33, so 22,
            // and the next starts at 21. The region merges the overlap.
            different.push_back(PixelsAround(
                {to_window(left), to_window(top), to_window(right), to_window(bottom)}, 0));
        }
    }
    return PixelRegion(different);
}
