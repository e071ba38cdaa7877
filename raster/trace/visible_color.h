#pragma once

#include <cstdint>

struct PaletteColor {
    std::uint8_t red = 0;
    std::uint8_t green = 0;
    std::uint8_t blue = 0;

    [[nodiscard]] int Brightness() const { return red + green + blue; }
    friend bool operator==(const PaletteColor&, const PaletteColor&) = default;
};

// The colour of a pixel of three or four bytes, as it counts in tracing: what can't be seen is
// white, whatever colour it hides.
[[nodiscard]] inline PaletteColor VisibleColor(const std::uint8_t* pixel, int bytes) {
    if (bytes == 4 && pixel[3] == 0) return {0xFF, 0xFF, 0xFF};
    return {pixel[0], pixel[1], pixel[2]};
}
