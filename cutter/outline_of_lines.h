#pragma once

#include <span>
#include <vector>

#include "document/outline/sub_path.h"

// An outline that was drawn line by line, as CAD programs do, or an area between such lines.
struct OutlineOfLines {
    // What lies between two places where lines meet.
    struct Stretch {
        int line;  // its place in the list
        int number;
    };

    CRV_VexoSubPath path;  // closed, as a polyline
    std::vector<Stretch> stretches;
    bool is_area = false;  // between lines, not around all that hang together
};

// Finds what open lines enclose that meet or cross each other, with the help of closed ones that
// they meet: the outlines around all that hang together, and the areas between the lines. What
// hangs on an outline by one end only, or lies inside, is no part of it.
[[nodiscard]] std::vector<OutlineOfLines> FindOutlinesOfLines(
    std::span<const CRV_VexoSubPath* const> lines);
