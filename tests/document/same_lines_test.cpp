#include "document/outline/same_lines.h"

#include <gmock/gmock.h>

#include "tests/document/outlines.h"

using testing::ElementsAre;

namespace {

CRV_VexoSubPath Through(std::initializer_list<CRV_Point> points) {
    CRV_VexoSubPath line;
    for (const CRV_Point point : points)
        SubPathAppendNode(line, MakePathNode(point, NodeKind::Line));
    SubPathUpdateClosed(line);
    return line;
}

// Lines to and fro, all over a square.
CRV_VexoSubPath Hatching(bool upright) {
    constexpr int kLines = 20;
    CRV_VexoSubPath line;
    for (int i = 0; i <= kLines; ++i) {
        for (const int along : {i % 2 * kLines, (i + 1) % 2 * kLines}) {
            const CRV_Point at{10.0 * (upright ? i : along), 10.0 * (upright ? along : i)};
            SubPathAppendNode(line, MakePathNode(at, NodeKind::Line));
        }
    }
    return line;
}

CRV_VexoSubPath Circle() {
    CRV_VexoObjectShape shape;
    shape.PathReset();
    ObjectAddCircle(shape, {10, 10, 50, 50});
    ObjectFinishPaths(shape);
    return *shape.sub_paths.front();
}

CRV_VexoSubPath Reversed(CRV_VexoSubPath line) {
    SubPathReverse(line);
    return line;
}

// Each of its curves in two pieces.
CRV_VexoSubPath Halved(const CRV_VexoSubPath& line) {
    CRV_VexoSubPath halved;
    SubPathAppendNode(halved, line.nodes.front());
    SubPathForEachSegment(
        line, [](CRV_Point, CRV_Point) {},
        [&](const CRV_CubicBezier& curve) {
            CRV_CubicBezier pieces[2];
            BezierSplit(curve, 0.3, pieces[0], pieces[1]);
            for (const CRV_CubicBezier& piece : pieces) {
                SubPathAppendNode(halved, MakePathNode(piece.p1, NodeKind::Control));
                SubPathAppendNode(halved, MakePathNode(piece.p2, NodeKind::Control));
                SubPathAppendNode(halved, MakePathNode(piece.p3, NodeKind::CurveEnd));
            }
        });
    SubPathUpdateClosed(halved);
    return halved;
}

}  // namespace

TEST(SameLines, ShareANumberHoweverTheyAreDrawn) {
    struct Case {
        const char* what;
        CRV_VexoSubPath first, second;
        bool same;
    };
    const CRV_VexoSubPath square = Through({{0, 0}, {40, 0}, {40, 40}, {0, 40}, {0, 0}});
    const CRV_VexoSubPath letter_z = Through({{0, 0}, {40, 0}, {0, 40}, {40, 40}});
    const CRV_VexoSubPath circle = Circle();
    CRV_VexoSubPath flat;
    for (const int x : {0, 5, 10, 15, 20, 25, 30, 35, 40})
        SubPathAppendNode(flat, MakePathNode({1.0 * x, x > 20 ? 1e-300 : 0}, NodeKind::Line));
    const Case cases[] = {
        {"a copy", square, square, true},
        {"from another corner", square, Through({{40, 40}, {0, 40}, {0, 0}, {40, 0}, {40, 40}}),
         true},
        {"the other way, with more nodes", square,
         Through({{0, 40}, {20, 40}, {40, 40}, {40, 0}, {0, 0}, {0, 3}, {0, 40}}), true},
        {"a circle the other way", circle, Reversed(circle), true},
        {"a circle with more nodes", circle, Halved(circle), true},
        {"an open line from its end", letter_z, Reversed(letter_z), true},
        {"flat but for the last digits", flat, Reversed(flat), true},
        {"beside it", square, Through({{1, 0}, {41, 0}, {41, 40}, {1, 40}, {1, 0}}), false},
        {"without one side", square, Through({{0, 0}, {40, 0}, {40, 40}, {0, 40}}), false},
        {"mirrored in the same place", letter_z, Through({{40, 0}, {0, 0}, {40, 40}, {0, 40}}),
         false},
        {"hatched the other way", Hatching(false), Hatching(true), false},
        {"a straight one across", Through({{0, 0}, {40, 40}}), Through({{40, 0}, {0, 40}}), false},
    };
    for (const Case& c : cases) {
        const std::vector<int> numbers = NumberByPlace(std::vector{&c.first, &c.second});
        EXPECT_EQ(numbers[0] == numbers[1], c.same) << c.what;
    }
    const CRV_VexoSubPath* const lines[] = {&square, &circle, &square, &letter_z, &square};
    const std::vector<int> numbers = NumberByPlace(lines);
    EXPECT_THAT(numbers, ElementsAre(numbers[0], 1, numbers[0], 3, numbers[0]));
}
