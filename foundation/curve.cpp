#include "foundation/curve.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kChords = 50;
constexpr double kChordStep = 0.02;
constexpr double kDegreesPerRadian = 57.29577951308232;

CRV_Point Between(CRV_Point a, CRV_Point b, double t) {
    return a + (b - a) * t;
}

CRV_Point PointOn(const CRV_CubicBezier& curve, double t) {
    const CRV_Point middle = Between(curve.p1, curve.p2, t);
    return Between(Between(Between(curve.p0, curve.p1, t), middle, t),
                   Between(middle, Between(curve.p2, curve.p3, t), t), t);
}

// Stored and shown lengths rest on chords measured in single precision.
double ChordLength(CRV_Point from, CRV_Point to) {
    const CRV_Point step = to - from;
    return std::sqrt(static_cast<float>(VectorDot(step, step)));
}

// The places where the curve stands still in one direction.
void AppendExtremes(double p0, double p1, double p2, double p3, std::vector<double>& roots) {
    QuadraticRootsInUnitInterval(3 * (p3 - 3 * p2 + 3 * p1 - p0), 6 * (p0 - 2 * p1 + p2),
                                 3 * (p1 - p0), roots);
}

bool WithinSegmentBox(CRV_Point point, CRV_Point a, CRV_Point b) {
    const auto [left, right] = std::minmax(a.x, b.x);
    const auto [top, bottom] = std::minmax(a.y, b.y);
    const bool in_x = left <= point.x && point.x <= right;
    const bool in_y = top <= point.y && point.y <= bottom;
    return (in_x || a.x == b.x) && (in_y || a.y == b.y);
}

// -1 towards larger x, and upright towards larger y; 1 the other way.
int EdgeDirection(CRV_Point from, CRV_Point to) {
    if (from.x != to.x) return to.x > from.x ? -1 : 1;
    return to.y > from.y ? -1 : 1;
}

}  // namespace

CRV_Point BezierPointAt(CRV_Point p0, CRV_Point p1, CRV_Point p2, CRV_Point p3, float t) {
    return PointOn({p0, p1, p2, p3}, t);
}

CRV_Point BezierEvaluate(const CRV_CubicBezier& curve, float t) {
    return PointOn(curve, t);
}

double BezierLength(CRV_CubicBezier& curve) {
    double sum = 0;
    double t = kChordStep;
    CRV_Point previous = curve.p0;
    for (int i = 0; i < kChords; ++i) {
        const CRV_Point point = BezierEvaluate(curve, static_cast<float>(t));
        sum += ChordLength(previous, point);
        previous = point;
        t = std::min(t + kChordStep, 1.0);
    }
    curve.length = sum;
    return sum;
}

bool BezierParameterAtLength(const CRV_CubicBezier& curve, double distance, double& t) {
    double sum = 0;
    double previous_t = 0;
    CRV_Point previous = curve.p0;
    for (int i = 1; i <= kChords; ++i) {
        const double now = i == kChords ? 1.0 : i * kChordStep;
        const CRV_Point point = PointOn(curve, now);
        const double chord = ChordLength(previous, point);
        if (sum + chord > distance) {
            t = previous_t + (distance - sum) / chord * (now - previous_t);
            return true;
        }
        sum += chord;
        previous = point;
        previous_t = now;
    }
    return false;
}

int BezierLeastChords(const CRV_CubicBezier& curve, double shortest) {
    constexpr double kMostTurn = 30 * 1.01;  // a quarter of a circle may be drawn a little off
    const double tiny_handle = curve.length / 100;
    double turn = 0;
    CRV_Point before;
    for (const CRV_Point side : {curve.p1 - curve.p0, curve.p2 - curve.p1, curve.p3 - curve.p2}) {
        if (VectorLength(side) <= tiny_handle) continue;
        if (before != CRV_Point{})
            turn += std::abs(std::atan2(VectorCross(before, side), VectorDot(before, side)));
        before = side;
    }
    const double wanted = std::ceil(turn * kDegreesPerRadian / kMostTurn);
    return static_cast<int>(std::max(1.0, std::min(wanted, curve.length / shortest)));
}

void BezierSplit(const CRV_CubicBezier& curve, double t, CRV_CubicBezier& first,
                 CRV_CubicBezier& second) {
    const CRV_CubicBezier whole = curve;
    const CRV_Point middle = Between(whole.p1, whole.p2, t);
    first.p0 = whole.p0;
    first.p1 = Between(whole.p0, whole.p1, t);
    first.p2 = Between(first.p1, middle, t);
    second.p3 = whole.p3;
    second.p2 = Between(whole.p2, whole.p3, t);
    second.p1 = Between(middle, second.p2, t);
    first.p3 = second.p0 = Between(first.p2, second.p1, t);
}

void BezierSplitRange(const CRV_CubicBezier& curve, double t1, double t2, CRV_CubicBezier& before,
                      CRV_CubicBezier& between, CRV_CubicBezier& after) {
    CRV_CubicBezier start;
    BezierSplit(curve, t2, start, after);
    BezierSplit(start, t1 / t2, before, between);
}

CRV_Bounds BezierBounds(const CRV_CubicBezier& curve) {
    std::vector<double> extremes;
    AppendExtremes(curve.p0.x, curve.p1.x, curve.p2.x, curve.p3.x, extremes);
    AppendExtremes(curve.p0.y, curve.p1.y, curve.p2.y, curve.p3.y, extremes);

    CRV_Bounds bounds{curve.p0.x, curve.p0.y, curve.p0.x, curve.p0.y};
    const auto include = [&bounds](CRV_Point point) {
        bounds = {std::min(bounds.min_x, point.x), std::min(bounds.min_y, point.y),
                  std::max(bounds.max_x, point.x), std::max(bounds.max_y, point.y)};
    };
    include(curve.p3);
    for (const double t : extremes) include(PointOn(curve, t));
    return bounds;
}

int BezierLineIntersections(const CRV_CubicBezier& curve, CRV_Point a, CRV_Point b,
                            std::vector<double>& parameters, std::vector<CRV_Point>& points) {
    parameters.clear();
    points.clear();

    // How far each control point lies beside the line; the curve's own distance follows from these.
    const CRV_Point direction = VectorNormalize(b - a);
    const double d0 = VectorCross(direction, curve.p0 - a);
    const double d1 = VectorCross(direction, curve.p1 - a);
    const double d2 = VectorCross(direction, curve.p2 - a);
    const double d3 = VectorCross(direction, curve.p3 - a);
    std::vector<double> roots;
    PolynomialRoots({d0, 3 * (d1 - d0), 3 * (d2 - 2 * d1 + d0), d3 - 3 * d2 + 3 * d1 - d0}, roots);

    for (const double t : roots) {
        if (!(t >= 0 && t <= 1)) continue;
        const CRV_Point point = PointOn(curve, t);
        if (!WithinSegmentBox(point, a, b)) continue;
        parameters.push_back(t);
        points.push_back(point);
    }
    return static_cast<int>(points.size());
}

double VectorLength(CRV_Point vector) {
    return std::hypot(vector.x, vector.y);
}

double PolylineLength(const std::vector<CRV_Point>& points) {
    double length = 0;
    for (std::size_t i = 1; i < points.size(); ++i)
        length += VectorLength(points[i] - points[i - 1]);
    return length;
}

double PolygonArea(const std::vector<CRV_Point>& corners) {
    double twice = 0;
    for (std::size_t i = 1; i < corners.size(); ++i)
        twice += VectorCross(corners[i - 1] - corners[0], corners[i] - corners[0]);
    return twice / 2;
}

CRV_Point VectorNormalize(CRV_Point vector) {
    const double length = VectorLength(vector);
    if (length == 0) return {};
    return {vector.x / length, vector.y / length};
}

double FloatRemainder(double a, double b) {
    return a - b * std::floor(a / b);
}

SegmentCrossing SegmentIntersection(CRV_Point p1, CRV_Point p2, CRV_Point p3, CRV_Point p4,
                                    CRV_Point& crossing) {
    const CRV_Point first = p2 - p1;
    const CRV_Point second = p4 - p3;
    const double den = VectorCross(first, second);
    const double numerator_a = VectorCross(second, p1 - p3);
    const double numerator_b = VectorCross(first, p1 - p3);
    if (den == 0) {
        const bool collinear = numerator_a == 0 || numerator_b == 0;
        return collinear ? SegmentCrossing::Collinear : SegmentCrossing::Parallel;
    }
    const double ua = numerator_a / den;
    const double ub = numerator_b / den;
    if (!(ua >= 0 && ua <= 1 && ub >= 0 && ub <= 1)) return SegmentCrossing::Outside;
    crossing = p1 + first * ua;
    return SegmentCrossing::Crossing;
}

double PointSegmentDistance(CRV_Point a, CRV_Point b, CRV_Point point) {
    return VectorLength(point - ClosestPointOnSegment(point, a, b));
}

CRV_Point PointAlongDirection(double distance, CRV_Point a, CRV_Point b, CRV_Point origin) {
    return origin + VectorNormalize(a - b) * distance;
}

double SegmentAngleDifferenceDegrees(CRV_Point start1, CRV_Point end1, CRV_Point start2,
                                     CRV_Point end2) {
    const CRV_Point first = end1 - start1;
    const CRV_Point second = end2 - start2;
    return std::atan2(second.y, second.x) * kDegreesPerRadian -
           std::atan2(first.y, first.x) * kDegreesPerRadian;
}

PolygonConvexity ClassifyPolygonConvexity(const std::vector<CRV_Point>& polygon) {
    if (polygon.empty()) return PolygonConvexity::Empty;
    const auto second = std::find_if(polygon.begin(), polygon.end(),
                                     [&](CRV_Point point) { return point != polygon.front(); });
    if (polygon.size() < 3 || second == polygon.end()) return PolygonConvexity::Line;

    std::vector<CRV_Point> rest(second + 1, polygon.end());
    rest.push_back(polygon.front());
    rest.push_back(*second);

    CRV_Point before = polygon.front();
    CRV_Point here = *second;
    int direction = EdgeDirection(before, here);
    int reversals = 0;
    int turning = 0;
    for (const CRV_Point next : rest) {
        if (next == here) continue;
        const int new_direction = EdgeDirection(here, next);
        if (new_direction != direction) ++reversals;
        direction = new_direction;

        const double turn = VectorCross(here - before, next - here);
        const int sign = (turn > 0) - (turn < 0);
        if (sign * turning < 0) return PolygonConvexity::NotConvex;
        if (sign != 0) turning = sign;
        before = here;
        here = next;
    }
    if (reversals > 2) {
        return turning != 0 ? PolygonConvexity::NotConvex : PolygonConvexity::FoldedLine;
    }
    if (turning == 0) return PolygonConvexity::Line;
    return turning > 0 ? PolygonConvexity::ConvexPositive : PolygonConvexity::ConvexNegative;
}

void PointListJoinReversed(std::vector<CRV_IntPoint>& output,
                           const std::vector<CRV_IntPoint>& first,
                           const std::vector<CRV_IntPoint>& second) {
    std::vector<CRV_IntPoint> joined = first;
    joined.insert(joined.end(), second.rbegin(), second.rend());
    output.insert(output.end(), joined.begin(), joined.end());
}
