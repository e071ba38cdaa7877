#pragma once

#include "foundation/point.h"

// Sets the distance from the point to its foot on the segment ab; false when the foot lies outside.
[[nodiscard]] bool PointSegmentFootDistance(CRV_Point point, CRV_Point a, CRV_Point b,
                                            double& distance);
[[nodiscard]] CRV_Point ClosestPointOnSegment(CRV_Point point, CRV_Point a, CRV_Point b);
// The point at the distance from a on the way to b; a itself when both coincide.
[[nodiscard]] CRV_Point PointAlongSegment(double distance, CRV_Point a, CRV_Point b);
