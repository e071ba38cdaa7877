#include "foundation/segment.h"

#include <algorithm>

#include "foundation/curve.h"

namespace {

// Where along ab the point's foot lies: 0 at a, 1 at b. 0 for a segment without length.
double FootParameter(CRV_Point point, CRV_Point a, CRV_Point b) {
    const CRV_Point way = b - a;
    const double square = VectorDot(way, way);
    return square > 0 ? VectorDot(point - a, way) / square : 0;
}

}  // namespace

bool PointSegmentFootDistance(CRV_Point point, CRV_Point a, CRV_Point b, double& distance) {
    const double t = FootParameter(point, a, b);
    if (t < 0 || t > 1) return false;
    distance = VectorLength(point - (a + (b - a) * t));
    return true;
}

CRV_Point ClosestPointOnSegment(CRV_Point point, CRV_Point a, CRV_Point b) {
    return a + (b - a) * std::clamp(FootParameter(point, a, b), 0.0, 1.0);
}

CRV_Point PointAlongSegment(double distance, CRV_Point a, CRV_Point b) {
    const double length = VectorLength(b - a);
    return length > 0 ? a + (b - a) * (distance / length) : a;
}
