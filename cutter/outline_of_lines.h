#pragma once

#include <span>
#include <vector>

#include "document/outline/sub_path.h"

// An outline that was drawn line by line, as CAD programs do, or an area between such lines.
struct OutlineOfLines {
    // What lies between two places where lines meet.
    struct Stretch {
        int line;    // its place in the list
        int seam;    // one for all lines that lie there
        int number;  // one for those that hold each other until the line is cut
        bool hangs;  // on the others by one end, or from one to another within an area
    };

    CRV_VexoSubPath path;  // closed, as a polyline
    std::vector<Stretch> stretches;
    bool is_area = false;  // between lines, not around all that hang together
};

// Finds what open lines enclose that meet or cross each other, with the help of closed ones that
// they meet: the outlines around all that hang together, and the areas between the lines. What
// hangs on an outline lies beside it, but is no part of its path.
[[nodiscard]] std::vector<OutlineOfLines> FindOutlinesOfLines(
    std::span<const CRV_VexoSubPath* const> lines);
