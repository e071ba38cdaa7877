#include "cutter/cut_plan.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <numbers>
#include <tuple>

#include "cutter/crossing_letters.h"
#include "cutter/cutter_catalogue.h"
#include "document/object/pattern_object.h"
#include "document/object/shape_object.h"
#include "document/page/page.h"
#include "document/page/page_commands.h"
#include "document/project/cutter_link.h"
#include "geometry/engine_object.h"
#include "raster/image.h"

namespace {

class PlannedCut : public testing::Test {
protected:
    CRV_VexoObject& Add(FillType fill, ObjectColor color, StrokeType stroke = StrokeType::None) {
        auto shape = std::make_unique<CRV_VexoObjectShape>();
        ShapeMakeRectangle(*shape, 1, 1);
        shape->SetFillType(fill);
        shape->SetFillColor(color);
        shape->SetStrokeType(stroke);
        shape->SetStrokeColor(color);
        CRV_VexoObject& added = *shape;
        PageAddObject(page_, std::move(shape));
        return added;
    }

    CRV_VexoPage page_;
};

constexpr ObjectColor kBlue = 0xFF0000;
constexpr ObjectColor kRed = 0x0000FF;

}  // namespace

TEST_F(PlannedCut, FilesWhatIsDrawnWithAPenByThatPen) {
    CRV_VexoObject& drawn = Add(FillType::Color, kRed, StrokeType::Pen);
    drawn.SetStrokeColor(kBlue);
    drawn.SetCutDrawType(CutDrawType::Draw);
    EXPECT_EQ(MakeCutPlan(&page_, {}).groups.groups.at(0).color, kBlue);
}

TEST_F(PlannedCut, FilesThePageByColourAndCutsWhatIsChosen) {
    Add(FillType::Color, kBlue).name = "filled";
    Add(FillType::Color, kRed);
    Add(FillType::None, kBlue, StrokeType::Color).name = "outline";
    for (const char* const font : {"", "Arial"}) {  // a fold, and an "l" of a single line
        CRV_VexoObject& line = Add(FillType::Color, kRed, StrokeType::Color);
        line.SetStrokeColor(kBlue);
        line.library = font;
        SubPathTruncateAfter(*line.sub_paths[0], 2);
        line.sub_paths[0]->closed = false;
    }
    Add(FillType::None, kRed);
    Add(FillType::None, kBlue);
    Add(FillType::Color, kBlue).SetCutDrawType(CutDrawType::PrintCutPrint);
    Add(FillType::Color, kBlue).SetVisible(false, false);
    CutPlan plan = MakeCutPlan(&page_, {});

    auto& groups = plan.groups.groups;
    ASSERT_EQ(groups.size(), 3U);
    ASSERT_EQ(groups[0].objects.size(), 3U);
    EXPECT_EQ(groups[0].objects[0]->name, "filled");
    EXPECT_EQ(groups[0].objects[1]->name, "outline");
    EXPECT_EQ(groups[1].color, kRed);
    EXPECT_EQ(groups[1].objects.size(), 2U) << "the letter stays with its text";
    EXPECT_EQ(groups[2].kind, ColorGroupKind::NoColor);
    EXPECT_EQ(groups[2].objects.size(), 2U);

    groups[1].enabled = false;
    EXPECT_EQ(plan.groups.CountEnabledGroups(), 2);
    EXPECT_EQ(plan.groups.GetEnabledObjects().size(), 5U);
    groups[2].enabled = false;
    EXPECT_EQ(plan.groups.GetEnabledObjects(), groups[0].objects);

    CRV_Image swatch;
    ASSERT_TRUE(swatch.SetPixels(24, 8, 8));
    CutColorGroupDrawSwatch(groups[0], swatch);
    EXPECT_EQ(swatch.Row(4)[3 * 4], 0);
    EXPECT_EQ(swatch.Row(4)[3 * 4 + 2], 255);
    CutColorGroupDrawSwatch(groups[2], swatch);
    const auto pixel = static_cast<std::size_t>(swatch.BytesPerPixel());
    EXPECT_GT(swatch.Row(4)[4 * pixel], swatch.Row(4)[4 * pixel + 1]);
    EXPECT_EQ(swatch.Row(0)[7 * pixel + 1], 255);
}

TEST_F(PlannedCut, HasNothingOfWhatLiesBesideTheMaterial) {
    Add(FillType::Color, kBlue);
    const CutPlan plan = MakeCutPlan(&page_, {.clipTop = 3.5});
    EXPECT_TRUE(plan.groups.groups.empty());
}

// What was planned is cut, and planning it is no edit.
TEST_F(PlannedCut, StaysAsItIsWhateverBecomesOfThePage) {
    EnterPathEngine();
    CRV_VexoObject& turned = Add(FillType::Color, kBlue);
    turned.SetShadowSize(50);
    turned.SetStyle(ObjectStyle::Shadow, true);
    ASSERT_TRUE(turned.decorations.shadow_outline);
    turned.SetPosition(3, 3);
    turned.RotateBy(30);
    turned.SetWeld(true);
    const SubPathList& shown = turned.decorations.shadow_outline->sub_paths;
    const CRV_Bounds where = SubPathGetBounds(*shown.front());
    const int edits = VexoModificationCounter;
    const CutPlan plan = MakeCutPlan(&page_, {.clip = false});
    EXPECT_EQ(VexoModificationCounter, edits);
    EXPECT_TRUE(turned.weld);

    turned.SetPosition(8, 8);
    page_.layers.Clear();
    ASSERT_EQ(plan.outlines.size(), 1U);
    const SubPathList* const cut = ObjectClassifyCutPaths(*plan.outlines[0]);
    ASSERT_EQ(cut->size(), 1U);
    EXPECT_EQ(SubPathGetBounds(*cut->front()), where);
}

TEST_F(PlannedCut, APrintedPageShowsWeldedLettersAsOne) {
    CreateCutterLists();
    CRV_VexoObject& first = Add(FillType::Color, kBlue);
    CRV_VexoObject& second = Add(FillType::Color, kBlue);
    CRV_VexoObject& cutOnly = Add(FillType::Color, kBlue);
    second.SetPosition(0.5, 0.5);
    first.library = second.library = "Arial";
    first.SetWeld(true);
    second.SetWeld(true);
    cutOnly.SetCutDrawType(CutDrawType::PrintCutCut);
    CutObjectList drawn;
    GetCutterLink().ForEachPrepared({&first, &second, &cutOnly}, true, [&](CRV_VexoObject& object) {
        drawn.push_back(&object);
        EXPECT_NEAR(object.GetWidth(), 1.5, 0.01);
    });
    EXPECT_EQ(drawn.size(), 1U);
    EXPECT_TRUE(first.weld && second.weld);
}

TEST_F(PlannedCut, AStickerIsOneLineAroundAllOfItsColors) {
    CreateCutterLists();
    CRV_VexoObject& alone = Add(FillType::Color, kRed);
    alone.SetPosition(5, 5);
    for (const ObjectColor color : {kBlue, kBlue, kRed}) {
        CRV_VexoObject& part = Add(FillType::Color, color, StrokeType::Color);
        part.SetWeld(true);
        part.SetPosition(0.4 * static_cast<double>(page_.layers.size()), 0);
    }
    const CutPlan plan = MakeCutPlan(&page_, {});
    ASSERT_EQ(plan.outlines.size(), 2U);
    EXPECT_EQ(plan.outlines[1]->sub_paths.size(), 1U);
    ASSERT_EQ(plan.picture.size(), 5U);
    EXPECT_EQ(plan.picture[0].outline, plan.outlines[0].get());
    EXPECT_EQ(plan.picture[2].part->appearance.fill_color, kBlue);
    EXPECT_EQ(plan.picture[3].part->appearance.fill_color, kRed);
    EXPECT_EQ(plan.picture[4].outline, plan.outlines[1].get());
    EXPECT_FALSE(plan.picture[4].part);
}

// The picture shows them, but they aren't cut.
TEST_F(PlannedCut, CountsWhatLiesWithinWeldedShapes) {
    CRV_VexoObject& card = Add(FillType::Color, kBlue);
    card.SetSize(4, 4);
    card.SetWeld(true);
    CRV_VexoObject& window = Add(FillType::Color, kRed);
    for (const auto& [x, weld, swallowed] : {std::tuple{1.5, true, 1},
                                             {1.5, false, 0},
                                             {3.5, true, 0},
                                             {3.0, true, 0},
                                             {6.0, true, 0}}) {
        SCOPED_TRACE(x);
        window.SetPosition(x, 1.5);
        window.SetWeld(weld);
        EXPECT_EQ(MakeCutPlan(&page_, {}).swallowed, swallowed);
    }
}

TEST_F(PlannedCut, TellsWhenLettersAreCutThrough) {
    EnterPathEngine();
    struct Case {
        const char* what;
        std::function<void(CRV_VexoObject&)> change;
        bool is_cut;
    };
    for (const auto& [what, change, is_cut] :
         {Case{"run into each other", [](auto&) {}, true},
          {"touch", [](auto& letter) { letter.SetPosition(1, 0); }, false},
          {"one of them welded", [](auto& letter) { letter.SetWeld(true); }, true},
          {"both welded",
           [this](auto&) {
               for (auto* const one : PageCollectCutObjects(&page_)) one->SetWeld(true);
           },
           false},
          {"of another color", [](auto& letter) { letter.SetFillColor(kRed); }, false},
          {"drawn", [](auto& letter) { letter.SetCutDrawType(CutDrawType::Draw); }, false},
          {"a shape", [](auto& letter) { letter.library.clear(); }, false},
          {"beside the material",
           [this](auto&) {
               for (auto* const one : PageCollectCutObjects(&page_)) one->Translate(20, 0);
           },
           false}}) {
        SCOPED_TRACE(what);
        page_.layers.Clear();
        Add(FillType::Color, kBlue).library = "Arial";
        CRV_VexoObject& letter = Add(FillType::Color, kBlue);
        letter.library = "Arial";
        letter.SetPosition(0.9, 0);
        change(letter);
        const CutPlan plan = MakeCutPlan(&page_, {});
        EXPECT_EQ(AreLettersCutThrough(plan.groups.GetEnabledObjects()), is_cut);
    }
}

// They can be left out, also where they are parts of a shape.
TEST_F(PlannedCut, KeepsApartWhatTheStyleShadowPutsNoBorderAround) {
    EnterPathEngine();
    const double lengths[] = {6, 6};
    const CRV_VexoLineStyle dashes(lengths);
    struct Case {
        const char* what;
        std::function<void(CRV_VexoObject&)> change;
        int borders, lines;  // without one
    };
    for (const auto& [what, change, borders, lines] :
         {Case{"a sticker", [](auto&) {}, 1, 2},
          {"on a card", [](auto& icon) { icon.SetStyle(ObjectStyle::Normal, true); }, 3, 0},
          {"welded", [](auto& icon) { icon.SetWeld(true); }, 1, 2},
          {"over the material's edge", [](auto& icon) { icon.SetPosition(11.5, 5); }, 2, 2},
          {"only lines", [](auto& icon) { icon.sub_paths.erase(icon.sub_paths.begin()); }, 0, 2},
          {"under the filling",
           [](auto& icon) { icon.SetStyle(ObjectStyle::ShadowBlackout, true); }, 1, 0},
          {"dashed", [&](auto& icon) { icon.SetDashPattern(&dashes); }, 3, 0},
          {"drawn", [](auto& icon) { icon.SetCutDrawType(CutDrawType::Draw); }, 3, 0}}) {
        SCOPED_TRACE(what);
        page_.layers.Clear();
        CRV_VexoObject& icon = Add(FillType::Color, kBlue);
        for (const double y : {30, 60}) {
            icon.PathBeginAt(10, y);
            icon.PathLineToDeferred(80, y);
        }
        ObjectFinishPaths(icon);
        icon.SetStyle(ObjectStyle::Shadow, true);
        change(icon);
        icon.RebuildDecorations();
        CutPlan plan = MakeCutPlan(&page_, {});
        EXPECT_EQ(std::ssize(plan.lines), borders + lines);
        EXPECT_EQ(CountLinesWithoutBorder(plan), lines);
        EXPECT_EQ(std::ssize(plan.groups.groups), (borders > 0) + (lines > 0));
        plan.groups.groups.front().enabled = lines == 0;
        EXPECT_EQ(CountLinesWithoutBorder(plan), 0);
    }
}

TEST_F(PlannedCut, HasDashesInPlaceOfADashedOutline) {
    CreateCutterLists();
    const double lengths[] = {6, 6};
    const CRV_VexoLineStyle dashes(lengths);
    CRV_VexoObject& dashed = Add(FillType::None, kBlue, StrokeType::Color);
    dashed.SetDashPattern(&dashes);
    const CutPlan plan = MakeCutPlan(&page_, {});
    ASSERT_EQ(plan.outlines.size(), 1U);
    EXPECT_EQ(plan.outlines[0]->sub_paths.size(), 32U);
    GetCutterLink().ForEachPrepared(
        {&dashed}, true, [&](CRV_VexoObject& object) { EXPECT_EQ(object.sub_paths.size(), 32U); });
}

TEST_F(PlannedCut, TellsHowManyLinesLieOnOthers) {
    EnterPathEngine();
    const auto count = [this] {
        const CutPlan plan = MakeCutPlan(&page_, {});
        return FindRepeatedLines(plan, plan.groups.GetEnabledObjects()).count;
    };
    for (const int told : {0, 1}) {
        auto drop = std::make_unique<CRV_VexoObjectShape>();
        drop->PathBeginAt(50, 90);
        drop->PathCurveTo(0, 0, 100, 0, 50, 90);
        ObjectFinishPaths(*drop);
        PageAddObject(page_, std::move(drop));
        EXPECT_EQ(count(), told) << "drops of one curve";
    }
    page_.layers.Clear();
    CRV_VexoObject& first = Add(FillType::Color, kBlue);
    EXPECT_EQ(count(), 0);
    CRV_VexoObject& mirrored = Add(FillType::Color, kRed);
    mirrored.FlipHorizontal();
    EXPECT_EQ(count(), 1);
    const double lengths[] = {6, 6};
    const CRV_VexoLineStyle dashes(lengths);
    CRV_VexoObject& dashed = Add(FillType::None, kBlue, StrokeType::Color);
    dashed.SetDashPattern(&dashes);
    EXPECT_EQ(count(), 2);
    Add(FillType::Color, kBlue).SetVisible(false, false);
    Add(FillType::Color, kBlue).SetCutDrawType(CutDrawType::PrintCutPrint);
    EXPECT_EQ(count(), 2);

    CutPlan plan = MakeCutPlan(&page_, {});
    plan.groups.groups.front().enabled = false;
    EXPECT_EQ(FindRepeatedLines(plan, plan.groups.GetEnabledObjects()).count, 0);

    for (CRV_VexoObject* const object : {&first, &mirrored, &dashed}) object->SetWeld(true);
    EXPECT_EQ(count(), 0) << "one outline came of them";
}

TEST_F(PlannedCut, TellsHowManySidesNeighborsShare) {
    EnterPathEngine();
    constexpr double kInch = 96, kMillimetre = kInch / 25.4;
    using Corners = std::vector<CRV_Point>;
    const auto add = [this](const Corners& corners, double turned = 0) -> CRV_VexoObject& {
        auto shape = std::make_unique<CRV_VexoObjectShape>();
        const auto at = [&](CRV_Point corner) {
            return CRV_Point{300 + corner.x * std::cos(turned) - corner.y * std::sin(turned),
                             100 + corner.x * std::sin(turned) + corner.y * std::cos(turned)};
        };
        shape->PathBeginAt(at(corners[0]).x, at(corners[0]).y);
        for (std::size_t i = 1; i <= corners.size(); ++i) {
            const CRV_Point to = at(corners[i % corners.size()]);
            shape->PathLineToDeferred(to.x, to.y);
        }
        ObjectFinishPaths(*shape);
        CRV_VexoObject& added = *shape;
        PageAddObject(page_, std::move(shape));
        return added;
    };
    const auto count = [&] {
        const CutPlan plan = MakeCutPlan(&page_, {.clip = false});
        const int sides = CountSharedSides(plan, plan.groups.GetEnabledObjects());
        page_.layers.Clear();
        return sides;
    };
    const auto box = [](double x, double y, double width, double height) {
        return Corners{{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}};
    };
    struct Case {
        const char* what;
        double gap, shift, turned;
        int sides;
    };
    for (const auto& [what, gap, shift, turned, sides] :
         {Case{"edge to edge", 0, 0, 0, 17},
          {"turned", 0, 0, std::numbers::pi / 6, 17},
          {"a hundredth of a millimetre apart", 0.01 * kMillimetre, 0, 0.1, 17},
          {"like bricks", 0, 40, 0, 17},
          {"with a gap", 0.5 * kMillimetre, 0, 0, 0}}) {
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 4; ++column)
                add(box(column * (100 + gap) + row % 2 * shift, row * (60 + gap), 100, 60), turned);
        EXPECT_EQ(count(), sides) << what;
    }
    for (int i = 0; i < 7; ++i) {
        Corners comb;
        const double pitch = 50 * std::sqrt(3.0), away = i * std::numbers::pi / 3;
        const CRV_Point middle =
            i == 6 ? CRV_Point{} : CRV_Point{std::cos(away), std::sin(away)} * pitch;
        for (int k = 0; k < 6; ++k) {
            const double angle = (k + 0.5) * std::numbers::pi / 3;
            comb.push_back(middle + CRV_Point{std::cos(angle), std::sin(angle)} * 50);
        }
        add(comb);
    }
    EXPECT_EQ(count(), 12) << "honeycomb";

    // The second one has a node more, and begins in the middle of the common side.
    add(box(0, 0, 100, 60));
    add({{100, 20}, {100, 60}, {200, 60}, {200, 0}, {100, 0}});
    EXPECT_EQ(count(), 1);
    add(box(0, 0, 100, 60));
    add(box(0, 0, 100, 60));
    EXPECT_EQ(count(), 0) << "the blade goes once along a copy";
    for (const double x : {0.0, 100.0}) add(box(x, 0, 100, 60)).SetWeld(true);
    EXPECT_EQ(count(), 0) << "one outline came of them";
    const double lengths[] = {6, 6};
    const CRV_VexoLineStyle dashes(lengths);
    for (const double x : {0.0, 100.0}) add(box(x, 0, 100, 60)).SetDashPattern(&dashes);
    EXPECT_EQ(count(), 0) << "one fold";
    for (const double x : {0.0, 1.0}) {
        auto circle = std::make_unique<CRV_VexoObjectShape>();
        circle->PathBeginAt(200, 100);
        for (const double way : {-1.0, 1.0})
            circle->PathCurveToDeferred(150 - 50 * way, 100 + 66.7 * way, 150 + 50 * way,
                                        100 + 66.7 * way, 150 + 50 * way, 100);
        ObjectFinishPaths(*circle);
        circle->SetPosition(x * circle->GetWidth(), 0);
        PageAddObject(page_, std::move(circle));
    }
    EXPECT_EQ(count(), 0) << "circles have only a point in common";

    // Two pieces of a puzzle, one of them drawn the other way round.
    for (const bool second : {false, true}) {
        auto piece = std::make_unique<CRV_VexoObjectShape>();
        piece->PathBeginAt(100, 0);
        piece->PathCurveToDeferred(100, 40, 130, 10, 130, 30);
        piece->PathCurveToDeferred(130, 50, 100, 20, 100, 60);
        piece->PathLineToDeferred(second ? 200 : 0, 60);
        piece->PathLineToDeferred(second ? 200 : 0, 0);
        piece->PathLineToDeferred(100, 0);
        ObjectFinishPaths(*piece);
        if (second) SubPathReverse(*piece->sub_paths.front());
        PageAddObject(page_, std::move(piece));
    }
    EXPECT_EQ(count(), 1) << "a curved side";
}

TEST_F(PlannedCut, TellsWhetherMoreWouldBeCutIfItWereShown) {
    const auto hides_lines = [this] { return MakeCutPlan(&page_, {}).hides_lines; };
    Add(FillType::Color, kBlue);
    CRV_VexoObject& other = Add(FillType::Color, kRed);
    EXPECT_FALSE(hides_lines());
    other.SetVisible(false, true);
    EXPECT_TRUE(hides_lines());
    other.SetPosition(13, 1);
    EXPECT_FALSE(hides_lines()) << "it lies beside the material";
    other.SetPosition(12, 1);
    EXPECT_FALSE(hides_lines()) << "it only touches the material";
    other.SetPosition(1, 1);
    other.SetCutDrawType(CutDrawType::PrintCutPrint);
    EXPECT_FALSE(hides_lines()) << "it is only printed";

    CRV_VexoObject& member = Add(FillType::Color, kRed);
    for (CRV_VexoObject* const object : {&member, &Add(FillType::Color, kBlue)})
        SelectionAddMarked(page_.selection, *object);
    PageGroupSelection(page_, false);
    EXPECT_FALSE(hides_lines());
    member.layer->SetVisible(false);
    EXPECT_TRUE(hides_lines()) << "a member of a group";
}

// How often the blade goes along something, whichever colours are chosen.
TEST_F(PlannedCut, GoesOnceThroughLinesThatLieOnEachOther) {
    const auto add = [this](const std::vector<CRV_Point>& line, const CRV_VexoLineStyle& dashes) {
        auto shape = std::make_unique<CRV_VexoObjectShape>();
        shape->PathBeginAt(line[0].x, line[0].y);
        for (const CRV_Point at : line) shape->PathLineToDeferred(at.x, at.y);
        ObjectFinishPaths(*shape);
        shape->SetDashPattern(&dashes);
        PageAddObject(page_, std::move(shape));
    };
    const std::vector<CRV_Point> line{{0, 0}, {600, 0}, {600, 606}};
    struct Case {
        const char* what;
        std::vector<CRV_Point> other;
        std::vector<double> dashes, other_dashes;
        std::size_t strokes;
        int told;
    };
    for (const auto& [what, other, dashes, other_dashes, strokes, told] :
         {Case{"a copy", line, {}, {}, 1, 1},
          {"backwards, with more nodes", {{600, 606}, {600, 9}, {600, 0}, {0, 0}}, {}, {}, 1, 1},
          {"a hair beside", {{0, 0.3}, {600, 0.3}, {600, 606}}, {}, {}, 2, 0},
          {"only a part", {{0, 0}, {600, 0}}, {}, {}, 2, 0},
          {"a solid one on dashes", line, {12, 12}, {}, 1, 1},
          {"dashes on a solid one", line, {}, {12, 12}, 1, 1},
          {"dashes that begin elsewhere",
           {{600, 606}, {600, 0}, {0, 0}},
           {12, 12},
           {12, 12},
           51,
           1},
          {"other dashes", line, {12, 12}, {9, 9}, 51, 1},
          {"the dashes of one side", {{0, 0}, {600, 0}}, {12, 12}, {12, 12}, 51, 1},
          {"one in a gap", {{13, 0}, {23, 0}}, {12, 12}, {12, 12}, 51, 0}}) {
        SCOPED_TRACE(what);
        page_.layers.Clear();
        const CRV_VexoLineStyle pattern(dashes), other_pattern(other_dashes);
        add(line, pattern);
        add(other, other_pattern);
        const CutPlan plan = MakeCutPlan(&page_, {.clip = false});
        const CutObjectList all = plan.groups.GetEnabledObjects();
        EXPECT_EQ(OrderLines(plan, all, SweepDirection::TopToBottom).GetPaths().size(), strokes);
        EXPECT_EQ(FindRepeatedLines(plan, all).count, told);
        // A pen and a blade, or two colours of which one is left out.
        for (CRV_VexoObject* const one : all)
            EXPECT_EQ(OrderLines(plan, {one}, SweepDirection::TopToBottom).GetPaths().size(),
                      GetCutLines(*one).size());
    }
}
