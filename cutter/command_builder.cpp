#include "cutter/command_builder.h"

#include <algorithm>

#include "foundation/curve.h"

std::int32_t ToWholeSteps(double steps) {
    // Far beyond every machine, and still room for an offset.
    constexpr double kFarthest = 1e9;
    return steps == steps ? static_cast<std::int32_t>(std::clamp(steps, -kFarthest, kFarthest)) : 0;
}

void JobBounds::Extend(CRV_Point point) {
    if (point.x < minX) minX = ToWholeSteps(point.x);
    if (point.x > maxX) maxX = ToWholeSteps(point.x);
    if (point.y < minY) minY = ToWholeSteps(point.y);
    if (point.y > maxY) maxY = ToWholeSteps(point.y);
}

void JobBounds::CurveTo(CRV_Point from, CRV_Point control1, CRV_Point control2, CRV_Point to) {
    const CRV_Bounds box = BezierBounds({from, control1, control2, to});
    Extend({box.min_x, box.min_y});
    Extend({box.max_x, box.max_y});
}
