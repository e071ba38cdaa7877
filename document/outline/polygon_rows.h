#pragma once

#include <vector>

#include "foundation/point.h"

// Tells whether points lie inside a polygon, by the even-odd rule. The edges are sorted into rows
// once, so that each question looks only at the edges beside the point.
class PolygonRows {
public:
    explicit PolygonRows(std::vector<CRV_Point> points);
    [[nodiscard]] bool Contains(CRV_Point point) const;
    // No further from an edge than that.
    [[nodiscard]] bool IsOnEdge(CRV_Point point, double distance) const;

private:
    [[nodiscard]] std::size_t RowAt(double y) const;

    std::vector<CRV_Point> points_;
    std::vector<std::vector<int>> rows_;  // numbers of the edges' end points
    double top_ = 0;
    double bottom_ = 0;
};
