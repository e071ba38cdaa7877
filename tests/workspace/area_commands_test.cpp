#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <random>

#include "cutter/cut_path_set.h"
#include "document/outline/path_editing.h"
#include "document/page/page_commands.h"
#include "foundation/box_index.h"
#include "geometry/engine_object.h"
#include "geometry/shown_outline.h"
#include "objects/special_objects.h"
#include "tests/planned_user.h"
#include "tests/workspace/kinds_of_things.h"
#include "workspace/undo/edit_command.h"

// Cards with folds and names, from which windows are taken.

namespace {

constexpr double kUnit = InternalUnitsPerInch;

class AreaCommandsTest : public PlannedUser {
protected:
    AreaCommandsTest() {
        EnterSpecialObjects();
        EnterPathEngine();
    }

    [[nodiscard]] CRV_VexoPage& Page() const { return *workspace_.GetPage(); }
    [[nodiscard]] const ObjectList& Selected() const { return Page().selection.Objects(); }
    bool Run(int command) { return workspace_.commands.Run(workspace_, command); }

    CRV_VexoObject& AddLine(const std::string& name, std::vector<CRV_Point> points) {
        auto line = std::make_unique<CRV_VexoObjectShape>();
        line->PathReset();
        ObjectMoveTo(*line, points[0].x * kUnit, points[0].y * kUnit);
        for (std::size_t i = 1; i < points.size(); ++i)
            line->PathLineTo(points[i].x * kUnit, points[i].y * kUnit);
        ObjectFinishPaths(*line);
        line->name = name;
        return *PageAddObject(Page(), std::move(line))->Objects().front();
    }
    CRV_VexoObject& Dashed(CRV_VexoObject& object) {
        workspace_.Select({&object});
        SetDashes(Page().selection);
        return object;
    }
    static CRV_VexoObject& Drawn(CRV_VexoObject& object) {
        object.SetCutDrawType(CutDrawType::Draw);
        return object;
    }
    CRV_VexoObject& GroupOf(std::initializer_list<CRV_VexoObject*> objects) {
        workspace_.Select(objects);
        Run(CommandId::Group);
        return *Selected().front();
    }
    void TakeWindow(CRV_VexoObject& card, CRV_VexoObject& window) {
        workspace_.Select({&card, &window});
        EXPECT_TRUE(Run(CommandId::BackMinusFront));
    }

    // What the machine gets, by its layer: "+" for what is cut, "-" dashed, "~" drawn, and the box
    // around it in hundredths of an inch.
    [[nodiscard]] std::vector<std::string> Output() const {
        std::vector<std::string> output;
        for (const CRV_VexoObject* const object : PageCollectCutObjects(&Page())) {
            CutDrawType type = CutDrawType::Cut;
            object->GetCutDrawType(type);
            CRV_Bounds box;
            static_cast<void>(object->GetPathBounds(box));
            std::string text = type == CutDrawType::Draw  ? "~"
                               : object->HasDashPattern() ? "-"
                                                          : "+";
            text += object->name;
            for (const double side : {box.min_x, box.min_y, box.max_x, box.max_y})
                text += " " + std::to_string(std::lround(side * 100));
            output.push_back(text);
        }
        std::ranges::sort(output);
        return output;
    }

    OpenWorkspace workspace_;
};

using Lines = std::vector<std::string>;

TEST_F(AreaCommandsTest, ACardKeepsWhatLiesOnItWhenWindowsAreTaken) {
    CRV_VexoObject* card = &GroupOf(
        {&workspace_.AddBox("card", 1, 1, 6), &Dashed(AddLine("fold", {{1, 4}, {7, 4}})),
         &Dashed(workspace_.AddBox("panel", 2, 4.5, 1)), &Drawn(AddLine("line", {{4, 5}, {6, 5}})),
         &GroupOf({&Drawn(workspace_.AddBox("A", 4, 6, 0.5)),
                   &Drawn(workspace_.AddBox("b", 5, 6, 0.5))})});
    LayerSetName(*card->layer, "Castle");
    const std::string before = workspace_.Rows();
    for (const double x : {1.5, 3.5, 5.5}) {
        TakeWindow(*card, workspace_.AddBox("window", x, 3.5, 0.5));
        ASSERT_EQ(Selected().size(), 1U);
        card = Selected().front();
        EXPECT_EQ(workspace_.Rows(), before) << "as it was, without the window";
        EXPECT_EQ(Page().current_layer, card->layer);
    }
    const Lines expected{"+card 100 100 700 700", "-fold 100 400 700 400", "-panel 200 450 300 550",
                         "~A 400 600 450 650",    "~b 500 600 550 650",    "~line 400 500 600 500"};
    EXPECT_EQ(Output(), expected);
    WorkspaceCommandStep(workspace_, "Move",
                         [](CRV_VexoPage& page) { SelectionMoveTo(page.selection, 2, 1); });
    EXPECT_EQ(Output()[1], "-fold 200 400 800 400") << "it moves with the card";
    for (int i = 0; i < 2; ++i) WorkspaceUndo(workspace_);
    EXPECT_EQ(Output().size(), 7U) << "with the window";
    WorkspaceRedo(workspace_);
    EXPECT_EQ(Output(), expected);
    Run(CommandId::Ungroup);
    EXPECT_EQ(Output(), expected);
}

TEST_F(AreaCommandsTest, FoldsEndAtAWindow) {
    CRV_VexoObject& fold = Dashed(AddLine("fold", {{1, 4}, {7, 4}}));
    CRV_VexoObject& panel = Dashed(workspace_.AddBox("panel", 3, 3, 1));
    CRV_VexoObject& inner = Dashed(AddLine("inner", {{4.2, 4.2}, {4.8, 4.2}}));
    CRV_VexoObject& name = Drawn(workspace_.AddBox("name", 4.5, 4.5, 1));
    CRV_VexoObject& gone = Drawn(workspace_.AddBox("gone", 4.1, 4.1, 0.2));
    CRV_VexoObject& along = Dashed(AddLine("along", {{1, 3.5}, {7, 3.5}}));
    CRV_VexoObject& card = workspace_.AddBox("card", 1, 1, 6);
    Run(CommandId::SendToBack);
    // A slit that belongs to the outline.
    card.AppendPathsFrom(AddLine("slit", {{4.5, 2}, {4.5, 4}}));
    PageDeleteObject(Page(), *Page().layers.Back()->Objects().front());
    card.UpdateGeometry();
    TakeWindow(GroupOf({&card, &fold, &panel, &inner, &name, &gone, &along}),
               workspace_.AddBox("window", 3.5, 3.5, 1.5));
    const auto lines_of = [](const CRV_VexoObject& object) {
        Lines lines;
        for (const auto& line : object.sub_paths) {
            if (!EnclosesNothing(*line)) continue;
            std::string text;
            for (const CRV_VexoPathNode& node : line->nodes)
                text += (text.empty() ? "" : " ") +
                        std::to_string(std::lround(node.x / kUnit * 10)) + "," +
                        std::to_string(std::lround(node.y / kUnit * 10));
            lines.push_back(text);
        }
        return lines;
    };
    std::map<std::string, Lines> found;
    for (const CRV_VexoObject* const object : PageCollectCutObjects(&Page()))
        found[object->name] = lines_of(*object);
    const std::map<std::string, Lines> expected{{"card", {"45,20 45,35"}},
                                                {"fold", {"10,40 35,40", "50,40 70,40"}},
                                                {"panel",
                                                 {"30,30 40,30 40,35",
                                                  // along the fold, whose dashes it has there
                                                  "35,40 33,40", "32,40 30,40 30,30"}},
                                                {"along", {"10,35 70,35"}},
                                                {"name", {}}};
    EXPECT_EQ(found, expected);
}

// Points along the dashes that a machine gets, but for those in a window.
std::vector<CRV_Point> DashPoints(const CRV_VexoPage& page, const CRV_Bounds& window) {
    constexpr double kStep = 0.3, kScale = 1000;
    std::vector<CRV_Point> points;
    const CRV_VexoCutPathSet set = CutPathSetPrepare(PageCollectCutObjects(&page), {.clip = false});
    for (const PreparedObject& prepared : set.objects) {
        if (!prepared.dashed) continue;
        for (const auto& dash : prepared.GetOutput()->sub_paths) {
            const std::vector<CRV_Point> line = SubPathFlatten(*dash, kStep, kScale);
            for (std::size_t i = 1; i < line.size(); ++i) {
                const CRV_Point way = line[i] - line[i - 1];
                const double steps = std::ceil(VectorLength(way) / kScale / kStep);
                for (double step = 0; step < steps; ++step)
                    points.push_back((line[i - 1] + way * (step / steps)) * (1 / kScale));
            }
        }
    }
    std::erase_if(points, [&](CRV_Point point) {
        return point.x > window.min_x && point.x < window.max_x && point.y > window.min_y &&
               point.y < window.max_y;
    });
    std::ranges::sort(points, {}, &CRV_Point::x);
    return points;
}

// How far the one farthest from the others lies.
double FindFarthest(const std::vector<CRV_Point>& points, const std::vector<CRV_Point>& others) {
    constexpr double kMost = 1;
    double farthest = 0;
    for (const CRV_Point point : points) {
        double nearest = kMost;
        for (auto other = std::ranges::lower_bound(others, point.x - kMost, {}, &CRV_Point::x);
             other != others.end() && other->x < point.x + kMost; ++other)
            nearest = std::min(nearest, VectorLength(*other - point));
        farthest = std::max(farthest, nearest);
    }
    return farthest;
}

// Rows of stitches have to meet those of another part.
TEST_F(AreaCommandsTest, DashesAroundWindowsKeepTheirPlaces) {
    constexpr double kNear = 0.5, kEdge = 0.6;
    CreateLineStyleLibrary();
    CRV_VexoLineStyleLibrary& library = *GetLineStyleLibrary();
    LineStyleLibraryLoadDefaults(library);
    for (const std::vector<double>& lengths :
         {std::vector<double>{7}, {12, 3, 2, 4}, {3, 4, 14, 5, 6}, {1, 2, 3, 4, 5, 6, 7, 8}})
        LineStyleLibraryAdd(library, std::make_unique<CRV_VexoLineStyle>(lengths, true));
    std::mt19937 random;
    for (const auto& style : library.styles) {
        if (style->count == 0) continue;
        SCOPED_TRACE(style->lengths[0]);
        CRV_VexoObject& card = workspace_.AddBox("card", 0.5, 0.5, 6);
        auto ring = std::make_unique<CRV_VexoObjectShape>();
        ring->PathReset();
        ObjectAddCircle(*ring, {200, 200, 500, 500});
        ObjectFinishPaths(*ring);
        const auto add = [&](std::unique_ptr<CRV_VexoObject> object) {
            return PageAddObject(Page(), std::move(object))->Objects().front().get();
        };
        workspace_.Select({&AddLine("line", {{1, 1.1}, {4.9, 2}, {3, 6}}),
                           &workspace_.AddBox("panel", 1, 2.3, 1.5),
                           &workspace_.AddBox("next", 2.5, 2.3, 1.5), add(std::move(ring)),
                           add(MakeRandomShape(random))});
        SelectionSetLineStyle(Page().selection, style.get());
        SelectionAddMarked(Page().selection, card);
        Run(CommandId::Group);
        // Across a fold and the start of the ring, one that overlaps it, and one in a corner.
        for (const CRV_Point corner : {CRV_Point{2, 2.6}, {2.7, 3.1}, {4.5, 1.7}}) {
            const CRV_Bounds window{corner.x * kUnit, corner.y * kUnit, (corner.x + 0.8) * kUnit,
                                    (corner.y + 0.8) * kUnit};
            const CRV_Bounds around = BoundsGrown(window, kEdge);
            const std::vector<CRV_Point> before = DashPoints(Page(), around);
            TakeWindow(*Selected().front(), workspace_.AddBox("window", corner.x, corner.y, 0.8));
            for (const bool is_read : {false, true}) {
                if (is_read) {
                    WorkspaceUndo(workspace_);
                    WorkspaceRedo(workspace_);
                }
                const std::vector<CRV_Point> after = DashPoints(Page(), around);
                EXPECT_LT(FindFarthest(before, after), kNear) << "cut no more, " << corner.x;
                EXPECT_LT(FindFarthest(after, before), kNear) << "cut now, " << corner.x;
            }
        }
        PageClearLayers(Page());
    }
}

TEST_F(AreaCommandsTest, ADashedCardKeepsItsDashesAroundAWindow) {
    constexpr double kNear = 0.5;
    for (const bool is_reversed : {false, true}) {
        for (const bool is_round : {false, true}) {
            CRV_VexoObject& card = Dashed(workspace_.AddBox("card", 1, 1, 2.03));
            if (is_round) {
                card.ClearPaths();
                ObjectAddCircle(card, {100, 100, 303, 303});
                ObjectFinishPaths(card);
            }
            if (is_reversed) SubPathReverse(*card.sub_paths.front());
            const CRV_Bounds window{1.5 * kUnit - kNear, 1.5 * kUnit - kNear, 2.3 * kUnit + kNear,
                                    2.3 * kUnit + kNear};
            const std::vector<CRV_Point> before = DashPoints(Page(), window);
            TakeWindow(card, workspace_.AddBox("window", 1.5, 1.5, 0.8));
            EXPECT_LT(FindFarthest(before, DashPoints(Page(), window)), kNear);
            PageClearLayers(Page());
        }
    }
}

TEST_F(AreaCommandsTest, ADashedCardKeepsItsDashesBehindANotch) {
    constexpr double kNear = 0.5, kSize = 0.8, kDash = 0.35;
    for (const bool is_reversed : {false, true}) {
        // At corners, also where the outline begins, and on the sides beside it.
        for (const CRV_Point middle : {CRV_Point{1, 1}, {3.03, 1}, {1, 3.03}, {1.6, 1}, {1, 1.6}}) {
            CRV_VexoObject& card = Dashed(workspace_.AddBox("card", 1, 1, 2.03));
            if (is_reversed) SubPathReverse(*card.sub_paths.front());
            const CRV_Point corner = middle - CRV_Point{kSize / 2, kSize / 2};
            CRV_Bounds window{corner.x, corner.y, corner.x + kSize, corner.y + kSize};
            window = BoundsGrown(window, kDash);
            for (double* const side : {&window.min_x, &window.min_y, &window.max_x, &window.max_y})
                *side *= kUnit;
            const std::vector<CRV_Point> before = DashPoints(Page(), window);
            TakeWindow(card, workspace_.AddBox("window", corner.x, corner.y, kSize));
            EXPECT_LT(FindFarthest(before, DashPoints(Page(), window)), kNear)
                << middle.x << " " << middle.y << " " << is_reversed;
            PageClearLayers(Page());
        }
    }
}

TEST_F(AreaCommandsTest, TurnedAndMirroredCardsKeepTheirFoldsInPlace) {
    for (const double angle : {0.0, 30.0}) {
        CRV_VexoObject& card = GroupOf(
            {&workspace_.AddBox("card", 2, 2, 4), &Dashed(AddLine("fold", {{3, 2}, {3, 6}}))});
        SelectionTurn(Page().selection, angle);
        Run(CommandId::FlipHorizontal);
        CRV_Bounds before, after;
        static_cast<void>(card.GetChild(1)->GetPathBounds(before));
        TakeWindow(card, workspace_.AddBox("window", 3.7, 3.7, 0.3));
        static_cast<void>(Selected().front()->GetChild(1)->GetPathBounds(after));
        EXPECT_NEAR(after.min_x, before.min_x, 1e-6);
        EXPECT_NEAR(after.max_y, before.max_y, 1e-6);
        PageClearLayers(Page());
    }
}

TEST_F(AreaCommandsTest, CardsBesideTheOneWithTheWindowStayAsTheyAre) {
    std::vector<CRV_VexoObject*> cards;
    for (const double x : {1.0, 4.0, 7.0}) {
        const std::string name(1, static_cast<char>('0' + static_cast<int>(x)));
        CRV_VexoObject& card = workspace_.AddBox("card" + name, x, 1, 2);
        card.SetFillColor(static_cast<ObjectColor>(x));
        cards.push_back(&GroupOf({&card, &Dashed(AddLine("fold", {{x, 2}, {x + 2, 2}}))}));
    }
    TakeWindow(GroupOf({cards[0], cards[1], cards[2]}), workspace_.AddBox("window", 4.5, 1.2, 0.5));
    EXPECT_EQ(workspace_.Rows(), "<Group>(<Group>(fold card7) fold <Group>(fold card1) card4)");
    const Lines expected{"+card1 100 100 300 300", "+card4 400 100 600 300",
                         "+card7 700 100 900 300", "-fold 100 200 300 200",
                         "-fold 400 200 600 200",  "-fold 700 200 900 200"};
    EXPECT_EQ(Output(), expected);
    for (const CRV_VexoObject* const object : PageCollectCutObjects(&Page())) {
        if (object->name == "fold") continue;
        EXPECT_EQ(object->appearance.fill_color, ObjectColor(object->name[4] - '0'));
    }
}

TEST_F(AreaCommandsTest, PanelsOfABoxKeepTheFoldsBetweenThem) {
    CRV_VexoObject* box = &GroupOf({&Dashed(workspace_.AddBox("a", 1, 1, 2)),
                                    &Dashed(workspace_.AddBox("b", 3, 1, 2)),
                                    &Dashed(workspace_.AddBox("c", 5, 1, 2))});
    const Lines panels{"-a 100 100 300 300", "-b 300 100 500 300", "-c 500 100 700 300"};
    // Within one panel, and across a fold.
    for (const double x : {3.4, 4.5}) {
        constexpr double kNear = 0.5;
        const CRV_Bounds window =
            BoundsGrown({x * kUnit, 1.5 * kUnit, (x + 1) * kUnit, 2.5 * kUnit}, kNear);
        const std::vector<CRV_Point> before = DashPoints(Page(), window);
        TakeWindow(*box, workspace_.AddBox("window", x, 1.5, 1));
        box = Selected().front();
        EXPECT_EQ(Output(), panels);
        EXPECT_LT(FindFarthest(before, DashPoints(Page(), window)), kNear) << x;
    }
    ObjectList parts;
    ObjectCollectParts(*box, parts);
    std::vector<std::size_t> corners;
    for (const CRV_VexoObject* const part : parts) {
        for (const auto& line : part->sub_paths) {
            EXPECT_FALSE(EnclosesNothing(*line)) << "the edges of the windows are cut";
            corners.push_back(line->nodes.size() - 1);
        }
    }
    EXPECT_THAT(corners, ::testing::UnorderedElementsAre(4, 8, 4, 8));
    // One that covers a panel.
    TakeWindow(*box, workspace_.AddBox("window", 0.5, 0.5, 3));
    EXPECT_EQ(Output(), (Lines{"-b 350 100 500 300", "-c 500 100 700 300"}));
}

TEST_F(AreaCommandsTest, ClosedSlitsOfACardAreStillCut) {
    CRV_VexoObject& card =
        GroupOf({&workspace_.AddBox("card", 1, 1, 6), &workspace_.AddBox("heart", 3, 3, 1.5),
                 &workspace_.AddBox("slit", 2, 2, 0.5)});
    TakeWindow(card, workspace_.AddBox("window", 3.5, 2.5, 2));
    const Lines expected{"+card 100 100 700 700", "+heart 300 300 350 450",
                         "+slit 200 200 250 250"};
    EXPECT_EQ(Output(), expected);
}

TEST_F(AreaCommandsTest, NoLetterOfACutNameIsLostWhereAWindowTouchesOne) {
    CRV_VexoObject& card = workspace_.AddBox("card", 1, 1, 6);
    const ThingDrawer drawer(workspace_);
    drawer.Type(U"Bog");
    CRV_VexoObject& name = *Selected().front();
    const std::size_t before = Output().size();
    CRV_Bounds box;
    ASSERT_TRUE(name.GetPathBounds(box));
    TakeWindow(GroupOf({&card, &name}),
               workspace_.AddBox("window", box.min_x - 0.5, box.min_y, 0.6));
    EXPECT_EQ(Output().size(), before);
}

TEST_F(AreaCommandsTest, MembersThatAWindowTakesAsAWholeLeaveTheOthers) {
    struct Case {
        const char* window;
        double x, y, size;
        Lines output;
    };
    const std::string card = "+card 100 100 500 500", slit = "+slit 200 200 300 300",
                      tag = "+tag 700 100 800 200";
    for (const Case& test :
         {Case{"around the tag", 6.5, 0.5, 2, {card, slit}},
          {"as large as the tag", 7, 1, 1, {card, slit}},
          {"as large as the slit", 2, 2, 1, {card, tag}},
          {"a hair beside the slit", 2.0026, 2, 1, {card, tag}},
          {"beside them all", 7, 7, 1, {card, slit, tag}},
          {"around them all", 0.5, 0.5, 9, {card, slit, tag, "+window 50 50 950 950"}}}) {
        SCOPED_TRACE(test.window);
        CRV_VexoObject& group =
            GroupOf({&workspace_.AddBox("card", 1, 1, 4), &workspace_.AddBox("slit", 2, 2, 1),
                     &workspace_.AddBox("tag", 7, 1, 1)});
        workspace_.Select({&group, &workspace_.AddBox("window", test.x, test.y, test.size)});
        if (test.output.size() == 4) Answer("Nothing would be left");
        Run(CommandId::BackMinusFront);
        EXPECT_EQ(Output(), test.output);
        PageClearLayers(Page());
    }
}

TEST_F(AreaCommandsTest, OtherCommandsKeepWhatTheyLeave) {
    struct Case {
        int command;
        Lines output;
    };
    for (const Case& test :
         {Case{CommandId::Union,
               {"+card 100 100 600 600", "-fold 100 200 500 200", "-panel 100 100 500 500"}},
          {CommandId::Intersection, {"+card 300 300 500 500"}},
          {CommandId::Exclude,
           {"+card 100 100 600 600", "-fold 100 200 500 200", "-panel 100 100 500 500"}},
          {CommandId::FrontMinusBack, {"+other 300 300 600 600"}}}) {
        SCOPED_TRACE(test.command);
        CRV_VexoObject& card = GroupOf({&workspace_.AddBox("card", 1, 1, 4),
                                        &Dashed(workspace_.AddBox("panel", 1, 1, 4)),
                                        &Dashed(AddLine("fold", {{1, 2}, {5, 2}}))});
        workspace_.Select({&card, &workspace_.AddBox("other", 3, 3, 3)});
        EXPECT_TRUE(Run(test.command));
        EXPECT_EQ(Output(), test.output);
        EXPECT_EQ(Selected().size(), 1U);
        EXPECT_EQ(Page().layers.size(), 1U);
        PageClearLayers(Page());
    }
}

TEST_F(AreaCommandsTest, AFoldStaysBetweenPanelsThatBecomeOne) {
    for (const int command : {CommandId::Union, CommandId::Exclude}) {
        CRV_VexoObject& card = GroupOf(
            {&workspace_.AddBox("card", 1, 1, 2), &Dashed(AddLine("fold", {{3, 1}, {3, 3}}))});
        workspace_.Select({&card, &workspace_.AddBox("panel", 3, 1, 2)});
        Run(command);
        EXPECT_EQ(Output(), (Lines{"+card 100 100 500 300", "-fold 300 100 300 300"}));
        PageClearLayers(Page());
    }
}

TEST_F(AreaCommandsTest, ACardComesFreeWithAFlapThatWasDashed) {
    for (const bool is_grouped : {false, true}) {
        CRV_VexoObject* flap = &Dashed(workspace_.AddBox("flap", 1, 1, 3));
        if (is_grouped) flap = &GroupOf({flap, &Dashed(workspace_.AddBox("other", 1, 2, 3))});
        workspace_.Select({flap, &workspace_.AddBox("card", 2, 2, 4)});
        Run(CommandId::Union);
        EXPECT_EQ(Output(), (Lines{"+card 100 100 600 600"}));
        PageClearLayers(Page());
    }
}

TEST_F(AreaCommandsTest, AMessageTellsWhyNothingChanges) {
    const auto small = [&] { return &workspace_.AddBox("small", 2, 2, 1); };
    const auto fold = [&] { return &Dashed(AddLine("fold", {{1, 2}, {5, 2}})); };
    const std::string no_area = "This takes closed shapes", drawn = "Shapes of different Cut Types",
                      no_overlap = "These shapes don't overlap", same = "Nothing would be left, ",
                      front = "Nothing would be left of the shape in front";
    struct Case {
        std::function<CRV_VexoObject*()> add;  // in front of a card with a name
        int command;
        std::string message;
    };
    for (const Case& test :
         {Case{fold, CommandId::Union, no_area},
          {fold, CommandId::Intersection, no_area},
          {fold, CommandId::Exclude, no_area},
          {fold, CommandId::FrontMinusBack, no_area},
          {fold, CommandId::BackMinusFront, no_area},
          {[&] { return &Drawn(*small()); }, CommandId::Union, drawn},
          {[&] { return &Dashed(*small()); }, CommandId::Union, "The dashed shape"},
          {[&] { return &workspace_.AddBox("beside", 6, 6, 1); }, CommandId::Intersection,
           no_overlap},
          {[&] { return &workspace_.AddBox("same", 1, 1, 4); }, CommandId::Exclude, same},
          {[&] { return &workspace_.AddBox("same", 1, 1, 4); }, CommandId::FrontMinusBack, same},
          {[&] { return &workspace_.AddBox("same", 1, 1, 4); }, CommandId::BackMinusFront, same},
          {small, CommandId::FrontMinusBack, front},
          {[&] { return &workspace_.AddBox("large", 0.5, 0.5, 6); }, CommandId::BackMinusFront,
           "Nothing would be left of the shape in the back"}}) {
        SCOPED_TRACE(test.message);
        CRV_VexoObject& card =
            GroupOf({&workspace_.AddBox("card", 1, 1, 4), &Drawn(workspace_.AddBox("name", 4, 4))});
        CRV_VexoObject& other = *test.add();
        const Lines before = Output();
        workspace_.undo.Clear();
        workspace_.Select({&card, &other});
        Answer(test.message);
        EXPECT_TRUE(Run(test.command));
        EXPECT_EQ(Output(), before);
        EXPECT_EQ(Selected().size(), 2U);
        EXPECT_FALSE(workspace_.undo.CanUndo());
        PageClearLayers(Page());
    }
}

TEST_F(AreaCommandsTest, ACardOfMereLinesStaysInSight) {
    CRV_VexoObject &card = workspace_.AddBox("card", 1, 1, 6),
                   &window = workspace_.AddBox("window", 2, 2);
    card.SetFillType(FillType::None);
    window.SetStrokeType(StrokeType::None);
    workspace_.Select({&window, &card});
    EXPECT_TRUE(Run(CommandId::BackMinusFront));
    EXPECT_EQ(Selected().front()->appearance.stroke_type, StrokeType::Color);
}

TEST_F(AreaCommandsTest, DashesOfAWindowStayWithTheWindow) {
    CRV_VexoObject& card = workspace_.AddBox("card", 1, 1, 4);
    workspace_.Select({&Dashed(workspace_.AddBox("window", 2, 2, 1)), &card});
    Run(CommandId::BackMinusFront);
    EXPECT_EQ(Output(), Lines{"+card 100 100 500 500"});
    // Two shapes of which one is dashed are still two areas.
    workspace_.Select({Selected().front(), &Dashed(workspace_.AddBox("flap", 4, 4, 2))});
    Run(CommandId::Union);
    EXPECT_EQ(Output(), Lines{"+card 100 100 600 600"});
}

}  // namespace
