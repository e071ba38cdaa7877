#pragma once

#include <cstdint>

// A colour as objects keep and store it: red in the lowest byte, then green, then blue.
using ObjectColor = std::uint32_t;

[[nodiscard]] constexpr int ColorRed(ObjectColor color) {
    return static_cast<int>(color & 0xFF);
}
[[nodiscard]] constexpr int ColorGreen(ObjectColor color) {
    return static_cast<int>((color >> 8) & 0xFF);
}
[[nodiscard]] constexpr int ColorBlue(ObjectColor color) {
    return static_cast<int>((color >> 16) & 0xFF);
}
[[nodiscard]] constexpr ObjectColor MakeObjectColor(int red, int green, int blue) {
    return static_cast<ObjectColor>((red & 0xFF) | (green & 0xFF) << 8 | (blue & 0xFF) << 16);
}
