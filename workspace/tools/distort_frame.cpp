#include "workspace/tools/distort_frame.h"

#include <algorithm>
#include <cmath>

namespace {

// Twice the area of the triangle; above zero when its corners go round clockwise on the mat.
double Turn(CRV_Point a, CRV_Point b, CRV_Point c) {
    const CRV_Point first = b - a, second = c - a;
    return first.x * second.y - first.y * second.x;
}

// From the unit square to the pins. Each pin weighs as much as the triangle of the other three.
CRV_Matrix3 SquareToPins(const DistortPins& pins) {
    const auto& [a, b, c, d] = pins;
    const double wa = Turn(b, c, d), wb = Turn(a, c, d), wd = Turn(a, b, c);
    const CRV_Point across = b * wb - a * wa, down = d * wd - a * wa, corner = a * wa;
    return {{across.x, across.y, wb - wa, down.x, down.y, wd - wa, corner.x, corner.y, wa}};
}

// The inverse but for a factor, which a mapping of this kind doesn't notice.
CRV_Matrix3 Adjugate(const CRV_Matrix3& m) {
    return {{m[4] * m[8] - m[5] * m[7], m[2] * m[7] - m[1] * m[8], m[1] * m[5] - m[2] * m[4],
             m[5] * m[6] - m[3] * m[8], m[0] * m[8] - m[2] * m[6], m[2] * m[3] - m[0] * m[5],
             m[3] * m[7] - m[4] * m[6], m[1] * m[6] - m[0] * m[7], m[0] * m[4] - m[1] * m[3]}};
}

double DepthAt(const CRV_Matrix3& m, CRV_Point point) {
    return m[2] * point.x + m[5] * point.y + m[8];
}

CRV_Point MiddleOf(const DistortPins& pins) {
    return (pins[0] + pins[1] + pins[2] + pins[3]) * 0.25;
}

}  // namespace

DistortPins PinsAround(const CRV_Bounds& box) {
    return {{{box.min_x, box.min_y},
             {box.max_x, box.min_y},
             {box.max_x, box.max_y},
             {box.min_x, box.max_y}}};
}

CRV_Matrix3 MapBetweenPins(const DistortPins& from, const DistortPins& to) {
    CRV_Matrix3 map;
    MatrixMultiplyInto(map, Adjugate(SquareToPins(from)), SquareToPins(to));
    const double depth = DepthAt(map, MiddleOf(from));
    for (double& number : map.m) number /= depth;
    return map;
}

bool MayStandThere(const DistortPins& pins, const DistortPins& from, const CRV_Bounds& reach) {
    constexpr double kThinnest =
        0.5;  // internal units from a pin to the line between its neighbours
    constexpr double kDeepest = 0.01;  // of the depth in the middle
    for (std::size_t pin = 0; pin < 4; ++pin) {
        const CRV_Point before = pins[(pin + 3) % 4], after = pins[(pin + 1) % 4];
        const double diagonal = std::hypot(after.x - before.x, after.y - before.y);
        if (!(Turn(before, pins[pin], after) >= kThinnest * diagonal) || diagonal == 0)
            return false;
    }
    const CRV_Matrix3 map = MapBetweenPins(from, pins);
    return std::ranges::all_of(PinsAround(reach),
                               [&](CRV_Point corner) { return DepthAt(map, corner) >= kDeepest; });
}
