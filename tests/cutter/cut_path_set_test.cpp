#include "cutter/cut_path_set.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "geometry/engine_object.h"
#include "objects/special_objects.h"

namespace {

using Line = std::vector<CRV_Point>;

std::unique_ptr<CRV_VexoObject> Outline(const std::vector<Line>& lines) {
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    shape->PathReset();
    for (const Line& line : lines) {
        ObjectMoveTo(*shape, line[0].x, line[0].y);
        for (std::size_t i = 1; i < line.size(); ++i) shape->PathLineTo(line[i].x, line[i].y);
    }
    shape->pen = {};
    ObjectFinishPaths(*shape);
    shape->RecomputeBounds();
    return shape;
}

Line Box(double left, double top, double right, double bottom) {
    return {{left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}};
}

double OutlineLength(const CRV_VexoObject& object) {
    double length = 0;
    for (const auto& line : object.sub_paths)
        SubPathForEachSegment(
            *line, [&](CRV_Point a, CRV_Point b) { length += VectorLength(b - a); },
            [](const CRV_CubicBezier&) {});
    return length;
}

// How long all lines are that are cut for these objects when they are welded.
double WeldedLength(const std::vector<std::unique_ptr<CRV_VexoObject>>& shapes) {
    CutObjectList objects;
    for (const auto& shape : shapes) {
        shape->SetWeld(true);
        objects.push_back(shape.get());
    }
    const CRV_VexoCutPathSet set = CutPathSetPrepare(objects, {});
    double length = 0;
    for (CRV_VexoObject* const object : CutPathSetCollectVisible(set, 0)) {
        for (const auto& sub_path : *ObjectClassifyCutPaths(*object)) {
            SubPathForEachSegment(
                *sub_path, [&](CRV_Point a, CRV_Point b) { length += VectorLength(b - a); },
                [](const CRV_CubicBezier&) {});
        }
    }
    return length;
}

template <class... Shapes>
std::vector<std::unique_ptr<CRV_VexoObject>> Page(Shapes... shapes) {
    std::vector<std::unique_ptr<CRV_VexoObject>> page;
    (page.push_back(std::move(shapes)), ...);
    return page;
}

}  // namespace

TEST(WeldedObjects, LoseOnlyWhatLiesInsideOfAnother) {
    EXPECT_NEAR(WeldedLength(Page(Outline({Box(10, 10, 60, 60)}), Outline({Box(40, 20, 90, 50)}))),
                260, 0.1);

    // Lines that enclose nothing stay as they are, each of them once.
    const Line there{{0, 0}, {30, 40}};
    const Line back{{0, 40}, {30, 0}, {0, 40}};
    EXPECT_NEAR(WeldedLength(Page(Outline({there}), Outline({{{5, 5}, {5, 25}, {25, 25}}}))), 90,
                0.1);
    EXPECT_NEAR(WeldedLength(Page(Outline({there}), Outline({back}), Outline({Box(5, 5, 25, 25)}))),
                50 + 100 + 80, 0.1);

    const Line strip = Box(10, 10, 200, 10.8);
    EXPECT_NEAR(
        WeldedLength(Page(Outline({strip}), Outline({Box(50, 20, 60, 30), Box(0, 0, 5, 5)}))),
        381.6 + 40 + 20, 0.1);
}

// As letters of older projects and drawings that are filled by the even-odd rule.
TEST(WeldedObjects, HaveNoLinesThatCross) {
    const auto cross = [] { return Outline({Box(0, 40, 90, 50), Box(40, 0, 50, 90)}); };
    constexpr double kAround = 360;
    EXPECT_NEAR(WeldedLength(Page(cross())), kAround, 0.1);
    EXPECT_NEAR(WeldedLength(Page(cross(), Outline({Box(200, 0, 210, 10)}))), kAround + 40, 0.1);
    EXPECT_NEAR(WeldedLength(Page(cross(), Outline({Box(85, 42, 95, 48)}))), kAround + 10, 0.1);
    // A fold goes there and back.
    const Line fold{{42, 42}, {45, 46}, {42, 42}};
    EXPECT_NEAR(WeldedLength(Page(Outline({Box(0, 40, 90, 50), Box(50, 0, 40, 90), fold}))),
                kAround + 10, 0.1);
    // Nor does it matter which way they were drawn.
    EXPECT_NEAR(WeldedLength(Page(Outline({Box(0, 40, 90, 50), Box(50, 0, 40, 90)}))), kAround,
                0.1);
    const Line saw{{0, 0}, {40, 5}, {0, 10}, {40, 15}, {0, 20}, {40, 25}, {50, 0}, {0, 0}};
    EXPECT_NEAR(WeldedLength(Page(Outline({saw, saw}))), WeldedLength(Page(Outline({saw}))), 0.1);
    const auto hole = Outline({Box(0, 0, 90, 90), Box(10, 10, 80, 80)});
    hole->SetWeld(true);
    EXPECT_EQ(CutPathSetPrepare({hole.get()}, {}).objects[0].GetOutput(), hole.get());
}

TEST(WeldedObjects, JoinStrokesAlsoBesideAHole) {
    const Line bar = Box(0, 40, 90, 50), stem = Box(50, 0, 40, 90), hole = Box(10, 42, 20, 48);
    EXPECT_NEAR(WeldedLength(Page(Outline({bar, stem, hole}))), 360 + 32, 0.1);
    // The bar of a theta ends on its ring.
    for (const Line& across : {Box(5, 40, 85, 50), Box(85, 40, 5, 50)}) {
        EXPECT_NEAR(WeldedLength(Page(Outline({Box(0, 0, 90, 90), Box(80, 10, 10, 80), across}))),
                    360 + 4 * 70 + 2 * 70 - 2 * 10, 0.1);
    }
}

TEST(WeldedObjects, AreNotPiercedByStrokesThatHardlyShow) {
    const Line left = Box(0, 0, 60, 100), right = Box(50, 0, 110, 100);
    EXPECT_NEAR(WeldedLength(Page(Outline({left, right, Box(40, 5, 70, 105)}))), 430, 0.1);
    for (const Line& across : {Box(5, 40, 125, 50), Box(125, 40, 5, 50)})
        EXPECT_NEAR(WeldedLength(Page(Outline({Box(10, 0, 120, 100), across}))), 440, 0.1);
}

// What was left out of a ring runs on into the part that stands in its hole.
TEST(WeldedObjects, KeepWhatWasLeftOutOfThem) {
    const Line around = Box(0, 0, 100, 100), hole = Box(80, 10, 10, 80), part = Box(90, 40, 50, 60);
    EXPECT_NEAR(WeldedLength(Page(Outline({around, hole, part}))), 400 + 280 + 120, 0.1);
}

// As drawings have them that fill a shape and draw its line.
TEST(WeldedObjects, AreCutOnceWhereTheyWereDrawnTwice) {
    for (const double size : {4.0, 40.0, 400.0}) {
        CRV_VexoObjectShape twice;
        twice.PathReset();
        for (int i = 0; i < 2; ++i) ObjectAddEllipse(twice, {0, 0, size, size / 2});
        ObjectFinishPaths(twice);
        twice.SetWeld(true);
        const CRV_VexoCutPathSet set = CutPathSetPrepare({&twice}, {});
        EXPECT_EQ(set.objects[0].GetOutput()->sub_paths.size(), 1u) << size;
    }
}

TEST(WeldedObjects, StayRingsWhereAHandHasSlipped) {
    // The inner line runs across the outer one.
    const auto ring = [](bool backwards) {
        Line inner = Box(10, 10, 80, 80);
        inner.insert(inner.begin() + 2, {{80, 40}, {92, 45}, {80, 50}});
        if (backwards) std::ranges::reverse(inner);
        return Outline({Box(0, 0, 90, 90), inner});
    };
    for (const bool backwards : {false, true}) {
        const double alone = 360 + 4 * 70 - 10 + 2 * 13;
        EXPECT_NEAR(WeldedLength(Page(ring(backwards))), alone, 0.1);
        // A name across it.
        EXPECT_NEAR(WeldedLength(Page(ring(backwards), Outline({Box(5, 60, 85, 70)}))),
                    alone + 2 * 70 - 2 * 10, 0.1);
    }
    // With a quarter of the inner line, and with a third.
    for (const double right : {101.0, 116.0}) {
        const Line inner = Box(14, 18, right, 68);
        const double alone = 360 + 2 * (right - 14) + 2 * 50;
        EXPECT_NEAR(WeldedLength(Page(Outline({Box(0, 0, 90, 90), inner}))), alone, 0.1) << right;
    }
    // With half of one that is as large as the outer line.
    EXPECT_NEAR(WeldedLength(Page(Outline({Box(0, 0, 90, 90), Box(4, 4, 94, 94)}))), 720, 0.1);
    // A bump on a plate is none, nor is a banner on its badge.
    EXPECT_NEAR(WeldedLength(Page(Outline({Box(0, 0, 90, 90), Box(98, 25, 40, 75)}))), 360 + 16,
                0.1);
    for (const Line& banner : {Box(2, 30, 108, 60), Box(108, 30, 2, 60)})
        EXPECT_NEAR(WeldedLength(Page(Outline({Box(10, 0, 100, 90), banner}))), 360 + 4 * 8, 0.1);
}

TEST(WeldedObjects, AreNotCutApartWhereTheyTouch) {
    constexpr double kRounded = 0.09;  // where the second one was laid by numbers that are shown
    for (int degrees = 0; degrees < 90; ++degrees) {
        const double c = std::cos(degrees / 57.3), s = std::sin(degrees / 57.3);
        const auto turned = [&](Line line) {
            for (CRV_Point& p : line) p = {200 + c * p.x - s * p.y, 200 + s * p.x + c * p.y};
            return Outline({line});
        };
        for (const double x : {50.0, 50 + kRounded}) {
            EXPECT_NEAR(WeldedLength(Page(turned(Box(0, 0, 50, 50)), turned(Box(x, 13, 90, 43)))),
                        280, 0.1)
                << degrees;
        }
    }
}

TEST(WeldedObjects, AreJoinedByWhatIsShownOfThem) {
    EnterPathEngine();
    auto ring = Outline({Box(10, 10, 100, 100), Box(30, 30, 80, 80)});
    ring->SetStyle(ObjectStyle::Blackout, true);
    EXPECT_NEAR(WeldedLength(Page(std::move(ring), Outline({Box(40, 40, 60, 120)}))), 360 + 40, 0.1)
        << "the hole is filled";

    // Strips around an object reach others that its own outline doesn't.
    auto box = Outline({Box(300, 300, 310, 310)});
    CRV_VexoLatticeSettings lattice;
    lattice.i = true;
    lattice.vertical = false;
    box->SetLatticeSettings(&lattice, true);
    const CRV_Bounds strips = box->decorations.lattice_object->bounds;
    ASSERT_LT(strips.min_x, 295);
    const CRV_Bounds first = SubPathGetBounds(*box->decorations.lattice_object->sub_paths.front());
    const double alone = WeldedLength(Page(box->Clone(true), Outline({Box(900, 900, 901, 901)})));
    const Line across = Box(first.min_x + 2, first.min_y + 2, first.min_x + 4, first.min_y + 4);
    EXPECT_NEAR(WeldedLength(Page(std::move(box), Outline({across}))), alone - 4, 0.1)
        << "the small box lies within a strip";

    // The meshes of a lattice are no holes that a blackout fills.
    const auto grid = Page(Outline({Box(10, 10, 200, 200)}), Outline({Box(900, 900, 910, 910)}));
    grid[0]->SetStyle(ObjectStyle::Blackout, true);
    lattice = {.a = 0};
    grid[0]->SetLatticeSettings(&lattice, true);
    const double meshes = WeldedLength(grid);
    EXPECT_GT(meshes, 2000);
    EXPECT_NEAR(WeldedLength(grid), meshes, 0.1);
    grid[1]->SetPosition(1.0, 1.0);
    EXPECT_GT(WeldedLength(grid), meshes - 100);
}

// A card with a fold and a name, all of them with Weld.
TEST(WeldedObjects, KeepTheirFoldsDashedAndTheirNamesDrawn) {
    const auto page = Page(Outline({{{0, 50}, {200, 50}}}), Outline({Box(20, 20, 60, 40)}),
                           Outline({Box(50, 20, 90, 40)}), Outline({Box(0, 0, 200, 100)}),
                           Outline({Box(150, 0, 300, 100)}));
    const CRV_VexoLineStyle dashes(std::array{12.0, 4.0});
    page[0]->SetDashPattern(&dashes);
    page[1]->SetCutDrawType(CutDrawType::Draw);
    page[2]->SetCutDrawType(CutDrawType::Draw);
    CutObjectList objects;
    for (const auto& object : page) {
        object->SetWeld(true);
        objects.push_back(object.get());
    }
    const CRV_VexoCutPathSet set = CutPathSetPrepare(objects, {.dashedOutlines = true});
    const CutObjectList cut = CutPathSetCollectVisible(set, 0);
    ASSERT_EQ(cut.size(), 3);
    EXPECT_GT(cut[0]->sub_paths.size(), 10);
    EXPECT_EQ(cut[1]->bounds, (CRV_Bounds{20, 20, 90, 40}));
    EXPECT_EQ(cut[2]->bounds, (CRV_Bounds{0, 0, 300, 100}));
}

// A dashed box on a card of 200 x 100 with a window, all of them with Weld.
TEST(WeldedObjects, ComeFreeAsAWholeWithTheirDashedShapes) {
    struct Case {
        const char* what;
        Line dashed;
        CRV_Bounds card;
        std::size_t objects;
    };
    constexpr CRV_Bounds kCard{0, 0, 200, 100};
    for (const bool on_top : {false, true}) {
        for (const auto& [what, dashed, card, objects] :
             {Case{"a heart to press out", Box(20, 20, 80, 80), kCard, 2},
              {"around the window", Box(110, 20, 190, 80), kCard, 2},
              {"a flap", Box(150, 20, 300, 80), {0, 0, 300, 100}, 2},
              {"on its edge", Box(0, 0, 200, 100), kCard, 1}}) {
            SCOPED_TRACE(what);
            const auto page =
                Page(Outline({Box(0, 0, 200, 100), Box(120, 30, 180, 70)}), Outline({dashed}));
            const CRV_VexoLineStyle dashes(std::array{12.0, 4.0});
            page[1]->SetDashPattern(&dashes);
            CutObjectList list{page[0].get(), page[1].get()};
            for (CRV_VexoObject* const object : list) object->SetWeld(true);
            if (!on_top) std::ranges::reverse(list);
            const CRV_VexoCutPathSet set = CutPathSetPrepare(list, {.dashedOutlines = true});
            const CutObjectList cut = CutPathSetCollectVisible(set, 0);
            ASSERT_EQ(cut.size(), objects);
            EXPECT_EQ(std::ranges::count_if(
                          cut, [](const auto* one) { return one->sub_paths.size() <= 2; }),
                      1);
            EXPECT_EQ(std::ranges::count(cut, card, &CRV_VexoObject::bounds), 1);
        }
    }
}

TEST(WeldedObjects, HaveFoldsWhereDashedFlapsBegin) {
    struct Case {
        const char* what;
        std::vector<Line> card;
        Line dashed;
        double around, folds;
    };
    const Line corner{{0, 0}, {50, 0}, {50, 50}, {99, 50}, {99, 99}, {0, 99}, {0, 0}};
    const std::vector<Line> window{Box(0, 0, 200, 100), Box(120, 30, 180, 70)};
    for (const auto& [what, card, dashed, around, folds] :
         {Case{"a glue tab in a corner", {corner}, Box(50, 10, 70, 50), 4 * 99, 40 + 20},
          {"a fold through a window", window, Box(150, 0, 200, 100), 600 + 200, 300},
          {"a panel between two", {Box(0, 0, 9, 9), Box(19, 0, 28, 9)}, Box(9, 0, 19, 9), 74, 18},
          {"by rounded numbers", window, Box(100, 0.1, 199.9, 99.9), 600 + 200, 399.4},
          {"laid by eye", window, Box(100, 0, 203, 100), 600 + 200, 406},
          {"free in a window", window, Box(130, 40, 170, 60), 600 + 200, 120}}) {
        SCOPED_TRACE(what);
        const auto page = Page(Outline(card), Outline({dashed}));
        const CRV_VexoLineStyle dashes(std::array{12.0, 4.0});
        page[1]->SetDashPattern(&dashes);
        for (const auto& object : page) {
            object->SetWeld(true);
            // Files may hold lines without nodes.
            object->sub_paths.push_back(std::make_unique<CRV_VexoSubPath>());
        }
        const auto set = CutPathSetPrepare({page[1].get(), page[0].get()}, {});
        EXPECT_NEAR(OutlineLength(*set.objects[1].GetOutput()), around, 0.1);
        EXPECT_NEAR(OutlineLength(*set.objects[0].GetSolidOutput()), folds, 0.1);
    }
}

TEST(DashedObjects, AreCutAsTheStripsThatTheMatShows) {
    EnterPathEngine();
    const auto box = Outline({Box(10, 10, 100, 100)});
    const CRV_VexoLineStyle dashes(std::array{12.0, 4.0});
    box->SetDashPattern(&dashes);
    const CRV_VexoCutPathSetOptions options{.dashedOutlines = true};
    EXPECT_GT(CutPathSetPrepare({box.get()}, options).objects[0].GetOutput()->sub_paths.size(), 20);
    const CRV_VexoLatticeSettings lattice;
    box->SetLatticeSettings(&lattice, true);
    EXPECT_EQ(CutPathSetPrepare({box.get()}, options).objects[0].GetOutput(), box.get());
}

TEST(LatticesAndStones, InsideOfOpenLinesAreNothingToCut) {
    EnterPathEngine();
    EnterSpecialObjects();
    const auto line = Outline({{{0, 0}, {50, 60}, {90, 10}}});
    const CRV_VexoLatticeSettings lattice;
    line->SetLatticeSettings(&lattice, true);
    EXPECT_TRUE(CutPathSetCollectVisible(CutPathSetPrepare({line.get()}, {}), 0).empty());
    line->SetLatticeSettings(nullptr, true);
    CRV_VexoRhinestoneSettings stones;
    stones.fill = true;
    line->SetRhinestoneSettings(&stones, true);
    EXPECT_TRUE(CutPathSetCollectVisible(CutPathSetPrepare({line.get()}, {}), 0).empty());
}

TEST(ClippedObjects, AreThoseThatReachBeyondTheMaterial) {
    const auto inside = Outline({Box(0, 0, 1152, 1152)});
    const auto crossing = Outline({Box(-500, 5, 100, 105)});
    const auto away = Outline({Box(-500, 5, -100, 105)});
    const CRV_VexoCutPathSet set =
        CutPathSetPrepare({inside.get(), crossing.get(), away.get()}, {});
    EXPECT_EQ(set.objects[0].GetOutput(), inside.get());
    ASSERT_TRUE(set.objects[1].clipped && set.objects[2].clipped);
    EXPECT_EQ(set.objects[1].GetOutput()->bounds, (CRV_Bounds{0, 5, 100, 105}));
    EXPECT_TRUE(set.objects[2].GetOutput()->sub_paths.empty());
    EXPECT_EQ(crossing->bounds.min_x, -500);
}
