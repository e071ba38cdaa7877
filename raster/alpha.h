#pragma once

#include <algorithm>
#include <cstdint>

// A colour level as it was before it was weighted by its alpha; alpha is not 0.
inline std::uint8_t WithoutAlphaWeight(int level, int alpha) {
    return static_cast<std::uint8_t>(std::min(255, (level * 255 + alpha / 2) / alpha));
}
