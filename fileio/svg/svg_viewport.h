#pragma once

#include <string_view>

#include "fileio/svg/svg_values.h"
#include "foundation/matrix.h"

// A place that a drawing fills: the page, or a drawing inside it.
struct SvgViewport {
    CRV_Point size;         // in the units that its elements use
    double units_per_inch;  // of the same

    enum class Side { Across, Down, Both };
    // In the same units. Percents are of that side.
    [[nodiscard]] double Measure(SvgLength length, Side side) const;
    // What a "transform-origin" says: two lengths, or sides in any order.
    [[nodiscard]] CRV_Point MeasureOrigin(std::string_view text) const;
};
