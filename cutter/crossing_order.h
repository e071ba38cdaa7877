#pragma once

#include <vector>

#include "cutter/outline_of_lines.h"

// In which order lines are cut that meet or cross each other: each, as far as there is a way, while
// the material beside it still holds.
struct CrossingOrder {
    std::vector<int> lines;     // from the first to the last
    std::vector<int> freed_by;  // the line that sets each area loose; -1 for outlines around all
};

// Lines for which it makes no difference keep the order of their places.
[[nodiscard]] CrossingOrder FindCrossingOrder(const OutlinesOfLines& outlines,
                                              const std::vector<int>& places);
