/*
 * Carries pixels between cairo image surfaces and CRV_Image. Cairo keeps blue first and colours
 * weighted by alpha, the image red first and colours unweighted, so both directions swap and
 * convert. PixelsOf gives access to the surface's memory for both. Thumbnails take another way,
 * through a PNG in memory.
 */
#include "raster/surface_image.h"

#include <algorithm>

#include "raster/alpha.h"
#include "raster/image_filter.h"
#include "raster/png_codec.h"

namespace {

constexpr int kThumbnailWidth = 240;

// The bytes of an image surface: blue, green, red, alpha.
struct SurfacePixels {
    // Belongs to the surface, and is valid only as long as that lives.
    std::uint8_t* data = nullptr;
    int width = 0;
    int height = 0;
    // Bytes from one row to the next, which may be more than four times the width.
    std::ptrdiff_t stride = 0;
    // False for RGB24, whose fourth byte means nothing and must not be read as alpha.
    bool has_alpha = false;
};

SurfacePixels PixelsOf(const CRV_DrawSurface& surface) {
    cairo_surface_t* target = surface.surface.get();
    if (target == nullptr || cairo_surface_get_type(target) != CAIRO_SURFACE_TYPE_IMAGE) return {};
    const cairo_format_t format = cairo_image_surface_get_format(target);
    if (format != CAIRO_FORMAT_ARGB32 && format != CAIRO_FORMAT_RGB24) return {};
    // Finishes pending drawing, so that the memory holds all of it before it is touched directly.
    cairo_surface_flush(target);
    return {cairo_image_surface_get_data(target), cairo_image_surface_get_width(target),
            cairo_image_surface_get_height(target), cairo_image_surface_get_stride(target),
            format == CAIRO_FORMAT_ARGB32};
}

// Rounds down: 200 at alpha 128 gives 100.
std::uint8_t Weighted(int channel, int alpha) {
    return static_cast<std::uint8_t>(channel * alpha / 255);
}

}  // namespace

bool DrawSurfaceToImage(CRV_Image& image, const CRV_DrawSurface& surface) {
    image.Clear();
    const SurfacePixels from = PixelsOf(surface);
    // A surface without pixels to reach counts as done, with the image left empty.
    if (from.data == nullptr || !image.SetPixels(32, from.width, from.height)) return true;
    for (int y = 0; y < from.height; ++y) {
        const std::uint8_t* pixel = from.data + y * from.stride;
        std::uint8_t* to = image.Row(y);
        for (int x = 0; x < from.width; ++x, pixel += 4, to += 4) {
            const int alpha = from.has_alpha ? pixel[3] : 255;
            // Colours weighted by 0 hold nothing that could be won back.
            if (alpha == 0) continue;
            to[0] = WithoutAlphaWeight(pixel[2], alpha);
            to[1] = WithoutAlphaWeight(pixel[1], alpha);
            to[2] = WithoutAlphaWeight(pixel[0], alpha);
            to[3] = static_cast<std::uint8_t>(alpha);
        }
    }
    return true;
}

void DrawSurfaceDrawImage(const CRV_Image& image, const CRV_DrawSurface& surface, int x, int y,
                          bool bottom_up) {
    const SurfacePixels to = PixelsOf(surface);
    if (to.data == nullptr || image.IsEmpty()) return;
    const int step = image.BytesPerPixel();
    const int first_column = std::max(0, -x);
    const int first_row = std::max(0, -y);
    // Clips to the surface: 20 columns put at x = 90 on a width of 100 end at column 10. Counting
    // in 64 bits keeps the subtraction from overflowing when x is far below zero.
    const int end_column =
        static_cast<int>(std::min<std::int64_t>(image.width, std::int64_t{to.width} - x));
    const int end_row =
        static_cast<int>(std::min<std::int64_t>(image.height, std::int64_t{to.height} - y));
    for (int row = first_row; row < end_row; ++row) {
        // Here `row` counts from the top on the surface. Bottom up, with 5 rows, row 0 takes the
        // stored row 4.
        const std::uint8_t* from =
            image.Row(bottom_up ? image.height - 1 - row : row) + first_column * step;
        std::uint8_t* pixel = to.data + (y + row) * to.stride + (x + first_column) * 4;
        for (int column = first_column; column < end_column; ++column, from += step, pixel += 4) {
            const int alpha = step == 4 ? from[3] : 255;
            pixel[0] = Weighted(from[2], alpha);
            pixel[1] = Weighted(from[1], alpha);
            pixel[2] = Weighted(from[0], alpha);
            pixel[3] = static_cast<std::uint8_t>(alpha);
        }
    }
    // Cairo has to be told that its memory was changed from outside.
    cairo_surface_mark_dirty(surface.surface.get());
}

bool DrawSurfaceWriteThumbnailPng(const CRV_DrawSurface& surface, const std::string& path) {
    std::vector<std::uint8_t> png;
    CRV_ImagePng image;
    if (!DrawSurfaceEncodePng(surface, png) || !DecodePngMemory(png, image)) return false;
    if (image.width != kThumbnailWidth) {
        const auto height =
            static_cast<int>(std::int64_t{image.height} * kThumbnailWidth / image.width);
        // The height keeps the proportions but never falls to 0: 1000 by 3 would give 0, and
        // becomes 1.
        image.Resize(kThumbnailWidth, std::max(1, height), false);
        const CRV_ImageFilterSharpen sharpen;
        for (int pass = 0; pass < 3; ++pass) sharpen.Apply(image);
    }
    return WriteImagePngFile(image, path);
}
