/*
 * Checks extruded solids by comparing them with a convex hull worked out here in an independent
 * way. Each test selects one or more shapes, builds the solid and, in most cases, has ExpectHull
 * probe it on a grid against the hull of the front and back corners. Shapes are drawn in units of
 * 1/96 inch, while hulls, offsets and probed points are in inches.
 */
#include "geometry/extrude.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "document/object/group.h"
#include "foundation/curve.h"
#include "tests/document/outlines.h"

namespace {

using Polygon = std::vector<CRV_Point>;

// Sorts the points and walks over them twice, once in each direction, so each pass builds one side
// of the hull.
Polygon ConvexHull(Polygon points) {
    std::ranges::sort(points, {}, [](CRV_Point p) { return std::pair(p.x, p.y); });
    Polygon hull;
    for (int side = 0; side < 2; ++side) {
        // Keeps the second pass from removing points that belong to the side already built.
        const std::size_t start = hull.size();
        for (const CRV_Point point : points) {
            // Drops the last point while it makes a straight line or a turn with a negative cross
            // product. The finished hull turns one way only, and DepthIn relies on that for its
            // sign.
            while (hull.size() >= start + 2 &&
                   VectorCross(hull.back() - hull[hull.size() - 2], point - hull.back()) <= 0)
                hull.pop_back();
            hull.push_back(point);
        }
        // The last point of one side is the first of the other, so it is left out here.
        hull.pop_back();
        std::ranges::reverse(points);
    }
    return hull;
}

// How far the point lies inside of the hull; negative outside.
double DepthIn(const Polygon& hull, CRV_Point point) {
    double depth = 1e9;
    // Takes the smallest signed distance to the lines through the edges. In a square from 0 to 2,
    // the point (1, 0.5) gets 0.5; a point beyond one edge gets a negative value from that edge.
    for (std::size_t i = 0; i < hull.size(); ++i) {
        const CRV_Point from = hull[i], way = hull[(i + 1) % hull.size()] - from;
        depth = std::min(depth, VectorCross(way, point - from) / VectorLength(way));
    }
    return depth;
}

// Each place of a grid, a pixel and a half off the edges, lies in the solid just if it lies in the
// hull. The hull is in inches.
void ExpectHull(const CRV_VexoObject* solid, const Polygon& hull) {
    ASSERT_NE(solid, nullptr);
    // 1.5 / 96 is about 0.016 inches. Places nearer to an edge are skipped, because rounding could
    // decide them either way. The grid has about 25,000 places, and misses are counted so that a
    // failure gives one number, not thousands of messages.
    constexpr double kNear = 1.5 / 96, kStep = 0.0573;
    int wrong = 0;
    for (double y = -1; y < 8; y += kStep) {
        for (double x = -1; x < 8; x += kStep) {
            const double depth = DepthIn(hull, {x, y});
            if (std::abs(depth) > kNear && solid->HitTestOutline(x, y, 0) != (depth > 0)) ++wrong;
        }
    }
    EXPECT_EQ(wrong, 0);
}

class ExtrudeTest : public testing::Test {
protected:
    // objects_ keeps the shape alive for the whole test; moving the pointer leaves the shape
    // itself where the selection found it.
    void Select(std::unique_ptr<CRV_VexoObject> object) {
        SelectionAdd(selection_, *object);
        objects_.push_back(std::move(object));
    }

    CRV_VexoSelection selection_;
    std::vector<std::unique_ptr<CRV_VexoObject>> objects_;
};

// In inches, with a corner that isn't square.
const Polygon kKite{{2, 2}, {3.5, 2.2}, {3.2, 3.4}, {2.1, 3}};

std::unique_ptr<CRV_VexoObject> MakeKite() {
    auto kite = std::make_unique<CRV_VexoObjectShape>();
    kite->PathReset();
    // Starts at the last corner, so that the four lines that follow close the outline.
    ObjectMoveTo(*kite, kKite[3].x * 96, kKite[3].y * 96);
    for (const CRV_Point corner : kKite) kite->PathLineTo(corner.x * 96, corner.y * 96);
    ObjectFinishPaths(*kite);
    return kite;
}

TEST_F(ExtrudeTest, ASolidIsTheHullOfItsFrontAndBack) {
    Select(MakeKite());
    for (const bool perspective : {false, true}) {
        for (const CRV_Point offset : {CRV_Point{1, 1}, CRV_Point{-2, 0.5}}) {
            const CRV_Bounds bounds{2, 2, 3.5, 3.4};
            const auto solid =
                SelectionBuildExtrusion(selection_, {offset.x, offset.y, 0.8, perspective, bounds});
            Polygon both = kKite;
            for (const CRV_Point corner : kKite) {
                // In perspective, corners move towards the middle of the bounds, (2.75, 2.7), plus
                // the offset, by 0.8 / 1.8 of the way. With offset (1, 1), corner (2, 2) goes to
                // about (2.78, 2.76). Without perspective it moves by 0.8 times the offset, to
                // (2.8, 2.8).
                const CRV_Point end = CRV_Point{2.75, 2.7} + offset;
                both.push_back(perspective ? corner + (end - corner) * (0.8 / 1.8)
                                           : corner + offset * 0.8);
            }
            ExpectHull(solid.get(), ConvexHull(both));
            EXPECT_EQ(solid->appearance.fill_color, 0u);
            EXPECT_EQ(solid->appearance.stroke_type, StrokeType::None);
        }
    }
}

TEST_F(ExtrudeTest, MembersBecomeOneSolidWithoutHoles) {
    auto group = std::make_unique<CRV_VexoObjectGroup>();
    auto ring = MakeBox(96, 96, 96, 96);
    // A hole from 1.25 to 1.75 inches in a box from 1 to 2. The solid must cover it, and it must
    // join with the neighbour from 2 to 3 into one block that the offset makes 2 inches high.
    ObjectAddRectangle(*ring, {120, 120, 168, 168});
    ObjectFinishPaths(*ring);
    group->AddChild(std::move(ring));
    group->AddChild(MakeBox(2 * 96, 96, 96, 96));
    Select(std::move(group));
    const auto solid = SelectionBuildExtrusion(selection_, {0, 1, 1, false, {}});
    ExpectHull(solid.get(), ConvexHull({{1, 1}, {3, 1}, {3, 3}, {1, 3}}));
}

TEST_F(ExtrudeTest, ACurveThatEndsWhereItBeganIsNotItsHandlesBox) {
    auto drop = std::make_unique<CRV_VexoObjectShape>();
    drop->PathReset();
    ObjectMoveTo(*drop, 200, 400);
    // Both handles lie at y = 0, but the curve only gets down to 400 * (1/8 + 1/8) = 100 at its
    // middle, which is 100 / 96 = 1.0417 inches. A box around the handles would begin at 0.
    drop->PathCurveTo(-200, 0, 600, 0, 200, 400);
    ObjectFinishPaths(*drop);
    Select(std::move(drop));
    const auto solid = SelectionBuildExtrusion(selection_, {0, 0, 0, false, {}});
    ASSERT_NE(solid, nullptr);
    EXPECT_NEAR(solid->GetY(), 1.0416, 0.02) << "three quarters of the way to the handles";
}

TEST_F(ExtrudeTest, WhatIsNothingOrFarTooLargeGivesNothing) {
    EXPECT_EQ(SelectionBuildExtrusion(selection_, {}), nullptr);
    Select(MakeKite());
    EXPECT_EQ(SelectionBuildExtrusion(selection_, {1e6, 1, 5, false, {}}), nullptr);
    // Here even the product of offset and depth overflows a double and becomes infinite, so the
    // size check has to cope with that too.
    EXPECT_EQ(SelectionBuildExtrusion(selection_, {1e300, 1, 1e300, false, {}}), nullptr);
}

TEST_F(ExtrudeTest, AMemberWithoutLinesIsPassedOver) {
    auto group = std::make_unique<CRV_VexoObjectGroup>();
    // This member has a path with no lines. If it added a point of its own, such as the origin,
    // the hull would reach beyond the box.
    auto blank = std::make_unique<CRV_VexoObjectShape>();
    blank->PathReset();
    group->AddChild(std::move(blank));
    group->AddChild(MakeBox(96, 96, 96, 96));
    Select(std::move(group));
    ExpectHull(SelectionBuildExtrusion(selection_, {0, 1, 1, false, {}}).get(),
               ConvexHull({{1, 1}, {2, 1}, {2, 3}, {1, 3}}));
}

}  // namespace
