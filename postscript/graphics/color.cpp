/*
 * Converts colours between red, green and blue and two other models, each function working from
 * its argument alone. Nothing is clamped, so parts outside 0 to 1 go through the same arithmetic.
 */
#include "postscript/graphics/color.h"

#include <algorithm>

#include "postscript/language/object.h"

PsColor HsbToRgb(const PsHsbColor& color) {
    const auto [hue, s, v] = color;
    if (s == 0) return {v, v, v};
    // Hue 1 is the same as hue 0 and would otherwise fall past the last sector. Hue 0.5 with s and
    // v at 1 gives sector 3 and f 0, hence {0, 1, 1}.
    const double sector = hue == 1 ? 0 : hue * 6;
    const std::int32_t i = PsTruncate(sector);
    const double f = sector - i;
    const double p = v * (1 - s), q = v * (1 - s * f), t = v * (1 - s * (1 - f));
    switch (i) {
        case 0:
            return {v, t, p};
        case 1:
            return {q, v, p};
        case 2:
            return {p, v, t};
        case 3:
            return {p, q, v};
        case 4:
            return {t, p, v};
        default:
            return {v, p, q};
    }
}

PsHsbColor RgbToHsb(const PsColor& color) {
    const auto [r, g, b] = color;
    const double largest = std::max({r, g, b});
    const double range = largest - std::min({r, g, b});
    if (range == 0) return {0, 0, largest};
    double hue = 0;
    if (r == largest) {
        hue = (g - b) / range;
    } else if (g == largest) {
        hue = (b - r) / range + 2;
    } else {
        hue = (r - g) / range + 4;
    }
    // When blue exceeds green in a reddish colour the hue is negative: {1, 0, 0.5} gives -0.5,
    // which becomes 5.5 / 6.
    return {(hue < 0 ? hue + 6 : hue) / 6, largest == 0 ? 0 : range / largest, largest};
}

PsColor CmykToRgb(const PsCmykColor& color) {
    const auto part = [&](double ink) { return (1 - color.black) * (1 - ink); };
    return {part(color.cyan), part(color.magenta), part(color.yellow)};
}

PsCmykColor RgbToCmyk(const PsColor& color) {
    const double black = 1 - std::max({color.red, color.green, color.blue});
    // Full black would divide 0 by 0 below. {0.5, 0.25, 0} gives black 0.5 and inks 0, 0.5 and 1.
    if (black == 1) return {0, 0, 0, 1};
    const auto ink = [&](double part) { return (1 - part - black) / (1 - black); };
    return {ink(color.red), ink(color.green), ink(color.blue), black};
}
