#include "document/outline/sub_path.h"

#include <gmock/gmock.h>

#include <algorithm>

#include "foundation/box_index.h"
#include "tests/document/outlines.h"

using testing::DoubleNear;
using testing::ElementsAre;

namespace {

// "L 0 0 C 1 2" style outlines: L line node, E curve end, C handle.
CRV_VexoSubPath PathOf(std::initializer_list<std::pair<char, CRV_Point>> nodes) {
    CRV_VexoSubPath sub_path;
    for (const auto& [letter, point] : nodes) {
        const NodeKind kind = letter == 'C'   ? NodeKind::Control
                              : letter == 'E' ? NodeKind::CurveEnd
                                              : NodeKind::Line;
        SubPathAppendNode(sub_path, MakePathNode(point, kind));
    }
    SubPathUpdateClosed(sub_path);
    return sub_path;
}

std::vector<double> Xs(const CRV_VexoSubPath& sub_path) {
    std::vector<double> xs;
    for (const CRV_VexoPathNode& node : sub_path.nodes) xs.push_back(node.x);
    return xs;
}

std::string Kinds(const CRV_VexoSubPath& sub_path) {
    std::string kinds;
    for (const CRV_VexoPathNode& node : sub_path.nodes) {
        kinds += node.IsControl() ? 'C' : node.kind == NodeKind::CurveEnd ? 'E' : 'L';
    }
    return kinds;
}

}  // namespace

TEST(SubPath, IsClosedWhenItsEndsMeetWithinATenth) {
    EXPECT_TRUE(PathOf({{'L', {0, 0}}, {'L', {9, 0}}, {'L', {0.09, 0.09}}}).closed);
    EXPECT_FALSE(PathOf({{'L', {0, 0}}, {'L', {9, 0}}, {'L', {0.1, 0}}}).closed);
}

TEST(SubPath, ClosingMovesANearEndAndAddsALineToAFarOne) {
    CRV_VexoSubPath near = PathOf({{'L', {0, 0}}, {'L', {9, 0}}, {'L', {0, 0.5}}});
    SubPathClose(near);
    EXPECT_EQ(near.nodes.size(), 3u);
    EXPECT_EQ(near.nodes.back().Source(), (CRV_Point{0, 0}));

    CRV_VexoSubPath far = PathOf({{'L', {0, 0}}, {'L', {9, 0}}, {'L', {0, 2}}});
    SubPathClose(far);
    EXPECT_EQ(far.nodes.size(), 4u);
    EXPECT_EQ(SubPathCountAnchors(far), 3);

    CRV_VexoSubPath single = PathOf({{'L', {0, 0}}});
    single.closed = false;
    SubPathClose(single);
    EXPECT_FALSE(single.closed);
}

TEST(SubPath, DeletingANodeTakesItsHandlesAndKeepsTheRestConnected) {
    struct Case {
        const char* what;
        CRV_VexoSubPath path;
        int index;
        std::string kinds;
        std::vector<double> xs;
    };
    const CRV_Point o{0, 0};
    const Case cases[] = {
        {"between curves",
         PathOf({{'L', o},
                 {'C', {1, 0}},
                 {'C', {2, 0}},
                 {'E', {3, 0}},
                 {'C', {4, 0}},
                 {'C', {5, 0}},
                 {'E', {6, 0}}}),
         3,
         "LCCE",
         {0, 1, 5, 6}},
        {"between lines", PathOf({{'L', o}, {'L', {1, 0}}, {'L', {2, 0}}}), 1, "LL", {0, 2}},
        {"end of a curve before a line",
         PathOf({{'L', o}, {'C', {1, 0}}, {'C', {2, 0}}, {'E', {3, 0}}, {'L', {4, 0}}}),
         3,
         "LL",
         {0, 4}},
        {"open start of a curve",
         PathOf({{'L', o}, {'C', {1, 0}}, {'C', {2, 0}}, {'E', {3, 0}}, {'L', {4, 0}}}),
         0,
         "EL",
         {3, 4}},
        {"open start before a line and a curve",
         PathOf({{'L', o}, {'L', {1, 0}}, {'C', {2, 0}}, {'C', {3, 0}}, {'E', {4, 0}}}),
         0,
         "LCCE",
         {1, 2, 3, 4}},
        {"behind a handle that bends nothing",
         PathOf({{'C', o}, {'L', {1, 0}}, {'L', {2, 0}}}),
         1,
         "L",
         {2}},
        {"open end of a curve",
         PathOf({{'L', o}, {'L', {1, 0}}, {'C', {2, 0}}, {'C', {3, 0}}, {'E', {4, 0}}}),
         4,
         "LL",
         {0, 1}},
        {"start of a closed line",
         PathOf({{'L', o}, {'L', {5, 0}}, {'L', {6, 6}}, {'L', o}}),
         0,
         "LLL",
         {5, 6, 5}},
        {"closing node after a curve",
         PathOf({{'L', o}, {'C', {1, 0}}, {'C', {2, 0}}, {'E', {3, 0}}, {'L', {4, 4}}, {'L', o}}),
         5,
         "ELL",
         {3, 4, 3}},
    };
    for (Case c : cases) {
        EXPECT_TRUE(SubPathDeleteNode(c.path, c.index)) << c.what;
        EXPECT_EQ(Kinds(c.path), c.kinds) << c.what;
        EXPECT_EQ(Xs(c.path), c.xs) << c.what;
    }
    CRV_VexoSubPath empty;
    empty.closed = true;
    EXPECT_FALSE(SubPathDeleteNode(empty, 0));
}

TEST(SubPath, HandlesLeftByADeletedCornerCanBePicked) {
    CRV_VexoSubPath line = PathOf({{'L', {0, 0}},
                                   {'L', {1, 0}},
                                   {'C', {2, 0}},
                                   {'C', {3, 1}},
                                   {'E', {4, 4}},
                                   {'C', {2, 4}},
                                   {'C', {1, 2}},
                                   {'E', {0, 0}}});
    for (const int corner : {1, 0}) {
        ASSERT_TRUE(SubPathConvertNode(line, corner, NodeSmoothness::Corner));
        ASSERT_TRUE(SubPathDeleteNode(line, corner));
        for (const CRV_VexoPathNode& node : line.nodes) EXPECT_TRUE(node.handle_enabled);
        EXPECT_EQ(line.nodes.front().smoothness, line.nodes.back().smoothness);
    }
}

TEST(SubPath, ConvertingBendsStraightSides) {
    const CRV_VexoSubPath line = PathOf({{'L', {0, 0}}, {'L', {10, 0}}, {'L', {20, 0}}});
    CRV_VexoSubPath symmetric = line;
    EXPECT_TRUE(SubPathConvertNode(symmetric, 1, NodeSmoothness::Symmetric));
    EXPECT_THAT(Xs(symmetric), ElementsAre(0, 0, 7.5, 10, 12.5, 20, 20));
    CRV_VexoSubPath cusp = line;
    EXPECT_TRUE(SubPathConvertNode(cusp, 1, NodeSmoothness::Cusp));
    EXPECT_THAT(Xs(cusp), ElementsAre(0, 2.5, 7.5, 10, 12.5, 17.5, 20));
    EXPECT_FALSE(SubPathConvertNode(cusp, 1, NodeSmoothness::Smooth)) << "a handle";

    // To a corner and back: the handles can't be picked in between.
    EXPECT_TRUE(SubPathConvertNode(symmetric, 3, NodeSmoothness::Corner));
    EXPECT_THAT(Xs(symmetric), ElementsAre(0, 0, 10, 10, 10, 20, 20));
    EXPECT_FALSE(symmetric.nodes[2].handle_enabled);
    EXPECT_TRUE(SubPathConvertNode(symmetric, 3, NodeSmoothness::Cusp));
    EXPECT_TRUE(symmetric.nodes[4].handle_enabled);
}

TEST(SubPath, ConvertingTurnsHandlesIntoOneLine) {
    CRV_VexoSubPath smooth = PathOf({{'L', {0, 0}},
                                     {'C', {0, 9}},
                                     {'C', {10, 4}},
                                     {'E', {10, 0}},
                                     {'C', {12, 0}},
                                     {'C', {20, 5}},
                                     {'E', {20, 0}}});
    CRV_VexoSubPath symmetric = smooth;
    EXPECT_TRUE(SubPathConvertNode(smooth, 3, NodeSmoothness::Smooth));
    EXPECT_NEAR(smooth.nodes[4].x, 10, 1e-12);
    EXPECT_NEAR(smooth.nodes[4].y, -2, 1e-12) << "keeps its own length";
    EXPECT_TRUE(SubPathConvertNode(symmetric, 3, NodeSmoothness::Symmetric));
    EXPECT_NEAR(symmetric.nodes[4].y, -4, 1e-12) << "takes the other's length";

    // A handle on its node gives no direction: it is pulled out across the other.
    symmetric.nodes[2].MoveTo({10, 0});
    EXPECT_TRUE(SubPathConvertNode(symmetric, 3, NodeSmoothness::Symmetric));
    EXPECT_NEAR(symmetric.nodes[4].y, -4, 1e-12);
    EXPECT_NEAR(symmetric.nodes[2].y, 4, 1e-12);
}

TEST(SubPath, TheJointOfAClosedLineIsOneNode) {
    CRV_VexoSubPath square =
        PathOf({{'L', {0, 0}}, {'L', {10, 0}}, {'L', {10, 10}}, {'L', {0, 10}}, {'L', {0, 0}}});
    EXPECT_TRUE(SubPathConvertNode(square, 4, NodeSmoothness::Symmetric));
    ASSERT_EQ(Kinds(square), "LCCLLLCCL");
    const CRV_Point out = square.nodes[1].Position(), in = square.nodes[7].Position();
    EXPECT_NEAR(out.x + in.x, 0, 1e-12);
    EXPECT_NEAR(out.y + in.y, 0, 1e-12);

    // The ends of an open line are no joint: the far end stays straight.
    CRV_VexoSubPath open = PathOf({{'L', {0, 0}}, {'L', {10, 0}}, {'L', {10, 10}}});
    EXPECT_TRUE(SubPathConvertNode(open, 0, NodeSmoothness::Symmetric));
    EXPECT_EQ(Kinds(open), "LLL");
}

TEST(SubPath, BoundsFitTheCurveAndNotItsHandles) {
    const CRV_VexoSubPath arch =
        PathOf({{'L', {0, 0}}, {'C', {0, 10}}, {'C', {10, 10}}, {'L', {10, 0}}});
    EXPECT_THAT(SubPathGetBounds(arch).max_y, DoubleNear(7.5, 1e-9));
    EXPECT_EQ(SubPathGetBounds(CRV_VexoSubPath{}), (CRV_Bounds{0, 0, 1, 1}));

    std::mt19937 random(7);
    for (int round = 0; round < 200; ++round) {
        const auto shape = MakeRandomShape(random);
        const CRV_VexoSubPath& sub_path = *shape->sub_paths.front();
        CRV_Bounds sampled = EmptyBounds;
        SubPathForEachSegment(
            sub_path,
            [&](CRV_Point from, CRV_Point to) {
                BoundsExtend(sampled, from.x, from.y);
                BoundsExtend(sampled, to.x, to.y);
            },
            [&](const CRV_CubicBezier& curve) {
                for (int i = 0; i <= 2000; ++i) {
                    const CRV_Point point = BezierEvaluate(curve, static_cast<float>(i) / 2000);
                    BoundsExtend(sampled, point.x, point.y);
                }
            });
        const CRV_Bounds bounds = SubPathGetBounds(sub_path);
        EXPECT_NEAR(bounds.min_x, sampled.min_x, 1e-3);
        EXPECT_NEAR(bounds.min_y, sampled.min_y, 1e-3);
        EXPECT_NEAR(bounds.max_x, sampled.max_x, 1e-3);
        EXPECT_NEAR(bounds.max_y, sampled.max_y, 1e-3);
    }
}

TEST(SubPath, HandlesWithoutAnEndAreReadNoFurther) {
    const CRV_VexoSubPath handles = PathOf({{'C', {1, 1}}, {'C', {2, 2}}});
    EXPECT_TRUE(SubPathFlatten(handles, 5, 1).empty());
    const CRV_VexoSubPath cut =
        PathOf({{'C', {9, 9}}, {'L', {0, 0}}, {'C', {1, 1}}, {'C', {2, 2}}});
    EXPECT_THAT(SubPathFlatten(cut, 5, 2), ElementsAre(CRV_Point{0, 0}));
}

TEST(SubPath, HolesAreFoundAnewEachTime) {
    CRV_VexoObjectShape rings;
    for (const double inset : {0.0, 10.0, 20.0}) {
        ObjectAddRectangle(rings, {inset - 500, inset, 100 - inset - 500, 100 - inset});
    }
    ObjectAddCircle(rings, {200, 0, 240, 40});
    ObjectFinishPaths(rings);
    const auto kinds = [&] {
        std::vector<SubPathKind> found;
        for (const auto& sub_path : rings.sub_paths) found.push_back(sub_path->kind);
        return found;
    };
    using enum SubPathKind;
    ClassifySubPaths(rings.sub_paths);
    EXPECT_THAT(kinds(), ElementsAre(Exterior, Interior, Interior, Exterior));

    // Once its frame is gone, the next ring is no hole any more.
    rings.sub_paths.erase(rings.sub_paths.begin());
    ClassifySubPaths(rings.sub_paths);
    EXPECT_THAT(kinds(), ElementsAre(Exterior, Interior, Exterior));

    // What crosses an edge, or lies in an open line, is no hole.
    CRV_VexoSubPath open = SubPathCopy(*rings.sub_paths.front());
    open.closed = false;
    EXPECT_FALSE(SubPathContains(open, *rings.sub_paths[1]));
}

// As the stripes of a flag do.
TEST(SubPath, HolesMayReachUpToTheOutline) {
    constexpr double kRounded = 0.001;
    const CRV_Bounds flag{0, 0, 300, 200};
    for (const CRV_Bounds& stripe : {CRV_Bounds{0, 50, 100, 80},
                                     {200, 50, 300, 80},
                                     {100, 0, 200, 80},
                                     {100, 150, 200, 200},
                                     {0, 50, 300, 80},
                                     flag}) {
        for (const double off : {-kRounded, 0.0, kRounded}) {
            CRV_VexoObjectShape shape;
            ObjectAddRectangle(shape, flag);
            ObjectAddRectangle(shape, BoundsGrown(stripe, off));
            ObjectFinishPaths(shape);
            ClassifySubPaths(shape.sub_paths);
            EXPECT_EQ(shape.sub_paths[0]->kind, SubPathKind::Exterior);
            EXPECT_EQ(shape.sub_paths[1]->kind == SubPathKind::Interior, stripe != flag)
                << stripe.min_x << ' ' << stripe.min_y << ' ' << off;
        }
    }
}

// As an edge does from which a part was cut off: its curves have other nodes.
TEST(SubPath, HolesMayFollowACurveOfTheOutline) {
    const CRV_CubicBezier notch{{150, 0}, {150, 10}, {160, 10}, {160, 0}};
    CRV_VexoObjectShape shape;
    const auto add = [&](double size, const std::vector<CRV_CubicBezier>& curves) {
        ObjectMoveTo(shape, 0, 0);
        shape.PathLineTo(notch.p0.x, notch.p0.y);
        for (const CRV_CubicBezier& curve : curves)
            shape.PathCurveTo(curve.p1.x, curve.p1.y, curve.p2.x, curve.p2.y, curve.p3.x,
                              curve.p3.y);
        for (const CRV_Point corner : {CRV_Point{size, 0}, {size, size}, {0, size}, {0, 0}})
            shape.PathLineTo(corner.x, corner.y);
    };
    CRV_CubicBezier first, rest;
    BezierSplit(notch, 0.45, first, rest);
    add(400, {notch});
    add(300, {first, rest});
    ObjectFinishPaths(shape);
    ClassifySubPaths(shape.sub_paths);
    EXPECT_EQ(shape.sub_paths[0]->kind, SubPathKind::Exterior);
    EXPECT_EQ(shape.sub_paths[1]->kind, SubPathKind::Interior);
}

// As a piece of a puzzle does.
TEST(SubPath, WhatFillsABayIsNoHole) {
    CRV_VexoObjectShape shape;
    ObjectMoveTo(shape, 0, 0);
    for (const CRV_Point corner : {CRV_Point{100, 0},
                                   {100, 50},
                                   {200, 50},
                                   {200, 0},
                                   {300, 0},
                                   {300, 200},
                                   {0, 200},
                                   {0, 0}})
        shape.PathLineTo(corner.x, corner.y);
    ObjectAddRectangle(shape, {100, 0, 200, 50});
    ObjectFinishPaths(shape);
    const auto holes = [&] {
        ClassifySubPaths(shape.sub_paths);
        return std::ranges::count(shape.sub_paths, SubPathKind::Interior, &CRV_VexoSubPath::kind);
    };
    EXPECT_EQ(holes(), 0);
    ObjectAddRectangle(shape, {0, 0, 300, 200});
    ObjectFinishPaths(shape);
    EXPECT_EQ(holes(), 2) << "both lie in the card";
}

TEST(SubPath, SmallLettersHaveHoles) {
    for (const double size : {0.05, 0.15, 0.3, 3.0}) {
        const double em = size * InternalUnitsPerInch;
        for (const double slant : {0.0, 0.1, 0.2, 0.3}) {
            CRV_VexoObjectShape letter;
            ObjectAddCircle(letter, {0, 0, em, em * 1.2});
            ObjectAddCircle(letter, {em * 0.06, em * slant, em * 0.94, em * (1.15 - slant)});
            ObjectFinishPaths(letter);
            ClassifySubPaths(letter.sub_paths);
            EXPECT_EQ(letter.sub_paths[1]->kind, SubPathKind::Interior) << size << ' ' << slant;
        }
    }
}
