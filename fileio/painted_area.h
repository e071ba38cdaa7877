#pragma once

#include <cstddef>
#include <vector>

#include "fileio/painted_path.h"
#include "foundation/box_index.h"

// What an even-odd fill of a path covers, for whoever asks for many places.
class PaintedArea {
public:
    explicit PaintedArea(const PaintedPath& path);
    PaintedArea(PaintedArea&&) = default;  // a copy would search the boxes of the first

    // Counts the edges that it has to look at.
    [[nodiscard]] bool Holds(CRV_Point place, std::size_t& steps) const;

private:
    std::vector<PaintedPath::Edge> edges_;
    std::vector<CRV_Bounds> boxes_;  // of the edges
    BoxIndex index_;
};
