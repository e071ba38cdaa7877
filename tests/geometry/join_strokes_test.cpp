#include "geometry/join_strokes.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "tests/document/outlines.h"
#include "tests/fileio/drawing_text.h"

namespace {

using Line = std::vector<CRV_Point>;

void Add(CRV_VexoObject& object, const Line& corners) {
    ObjectMoveTo(object, corners.front().x, corners.front().y);
    for (std::size_t i = 1; i < corners.size(); ++i) object.PathLineTo(corners[i].x, corners[i].y);
    object.PathLineTo(corners.front().x, corners.front().y);
}

Line Box(double left, double top, double right, double bottom) {
    return {{left, top}, {right, top}, {right, bottom}, {left, bottom}};
}

Line Backwards(Line line) {
    std::ranges::reverse(line);
    return line;
}

std::unique_ptr<CRV_VexoObject> Shape(const std::vector<Line>& lines) {
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    shape->PathReset();
    for (const Line& line : lines) Add(*shape, line);
    shape->pen = {};
    ObjectFinishPaths(*shape);
    shape->appearance.fill_type = FillType::None;
    shape->appearance.stroke_type = StrokeType::None;
    return shape;
}

int WindingOf(const CRV_VexoSubPath& line, CRV_Point at) {
    int winding = 0;
    const auto side = [&](CRV_Point from, CRV_Point to) {
        const int step = (to.y > at.y) - (from.y > at.y);
        if (step != 0 && from.x + (at.y - from.y) / (to.y - from.y) * (to.x - from.x) > at.x)
            winding += step;
    };
    SubPathForEachSegment(line, side, [&](const CRV_CubicBezier& curve) {
        constexpr int kSteps = 60;
        CRV_Point from = curve.p0;
        for (int i = 1; i <= kSteps; ++i) {
            const CRV_Point to = BezierEvaluate(curve, static_cast<float>(i) / kSteps);
            side(from, to);
            from = to;
        }
    });
    return winding;
}

int WindingOf(const CRV_VexoObject& shape, CRV_Point at) {
    int winding = 0;
    for (const auto& line : shape.sub_paths) winding += WindingOf(*line, at);
    return winding;
}

}  // namespace

TEST(JoinStrokes, OnlyLinesThatCrossBecomeOne) {
    struct Case {
        const char* what;
        std::vector<Line> lines;
        const char* joined;  // none when they stay as they are
    };
    const Line bar = Box(0, 40, 90, 50), stem = Box(40, 0, 50, 90), hole = Box(10, 42, 20, 48);
    const Case cases[] = {
        {"a cross",
         {bar, stem},
         " closed 50,40 90,40 90,50 50,50 50,90 40,90 40,50 0,50 0,40 40,40 40,0 50,0 "
         "50,40"},
        {"an E: its sides lie on each other",
         {Box(0, 0, 10, 90), Box(0, 0, 50, 10)},
         " closed 0,0 50,0 50,10 10,10 10,90 0,90 0,0"},
        {"a hole beside the crossing",
         {bar, stem, Backwards(hole)},
         " closed 50,40 90,40 90,50 50,50 50,90 40,90 40,50 0,50 0,40 40,40 40,0 50,0 "
         "50,40 closed 10,48 20,48 20,42 10,42 10,48"},
        {"a hole that runs the same way as the line around it", {bar, hole}, nullptr},
        {"one that touches it", {bar, Box(10, 40, 20, 48)}, nullptr},
        {"strokes that rub out each other", {bar, Backwards(stem)}, nullptr},
        {"a box that is drawn three times", {bar, bar, bar}, " closed 0,40 90,40 90,50 0,50 0,40"},
        {"a box that is drawn over in two halves",
         {bar, Box(0, 40, 30, 50), Box(30, 40, 90, 50)},
         " closed 0,40 90,40 90,50 0,50 0,40"},
        {"a hole that is drawn three times, once the other way round",
         {bar, Backwards(hole), Backwards(hole), hole},
         " closed 0,40 90,40 90,50 0,50 0,40 closed 10,48 20,48 20,42 10,42 10,48"},
        {"a hole whose tip turned inside out as the letter was made bold",
         {Box(0, 0, 60, 60), {{10, 50}, {40, 50}, {20, 10}, {30, 10}}},
         " closed 0,0 60,0 60,60 0,60 0,0 closed 25,20 10,50 40,50 25,20"},
        {"a box over which one with a corner beside its own is drawn",
         {Box(0, 0, 40, 40), {{0, 0}, {40, 0}, {40, 40.01}, {0, 40}}},
         " closed 40,0 40,40.01 0,40 0,0 40,0"},
        {"a hole with strokes along all of its sides",
         {Box(0, 0, 20, 30), Backwards(Box(0, 0, 20, 20)), Box(0, 20, 30, 30)},
         " closed 20,20 30,20 30,30 0,30 0,0 20,0 20,20 closed 0,20 20,20 20,0 0,0 0,20"},
        {"a line that is inside of a box, and leaves it through a corner",
         {Box(0, 0, 40, 40), {{40, 40}, {20, 30}, {30, 20}, {40, 40}, {80, 50}, {50, 80}}},
         " closed 0,0 40,0 40,40 0,40 0,0 closed 40,40 80,50 50,80 40,40"},
        {"strokes side by side", {Box(0, 0, 20, 20), Box(20, 0, 40, 20)}, nullptr},
        {"corner to corner", {Box(0, 0, 20, 20), Box(20, 20, 40, 40)}, nullptr},
        {"lines that run there and back", {{{0, 45}, {90, 45}}, {{45, 0}, {45, 90}}, bar}, nullptr},
        {"the bar of a theta, whose ends lie on the ring",
         {Box(0, 0, 90, 90), Backwards(Box(20, 20, 70, 70)), Box(10, 40, 80, 50)},
         " closed 0,0 90,0 90,90 0,90 0,0 closed 70,40 70,20 20,20 20,40 70,40 closed 70,50 20,50 "
         "20,70 70,70 70,50"},
        {"a hole that the line around it runs across",
         {{{0, 0},
           {90, 0},
           {90, 50},
           {10, 50},
           {10, 40},
           {80, 40},
           {80, 10},
           {40, 10},
           {40, 90},
           {0, 90}},
          Backwards(Box(20, 20, 30, 70))},
         " closed 30,50 20,50 20,70 30,70 30,50 closed 30,40 30,20 20,20 20,40 30,40 "
         "closed 40,40 80,40 80,10 40,10 40,40 closed 40,50 40,90 0,90 0,0 90,0 90,50 40,50"},
        {"an 8 of which a bar joins one half and rubs out the other",
         {{{0, 0}, {60, 60}, {60, 0}, {0, 60}}, Box(20, 10, 90, 25)},
         " closed 30,30 60,60 60,0 30,30 closed 25,25 30,30 0,60 0,0 20,20 20,10 90,10 90,25 "
         "25,25"},
        {"a box in which a sliver without area crosses itself",
         {Box(0, 0, 60, 60), {{10, 10}, {50, 12}, {40, 11.501}, {20, 10.499}}},
         " closed 0,0 60,0 60,60 0,60 0,0"},
        {"a box along whose side one runs",
         {Box(0, 0, 60, 60), {{10, 0}, {50, -0.0005}, {40, -0.0005}, {20, 0.0005}}},
         " closed 0,0 60,0 60,60 0,60 0,0"},
        {"two boxes across which one runs",
         {Box(60, 0, 160, 100), Box(0, 20, 80, 60), {{140, 40.004}, {140, 40}, {40, 40}}},
         " closed 60,20 60,0 160,0 160,100 60,100 60,60 0,60 0,20 60,20 closed 140,40 140,40 40,40 "
         "140,40"},
        {"a line that runs around twice",
         {{{0, 0}, {40, 0}, {40, 40}, {10, 40}, {10, 10}, {50, 10}, {50, 50}, {0, 50}}},
         " closed 40,10 50,10 50,50 0,50 0,0 40,0 40,10"},
    };
    for (const Case& test : cases) {
        const auto shape = Shape(test.lines);
        const std::string before = DrawingText(shape.get());
        EXPECT_EQ(JoinStrokes(shape->sub_paths),
                  test.joined ? JoinResult::Joined : JoinResult::NothingToJoin)
            << test.what;
        EXPECT_EQ(DrawingText(shape.get()), test.joined ? test.joined : before) << test.what;
        EXPECT_EQ(JoinStrokes(shape->sub_paths), JoinResult::NothingToJoin)
            << test.what << " is as it should be";
    }
}

TEST(JoinStrokes, LinesWithoutAreaDontChangeTheOthers) {
    const Line bar = Box(0, 40, 90, 50), stem = Box(40, 0, 50, 90);
    const Line along{{0, 40}, {90, 40}, {90, 40.004}}, away{{40, 0}, {-20, -33}, {-20, -33.004}};
    const auto areas = Shape({bar, bar, stem}), all = Shape({along, bar, away, bar, stem});
    EXPECT_EQ(JoinStrokes(areas->sub_paths), JoinResult::Joined);
    EXPECT_EQ(JoinStrokes(all->sub_paths), JoinResult::Joined);
    // One of them is hidden.
    ASSERT_EQ(all->sub_paths.size(), 2u);
    all->sub_paths.pop_back();
    EXPECT_EQ(DrawingText(all.get()), DrawingText(areas.get()));
}

TEST(JoinStrokes, WhatOthersCoverIsGone) {
    // The hole of one stroke lies under another.
    const auto shape =
        Shape({Box(0, 0, 60, 60), Backwards(Box(45, 20, 50, 30)), Box(40, 10, 90, 40)});
    EXPECT_EQ(JoinStrokes(shape->sub_paths), JoinResult::Joined);
    EXPECT_EQ(DrawingText(shape.get()),
              " closed 60,10 90,10 90,40 60,40 60,60 0,60 0,0 60,0 60,10");
}

TEST(JoinStrokes, AreasSideBySideBecomeOneOnRequest) {
    const auto shape = Shape({Box(0, 0, 20, 60), Box(20, 20, 40, 40), Box(40, 40, 60, 60)});
    EXPECT_EQ(JoinStrokes(shape->sub_paths, true), JoinResult::Joined);
    EXPECT_EQ(DrawingText(shape.get()),
              " closed 20,40 20,60 0,60 0,0 20,0 20,20 40,20 40,40 20,40 closed 40,40 60,40 60,60 "
              "40,60 40,40");
}

TEST(JoinStrokes, CurvesStayCurves) {
    CRV_VexoObjectShape shape;
    shape.PathReset();
    ObjectAddCircle(shape, {0, 0, 96, 96});
    ObjectAddCircle(shape, {48, 0, 144, 96});
    shape.pen = {};
    ObjectFinishPaths(shape);
    ASSERT_EQ(JoinStrokes(shape.sub_paths), JoinResult::Joined);
    ASSERT_EQ(shape.sub_paths.size(), 1u);
    // Of each circle three quarters and the rest of a fourth one.
    EXPECT_EQ(SubPathCountAnchors(*shape.sub_paths.front()), 8);
    constexpr double kRoundness = 0.015, kThousandthOfAnInch = 0.096;
    SubPathForEachSegment(
        *shape.sub_paths.front(), [](CRV_Point, CRV_Point) { ADD_FAILURE() << "a straight line"; },
        [&](const CRV_CubicBezier& curve) {
            for (const float t : {0.0F, 0.3F, 0.6F, 1.0F}) {
                const CRV_Point at = BezierEvaluate(curve, t);
                const double off = std::min(std::abs(std::hypot(at.x - 48, at.y - 48) - 48),
                                            std::abs(std::hypot(at.x - 96, at.y - 48) - 48));
                EXPECT_LT(off, kRoundness + kThousandthOfAnInch / 10);
            }
        });
}

TEST(JoinStrokes, ATracedShapeThatIsDrawnTwiceIsOne) {
    constexpr int kCurves = 5000;
    CRV_VexoObjectShape shape;
    shape.PathReset();
    for (int copy = 0; copy < 2; ++copy) {
        const auto at = [](double number) {
            const double turn = 2 * std::numbers::pi * std::fmod(number / kCurves, 1);
            return CRV_Point{std::cos(turn), std::sin(turn)} * (900 + 20 * std::sin(40 * turn));
        };
        ObjectMoveTo(shape, at(0).x, at(0).y);
        for (int i = 0; i < kCurves; ++i) {
            const CRV_Point a = at(i + 0.3), b = at(i + 0.7), c = at(i + 1);
            shape.PathCurveTo(a.x, a.y, b.x, b.y, c.x, c.y);
        }
    }
    shape.pen = {};
    ObjectFinishPaths(shape);
    EXPECT_EQ(JoinStrokes(shape.sub_paths), JoinResult::Joined);
    ASSERT_EQ(shape.sub_paths.size(), 1u);
    EXPECT_EQ(SubPathCountAnchors(*shape.sub_paths.front()), kCurves);
}

TEST(JoinStrokes, ACurveMayGoBackAlongItself) {
    CRV_VexoObjectShape shape;
    shape.PathReset();
    ObjectMoveTo(shape, 0, 0);
    shape.PathLineTo(40, 0);
    shape.PathLineTo(40, 24);
    shape.PathCurveTo(40, 50, 40, 46, 40, 44);
    shape.PathLineTo(40, 60);
    shape.PathLineTo(0, 60);
    shape.PathLineTo(0, 0);
    Add(shape, Box(-10, 52, 60, 57));
    shape.pen = {};
    ObjectFinishPaths(shape);
    EXPECT_EQ(JoinStrokes(shape.sub_paths), JoinResult::Joined);
    EXPECT_EQ(shape.sub_paths.size(), 1u);
}

TEST(JoinStrokes, ManySquaresSideBySideAreNotTooMuchWork) {
    constexpr int kSide = 90;
    std::vector<Line> squares;
    for (int i = 0; i < kSide * kSide; ++i) {
        const int x = i % kSide, y = i / kSide;
        squares.push_back(Box(x, y, x + 1, y + 1));
    }
    EXPECT_EQ(JoinStrokes(Shape(squares)->sub_paths), JoinResult::NothingToJoin);
}

// Bars of which many share sides and corners, scribbles, and lines between the crossings of squared
// paper, turned and of any size.
TEST(JoinStrokes, FillsTheSameAreaAsTheStrokes) {
    std::mt19937 random(7);
    const auto number = [&](double from, double to) {
        return std::uniform_real_distribution(from, to)(random);
    };
    for (int round = 0; round < 900; ++round) {
        const double turn = round % 4 == 0 ? 0 : number(0, 3), size = std::pow(10, number(-1, 3));
        const auto place = [&](double x, double y) {
            return CRV_Point{x * std::cos(turn) - y * std::sin(turn),
                             x * std::sin(turn) + y * std::cos(turn)} *
                   size;
        };
        const auto step = [&](int from, int to) {
            return double(from + int(random() % (to - from)));
        };
        CRV_VexoObjectShape shape;
        shape.PathReset();
        if (round % 3 == 0) {
            // Each reaches beyond all others, so that none is a hole.
            for (int i = 0; i < 4; ++i) {
                const double x = step(0, 8), y = step(0, 8), width = step(1, 3);
                const Line line = i % 2 == 0 ? Box(-1 - i, y, 10 + i, y + width)
                                             : Box(x, -1 - i, x + width, 10 + i);
                Line placed;
                for (const CRV_Point corner : line) placed.push_back(place(corner.x, corner.y));
                Add(shape, placed);
            }
        } else if (round % 3 == 1) {
            Line line(std::size_t(step(5, 12)));
            for (CRV_Point& corner : line) corner = place(step(0, 5) * 2, step(0, 5) * 2);
            Add(shape, line);
        } else {
            const auto any = [&] { return place(number(0, 10), number(0, 10)); };
            const CRV_Point start = any();
            ObjectMoveTo(shape, start.x, start.y);
            // Some are bunches of loops.
            for (int i = 0; i < 4; ++i) {
                const CRV_Point a = any(), b = any(), c = i == 3 || round % 2 == 0 ? start : any();
                shape.PathCurveTo(a.x, a.y, b.x, b.y, c.x, c.y);
            }
        }
        shape.pen = {};
        ObjectFinishPaths(shape);
        CRV_VexoObjectShape joined;
        ObjectBuildShapeFromPathList(shape.sub_paths, joined);
        JoinStrokes(joined.sub_paths);
        int wrong = 0;
        for (int i = 0; i < 300; ++i) {
            const CRV_Point at = place(number(-5, 15), number(-5, 15));
            wrong += (WindingOf(shape, at) != 0) != (WindingOf(joined, at) % 2 != 0);
        }
        EXPECT_LE(wrong, 2) << "in round " << round;  // points may lie on a line
    }
}
