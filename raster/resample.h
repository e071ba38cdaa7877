#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "foundation/point.h"

// Scales pixels from the size of the one rectangle to that of the other, first along the rows, then
// along the columns, each new pixel a weighted mean of those it covers. Empty when both sizes are
// the same, or when the pixels don't fill the source rectangle.
[[nodiscard]] std::vector<std::uint8_t> ResampleTwoPass(std::span<const std::uint8_t> pixels,
                                                        const CRV_IntRect& source,
                                                        const CRV_IntRect& target,
                                                        int bits_per_pixel);
