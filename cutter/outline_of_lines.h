#pragma once

#include <array>
#include <span>
#include <vector>

#include "document/outline/sub_path.h"

// What lines enclose that meet or cross each other, as CAD programs draw things line by line: areas
// between them, and an outline around all that hang together.
struct OutlinesOfLines {
    struct Outline {
        CRV_VexoSubPath path;  // closed, as a polyline
        bool is_area;          // between lines, not around all
    };

    // What lies between two places where lines meet.
    struct Seam {
        std::vector<int> lines;       // all that are cut there, by their places in the list
        std::array<int, 2> outlines;  // on both sides; the same twice for what only hangs on it
        int length;                   // at least 1; whole units, so that sums come back to 0

        [[nodiscard]] bool Hangs() const { return outlines[0] == outlines[1]; }
    };

    std::vector<Outline> outlines;
    std::vector<Seam> seams;
};

// What hangs on an outline lies beside it, but is no part of its path.
[[nodiscard]] OutlinesOfLines FindOutlinesOfLines(std::span<const CRV_VexoSubPath* const> lines);
