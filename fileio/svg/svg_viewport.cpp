#include "fileio/svg/svg_viewport.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

double SvgViewport::Measure(SvgLength length, Side side) const {
    constexpr double kFontSize = 16;
    const auto [width, height] = size;
    switch (length.unit) {
        case SvgUnit::Px:
            return length.value;
        case SvgUnit::Em:
            return length.value * kFontSize;
        case SvgUnit::Ex:
            return length.value * kFontSize / 2;
        case SvgUnit::Percent:
            return length.value / 100 *
                   (side == Side::Across ? width
                    : side == Side::Down ? height
                                         : std::hypot(width, height) / std::numbers::sqrt2);
        default:
            return SvgLengthInInches(length, 1).value_or(0) * units_per_inch;
    }
}

CRV_Point SvgViewport::MeasureOrigin(std::string_view text) const {
    if (text.empty()) return {};
    const auto gap = std::ranges::find_if(text, IsSvgSpace);
    std::string_view x(text.begin(), gap), y = TrimSvg({gap, text.end()});
    y = y.substr(0, y.find(' '));  // a third one is the depth
    const auto is_one_of = [](std::string_view word, std::string_view a, std::string_view b) {
        return IsSvgWord(word, a) || IsSvgWord(word, b);
    };
    if (is_one_of(x, "top", "bottom") || is_one_of(y, "left", "right")) std::swap(x, y);
    const auto measure = [&](std::string_view word, Side side) {
        constexpr SvgLength kCentre{50, SvgUnit::Percent}, kEnd{100, SvgUnit::Percent};
        if (is_one_of(word, "left", "top")) return 0.0;
        const SvgLength usual = is_one_of(word, "right", "bottom") ? kEnd : kCentre;
        return Measure(ParseSvgLength(word).value_or(usual), side);
    };
    return {measure(x, Side::Across), measure(y, Side::Down)};
}
