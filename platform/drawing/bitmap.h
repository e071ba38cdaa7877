#pragma once

#include <cstdint>

#include "platform/windows/window_types.h"

// Size and depth of a bitmap to be made. With a negative height the first row in memory is the
// top one, else the bottom one.
struct BITMAPINFOHEADER {
    LONG biWidth = 0;
    LONG biHeight = 0;
    WORD biBitCount = 24;  // 24 (blue, green, red) or 32 (blue, green, red, unused)
};

// A bitmap whose bytes the program reaches: rows are padded to four bytes, and what is drawn shows
// in the bytes and the other way round. `bits` may be null. Null on failure.
[[nodiscard]] HBITMAP CreateDIBSection(HDC dc, const BITMAPINFOHEADER& header, std::uint8_t** bits);
// A bitmap for pictures that go to the screen, as sharp as the screen is; its bytes stay hidden.
[[nodiscard]] HBITMAP CreateCompatibleBitmap(HDC dc, int width, int height);
// A bitmap of one bit a pixel.
[[nodiscard]] HBITMAP CreateMonochromeBitmap(int width, int height);

struct BITMAP {
    LONG bmWidth = 0;
    LONG bmHeight = 0;
    LONG bmWidthBytes = 0;
    WORD bmBitsPixel = 0;
    std::uint8_t* bmBits = nullptr;  // first byte in memory; null where the bytes are hidden
};
[[nodiscard]] bool GetObjectA(HBITMAP bitmap, BITMAP& out);

// Rows of a picture in memory: red, green, blue and, at 32 bits, straight alpha.
struct PixelRows {
    const std::uint8_t* pixels = nullptr;
    int width = 0;
    int height = 0;
    int row_bytes = 0;
    int bits_per_pixel = 24;
    bool bottom_up = false;
};
// Draws the picture with its top left corner at (x, y), one pixel for each logical one; `blend`
// lets what is below shine through by the alpha, else the colours replace it.
bool DrawPixels(HDC dc, int x, int y, const PixelRows& rows, bool blend);

// A picture of the resources as a bitmap; null when it is missing.
[[nodiscard]] HBITMAP LoadBitmap(int id);
