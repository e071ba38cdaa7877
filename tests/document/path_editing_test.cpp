#include "document/outline/path_editing.h"

#include <gmock/gmock.h>

#include <cmath>

#include "tests/document/outlines.h"

namespace {

std::vector<CRV_Point> Sampled(const CRV_VexoSubPath& sub_path) {
    return SubPathFlatten(sub_path, 0.5, 1);
}

// Largest distance of the points from the outline.
double Deviation(const std::vector<CRV_Point>& points, const CRV_VexoSubPath& outline) {
    double farthest = 0;
    for (const CRV_Point point : points) {
        double nearest = 1e9;
        SubPathForEachSegment(
            outline,
            [&](CRV_Point a, CRV_Point b) {
                nearest = std::min(nearest, PointSegmentDistance(a, b, point));
            },
            [&](const CRV_CubicBezier& c) {
                nearest = std::min(
                    nearest,
                    VectorLength(point - BezierNearestPoint(c.p0, c.p1, c.p2, c.p3, point)));
            });
        farthest = std::max(farthest, nearest);
    }
    return farthest;
}

}  // namespace

TEST(PathEditing, ANewNodeLeavesTheOutlineAsItWas) {
    std::mt19937 random(3);
    for (int round = 0; round < 50; ++round) {
        const auto shape = MakeRandomShape(random);
        CRV_VexoSubPath& sub_path = *shape->sub_paths.front();
        const std::vector<CRV_Point> before = Sampled(sub_path);
        const std::size_t nodes = sub_path.nodes.size();
        const CRV_Point on_outline = before[before.size() / 3];
        PathSegment segment;
        ASSERT_TRUE(
            ObjectFindSegmentNear(*shape, segment, on_outline.x / 96, on_outline.y / 96, 1));
        ASSERT_TRUE(PathInsertNodeOnSegment(segment, on_outline.x / 96, on_outline.y / 96));
        EXPECT_GT(sub_path.nodes.size(), nodes);
        EXPECT_LT(Deviation(before, sub_path), 0.01);
    }
}

TEST(PathEditing, ADraggedCurveFollowsThePointer) {
    CRV_VexoObjectShape shape;
    ObjectMoveTo(shape, 0, 0);
    shape.PathCurveTo(0, 50, 100, 50, 100, 0);
    for (const double t : {0.0, 0.1, 0.3, 0.5, 0.7, 0.95, 1.0}) {
        CRV_VexoSubPath& sub_path = *shape.sub_paths.front();
        const auto curve = [&] {
            return CRV_CubicBezier{sub_path.nodes[0].Position(), sub_path.nodes[1].Position(),
                                   sub_path.nodes[2].Position(), sub_path.nodes[3].Position()};
        };
        const CRV_Point press = BezierEvaluate(curve(), static_cast<float>(t));
        CRV_VexoSegmentDrag drag;
        drag.segment = {{&sub_path, 0}, {&sub_path, 3}};
        SegmentDragBegin(drag, press.x / 96, press.y / 96);
        SegmentDragMove(drag, (press.x + 99) / 96, press.y / 96);
        SegmentDragMove(drag, (press.x + 3) / 96, (press.y - 4) / 96);
        const CRV_Point moved = BezierEvaluate(curve(), static_cast<float>(drag.t));
        EXPECT_TRUE(std::isfinite(moved.x) && std::isfinite(moved.y));
        if (t > 0.05 && t < 0.96) {
            EXPECT_NEAR(moved.x, press.x + 3, 1e-3) << t;
            EXPECT_NEAR(moved.y, press.y - 4, 1e-3) << t;
        }
        EXPECT_EQ(sub_path.nodes[1].Source(), sub_path.nodes[1].Position());
    }
}

TEST(PathEditing, ADraggedLineTakesTheClosingNodeAlongButNoOpenEnd) {
    for (const bool closed : {true, false}) {
        const auto box = MakeBox(0, 0, 10, 10);
        CRV_VexoSubPath& sub_path = *box->sub_paths.front();
        if (!closed) sub_path.nodes.pop_back();
        SubPathUpdateClosed(sub_path);
        ASSERT_EQ(sub_path.closed, closed);
        CRV_VexoSegmentDrag drag;
        drag.segment = {{&sub_path, 0}, {&sub_path, 1}};
        SegmentDragBegin(drag, 0, 0);
        SegmentDragMove(drag, 0, 1);
        EXPECT_EQ(sub_path.nodes[0].Position(), (CRV_Point{0, 96}));
        EXPECT_EQ(sub_path.nodes.back().Position(),
                  closed ? (CRV_Point{0, 96}) : (CRV_Point{0, 10}));
    }
}

TEST(PathEditing, NodesAreFoundWithinReach) {
    const auto box = MakeBox(0, 0, 96, 96);
    EXPECT_TRUE(PathFindNodeNear(*box, 0, 1 + 1.9 / 96, 0, 2));
    EXPECT_FALSE(PathFindNodeNear(*box, 0, 1 + 2.1 / 96, 0, 2));
    box->sub_paths.front()->nodes[1].selected = true;
    EXPECT_FALSE(PathFindNodeNear(*box, NodeSearch::SkipSelected, 1, 0, 2));

    const auto strip = MakeBox(0, 0, 96, 5);
    PathSegment segment;
    ASSERT_TRUE(ObjectFindSegmentNear(*strip, segment, 0.5, 4 / 96.0, 7));
    EXPECT_EQ(segment.start->y + segment.end->y, 10) << "the nearest side";
    EXPECT_EQ(PathFindNodeNear(*strip, 0, 1, 4 / 96.0, 7)->y, 5) << "the nearest corner";

    // A handle without length, or nearly so, comes out by no press on its end.
    CRV_VexoObjectShape bow;
    ObjectMoveTo(bow, 0, 0);
    bow.PathCurveTo(0, 0, 96, 95, 96, 96);
    EXPECT_EQ(PathFindNodeNear(bow, 0, 0, 0, 2).index, 0);
    EXPECT_EQ(PathFindNodeNear(bow, 0, 1, 1, 2).index, 3);
    EXPECT_EQ(PathFindNodeNear(bow, 0, 1, 93.5 / 96, 2).index, 2);

    // A line's corner counts once, at its closing node.
    std::vector<CRV_VexoNodeRef> nodes;
    ObjectCollectNodesInRect(*box, nodes, -0.1, -0.1, 0.2, 0.2);
    ASSERT_EQ(nodes.size(), 1u);
    EXPECT_EQ(nodes.front().index, 4);
}

TEST(PathEditing, OutlinesAreHitNearTheirLineNotNearTheirHandles) {
    CRV_VexoObjectShape shape;
    ObjectMoveTo(shape, 0, 0);
    shape.PathCurveTo(0, 100, 100, 100, 100, 0);
    const CRV_VexoSubPath& arch = *shape.sub_paths.front();
    EXPECT_TRUE(SubPathHitTestOutline(arch, 50 / 96.0, 77 / 96.0, 4));
    EXPECT_FALSE(SubPathHitTestOutline(arch, 50 / 96.0, 80 / 96.0, 4));
    EXPECT_FALSE(SubPathHitTestOutline(arch, 0, 100 / 96.0, 4));
    EXPECT_TRUE(shape.HitTestOutline(50 / 96.0, 77 / 96.0, 4));
}

TEST(PathEditing, ClosedShapesAreHitWhereTheyAreDrawn) {
    // A loop above a foot, between handles that cross.
    CRV_VexoObjectShape shape;
    ObjectMoveTo(shape, 0, 0);
    shape.PathCurveTo(150, 100, -50, 100, 100, 0);
    ObjectFinishPaths(shape);
    SubPathClose(*shape.sub_paths.front());
    for (const auto& [x, y, reach, hit] : {std::tuple{35, 25, 0, true},
                                           {31, 25, 0, false},
                                           {50, 60, 0, true},
                                           {80, 60, 0, false},
                                           {50, 78, 0, false},
                                           {50, 75, 4, true},
                                           {50, -1, 8, true},
                                           {50, -3, 8, false}}) {
        EXPECT_EQ(shape.HitTestOutline(x / 96.0, y / 96.0, reach), hit) << x << ", " << y;
    }
    // A hole that is filled is as good as the rest.
    const auto ring = MakeBox(0, 0, 100, 100);
    ObjectAddRectangle(*ring, {30, 30, 70, 70});
    ObjectFinishPaths(*ring);
    ClassifySubPaths(ring->sub_paths);
    ring->appearance.style = ObjectStyle::Blackout;
    EXPECT_TRUE(ring->HitTestOutline(50 / 96.0, 50 / 96.0, 0));
}

TEST(PathEditing, InsideIsWhatAnOddNumberOfLinesEncloses) {
    const auto rings = MakeBox(0, 0, 100, 100);
    ObjectAddRectangle(*rings, {30, 30, 70, 70});
    ObjectFinishPaths(*rings);
    EXPECT_TRUE(rings->HitTestOutline(10 / 96.0, 50 / 96.0, 4));
    EXPECT_FALSE(rings->HitTestOutline(50 / 96.0, 50 / 96.0, 4));
}

TEST(PenTool, DrawsLinesAndClosesThem) {
    CRV_VexoObjectShape shape;
    ObjectBeginPath(shape, 0, 0);
    PenAddLineNode(shape, 90, 0);
    PenAddLineNode(shape, 90, 90);
    EXPECT_EQ(PathGetCurrentPoint(shape), (CRV_Point{90, 0}));
    PenAddLineNode(shape, 3, 3);
    PathSetCurrentPoint(shape, 1, 1);
    EXPECT_EQ(PenCloseAtStart(shape), 4);
    const CRV_VexoSubPath& triangle = *shape.sub_paths.front();
    EXPECT_TRUE(triangle.closed);
    EXPECT_EQ(triangle.nodes.back().Position(), (CRV_Point{0, 0}));
    EXPECT_FALSE(triangle.nodes.back().selected);
    EXPECT_NEAR(shape.GetWidth(), 90 / 96.0, 1e-12);
}

TEST(PenTool, PullsCurvesAndDropsTheOneThatFollowsThePointer) {
    CRV_VexoObjectShape shape;
    ObjectBeginPath(shape, 0, 0);
    PenAddCurveNode(shape, false, 0, 0);  // pressed and pulled at the start
    PathOffsetCurrentHandle(shape, 0.5, 0);
    PenAddCurveNode(shape, false, 96, 96);
    PathOffsetCurrentHandle(shape, 0, 0.25);
    PenAddCurveNode(shape, false, 200, 0);  // follows the pointer still
    EXPECT_EQ(PathListFinish(shape), 4);
    const CRV_VexoSubPath& curve = *shape.sub_paths.front();
    ASSERT_EQ(curve.nodes.size(), 4u);
    EXPECT_EQ(curve.nodes[0].Position(), (CRV_Point{0, 0}));
    EXPECT_EQ(curve.nodes[1].Position(), (CRV_Point{48, 0}));
    EXPECT_EQ(curve.nodes[2].Position(), (CRV_Point{96, 72}));
    EXPECT_EQ(curve.nodes[3].Position(), (CRV_Point{96, 96}));
    EXPECT_FALSE(curve.closed);
}

TEST(PenTool, GoesOnFromEitherEndOfAnOpenLine) {
    CRV_VexoObjectShape shape;
    ObjectMoveTo(shape, 0, 0);
    shape.PathLineTo(10, 0);
    shape.PathLineTo(20, 0);
    CRV_VexoSubPath& line = *shape.sub_paths.front();
    EXPECT_FALSE(PenResumeAt(shape, {&line, 1}));
    EXPECT_TRUE(PenResumeAt(shape, {&line, 0}));
    PenAddLineNode(shape, -10, 0);
    EXPECT_EQ(line.nodes.size(), 4u);
    EXPECT_EQ(line.nodes.front().x, 20);
    EXPECT_EQ(line.nodes.back().x, -10);

    const auto box = MakeBox(0, 0, 10, 10);
    EXPECT_FALSE(PenResumeAt(*box, {box->sub_paths.front().get(), 0})) << "closed";
}

TEST(PenTool, ForgetsTheLineThatIsDeleted) {
    CRV_VexoObjectShape shape;
    ObjectBeginPath(shape, 0, 0);
    PenAddLineNode(shape, 9, 9);
    EXPECT_TRUE(ObjectDeleteSubPath(shape, shape.sub_paths.front().get()));
    PenAddLineNode(shape, 5, 5);
    PathSetCurrentPoint(shape, 1, 1);
    EXPECT_EQ(PathListFinish(shape), 0);
    EXPECT_TRUE(shape.sub_paths.empty());
}
