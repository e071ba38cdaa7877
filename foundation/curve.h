#pragma once

#include <vector>

#include "foundation/point.h"
#include "foundation/polynomial.h"
#include "foundation/segment.h"

// One curved piece of an outline: from p0 to p3, leaving towards p1 and arriving from p2.
struct CRV_CubicBezier {
    CRV_Point p0;
    CRV_Point p1;
    CRV_Point p2;
    CRV_Point p3;
    double length = 0;  // as last measured by BezierLength
};

[[nodiscard]] CRV_Point BezierPointAt(CRV_Point p0, CRV_Point p1, CRV_Point p2, CRV_Point p3,
                                      float t);
[[nodiscard]] CRV_Point BezierEvaluate(const CRV_CubicBezier& curve, float t);

// Measures the curve by fifty chords and keeps the result in it.
double BezierLength(CRV_CubicBezier& curve);
// Where along the curve the distance from its start is reached; false when the curve is shorter.
[[nodiscard]] bool BezierParameterAtLength(const CRV_CubicBezier& curve, double distance,
                                           double& t);

// How many chords a measured curve needs so that each turns by 30 degrees at most; fewer where they
// would get shorter than `shortest`.
[[nodiscard]] int BezierLeastChords(const CRV_CubicBezier& curve, double shortest);

void BezierSplit(const CRV_CubicBezier& curve, double t, CRV_CubicBezier& first,
                 CRV_CubicBezier& second);
// The pieces before t1, between t1 and t2, and after t2, with 0 < t1 < t2.
void BezierSplitRange(const CRV_CubicBezier& curve, double t1, double t2, CRV_CubicBezier& before,
                      CRV_CubicBezier& between, CRV_CubicBezier& after);

// The tight rectangle around the curve itself, not around its handles.
[[nodiscard]] CRV_Bounds BezierBounds(const CRV_CubicBezier& curve);

// Replaces both lists by the places where the curve meets the segment ab; gives their number.
int BezierLineIntersections(const CRV_CubicBezier& curve, CRV_Point a, CRV_Point b,
                            std::vector<double>& parameters, std::vector<CRV_Point>& points);

[[nodiscard]] CRV_Point BezierNearestPoint(CRV_Point p0, CRV_Point p1, CRV_Point p2, CRV_Point p3,
                                           CRV_Point query, double* t = nullptr);

[[nodiscard]] constexpr double VectorDot(CRV_Point a, CRV_Point b) {
    return a.x * b.x + a.y * b.y;
}
[[nodiscard]] constexpr double VectorCross(CRV_Point a, CRV_Point b) {
    return a.x * b.y - a.y * b.x;
}
[[nodiscard]] double VectorLength(CRV_Point vector);
[[nodiscard]] CRV_Point VectorNormalize(CRV_Point vector);
[[nodiscard]] double PolylineLength(const std::vector<CRV_Point>& points);
// Less than none where the corners go round against the clock.
[[nodiscard]] double PolygonArea(const std::vector<CRV_Point>& corners);
// a brought into [0, b), for angles.
[[nodiscard]] double FloatRemainder(double a, double b);

enum class SegmentCrossing { Parallel = -1, Outside = 0, Crossing = 1, Collinear = 2 };

// Sets `crossing` only when the segments p1 p2 and p3 p4 really cross.
[[nodiscard]] SegmentCrossing SegmentIntersection(CRV_Point p1, CRV_Point p2, CRV_Point p3,
                                                  CRV_Point p4, CRV_Point& crossing);
[[nodiscard]] double PointSegmentDistance(CRV_Point a, CRV_Point b, CRV_Point point);
// The point at the distance from `origin` in the direction from b to a.
[[nodiscard]] CRV_Point PointAlongDirection(double distance, CRV_Point a, CRV_Point b,
                                            CRV_Point origin);
[[nodiscard]] double SegmentAngleDifferenceDegrees(CRV_Point start1, CRV_Point end1,
                                                   CRV_Point start2, CRV_Point end2);

enum class PolygonConvexity {
    Empty = 0,
    NotConvex = 1,
    FoldedLine = 2,
    Line = 3,
    ConvexPositive = 4,
    ConvexNegative = 5
};

[[nodiscard]] PolygonConvexity ClassifyPolygonConvexity(const std::vector<CRV_Point>& polygon);

// Appends the first list in order, then the second from its last point to its first.
void PointListJoinReversed(std::vector<CRV_IntPoint>& output,
                           const std::vector<CRV_IntPoint>& first,
                           const std::vector<CRV_IntPoint>& second);
