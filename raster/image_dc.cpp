// Pictures on their way into device contexts and bitmaps.

#include "platform/drawing/bitmap.h"
#include "raster/image.h"

namespace {

void Draw(const CRV_Image& image, HDC dc, int x, int y, bool blend) {
    if (image.IsEmpty()) return;
    // Points into the picture's own pixels, in its own row order; nothing is copied here.
    const PixelRows rows{.pixels = image.pixels.data(),
                         .width = image.width,
                         .height = image.height,
                         .row_bytes = static_cast<int>(image.RowBytes()),
                         .bits_per_pixel = image.bits_per_pixel,
                         .bottom_up = image.IsBottomUp()};
    DrawPixels(dc, x, y, rows, blend);
}

}  // namespace

void CRV_Image::BlendToDc(HDC dc, int x, int y) const {
    // Only 32-bit pixels have an alpha to blend by.
    Draw(*this, dc, x, y, bits_per_pixel == 32);
}

void CRV_Image::CopyToDc(HDC dc, int x, int y) const {
    Draw(*this, dc, x, y, false);
}

HBITMAP ImageCreateDib(const CRV_Image& image, HDC dc, bool top_down) {
    if (image.IsEmpty()) return nullptr;
    // A negative height is the sign for a bitmap whose rows run from the top.
    const BITMAPINFOHEADER header{.biWidth = image.width,
                                  .biHeight = top_down ? -image.height : image.height,
                                  .biBitCount = 24};
    std::uint8_t* bits = nullptr;
    HBITMAP bitmap = CreateDIBSection(dc, header, &bits);
    if (bitmap == nullptr || bits == nullptr) return bitmap;

    // Bitmap rows are padded to a multiple of 4 bytes: 5 pixels take 15 bytes and fill 16.
    const std::size_t row_bytes = (static_cast<std::size_t>(image.width) * 3 + 3) / 4 * 4;
    // The row order is reversed when picture and bitmap run in opposite directions, which is when
    // both flags are true or both false.
    const bool turned = top_down == image.IsBottomUp();
    for (int y = 0; y < image.height; ++y) {
        const int row = turned ? image.height - 1 - y : y;
        std::uint8_t* to = bits + static_cast<std::size_t>(row) * row_bytes;
        const std::uint8_t* from = image.Row(y);
        for (int x = 0; x < image.width; ++x, to += 3, from += image.BytesPerPixel()) {
            // Bitmaps keep blue first. An alpha in the source is left out.
            to[0] = from[2];
            to[1] = from[1];
            to[2] = from[0];
        }
    }
    return bitmap;
}
