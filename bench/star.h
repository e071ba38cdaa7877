/*
 * Builds a star-shaped test outline whose index alone decides its place, for benchmarks that fill
 * a page with many of them.
 */
#pragma once

#include <cmath>
#include <memory>

#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"

// A star with a hundred nodes, in its place among many.
inline std::unique_ptr<CRV_VexoObjectShape> MakeStar(int index) {
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    shape->PathReset();
    // Seventy to a row, 15 apart: index 71 is centred at (35, 35). The radius of 7 keeps
    // neighbours from touching.
    const double x = 20 + index % 70 * 15, y = 20 + index / 70 * 15;
    ObjectMoveTo(*shape, x + 7, y);
    for (int corner = 1; corner < 100; ++corner) {
        const double angle = corner * M_PI / 50;
        const double radius = corner % 2 ? 4.25 : 7;
        shape->PathLineTo(x + radius * std::cos(angle), y + radius * std::sin(angle));
    }
    ObjectFinishPaths(*shape);
    return shape;
}
