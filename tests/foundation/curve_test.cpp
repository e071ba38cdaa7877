/*
 * Tests curve, polynomial and plane geometry functions against worked cases and against dense
 * sampling of pseudo-random curves. RandomCurves supplies the shapes, Dense turns them into points
 * without using the code under test, and Size scales the tolerances to the curve. The arc fitting
 * tests use the same curves and measure how far the sampled points lie from the fitted pieces.
 */
#include "foundation/curve.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "foundation/arc_fit.h"

namespace {

using testing::DoubleNear;
using testing::ElementsAre;

// Evenly spaced control points make the parameter grow evenly with length: half of the length 3 is
// reached at t = 0.5.
constexpr CRV_CubicBezier kStraight{{0, 0}, {1, 0}, {2, 0}, {3, 0}};

// Curves of all sizes and shapes: loops, cusps, near-straight ones, handles of no length.
class RandomCurves {
public:
    CRV_CubicBezier Next() {
        // The exponent is drawn evenly, so sizes from 1 to about 1097 come up equally often at
        // each scale.
        const double size = std::exp(std::uniform_real_distribution(0.0, 7.0)(random_));
        std::uniform_real_distribution place(-size, size);
        CRV_CubicBezier curve;
        for (CRV_Point* point : {&curve.p0, &curve.p1, &curve.p2, &curve.p3}) {
            *point = {place(random_), place(random_)};
        }
        // Four of the eight outcomes make a special shape; the others keep the four random points.
        switch (random_() % 8) {
            case 0:
                curve.p1 = curve.p0;
                break;
            case 1:
                curve.p2 = curve.p3;
                break;
            case 2:
                curve.p3 = curve.p0;
                break;
            case 3:
                // Puts the first handle on the line through both ends, half a chord beyond p3.
                curve.p1 = curve.p0 + (curve.p3 - curve.p0) * 1.5;
                break;
            default:
                break;
        }
        return curve;
    }

    CRV_Point NextPoint() {
        std::uniform_real_distribution place(-1000.0, 1000.0);
        return {place(random_), place(random_)};
    }

private:
    // The fixed seed repeats the same sequence in each run. Next and NextPoint draw from this one
    // generator, so an added or removed call changes all later curves.
    std::mt19937 random_{20240229};
};

// Gives count + 1 points, both ends included, straight from the Bernstein form. Not calling
// BezierEvaluate keeps the comparison independent of it.
std::vector<CRV_Point> Dense(const CRV_CubicBezier& curve, int count = 4000) {
    std::vector<CRV_Point> points;
    for (int i = 0; i <= count; ++i) {
        const double t = static_cast<double>(i) / count;
        const double s = 1 - t;
        points.push_back(curve.p0 * (s * s * s) + curve.p1 * (3 * s * s * t) +
                         curve.p2 * (3 * s * t * t) + curve.p3 * (t * t * t));
    }
    return points;
}

// The length of the control polygon, which the curve itself cannot exceed. It is zero only if all
// four points coincide.
double Size(const CRV_CubicBezier& curve) {
    return VectorLength(curve.p1 - curve.p0) + VectorLength(curve.p2 - curve.p1) +
           VectorLength(curve.p3 - curve.p2);
}

TEST(Curve, LengthBoundsAndNearestPointAgreeWithDenseSampling) {
    RandomCurves curves;
    for (int round = 0; round < 300; ++round) {
        CRV_CubicBezier curve = curves.Next();
        const std::vector<CRV_Point> points = Dense(curve);
        const double size = Size(curve);
        const CRV_Point query = curves.NextPoint();

        double length = 0;
        double distance = HUGE_VAL;
        // Inside out to begin with, so that the first point sets all four sides.
        CRV_Bounds bounds{HUGE_VAL, HUGE_VAL, -HUGE_VAL, -HUGE_VAL};
        for (std::size_t i = 0; i < points.size(); ++i) {
            if (i > 0) length += VectorLength(points[i] - points[i - 1]);
            distance = std::min(distance, VectorLength(points[i] - query));
            bounds = {std::min(bounds.min_x, points[i].x), std::min(bounds.min_y, points[i].y),
                      std::max(bounds.max_x, points[i].x), std::max(bounds.max_y, points[i].y)};
        }

        EXPECT_NEAR(BezierLength(curve), length, size * 2e-3);
        // BezierLength also leaves its result in the curve, where the call above must have put it.
        EXPECT_EQ(curve.length, BezierLength(curve));
        const CRV_Bounds found = BezierBounds(curve);
        EXPECT_NEAR(found.min_x, bounds.min_x, size * 1e-6);
        EXPECT_NEAR(found.min_y, bounds.min_y, size * 1e-6);
        EXPECT_NEAR(found.max_x, bounds.max_x, size * 1e-6);
        EXPECT_NEAR(found.max_y, bounds.max_y, size * 1e-6);

        double t = -1;
        const CRV_Point nearest =
            BezierNearestPoint(curve.p0, curve.p1, curve.p2, curve.p3, query, &t);
        // The exact nearest point may lie between two samples and so beat them a little, hence the
        // wider tolerance on this lower side than on the upper one.
        EXPECT_LE(VectorLength(nearest - query), distance + size * 1e-9);
        EXPECT_GE(VectorLength(nearest - query), distance - size * 1e-3);
        // The parameter and the point returned must belong together; the tolerance allows for t
        // being narrowed to float.
        EXPECT_LT(VectorLength(BezierEvaluate(curve, static_cast<float>(t)) - nearest),
                  size * 1e-5);
    }
}

TEST(Curve, NearestPointEndsForCurvesThatAreAllOnePlace) {
    const CRV_Point same{3, 4};
    // With no direction and no length anywhere, the search has nothing to go by but must still
    // end.
    EXPECT_EQ(BezierNearestPoint(same, same, same, same, same), same);
    EXPECT_EQ(BezierNearestPoint(same, same, same, same, {0, 0}), same);
    // Every point of this near-circle is as near to its centre as any other, but for rounding.
    const double k = 55.22847498;
    // Handles of 0.5523 times the radius keep the curve within about 0.03 of a circle of radius
    // 100, so candidates differ by next to nothing.
    const CRV_Point nearest = BezierNearestPoint({100, 0}, {100, k}, {k, 100}, {0, 100}, {0, 0});
    EXPECT_NEAR(VectorLength(nearest), 100, 0.03);
}

TEST(Curve, FindsTheParameterAtALength) {
    double t = 0;
    EXPECT_TRUE(BezierParameterAtLength(kStraight, 1.5, t));
    EXPECT_NEAR(t, 0.5, 1e-6);
    // The curve is only 3 long, so there is no parameter for 3.5.
    EXPECT_FALSE(BezierParameterAtLength(kStraight, 3.5, t));
}

// A turn of 90 degrees takes 3 chords, 180 take 6 and the cusp's 270 take 9; no turn still takes
// 1. The rounded quarter turns about 90.4 degrees and must not get a fourth chord for that. A
// handle of 1e-9 pointing backwards counts as none, or its direction would add a large turn.
TEST(Curve, NeedsAChordForEach30DegreesThatItTurns) {
    constexpr double k = 55.22847498;
    struct Case {
        const char* name;
        CRV_CubicBezier curve;
        int chords;
    };
    const Case cases[] = {
        {"straight", kStraight, 1},
        {"without handles", {{0, 0}, {0, 0}, {90, 0}, {90, 0}}, 1},
        {"all one place", {{5, 5}, {5, 5}, {5, 5}, {5, 5}}, 1},
        {"quarter", {{100, 0}, {100, k}, {k, 100}, {0, 100}}, 3},
        {"quarter, rounded", {{100, 0}, {100.2, k}, {k, 100.2}, {0, 100}}, 3},
        {"quarter of the other side", {{-100, 0}, {-100, -k}, {-k, -100}, {0, -100}}, 3},
        {"half", {{100, 0}, {100, 133.3}, {-100, 133.3}, {-100, 0}}, 6},
        {"left and right", {{0, 0}, {50, 0}, {50, 100}, {100, 100}}, 6},
        {"handle of no length", {{0, 0}, {0, 0}, {100, 0}, {100, 100}}, 3},
        {"handle of hardly any length", {{0, 0}, {-1e-9, 0}, {100, 0}, {100, 100}}, 3},
        {"cusp", {{0, 0}, {100, 100}, {0, 100}, {100, 0}}, 9},
    };
    for (auto [name, curve, chords] : cases) {
        const double length = BezierLength(curve);
        EXPECT_EQ(BezierLeastChords(curve, 1e-3), chords) << name;
        // The second argument limits the count: at length / 2.5 only two whole chords fit. For the
        // curve that is all one place it is 0, and the answer must still be 1.
        EXPECT_EQ(BezierLeastChords(curve, length / 2.5), std::min(chords, 2)) << name;
    }
}

TEST(Curve, SplitPiecesLieOnTheCurve) {
    const CRV_CubicBezier curve{{0, 0}, {10, 40}, {50, -20}, {60, 30}};
    CRV_CubicBezier before;
    CRV_CubicBezier between;
    CRV_CubicBezier after;
    // The middle piece covers 0.25 to 0.75, so its own 0.5 is the whole curve's 0.5. Neighbouring
    // pieces must share their end points exactly, without a tolerance.
    BezierSplitRange(curve, 0.25, 0.75, before, between, after);
    EXPECT_EQ(before.p3, between.p0);
    EXPECT_EQ(between.p3, after.p0);
    const CRV_Point middle = BezierEvaluate(between, 0.5F) - BezierEvaluate(curve, 0.5F);
    EXPECT_NEAR(VectorLength(middle), 0, 1e-9);
    EXPECT_NEAR(VectorLength(after.p0 - BezierEvaluate(curve, 0.75F)), 0, 1e-9);
}

TEST(Curve, MeetsASegmentOnlyWithinIt) {
    std::vector<double> parameters;
    std::vector<CRV_Point> points;
    const CRV_CubicBezier wave{{0, 0}, {10, 30}, {20, -30}, {30, 0}};
    // The wave meets y = 1 near x = 0.3 and x = 14.3. The second segment lies on the same line but
    // begins at x = 15, past both.
    EXPECT_EQ(BezierLineIntersections(wave, {-5, 1}, {35, 1}, parameters, points), 2);
    for (const CRV_Point point : points) EXPECT_NEAR(point.y, 1, 1e-9);
    EXPECT_EQ(BezierLineIntersections(wave, {15, 1}, {35, 1}, parameters, points), 0);
    // Nearly a straight line: its cubic part is next to nothing.
    const CRV_CubicBezier flat{{0, 0}, {100, 100.00001}, {200, 200}, {300, 300.00001}};
    // Both lists are reused, so points[0] being the new crossing also shows that old results are
    // replaced.
    ASSERT_EQ(BezierLineIntersections(flat, {0, 90}, {300, 90}, parameters, points), 1);
    EXPECT_NEAR(points[0].x, 90, 1e-4);
}

TEST(Curve, SolvesPolynomials) {
    std::vector<double> roots;
    // Coefficients run from the constant upwards: 2 - 3x + x² has the roots 1 and 2. Roots come in
    // the order in which the solver finds them, not sorted.
    EXPECT_EQ(PolynomialRoots({2, -3, 1}, roots), 2);
    EXPECT_THAT(roots, ElementsAre(2, 1));
    // The tiny highest coefficients are dropped, which leaves the quadratic above. The next call
    // is of degree four, which is not solved, and returns the size of the list this one filled, so
    // the two must stay in this order.
    EXPECT_EQ(PolynomialRoots({2, -3, 1, 1e-7, 1e-8}, roots), 2);
    EXPECT_EQ(PolynomialRoots({1, 2, 3, 4, 5}, roots), 2);  // left as it was
    PolynomialRoots({-6, 11, -6, 1}, roots);
    EXPECT_THAT(roots, ElementsAre(DoubleNear(3, 1e-9), DoubleNear(1, 1e-9), DoubleNear(2, 1e-9)));
    PolynomialRoots({-4, 8, -5, 1}, roots);  // 1, and twice 2
    EXPECT_THAT(roots, ElementsAre(DoubleNear(1, 1e-6), DoubleNear(2, 1e-6)));
    PolynomialRoots({-1, 0, 0, 8}, roots);
    EXPECT_THAT(roots, ElementsAre(DoubleNear(0.5, 1e-12)));
    // The root would be at -5e9, but so small a slope counts as none, leaving a constant without
    // roots.
    EXPECT_EQ(PolynomialRoots({5, 1e-9}, roots), 0);

    // The small root is lost to cancellation in the plain formula.
    roots.clear();
    // Here the highest coefficient comes first. The other root, near 1e12, falls outside the
    // interval.
    EXPECT_EQ(QuadraticRootsInUnitInterval(1e-9, -1e3, 1, roots), 1);
    EXPECT_THAT(roots, ElementsAre(DoubleNear(1e-3, 1e-15)));
}

TEST(PlaneGeometry, SegmentsAndAngles) {
    CRV_Point crossing;
    EXPECT_EQ(SegmentIntersection({0, 0}, {2, 2}, {0, 2}, {2, 0}, crossing),
              SegmentCrossing::Crossing);
    EXPECT_EQ(crossing, (CRV_Point{1, 1}));
    EXPECT_EQ(SegmentIntersection({0, 0}, {2, 2}, {5, 0}, {6, 0}, crossing),
              SegmentCrossing::Outside);
    EXPECT_EQ(SegmentIntersection({0, 0}, {2, 2}, {1, 0}, {3, 2}, crossing),
              SegmentCrossing::Parallel);
    // Segments on one line are Collinear even when they do not overlap.
    EXPECT_EQ(SegmentIntersection({0, 0}, {2, 2}, {3, 3}, {4, 4}, crossing),
              SegmentCrossing::Collinear);
    // A segment of no length is treated as its one point, 3 across and 4 up from the query.
    EXPECT_EQ(PointSegmentDistance({1, 1}, {1, 1}, {4, 5}), 5);
    EXPECT_EQ(PointSegmentDistance({0, 0}, {10, 0}, {4, 3}), 3);
    EXPECT_EQ(PointSegmentDistance({0, 0}, {10, 0}, {13, 4}), 5);
    // Goes 5 from the last point in the direction from the third argument's point to the second's:
    // (1, 1) plus (3, 4). If those two coincide there is no direction, and the start comes back
    // unchanged.
    EXPECT_EQ(PointAlongDirection(5, {3, 4}, {0, 0}, {1, 1}), (CRV_Point{4, 5}));
    EXPECT_EQ(PointAlongDirection(5, {3, 4}, {3, 4}, {1, 1}), (CRV_Point{1, 1}));
    EXPECT_NEAR(SegmentAngleDifferenceDegrees({0, 0}, {1, 0}, {0, 0}, {0, 1}), 90, 1e-12);
    // The result takes the sign of the divisor, whereas std::fmod would give -1.
    EXPECT_DOUBLE_EQ(FloatRemainder(-1, 2 * M_PI), 2 * M_PI - 1);
}

// Repeated points are ignored, and the sign tells the sense of turning, positive from the x axis
// towards the y axis. A polygon that crosses itself or has a dent is NotConvex. Points on one line
// are a Line if they run out and back once, as 0, 1, 2 do, and a FoldedLine if they reverse more
// often, as 0, 3, 1, 2 do.
TEST(PlaneGeometry, TellsConvexPolygons) {
    using enum PolygonConvexity;
    const struct {
        std::vector<CRV_Point> polygon;
        PolygonConvexity expected;
    } cases[] = {
        {{}, Empty},
        {{{0, 0}, {1, 0}}, Line},
        {{{0, 0}, {0, 0}, {0, 0}}, Line},
        {{{0, 0}, {1, 0}, {2, 0}}, Line},
        {{{0, 0}, {1, 0}, {1, 0}, {1, 1}, {0, 1}}, ConvexPositive},
        {{{0, 0}, {0, 1}, {1, 1}, {1, 0}}, ConvexNegative},
        {{{0, 0}, {1, 1}, {1, 0}, {0, 1}}, NotConvex},
        {{{0, 0}, {4, 0}, {4, 4}, {3, 1}}, NotConvex},
        {{{0, 0}, {3, 0}, {1, 0}, {2, 0}}, FoldedLine},
    };
    for (const auto& [polygon, expected] : cases) {
        EXPECT_EQ(ClassifyPolygonConvexity(polygon), expected) << polygon.size() << " points";
    }
}

// The distance to the closest piece, infinite if there are none. PointArcDistance also reports the
// nearest point, which is not needed here.
double DistanceTo(const std::vector<CRV_ArcFitPiece>& pieces, CRV_Point point) {
    double distance = HUGE_VAL;
    for (const CRV_ArcFitPiece& piece : pieces) {
        CRV_Point nearest;
        const bool arc = piece.kind == CRV_ArcFitPiece::Kind::Arc;
        distance = std::min(distance, arc ? PointArcDistance(piece, point, nearest)
                                          : PointSegmentDistance(piece.start, piece.end, point));
    }
    return distance;
}

TEST(ArcFit, StaysWithinItsLimitOrSaysNo) {
    RandomCurves curves;
    int fitted = 0;
    for (int round = 0; round < 2000; ++round) {
        const CRV_CubicBezier curve = curves.Next();
        std::vector<CRV_ArcFitPiece> pieces;
        // Refusing a curve is allowed, so the count below must show that more than half of them
        // are fitted.
        if (!FitArcsToBezier(curve.p0, curve.p1, curve.p2, curve.p3, pieces)) continue;
        ++fitted;
        ASSERT_FALSE(pieces.empty());
        EXPECT_EQ(pieces.front().start, curve.p0);
        EXPECT_EQ(pieces.back().end, curve.p3);
        for (std::size_t i = 1; i < pieces.size(); ++i) {
            // Compared exactly, so that the pieces join without gaps.
            EXPECT_EQ(pieces[i - 1].end, pieces[i].start);
        }
        for (const CRV_Point point : Dense(curve, 1000)) {
            // The limit is 1 in absolute terms, whatever the size of the curve. ASSERT ends the
            // test at the first point too far away.
            ASSERT_LE(DistanceTo(pieces, point), 1.0) << "round " << round;
        }
    }
    EXPECT_GT(fitted, 1000);
}

TEST(ArcFit, KnowsLinesAndCircles) {
    std::vector<CRV_ArcFitPiece> pieces;
    ASSERT_TRUE(FitArcsToBezier({0, 0}, {50, 0}, {150, 0}, {200, 0}, pieces));
    ASSERT_EQ(pieces.size(), 1U);
    EXPECT_EQ(pieces[0].kind, CRV_ArcFitPiece::Kind::Line);

    const double k = 55.22847498;
    // The quarter circle becomes two arcs of 45 degrees about the origin, the sweep being in
    // radians. They meet at x = 100 · cos 45° = 70.71.
    ASSERT_TRUE(FitArcsToBezier({100, 0}, {100, k}, {k, 100}, {0, 100}, pieces));
    ASSERT_EQ(pieces.size(), 2U);
    for (const CRV_ArcFitPiece& arc : pieces) {
        EXPECT_EQ(arc.kind, CRV_ArcFitPiece::Kind::Arc);
        EXPECT_NEAR(VectorLength(arc.centre), 0, 1e-6);
        EXPECT_NEAR(arc.sweep, M_PI / 4, 1e-6);
        EXPECT_FALSE(arc.negative_sweep);
    }
    EXPECT_NEAR(pieces[0].end.x, 70.71, 0.005);
}

}  // namespace
