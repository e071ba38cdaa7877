/*
 * Approximates a cubic Bezier curve by straight lines and circular arcs. ArcFitter judges a curve
 * by its ends and handles, tries one line or a pair of arcs that meet without a corner, and halves
 * the curve when the attempt strays too far. Halves are handled from start to end, so the pieces
 * are appended in the curve's own direction. Candidates pass through Emit, which compares curve
 * and pieces both ways before it stores them. The free functions at the end supply the geometry of
 * a single arc and the distances to it.
 */
#include "foundation/arc_fit.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <numbers>
#include <span>

#include "foundation/curve.h"

namespace {

// Bounds the chord, the straight distance between two ends. Below it, a curve with small handles
// is tried as a line, and a short arc may be replaced by one.
constexpr double kShortChord = 10.0;
constexpr double kHandleToChord = 0.25;
constexpr double kTinyRadius = 0.001;
constexpr double kSettleTolerance = 0.01;
constexpr double kNothing = 1e-10;
constexpr double kFarAway = 1000000;
constexpr double kSamplingError = 0.01;  // what may escape between two samples
constexpr double kChordError = 0.0025;
constexpr double kTurn = 2 * std::numbers::pi;

double Angle(CRV_Point vector) {
    return std::atan2(vector.y, vector.x);
}

double PieceDistance(const CRV_ArcFitPiece& piece, CRV_Point point) {
    if (piece.kind == CRV_ArcFitPiece::Kind::Line) {
        return PointSegmentDistance(piece.start, piece.end, point);
    }
    CRV_Point nearest;
    return PointArcDistance(piece, point, nearest);
}

// The part runs from 0 at the start to 1 at the end. On an arc it is a share of the signed sweep,
// so the point moves in the direction in which the arc is cut.
CRV_Point PointOnPiece(const CRV_ArcFitPiece& piece, double part) {
    if (piece.kind == CRV_ArcFitPiece::Kind::Line) {
        return piece.start + (piece.end - piece.start) * part;
    }
    const CRV_Point arm = piece.start - piece.centre;
    const double angle = Angle(arm) + piece.sweep * part;
    return piece.centre + CRV_Point{std::cos(angle), std::sin(angle)} * VectorLength(arm);
}

double NearestDistance(std::span<const CRV_ArcFitPiece> pieces, CRV_Point point) {
    // Stays infinite for an empty list, and a distance that is not a number never replaces it, so
    // the limit test in Follows fails in both cases.
    double nearest = HUGE_VAL;
    for (const CRV_ArcFitPiece& piece : pieces) {
        nearest = std::min(nearest, PieceDistance(piece, point));
    }
    return nearest;
}

// Points so close along the curve that the lines between them hardly leave it.
std::vector<CRV_Point> Sample(const CRV_CubicBezier& curve) {
    // The larger second difference of the control points bounds the curve's second derivative at
    // six times its value. A chord over 1/n of the curve then strays by at most 0.75 * bend / n²,
    // which is solved for n below.
    const double bend = std::max(VectorLength(curve.p0 - curve.p1 * 2 + curve.p2),
                                 VectorLength(curve.p1 - curve.p2 * 2 + curve.p3));
    const double wanted = std::sqrt(0.75 * bend / kChordError);
    // A bend of 10 gives the root of 3000, about 54.8, and so 55 intervals; flat curves still get
    // 16. The comparison is also false for a value that is not a number, which thus takes the
    // upper bound and is never cast to int.
    const int count = wanted < 10000 ? std::max(16, static_cast<int>(wanted) + 1) : 10000;
    std::vector<CRV_Point> points;
    for (int k = 0; k <= count; ++k) {
        points.push_back(BezierEvaluate(curve, static_cast<float>(k) / static_cast<float>(count)));
    }
    return points;
}

// Neither the curve nor the pieces leave the other by more than the limit.
bool Follows(const CRV_CubicBezier& curve, std::span<const CRV_ArcFitPiece> pieces, double limit) {
    constexpr int kSteps = 16;
    const std::vector<CRV_Point> points = Sample(curve);
    for (const CRV_Point point : points) {
        if (!(NearestDistance(pieces, point) <= limit)) return false;
    }
    // Both run in the same direction: each search goes on where the last one ended.
    const std::size_t chords = points.size() - 1;
    // The index is kept from one piece to the next and wraps round at the last chord. A point
    // fails only after every chord has been tried once, so a wrong first guess costs time but not
    // the result.
    std::size_t at = 0;
    for (const CRV_ArcFitPiece& piece : pieces) {
        for (int step = 1; step < kSteps; ++step) {
            const CRV_Point on_piece = PointOnPiece(piece, static_cast<double>(step) / kSteps);
            std::size_t tried = 0;
            while (!(PointSegmentDistance(points[at], points[at + 1], on_piece) <= limit)) {
                if (++tried == chords) return false;
                at = (at + 1) % chords;
            }
        }
    }
    return true;
}

CRV_ArcFitPiece Line(CRV_Point start, CRV_Point end) {
    return {.start = start, .end = end, .centre = {}};
}

struct Biarc {
    CRV_ArcFitPiece first;
    CRV_ArcFitPiece second;
};

// Split asks for the curve to be halved, while None ends the whole fit without another attempt.
// Line and Biarc are only proposals that Fit still has to check.
enum class Shape { Line, Biarc, Split, None };

class ArcFitter {
public:
    ArcFitter(const CRV_ArcFitSettings& settings, std::vector<CRV_ArcFitPiece>& pieces)
        : settings_(settings), pieces_(pieces) {}

    // Returns true once pieces for the whole of this curve are stored. The depth counts the
    // halvings so far.
    bool Fit(const CRV_CubicBezier& curve, int depth) {
        Biarc biarc;
        switch (Choose(curve, biarc)) {
            case Shape::None:
                return false;
            case Shape::Split:
                return Subdivide(curve, depth);
            case Shape::Line:
                return Emit(curve, {Line(curve.p0, curve.p3)}) || Subdivide(curve, depth);
            case Shape::Biarc:
                break;
        }
        // A first test from the curve's side only; Emit then measures the other direction too.
        const double deviation = BiarcDeviation(curve.p0, curve.p1, curve.p2, curve.p3, biarc.first,
                                                biarc.second, kSettleTolerance);
        if (deviation <= settings_.max_deviation) {
            // Short arcs are first tried as lines, and the true arcs follow only if those lines
            // stray too far. Emit appends on success, so the second call must not run after the
            // first has succeeded.
            if (Emit(curve, {WithoutShortArc(biarc.first), WithoutShortArc(biarc.second)}) ||
                Emit(curve, {biarc.first, biarc.second})) {
                return true;
            }
        }
        return Subdivide(curve, depth);
    }

private:
    bool Emit(const CRV_CubicBezier& curve, std::initializer_list<CRV_ArcFitPiece> pieces) {
        const std::span<const CRV_ArcFitPiece> all(pieces.begin(), pieces.size());
        // Samples can miss a little between them, so the limit is tightened by that amount: 0.99
        // for the default deviation of 1. The pieces of one call are stored together or not at
        // all.
        if (!Follows(curve, all, settings_.max_deviation - kSamplingError)) return false;
        pieces_.insert(pieces_.end(), pieces.begin(), pieces.end());
        return true;
    }

    bool Subdivide(const CRV_CubicBezier& curve, int depth) {
        // The last resort at full depth is one straight line. With the default depth of 4 a curve
        // is cut into at most 16 parts of up to two pieces each. If one part fails, the failure
        // passes up through every level.
        if (depth >= settings_.max_depth) return Emit(curve, {Line(curve.p0, curve.p3)});
        CRV_CubicBezier first;
        CRV_CubicBezier second;
        BezierSplit(curve, 0.5, first, second);
        return Fit(first, depth + 1) && Fit(second, depth + 1);
    }

    [[nodiscard]] CRV_ArcFitPiece WithoutShortArc(const CRV_ArcFitPiece& arc) const {
        // Measures the chord and not the length along the arc, so a wide arc with close ends
        // counts as short as well. Emit decides whether the line is near enough.
        const bool is_short = VectorLength(arc.end - arc.start) < kShortChord;
        return settings_.short_arcs_as_lines && is_short ? Line(arc.start, arc.end) : arc;
    }

    // What the curve could become, judged by its ends and handles.
    Shape Choose(const CRV_CubicBezier& curve, Biarc& biarc) const {
        CRV_Point h0 = curve.p1 - curve.p0;
        CRV_Point h3 = curve.p3 - curve.p2;
        // Points from the end back to the start; the signs in SolveTangentLength rely on this.
        const CRV_Point chord = curve.p0 - curve.p3;
        const double length = VectorLength(chord);
        const double length0 = VectorLength(h0);
        const double length3 = VectorLength(h3);
        // Taken modulo half a turn, so that opposite directions count as parallel too. IsParallel
        // therefore looks near 0 and near pi.
        const double difference = FloatRemainder(Angle(h0) - Angle(h3), std::numbers::pi);

        // A chord of 8 passes as a line when both handles are shorter than 2.
        const double few = length * kHandleToChord;
        if (length < kShortChord && length0 < few && length3 < few) return Shape::Line;
        const bool short0 = length0 < settings_.min_handle_length;
        const bool short3 = length3 < settings_.min_handle_length;
        if (short0 && short3) return Shape::Line;
        // May divide by zero, but with a positive min_handle_length such a handle is short and the
        // ratio is replaced below.
        double ratio = length0 / length3;
        // A handle that is too short has no reliable direction. The direction to the other control
        // point takes its place, and half the chord stands in for its length: a chord of 12 and an
        // end handle of 3 give a ratio of 2.
        if (short0) {
            h0 = VectorNormalize(curve.p2 - curve.p0);
            ratio = length / (2 * length3);
        } else if (short3) {
            h3 = VectorNormalize(curve.p3 - curve.p1);
            ratio = 2 * length0 / length;
        }
        const CRV_Point t0 = VectorNormalize(h0);
        const CRV_Point t3 = VectorNormalize(h3);
        // Parallel handles alone are not enough, as an S-shaped curve has them too; they must also
        // run along the chord.
        if (IsParallel(difference) && RunsAlongChord(t0, t3, chord)) return Shape::Line;
        // A closed loop has no chord to build on, but its halves may have one. Returning here also
        // keeps an infinite ratio from being used.
        if (length == 0) return Shape::Split;

        double d = 0;
        const Shape shape = SolveTangentLength(t0, t3, chord, ratio, d);
        if (shape != Shape::Biarc) return shape;
        // When one of the arcs can't be built, the line is tried instead, and Fit halves the curve
        // if that fails.
        return MakeBiarc(curve, t0 * (ratio * d), t3 * d, ratio, biarc) ? Shape::Biarc
                                                                        : Shape::Line;
    }

    [[nodiscard]] bool IsParallel(double difference) const {
        return difference < settings_.tolerance ||
               std::numbers::pi - difference < settings_.tolerance;
    }

    [[nodiscard]] bool RunsAlongChord(CRV_Point t0, CRV_Point t3, CRV_Point chord) const {
        const double least = settings_.min_handle_length;
        if (VectorLength(chord) < least || VectorLength(t3) < least || VectorLength(t0) < least) {
            return true;
        }
        // The cosine of the angle between handle and chord, without regard to sign. The default
        // tolerance of 0.001 allows about 2.6 degrees.
        const double along =
            std::abs(VectorDot(t0, chord)) / (VectorLength(chord) * VectorLength(t0));
        return 1 - along < settings_.tolerance;
    }

    // The length d of the end's tangent, the start's being ratio x d, for which both arcs meet
    // without a corner.
    static Shape SolveTangentLength(CRV_Point t0, CRV_Point t3, CRV_Point chord, double ratio,
                                    double& d) {
        // Both arcs meet smoothly when the distance between the tangents' corners equals the sum
        // of the tangent lengths, (1 + ratio) * d. Squaring this gives a * d² + b * d + c = 0.
        // From (0, 0) heading (0, 1) to (10, 10) heading (1, 0) with ratio 1, a is -2, b is -40
        // and c is 200, so d is about 4.14.
        const double a = 2 * ratio * (VectorDot(t0, t3) - 1);
        const double b = 2 * VectorDot(chord, t0 * ratio + t3);
        const double c = VectorDot(chord, chord);
        // With equal directions the square term vanishes and a linear equation remains.
        if (std::abs(a) < kNothing && b != 0) {
            d = -c / b;
        } else if (std::abs(c) < kNothing && a != 0) {
            d = -b / a;
        } else if (std::abs(a) < kNothing) {
            return Shape::Split;
        } else {
            const double discriminant = b * b - 4 * a * c;
            // Written as a negation so that a value that is not a number is refused as well.
            if (!(discriminant >= 0)) return Shape::None;
            const double root = std::sqrt(discriminant);
            const double first = (-root - b) / (2 * a);
            const double second = (root - b) / (2 * a);
            // Roots of opposite sign leave one positive length, and the larger root is that one
            // whatever the sign of a.
            if (first * second > 0) return Shape::None;
            d = std::max(first, second);
        }
        return Shape::Biarc;
    }

    bool MakeBiarc(const CRV_CubicBezier& curve, CRV_Point tangent0, CRV_Point tangent3,
                   double ratio, Biarc& biarc) const {
        const CRV_Point corner0 = curve.p0 + tangent0;
        const CRV_Point corner3 = curve.p3 - tangent3;
        // Divides the line between the corners in the proportion of the tangent lengths. With d =
        // 3 and ratio 2 the corners lie 9 apart and the joint is 6 from the first, so each corner
        // is equally far from both ends of its arc.
        const CRV_Point joint = (corner0 + corner3 * ratio) * (1 / (1 + ratio));
        return MakeArc(curve.p0, corner0, joint, biarc.first) &&
               MakeArc(joint, corner3, curve.p3, biarc.second);
    }

    bool MakeArc(CRV_Point start, CRV_Point corner, CRV_Point end, CRV_ArcFitPiece& arc) const {
        arc = {.kind = CRV_ArcFitPiece::Kind::Arc, .start = start, .end = end, .centre = {}};
        if (!ArcFromTangentPoints(start, corner, end, arc.centre, arc.sweep, settings_)) {
            return false;
        }
        arc.negative_sweep = arc.sweep < 0;
        // Holds even when the settings allow a radius of zero.
        return VectorLength(arc.centre - start) >= kTinyRadius;
    }

    const CRV_ArcFitSettings& settings_;
    std::vector<CRV_ArcFitPiece>& pieces_;
};

}  // namespace

bool FitArcsToBezier(CRV_Point p0, CRV_Point p1, CRV_Point p2, CRV_Point p3,
                     std::vector<CRV_ArcFitPiece>& pieces, const CRV_ArcFitSettings& settings) {
    pieces.clear();
    // After a failure the list may still hold pieces of the parts that did fit, so callers must
    // not use it then.
    return ArcFitter(settings, pieces).Fit({p0, p1, p2, p3}, 0);
}

bool ArcFromTangentPoints(CRV_Point start, CRV_Point corner, CRV_Point end, CRV_Point& centre,
                          double& sweep, const CRV_ArcFitSettings& settings) {
    const CRV_Point middle = (start + end) * 0.5;
    const CRV_Point to_corner = corner - middle;
    const double height = VectorLength(to_corner);
    // A corner halfway between the ends means a straight line, which has no centre.
    if (!(height > 0)) return false;
    const CRV_Point half = middle - start;
    // Radius and tangent meet at a right angle, so half the chord squared equals the corner's
    // height times the centre's depth on the other side. Half a chord of 3 and a height of 4 put
    // the centre 2.25 away, with a radius of 3.75. This needs a corner equally far from both ends.
    centre = middle - VectorNormalize(to_corner) * (VectorDot(half, half) / height);

    const auto angle_of = [centre](CRV_Point point) {
        return FloatRemainder(Angle(point - centre), kTurn);
    };
    const double from = angle_of(start);
    const double over = angle_of(corner);
    const double to = angle_of(end);
    sweep = FloatRemainder(to - from, kTurn);
    // The arc must pass on the corner's side. From 0.5 to 6.0 the sweep is 5.5, but a corner at
    // 0.1 lies outside that range, so the arc runs the other way with a sweep of about -0.78.
    const bool other_way = to <= from ? to < over && over < from : over < from || to < over;
    if (other_way) sweep -= kTurn;

    // Nearly straight arcs have centres far out. The limit applies to the coordinates themselves,
    // not to the distance from the start.
    if (!(std::abs(centre.x) <= kFarAway && std::abs(centre.y) <= kFarAway)) return false;
    return VectorLength(centre - start) >= settings.arc_radius * settings.arc_radius;
}

double BiarcDeviation(CRV_Point p0, CRV_Point p1, CRV_Point p2, CRV_Point p3,
                      const CRV_ArcFitPiece& arc1, const CRV_ArcFitPiece& arc2,
                      double settle_tolerance) {
    // Samples with 10, 20, 40 and 80 intervals at most, and stops as soon as a finer pass raises
    // the result by no more than the tolerance.
    constexpr int kPasses = 4;
    double largest = 0;
    int intervals = 10;
    for (int pass = 0; pass < kPasses; ++pass) {
        const double before = largest;
        for (int k = 0; k <= intervals; ++k) {
            const CRV_Point point = BezierPointAt(
                p0, p1, p2, p3, static_cast<float>(k) / static_cast<float>(intervals));
            CRV_Point nearest;
            largest = std::max(largest, std::min(PointArcDistance(arc1, point, nearest),
                                                 PointArcDistance(arc2, point, nearest)));
        }
        if (std::abs(largest - before) <= settle_tolerance) break;
        intervals *= 2;
    }
    return largest;
}

double PointArcDistance(const CRV_ArcFitPiece& arc, CRV_Point point, CRV_Point& nearest) {
    constexpr double kSlack = 0.001;
    const double radius = VectorLength(arc.start - arc.centre);
    if (!(radius > 0)) {
        nearest = {};
        return 0;
    }
    const CRV_Point on_circle = arc.centre + VectorNormalize(point - arc.centre) * radius;
    double angle = Angle(on_circle - arc.centre) - Angle(arc.start - arc.centre);
    // Brings the angle to the sign of the sweep. With a positive sweep, a start at angle 3 and a
    // point at -3, the difference of -6 becomes about 0.28.
    if (angle * arc.sweep < 0) angle += arc.sweep > 0 ? kTurn : -kTurn;

    // The slack, in radians, keeps a point at the arc's end from being missed through rounding.
    const bool within =
        std::min(0.0, arc.sweep) - kSlack <= angle && angle <= std::max(0.0, arc.sweep) + kSlack;
    if (within) {
        nearest = on_circle;
        return VectorLength(point - on_circle);
    }
    // Beyond the span of the arc the nearest place is one of its two ends; at equal distance the
    // end wins over the start.
    const double to_start = VectorLength(point - arc.start);
    const double to_end = VectorLength(point - arc.end);
    nearest = to_end <= to_start ? arc.end : arc.start;
    return std::min(to_start, to_end);
}
