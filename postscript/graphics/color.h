#pragma once

// Red, green and blue from 0 to 1; programs may leave that range.
struct PsColor {
    double red = 0;
    double green = 0;
    double blue = 0;
};

// What is painted with a gradient or a pattern.
inline constexpr PsColor kPsPatternColor{1, 1, 1};

struct PsHsbColor {
    double hue = 0;
    double saturation = 0;
    double brightness = 0;
};

struct PsCmykColor {
    double cyan = 0;
    double magenta = 0;
    double yellow = 0;
    double black = 0;
};

[[nodiscard]] PsColor HsbToRgb(const PsHsbColor& color);
[[nodiscard]] PsHsbColor RgbToHsb(const PsColor& color);
[[nodiscard]] PsColor CmykToRgb(const PsCmykColor& color);
[[nodiscard]] PsCmykColor RgbToCmyk(const PsColor& color);
