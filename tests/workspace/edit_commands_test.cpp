#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"
#include "document/page/page_commands.h"
#include "geometry/engine_object.h"
#include "objects/special_objects.h"
#include "tests/planned_user.h"
#include "tests/workspace/open_workspace.h"
#include "workspace/app_settings.h"
#include "workspace/commands/clipboard_commands.h"
#include "workspace/undo/edit_command.h"

namespace {

class EditCommandsTest : public PlannedUser {
protected:
    bool Run(int command) { return workspace_.commands.Run(workspace_, command); }
    [[nodiscard]] const ObjectList& Selected() const {
        return workspace_.GetPage()->selection.Objects();
    }
    [[nodiscard]] std::string UndoLabel() const {
        return workspace_.undo.CanUndo() ? *workspace_.undo.GetUndoLabel() : "";
    }

    OpenWorkspace workspace_;
};

TEST_F(EditCommandsTest, EachPasteLandsFurtherOn) {
    CRV_VexoObject& box = workspace_.AddBox("box", 1, 2);
    EXPECT_FALSE(Run(CommandId::Paste)) << "nothing was copied yet";
    workspace_.Select({&box});
    EXPECT_TRUE(Run(CommandId::Copy));
    for (const double offset : {0.25, 0.5, 0.75}) {
        EXPECT_TRUE(Run(CommandId::Paste));
        ASSERT_EQ(Selected().size(), 1u);
        EXPECT_NEAR(Selected()[0]->GetX(), 1 + offset, 1e-9);
        EXPECT_NEAR(Selected()[0]->GetY(), 2 + offset, 1e-9);
    }
    Run(CommandId::PasteInPlace);
    EXPECT_NEAR(Selected()[0]->GetX(), 1, 1e-9);
    EXPECT_EQ(workspace_.undo.GetCount(), 4u);
    WorkspaceUndo(workspace_);
    EXPECT_EQ(workspace_.GetPage()->layers.size(), 4u);
}

TEST_F(EditCommandsTest, CuttingNothingLeavesTheClipboard) {
    CRV_VexoObject& box = workspace_.AddBox("box", 1, 2);
    workspace_.Select({&box});
    EXPECT_TRUE(Run(CommandId::Cut));
    EXPECT_EQ(UndoLabel(), "Cut");
    WorkspaceCut(workspace_);
    EXPECT_EQ(workspace_.undo.GetCount(), 1u);
    EXPECT_TRUE(workspace_.commands.IsEnabled(workspace_, CommandId::Paste));
}

TEST_F(EditCommandsTest, AutoFillKeepsToWhatTheCutterReaches) {
    struct Case {
        MatOrientation orientation;
        std::size_t copies;
    };
    workspace_.Select({&workspace_.AddBox("box", 0, 0, 0.7)});
    Run(CommandId::Copy);
    workspace_.document.cut_area = {1, 0, 4, 10};
    for (const Case& test :
         {Case{MatOrientation::Horizontal, 33}, {MatOrientation::Vertical, 33}}) {
        workspace_.document.orientation = test.orientation;
        EXPECT_TRUE(Run(CommandId::PasteAutoFill));
        const CRV_VexoLayer& folder = *workspace_.GetPage()->current_layer;
        EXPECT_EQ(folder.children.size(), test.copies);
        const CRV_VexoObject& first = *folder.children.Front()->Objects().front();
        const bool upright = test.orientation == MatOrientation::Vertical;
        EXPECT_NEAR(first.GetX(), upright ? 0.2 : 1.2, 1e-9);
        EXPECT_NEAR(first.GetY(), upright ? 1.2 : 0.2, 1e-9);
    }
    DocumentUpdateCutArea(workspace_.document);
}

TEST_F(EditCommandsTest, AutoFillKeepsToTheMaterial) {
    EnterSpecialObjects();
    CRV_VexoObject& stones = workspace_.AddBox("stones", 0, 0, 0.8);
    const CRV_VexoRhinestoneSettings settings;
    EXPECT_TRUE(stones.SetRhinestoneSettings(&settings, true));
    workspace_.Select({&stones});
    Run(CommandId::Copy);
    ASSERT_TRUE(DocumentSetMatSize(workspace_.document, 24000, 12000));
    for (const auto orientation : {MatOrientation::Horizontal, MatOrientation::Vertical}) {
        workspace_.document.orientation = orientation;
        ASSERT_TRUE(DocumentSetMaterialSize(workspace_.document, 6000, 4000));
        EXPECT_TRUE(Run(CommandId::PasteAutoFill));
        const auto& copies = workspace_.GetPage()->current_layer->children;
        EXPECT_EQ(copies.size(), 15U) << "without the stones there is room for 24";
        const CRV_Bounds material = DocumentGetMaterialPlace(workspace_.document);
        for (const auto& row : copies) {
            CRV_Bounds copy;
            ASSERT_TRUE(row->Objects().front()->GetPathBounds(copy));
            EXPECT_GE(copy.min_x, material.min_x);
            EXPECT_GE(copy.min_y, material.min_y);
            EXPECT_LE(copy.max_x, material.max_x);
            EXPECT_LE(copy.max_y, material.max_y);
        }
    }
    workspace_.Select({&workspace_.AddBox("as high as the material", 0, 0, 4)});
    Run(CommandId::Copy);
    const std::size_t steps = workspace_.undo.GetCount();
    Answer("There is no room for a copy on the material");
    Run(CommandId::PasteAutoFill);
    EXPECT_EQ(workspace_.undo.GetCount(), steps);
}

TEST_F(EditCommandsTest, AutoFillLeavesRoomForTheBordersOfAStretchedGroup) {
    EnterPathEngine();
    workspace_.Select({&workspace_.AddBox("a", 0, 0, 1), &workspace_.AddBox("b", 2, 0, 1)});
    Run(CommandId::Group);
    WorkspaceCommandStep(workspace_, "Stretch", [](CRV_VexoPage& page) {
        SelectionSetSize(page.selection, false, 3, 0.3);
        page.selection.Objects().front()->SetStyle(ObjectStyle::Shadow, true);
        page.selection.Objects().front()->SetShadowSize(8);
    });
    Run(CommandId::Copy);
    Run(CommandId::PasteAutoFill);
    std::vector<CRV_Bounds> copies;
    for (const auto& layer : workspace_.GetPage()->current_layer->children)
        copies.push_back(layer->Objects().front()->bounds);
    ASSERT_GT(copies.size(), 10U);
    for (std::size_t i = 1; i < copies.size(); ++i)
        EXPECT_GT(
            std::max(copies[i].min_x - copies[i - 1].max_x, copies[i].min_y - copies[i - 1].max_y),
            0.19 * InternalUnitsPerInch)
            << i;
}

TEST_F(EditCommandsTest, AutoFillKeepsTheNameOnItsCard) {
    workspace_.Select(
        {&workspace_.AddBox("name", 3.5, 3.25, 1), &workspace_.AddBox("card", 3, 3, 2)});
    Run(CommandId::Copy);
    EXPECT_TRUE(Run(CommandId::PasteAutoFill));
    std::vector<const CRV_VexoObject*> copies;
    for (const auto& row : workspace_.GetPage()->current_layer->children)
        copies.push_back(row->Objects().front().get());
    ASSERT_GT(copies.size(), 8U);
    EXPECT_NEAR(copies[1]->GetX(), 0.2, 1e-9);
    for (std::size_t i = 0; i < copies.size(); i += 2) {
        EXPECT_NEAR(copies[i]->GetX() - copies[i + 1]->GetX(), 0.5, 1e-9);
        EXPECT_NEAR(copies[i]->GetY() - copies[i + 1]->GetY(), 0.25, 1e-9);
    }
}

TEST_F(EditCommandsTest, SelectAllPassesOverHiddenAndLocked) {
    CRV_VexoObject& plain = workspace_.AddBox("plain", 1, 1);
    workspace_.AddBox("hidden", 1, 1).SetVisible(false, true);
    workspace_.AddBox("locked", 1, 1).SetLocked(true, true);
    Run(CommandId::SelectAll);
    EXPECT_EQ(Selected(), ObjectList{&plain});
}

TEST_F(EditCommandsTest, CommandsFollowTheSelection) {
    CRV_VexoObject& a = workspace_.AddBox("a", 1, 1);
    CRV_VexoObject& b = workspace_.AddBox("b", 2, 2);
    CRV_VexoObject& c = workspace_.AddBox("c", 3, 3);
    const auto enabled = [&] {
        std::string names;
        const std::pair<const char*, int> commands[] = {{"copy ", CommandId::Copy},
                                                        {"group ", CommandId::Group},
                                                        {"ungroup ", CommandId::Ungroup},
                                                        {"union ", CommandId::Union},
                                                        {"intersection ", CommandId::Intersection},
                                                        {"front ", CommandId::BringToFront},
                                                        {"text ", CommandId::TextToOutlines}};
        for (const auto& [name, id] : commands)
            if (workspace_.commands.IsEnabled(workspace_, id)) names += name;
        return names;
    };
    EXPECT_EQ(enabled(), "");
    workspace_.Select({&a});
    EXPECT_EQ(enabled(), "copy front ");
    workspace_.Select({&a, &b});
    EXPECT_EQ(enabled(), "copy group union intersection front ");
    workspace_.Select({&a, &b, &c});
    EXPECT_EQ(enabled(), "copy group union front ");
    Run(CommandId::Group);
    EXPECT_EQ(enabled(), "copy ungroup union front ") << "one group of three";
}

TEST_F(EditCommandsTest, ClosePathLeavesStraightLinesToBeCutOnce) {
    auto made = std::make_unique<CRV_VexoObjectShape>();
    const auto begin = [&](double y) { ObjectMoveTo(*made, 0, y); };
    begin(0);
    made->PathLineTo(90, 0);
    begin(10);  // with a node on it, and bent by nothing
    made->PathLineTo(30, 20);
    made->PathCurveTo(45, 25, 75, 35, 90, 40);
    begin(50);
    made->PathCurveTo(30, 80, 60, 80, 90, 50);
    begin(100);
    made->PathLineTo(90, 100);
    made->PathLineTo(90, 130);
    ObjectFinishPaths(*made);
    CRV_VexoObject& lines = *PageAddObject(*workspace_.GetPage(), std::move(made))->GetObject(0);
    workspace_.Select({&lines, &workspace_.AddBox("box", 3, 3)});
    Run(CommandId::Group);
    EXPECT_TRUE(Run(CommandId::ClosePath));
    std::string closed;
    for (const auto& line : lines.sub_paths) closed += line->closed ? "closed " : "open ";
    EXPECT_EQ(closed, "open open closed closed ");
    EXPECT_FALSE(workspace_.commands.IsEnabled(workspace_, CommandId::ClosePath));
}

// Area of the polygons, holes taken off.
double AreaOf(const CRV_VexoObject& object) {
    double area = 0;
    for (const auto& sub_path : object.sub_paths) {
        const auto& nodes = sub_path->nodes;
        for (std::size_t i = 0; i + 1 < nodes.size(); ++i)
            area += nodes[i].x * nodes[i + 1].y - nodes[i + 1].x * nodes[i].y;
    }
    return std::abs(area) / 2 / (InternalUnitsPerInch * InternalUnitsPerInch);
}

TEST_F(EditCommandsTest, TwoSquaresAreCombined) {
    AppSettings.auto_simplify = false;
    struct Case {
        int command;
        const char* label;
        double area, left;
        const char* takes_after;
    };
    const Case cases[] = {{CommandId::Union, "Union", 7, 1, "front"},
                          {CommandId::Intersection, "Intersection", 1, 2, "front"},
                          {CommandId::Exclude, "Exclude", 6, 1, "front"},
                          {CommandId::FrontMinusBack, "Front minus back", 3, 2, "front"},
                          {CommandId::BackMinusFront, "Back minus front", 3, 1, "back"}};
    for (const Case& test : cases) {
        CRV_VexoObject& back = workspace_.AddBox("back", 1, 1, 2);
        CRV_VexoObject& front = workspace_.AddBox("front", 2, 2, 2);
        workspace_.AddBox("above", 5, 5);
        const std::string before = workspace_.Rows();
        back.SetFillColor(1);
        front.SetFillColor(2);
        workspace_.Select({&front, &back});
        EXPECT_TRUE(Run(test.command));
        EXPECT_EQ(UndoLabel(), test.label);
        EXPECT_EQ(workspace_.Rows(), std::string("above ") + test.takes_after);
        ASSERT_EQ(Selected().size(), 1u);
        EXPECT_NEAR(AreaOf(*Selected()[0]), test.area, 1e-3) << test.label;
        EXPECT_NEAR(Selected()[0]->GetX(), test.left, 1e-3) << test.label;
        ObjectColor fill{};
        Selected()[0]->GetFillColor(fill);
        EXPECT_EQ(fill, std::string_view(test.takes_after) == "front" ? 2u : 1u);
        WorkspaceUndo(workspace_);
        EXPECT_EQ(workspace_.Rows(), before);
        PageClearLayers(*workspace_.GetPage());
        workspace_.undo.Clear();
    }
    AppSettings.auto_simplify = true;
}

// The hole is a group, and both keep to its curves.
TEST_F(EditCommandsTest, WhatWasClippedByAHoleHangsOnItsFrame) {
    const auto add = [&](auto&& draw) -> CRV_VexoObject& {
        auto shape = std::make_unique<CRV_VexoObjectShape>();
        draw(*shape);
        ObjectFinishPaths(*shape);
        return *PageAddObject(*workspace_.GetPage(), std::move(shape))->Objects()[0];
    };
    const auto add_disc = [&](double x, double y, double radius) -> CRV_VexoObject& {
        return add([&](CRV_VexoObject& shape) {
            ObjectAddCircle(shape, {x - radius, y - radius, x + radius, y + radius});
        });
    };
    for (double size = 100; size < 500; size += 10) {
        const auto clip = [&](CRV_VexoObject& object, int command) {
            workspace_.Select({&add_disc(600, 600, size), &add_disc(600, 600 - size, 0.6 * size)});
            Run(CommandId::Group);
            workspace_.Select({&object, Selected()[0]});
            EXPECT_TRUE(Run(command));
            return Selected()[0];
        };
        CRV_VexoObject* const frame =
            clip(add_disc(600, 600 - size / 3, 1.5 * size), CommandId::BackMinusFront);
        CRV_VexoObject& band = add([&](CRV_VexoObject& shape) {
            ObjectAddRectangle(shape, {600 - 1.2 * size, 600, 600 + 1.2 * size, 600 + size / 4});
        });
        workspace_.Select({frame, clip(band, CommandId::Intersection)});
        EXPECT_TRUE(Run(CommandId::Union));
        EXPECT_EQ(Selected()[0]->sub_paths.size(), 3U) << size << ": the outline and two holes";
    }
}

// Letters are joined as they are typed, and then made as large as a van.
TEST_F(EditCommandsTest, AJoinedRingStaysRoundWhenItIsEnlarged) {
    constexpr double kSize = 50, kLarge = 30;
    auto disc = std::make_unique<CRV_VexoObjectShape>();
    ObjectAddCircle(*disc, {100, 100, 100 + kSize, 100 + kSize});
    ObjectFinishPaths(*disc);
    CRV_VexoObject& ring = *PageAddObject(*workspace_.GetPage(), std::move(disc))->Objects()[0];
    workspace_.Select({&ring, &workspace_.AddBox("apart", 2, 1, 0.5)});
    EXPECT_TRUE(Run(CommandId::Union));
    ASSERT_EQ(Selected().size(), 1u);
    const SubPathList& outline = Selected()[0]->sub_paths;
    const auto round = std::ranges::min_element(
        outline, {}, [](const auto& line) { return SubPathGetBounds(*line).min_x; });
    double most = 0;
    for (const CRV_Point& point : SubPathFlatten(**round, 0.5, 1)) {
        const double radius = std::hypot(point.x - 100 - kSize / 2, point.y - 100 - kSize / 2);
        most = std::max(most, std::abs(radius - kSize / 2) * kLarge);
    }
    EXPECT_LT(most, 1.5) << "1/96 inch on a letter of 16 inches";
}

TEST_F(EditCommandsTest, WhatComesIsMarkedInTheLayersPanel) {
    for (const int command :
         {CommandId::Union, CommandId::Intersection, CommandId::Exclude, CommandId::FrontMinusBack,
          CommandId::BackMinusFront, CommandId::Merge, CommandId::Group, CommandId::ObjectToPath,
          CommandId::Paste, CommandId::DuplicateLayer}) {
        for (const bool is_reversed : {false, true}) {
            workspace_.AddBox("below", 5, 5);
            CRV_VexoObject& a = workspace_.AddBox("a", 1, 1, 2);
            CRV_VexoObject& b = workspace_.AddBox("b", 2, 2, 2);
            workspace_.AddBox("above", 5, 5);
            is_reversed ? workspace_.Select({&b, &a}) : workspace_.Select({&a, &b});
            Run(CommandId::Copy);
            EXPECT_TRUE(Run(command));
            EXPECT_EQ(workspace_.GetPage()->current_layer, Selected().back()->layer) << command;
            PageClearLayers(*workspace_.GetPage());
        }
    }
}

TEST_F(EditCommandsTest, WhatHasNothingInCommonStays) {
    CRV_VexoObject& a = workspace_.AddBox("a", 1, 1);
    a.SetFillColor(1);
    workspace_.Select({&a, &workspace_.AddBox("b", 5, 5)});
    Answer("These shapes don't overlap");
    EXPECT_TRUE(Run(CommandId::Intersection));
    EXPECT_EQ(workspace_.Rows(), "b a");
    EXPECT_FALSE(workspace_.undo.CanUndo());
}

TEST_F(EditCommandsTest, AGroupIsUnitedIntoOneShape) {
    workspace_.Select({&workspace_.AddBox("a", 1, 1, 2), &workspace_.AddBox("b", 2, 2, 2),
                       &workspace_.AddBox("c", 3, 3, 2)});
    Run(CommandId::Group);
    EXPECT_TRUE(Run(CommandId::Union));
    ASSERT_EQ(Selected().size(), 1u);
    EXPECT_TRUE(Selected()[0]->children.empty());
    EXPECT_EQ(workspace_.GetPage()->layers.size(), 1u);
    EXPECT_NEAR(AreaOf(*Selected()[0]), 10, 0.1);
}

TEST_F(EditCommandsTest, AGroupCutsOutAllThatItCovers) {
    CRV_VexoObject& sheet = workspace_.AddBox("sheet", 0, 0, 6);
    workspace_.Select({&workspace_.AddBox("a", 1, 1, 2), &workspace_.AddBox("b", 2, 2, 2)});
    Run(CommandId::Group);
    workspace_.Select({&sheet, Selected()[0]});
    EXPECT_TRUE(Run(CommandId::BackMinusFront));
    EXPECT_NEAR(AreaOf(*Selected()[0]), 36 - 7, 0.1) << "where its members overlap, too";
}

TEST_F(EditCommandsTest, StonesGiveWayToTheirOutline) {
    EnterSpecialObjects();
    const CRV_VexoRhinestoneSettings stones;
    CRV_VexoObject& box = workspace_.AddBox("box", 1, 1, 2);
    box.SetRhinestoneSettings(&stones, true);
    workspace_.Select({&box, &workspace_.AddBox("other", 2, 2, 2)});
    EXPECT_TRUE(Run(CommandId::Union));
    EXPECT_NEAR(AreaOf(*Selected()[0]), 7, 0.1);

    // Where the stones are what is merged, none are laid around them.
    CRV_VexoObject& row = workspace_.AddBox("row", 7, 7);
    row.SetRhinestoneSettings(&stones, true);
    const std::size_t count = row.decorations.rhinestone_object->sub_paths.size();
    PageMakeLayerCurrent(*workspace_.GetPage(), row.layer);
    EXPECT_TRUE(Run(CommandId::MergeLayerDown));
    const CRV_VexoObject& merged = *workspace_.GetPage()->current_layer->GetObject(0);
    EXPECT_EQ(merged.sub_paths.size(), count + 1);
    EXPECT_FALSE(merged.HasRhinestones());
}

TEST_F(EditCommandsTest, OpenLinesStayOnAUnion) {
    const auto add_line = [&](const char* name) -> CRV_VexoObject& {
        CRV_VexoObject& line = workspace_.AddBox(name, 1, 1);
        SubPathTruncateAfter(*line.sub_paths[0], 2);
        line.sub_paths[0]->closed = false;
        return line;
    };
    CRV_VexoObject& grouped = workspace_.AddBox("grouped", 2, 2, 2);
    workspace_.Select({&add_line("inner"), &grouped});
    Run(CommandId::Group);
    CRV_VexoObject& group = *Selected()[0];
    CRV_VexoObject& box = workspace_.AddBox("box", 1, 1, 2);
    CRV_VexoObject& line = add_line("line");

    workspace_.Select({&line, &box});
    Answer("This takes closed shapes");
    Run(CommandId::Union);
    EXPECT_EQ(workspace_.Rows(), "line box <Group>(inner grouped)") << "one area alone";
    workspace_.Select({&line, &box, &group});
    Run(CommandId::Union);
    EXPECT_EQ(workspace_.Rows(), "<Group>(line inner box)");
    ASSERT_EQ(Selected().size(), 1u);
    EXPECT_NEAR(AreaOf(*Selected()[0]->GetChild(0)), 7, 0.1);
}

TEST_F(EditCommandsTest, HiddenMembersStayHidden) {
    struct Case {
        int command;
        double area;  // of what is cut; the lines of Merge and the like are counted one by one
    };
    for (const Case& test : {Case{CommandId::Union, 7},
                             {CommandId::Merge, 8},
                             {CommandId::Exclude, 6},
                             {CommandId::BackMinusFront, 3},
                             {CommandId::BreakApart, 8},
                             {CommandId::ObjectToPath, 8}}) {
        SCOPED_TRACE(test.command);
        CRV_VexoObject& hidden = workspace_.AddBox("hidden", 7, 7, 3);
        workspace_.Select({&workspace_.AddBox("shown", 1, 1, 2), &hidden});
        Run(CommandId::Group);
        hidden.layer->SetVisible(false);
        workspace_.Select({hidden.parent, &workspace_.AddBox("front", 2, 2, 2)});
        EXPECT_TRUE(Run(test.command));
        double area = 0;
        for (const CRV_VexoObject* object : PageCollectCutObjects(workspace_.GetPage()))
            area += AreaOf(*object);
        EXPECT_NEAR(area, test.area, 0.1);
        EXPECT_NE(workspace_.Rows().find("hidden"), std::string::npos) << "it comes back with Show";
        PageClearLayers(*workspace_.GetPage());
    }
}

TEST_F(EditCommandsTest, AMergedShadowOrLatticeIsNotBuiltAgain) {
    EnterPathEngine();
    const CRV_VexoLatticeSettings strips;
    for (const bool lattice : {false, true}) {
        CRV_VexoObject& box = workspace_.AddBox("box", 1, 1);
        if (lattice) {
            box.SetLatticeSettings(&strips, true);
        } else {
            box.SetStyle(ObjectStyle::Shadow, true);
        }
        const CRV_VexoObject& shown =
            lattice ? *box.decorations.lattice_object : *box.decorations.shadow_outline;
        const std::size_t lines = shown.sub_paths.size();
        workspace_.Select({&box, &workspace_.AddBox("other", 5, 5)});
        EXPECT_TRUE(Run(CommandId::Merge));
        const CRV_VexoObject& merged = *workspace_.GetPage()->current_layer->GetObject(0);
        EXPECT_FALSE(merged.decorations.lattice_object || merged.decorations.shadow_outline);
        EXPECT_EQ(merged.sub_paths.size(), lines + 1);
        PageClearLayers(*workspace_.GetPage());
    }
}

TEST_F(EditCommandsTest, HidingMakesNoStep) {
    CRV_VexoObject& box = workspace_.AddBox("box", 1, 1);
    workspace_.Select({&box});
    workspace_.undo.MarkSaved();
    EXPECT_TRUE(Run(CommandId::Hide));
    EXPECT_FALSE(box.visible);
    EXPECT_TRUE(Selected().empty());
    EXPECT_FALSE(workspace_.undo.CanUndo());
    EXPECT_TRUE(workspace_.undo.HasUnsavedChanges());
    Run(CommandId::ShowAll);
    EXPECT_TRUE(box.visible);
}

TEST_F(EditCommandsTest, UnlockAllReachesIntoFolders) {
    CRV_VexoObject& box = workspace_.AddBox("box", 1, 1);
    Run(CommandId::AddLayerFolder);
    workspace_.GetPage()->current_layer->InsertChild(box.layer->Detach());
    workspace_.Select({&box});
    Run(CommandId::Lock);
    Run(CommandId::SelectAll);
    EXPECT_TRUE(Selected().empty());
    Run(CommandId::UnlockAll);
    Run(CommandId::SelectAll);
    EXPECT_EQ(Selected(), ObjectList{&box});
}

TEST_F(EditCommandsTest, OthersAreHiddenAndLockedAroundTheCurrentRow) {
    CRV_VexoObject& a = workspace_.AddBox("a", 1, 1);
    CRV_VexoObject& b = workspace_.AddBox("b", 1, 1);
    CRV_VexoObject& c = workspace_.AddBox("c", 1, 1);
    workspace_.Select({&a, &b});
    Run(CommandId::Group);
    PageMakeLayerCurrent(*workspace_.GetPage(), a.layer);
    EXPECT_TRUE(Run(CommandId::HideOtherLayers));
    EXPECT_TRUE(a.visible);
    EXPECT_TRUE(a.layer->parent->visible);
    EXPECT_FALSE(b.visible);
    EXPECT_FALSE(c.visible);
}

TEST_F(EditCommandsTest, AutoFitFillsTheReachableMaterial) {
    DocumentSetMaterialSize(workspace_.document, 11000, 8500);
    struct Case {
        CutArea reach;
        MatOrientation orientation;
        double x, y, width, height;
    };
    // Standing, the material is turned with the mat and lies at its top. The second machine reaches
    // less than the paper is long, and still beyond its end.
    const Case cases[] = {
        {{0, 0, 12, 12}, MatOrientation::Horizontal, 0.0625, 3.5625, 10.875, 8.375},
        {{0, 0, 12, 12}, MatOrientation::Vertical, 0.0625, 0.0625, 8.375, 10.875},
        {{0.2, 0.2, 11.2, 11.8}, MatOrientation::Horizontal, 0.2625, 3.7625, 10.675, 7.975},
        {{0.2, 0.2, 11.2, 11.8}, MatOrientation::Vertical, 0.2625, 0.2625, 7.975, 10.675}};
    for (const Case& test : cases) {
        workspace_.document.cut_area = test.reach;
        workspace_.document.orientation = test.orientation;
        CRV_VexoObject& box = workspace_.AddBox("box", 3, 3);
        workspace_.Select({&box});
        EXPECT_TRUE(Run(CommandId::AutoFit));
        EXPECT_NEAR(box.GetX(), test.x, 1e-6);
        EXPECT_NEAR(box.GetY(), test.y, 1e-6);
        EXPECT_NEAR(box.GetWidth(), test.width, 1e-6);
        EXPECT_NEAR(box.GetHeight(), test.height, 1e-6);
        EXPECT_EQ(UndoLabel(), "Auto Fit");
    }
    DocumentUpdateCutArea(workspace_.document);
}

TEST_F(EditCommandsTest, AMemberTurnsWithoutItsGroup) {
    CRV_VexoObject& a = workspace_.AddBox("a", 1, 1, 2);
    CRV_VexoObject& b = workspace_.AddBox("b", 5, 1, 2);
    workspace_.Select({&a, &b});
    Run(CommandId::Group);
    workspace_.Select({&a});
    Run(CommandId::FlipHorizontal);
    EXPECT_NEAR(a.GetX(), 1, 1e-9);
    EXPECT_NEAR(b.GetX(), 5, 1e-9);
}

TEST_F(EditCommandsTest, ALayerInAFolderIsAStepOfItsOwn) {
    Run(CommandId::AddLayerFolder);
    CRV_VexoPage& page = *workspace_.GetPage();
    page.layers.Front()->InsertChild(workspace_.AddBox("a", 1, 1).layer->Detach());
    PageMakeLayerCurrent(page, page.layers.Front()->children.Front());
    const std::size_t steps = workspace_.undo.GetCount();
    Run(CommandId::AddLayer);
    EXPECT_EQ(workspace_.undo.GetCount(), steps + 1);
    EXPECT_EQ(page.layers.Front()->children.size(), 2u);
}

TEST_F(EditCommandsTest, WithNothingSelectedTheCurrentLayerIsArranged) {
    workspace_.AddBox("a", 1, 1);
    workspace_.AddBox("b", 3, 1);
    Run(CommandId::AddLayerFolder);
    workspace_.GetPage()->current_layer->name = "folder";
    SelectionClear(workspace_.GetPage()->selection);
    const std::string rows = workspace_.Rows();
    ASSERT_TRUE(rows.starts_with("folder()")) << rows;
    EXPECT_TRUE(Run(CommandId::LayerToBottom));
    EXPECT_TRUE(workspace_.Rows().ends_with("folder()")) << workspace_.Rows();
    EXPECT_TRUE(Run(CommandId::RaiseLayer));
    EXPECT_TRUE(Run(CommandId::LayerToTop));
    EXPECT_EQ(workspace_.Rows(), rows);
    WorkspaceUndo(workspace_);
    EXPECT_NE(workspace_.Rows(), rows);
}

}  // namespace
