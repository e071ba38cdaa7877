#pragma once

#include <cstdint>
#include <vector>

#include "raster/image.h"
#include "raster/trace/visible_color.h"

// A picture in a few colours.
struct QuantizedImage {
    std::vector<PaletteColor> palette;  // from the darkest to the lightest
    std::vector<std::uint8_t> index;    // which of them each pixel has, in rows from the top
};

// Finds the colours that stand for the picture best: as many as asked for, 1 to 255, or all that it
// has. How often a colour occurs counts, not where; but what only speckles a flat colour as a shade
// of it belongs to it, and leaves fewer. An empty picture has none.
[[nodiscard]] QuantizedImage QuantizeColors(const CRV_Image& image, int max_colors);
