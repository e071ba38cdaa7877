#pragma once

#include <compare>
#include <span>
#include <vector>

#include "document/outline/sub_path.h"

// Cells in a row that a line covers; the last one lies just before `to`.
struct CoveredSpan {
    int line;  // its place in the list
    int from, to;

    auto operator<=>(const CoveredSpan&) const = default;
};

// The sheet from top to bottom in rows of small cells, as if the lines were drawn with so wide a
// pen, in internal units: what is narrower between two lines holds nothing. The last row is empty.
// The more there is to cut, the larger are the cells.
[[nodiscard]] std::vector<std::vector<CoveredSpan>> FindCoveredRows(
    std::span<const CRV_VexoSubPath* const> lines, double pen);
