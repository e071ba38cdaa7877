#pragma once

#include <span>
#include <vector>

#include "cutter/cut_path_sorter.h"
#include "foundation/point.h"

// The order in which a machine goes from box to box: the nearest comes next, unless it lies too far
// off the sweep; then a new row or column begins. Gives places in the list.
[[nodiscard]] std::vector<int> SweepWalk(std::span<const CRV_Bounds> boxes,
                                         SweepDirection direction);

// How far the pen goes between two boxes, by their nearest sides and corners, with the offsets
// across and down that make this distance.
struct BoxDistance {
    double length = 0;
    double dx = 0, dy = 0;
};
[[nodiscard]] BoxDistance SorterBoxDistance(const CRV_Bounds& from, const CRV_Bounds& to);
