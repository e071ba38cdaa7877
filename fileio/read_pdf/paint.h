#pragma once

#include <algorithm>
#include <cmath>

struct Paint {
    double color = 0;     // black
    bool is_ink = false;  // of a space in which 1 is full ink
    bool is_pattern = false;
};

inline double MakeColor(double red, double green, double blue) {
    const auto level = [](double value) { return std::floor(std::clamp(value, 0.0, 1.0) * 255); };
    return level(red) + 256 * level(green) + 65536 * level(blue);
}

inline double MakeInkColor(double cyan, double magenta, double yellow, double black) {
    if (black >= 1) return 0;
    const auto light = [black](double ink) { return 1 - (black + (1 - black) * ink); };
    return MakeColor(light(cyan), light(magenta), light(yellow));
}
