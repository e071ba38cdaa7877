#pragma once

#include <optional>
#include <span>

#include "document/object/object.h"
#include "geometry/line_tree.h"

// The part of a line between two intersections.
struct LineArc {
    const LineTree* line;
    double from, to;  // beyond the line's end when it runs across its start
    int start, end;   // joints: numbers that it shares with the arcs that begin or end there
};

// Closed lines that run along all of the arcs, each in either direction. Points as near as that to
// each other count as one. None when the arcs don't close.
[[nodiscard]] std::optional<SubPathList> MakeOutline(std::span<const LineArc> arcs, double near);
