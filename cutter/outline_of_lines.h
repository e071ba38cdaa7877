#pragma once

#include <span>
#include <vector>

#include "document/outline/sub_path.h"

// An outline that was drawn line by line, as CAD programs do.
struct OutlineOfLines {
    CRV_VexoSubPath path;    // closed, as a polyline
    std::vector<int> lines;  // places in the list, the lowest first
};

// Finds the lines that hang together by their ends and enclose something. What hangs on them by one
// end only, or lies inside, is no part of the outline.
[[nodiscard]] std::vector<OutlineOfLines> FindOutlinesOfLines(
    std::span<const CRV_VexoSubPath* const> lines);
