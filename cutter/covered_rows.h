#pragma once

#include <compare>
#include <vector>

#include "document/outline/sub_path.h"

// Cells in a row that a line covers; the last one lies just before `to`.
struct CoveredSpan {
    int line;  // its place in the list
    int from, to;

    auto operator<=>(const CoveredSpan&) const = default;
};

// What a pen goes along. Fine curves and the tiny lines of CAD programs get no more points than it
// needs, and lines of many metres larger steps.
using PenWay = std::vector<CRV_Point>;
[[nodiscard]] PenWay GetPenWay(const CRV_VexoSubPath& line);

// The sheet from top to bottom in rows of small cells, as if the lines were drawn with so wide a
// pen, in internal units: what is narrower between two lines holds nothing. The last row is empty.
// The more there is to cut, the larger are the cells.
[[nodiscard]] std::vector<std::vector<CoveredSpan>> FindCoveredRows(
    const std::vector<PenWay>& lines, double pen);
