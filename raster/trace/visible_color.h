#pragma once

#include <cstdint>

struct PaletteColor {
    std::uint8_t red = 0;
    std::uint8_t green = 0;
    std::uint8_t blue = 0;

    [[nodiscard]] int Brightness() const { return red + green + blue; }
    friend bool operator==(const PaletteColor&, const PaletteColor&) = default;
};

// The colour of a pixel of three or four bytes, as it is seen on white paper.
[[nodiscard]] inline PaletteColor VisibleColor(const std::uint8_t* pixel, int bytes) {
    const int alpha = bytes == 4 ? pixel[3] : 255;
    const auto on_white = [alpha](int level) {
        return static_cast<std::uint8_t>(255 - (255 - level) * alpha / 255);
    };
    return {on_white(pixel[0]), on_white(pixel[1]), on_white(pixel[2])};
}
