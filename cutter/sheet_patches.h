#pragma once

#include <cstdint>
#include <vector>

#include "cutter/covered_rows.h"

// A part of the sheet that the same lines cover, or none.
struct SheetPatch {
    std::vector<int> lines;        // by their places in the list
    std::int64_t size = 0;         // in cells, where lines are
    std::vector<int> beside = {};  // other patches
};

// The first one is the paper around all lines. Lines are as wide as the pen: what is narrower
// between two of them holds nothing.
[[nodiscard]] std::vector<SheetPatch> FindSheetPatches(const std::vector<PenWay>& lines,
                                                       double pen);
