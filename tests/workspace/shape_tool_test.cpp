#include "workspace/tools/shape_tool.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>

#include "geometry/engine_object.h"
#include "tests/workspace/hand.h"
#include "workspace/mat/mat_display.h"
#include "workspace/tools/draw_tool.h"
#include "workspace/tools/selection_tool.h"
#include "workspace/undo/edit_command.h"

namespace {

class ShapeToolTest : public ::testing::Test {
protected:
    ShapeToolTest() { EnterPathEngine(); }

    bool Run(int command) { return workspace.commands.Run(workspace, command); }

    // Inches.
    [[nodiscard]] CRV_Point Node(const CRV_VexoObject& object, std::size_t index) const {
        return object.DisplayedOutline()[0]->nodes[index].Position() * (1 / InternalUnitsPerInch);
    }
    // Where all nodes of the page stand, in inches.
    [[nodiscard]] std::vector<CRV_Point> Nodes() const {
        std::vector<CRV_Point> nodes;
        std::vector<CRV_VexoObject*> objects;
        PageCollectObjects(*workspace.GetPage(), objects);
        for (const CRV_VexoObject* const object : objects)
            for (const auto& line : object->DisplayedOutline())
                for (const CRV_VexoPathNode& node : line->nodes)
                    nodes.push_back(node.Position() * (1 / InternalUnitsPerInch));
        return nodes;
    }
    static void ExpectNear(CRV_Point a, CRV_Point b) { EXPECT_LT(VectorLength(a - b), 0.01); }
    static void ExpectNear(const std::vector<CRV_Point>& a, const std::vector<CRV_Point>& b) {
        ASSERT_EQ(a.size(), b.size());
        for (std::size_t i = 0; i < a.size(); ++i) ExpectNear(a[i], b[i]);
    }
    void ExpectUndoAndRedo(const std::vector<CRV_Point>& before) {
        const std::vector<CRV_Point> after = Nodes();
        WorkspaceUndo(workspace);
        ExpectNear(Nodes(), before);
        WorkspaceRedo(workspace);
        ExpectNear(Nodes(), after);
    }

    DefaultPreferences preferences;
    OpenWorkspace workspace;
    Hand<ShapeTool> hand{workspace};
};

TEST_F(ShapeToolTest, MovesPickedNodesTogether) {
    CRV_VexoObject& box = workspace.AddBox("box", 2, 2, 2);
    hand.Drag(1.5, 1.5, 2.5, 4.5);  // both nodes of the left side
    EXPECT_EQ(workspace.GetPage()->selection.nodes.size(), 2u);
    hand.Drag(2, 2, 1, 2);
    EXPECT_NEAR(box.GetX(), 1, 1e-6);
    EXPECT_NEAR(box.GetWidth(), 3, 1e-6);
    EXPECT_EQ(*workspace.undo.GetUndoLabel(), "Move Node");
    hand.Click(1, 2);
    EXPECT_EQ(workspace.undo.GetCount(), 1u) << "a click in place changes nothing";
}

TEST_F(ShapeToolTest, AClickWithShiftThatMissesChangesNothing) {
    CRV_VexoObject& box = workspace.AddBox("box", 2, 2, 2);
    CRV_VexoObject& other = workspace.AddBox("other", 6, 2, 2);
    const CRV_VexoSelection& selection = workspace.GetPage()->selection;
    hand.Click(2, 2);
    hand.Click(5, 5, true);
    EXPECT_EQ(selection.Objects(), ObjectList{&box});
    EXPECT_EQ(selection.nodes.size(), 1u);
    hand.Click(7, 3, true);
    EXPECT_EQ(selection.Objects(), (ObjectList{&box, &other}));
    hand.Drag(5.5, 1.5, 8.5, 2.5, true);
    EXPECT_EQ(selection.Objects(), ObjectList{&other}) << "a rectangle selects anew";
    EXPECT_EQ(selection.nodes.size(), 2u);
}

TEST_F(ShapeToolTest, ACardIsChosenBelowAFoldFromCornerToCorner) {
    CRV_VexoObject& card = workspace.AddBox("card", 2, 2, 4);
    auto made = std::make_unique<CRV_VexoObjectShape>();
    CRV_VexoObject& fold = *made;
    made->PathReset();
    ObjectMoveTo(*made, 2 * InternalUnitsPerInch, 2 * InternalUnitsPerInch);
    made->PathLineTo(6 * InternalUnitsPerInch, 6 * InternalUnitsPerInch);
    ObjectFinishPaths(*made);
    PageAddObject(*workspace.GetPage(), std::move(made));
    const ObjectList& selected = workspace.GetPage()->selection.Objects();
    hand.Click(2, 5);
    EXPECT_EQ(selected, ObjectList{&card});
    hand.Click(4, 4);
    EXPECT_EQ(selected, ObjectList{&fold});
}

TEST_F(ShapeToolTest, EscapePutsBackWhatIsPulled) {
    CRV_VexoObject& box = workspace.AddBox("box", 4, 6, 2);
    const int box_id = box.id;
    box.RotateBy(20);
    box.SetShadowType(ShadowType::Pointed, false);
    box.SetShadowLength(0.25);
    box.SetStyle(ObjectStyle::Shadow, true);  // a pull makes the border its outline
    auto made = std::make_unique<CRV_VexoObjectShape>();
    ObjectAddCircle(*made, {192, 192, 384, 384});
    ObjectFinishPaths(*made);
    CRV_VexoObject& disc = *PageAddObject(*workspace.GetPage(), std::move(made))->GetObject(0);
    const int disc_id = disc.id;
    const CRV_VexoLatticeSettings strips;
    disc.SetLatticeSettings(&strips, true);
    disc.Translate(1, 0);
    const auto place_of_strips = [&] {
        return workspace.GetPage()->FindObject(disc_id)->decorations.lattice_object->GetPosition();
    };
    const CRV_Point strips_place = place_of_strips();

    const auto select = [&](int id) {
        CRV_VexoObject* const object = workspace.GetPage()->FindObject(id);
        workspace.Select({object});
        return object->DisplayedOutline()[0].get();
    };
    const CRV_Point corner = Node(box, 1), handle = Node(disc, 2);
    const CRV_Point side = (Node(disc, 0) + (Node(disc, 1) + handle) * 3 + Node(disc, 3)) * 0.125;
    const struct {
        const char* what;
        CRV_Point from;
        std::function<void()> pick;
    } cases[] = {
        {"a node", corner, [&] { select(box_id); }},
        {"a side", (corner + Node(box, 2)) * 0.5, [&] { select(box_id); }},
        {"a plain side", side, [&] { select(disc_id); }},
        {"a handle", handle,
         [&] {
             ObjectShowNodeHandles({select(disc_id), 2});
         }},
        {"all nodes", corner, [&] { hand.Drag(1, 1, 11, 11); }},
    };
    const std::vector<CRV_Point> before = Nodes();
    for (const auto& [what, from, pick] : cases) {
        SCOPED_TRACE(what);
        pick();
        hand.Press(from.x, from.y);
        const std::size_t picked = workspace.GetPage()->selection.nodes.size();
        hand.Move(from.x + 1, from.y + 2);
        const std::vector<CRV_Point> pulled = Nodes();
        EXPECT_FALSE(std::ranges::equal(
            pulled, before, [](CRV_Point a, CRV_Point b) { return VectorLength(a - b) < 0.01; }));
        hand.tool.Cancel();
        hand.Release(from.x + 1, from.y + 2);
        ExpectNear(Nodes(), before);
        ExpectNear(place_of_strips(), strips_place);
        EXPECT_EQ(workspace.GetPage()->selection.nodes.size(), picked);
        EXPECT_FALSE(workspace.undo.CanUndo());
    }
}

TEST_F(ShapeToolTest, TheNearestOfNarrowLinesIsPulled) {
    const double pixel = 1 / workspace.mat_view.PixelsPerInch(), rim = 5 * pixel;
    CRV_VexoObject& outer = workspace.AddBox("outer", 2, 2, 2);
    CRV_VexoObject& inner = workspace.AddBox("inner", 2 + rim, 2 + rim, 2 - 2 * rim);
    CRV_VexoObject& beside = workspace.AddBox("beside", 4 + rim, 2, 2);
    const struct {
        CRV_Point place;
        CRV_VexoObject* pulled;
        MatDragMode mode;
    } cases[] = {{{3, 2 + pixel}, &outer, MatDragMode::MoveSegment},
                 {{3, 2 + 4 * pixel}, &inner, MatDragMode::MoveSegment},
                 {{4 + 2 * pixel, 3}, &outer, MatDragMode::MoveSegment},
                 {{4 + 4 * pixel, 3}, &beside, MatDragMode::MoveSegment},
                 {{2 - 3 * pixel, 4 + 6 * pixel}, &outer, MatDragMode::MoveNodes},
                 {{2 + 4 * pixel, 4 - 4 * pixel}, &inner, MatDragMode::MoveNodes}};
    for (const auto& [place, pulled, mode] : cases) {
        SCOPED_TRACE(std::to_string(place.x) + ", " + std::to_string(place.y));
        workspace.Select({});
        hand.Press(place.x, place.y);
        EXPECT_EQ(hand.drag.mode, mode);
        EXPECT_EQ(workspace.GetPage()->selection.Objects(), ObjectList{pulled});
        hand.Release(place.x, place.y);
    }
}

TEST_F(ShapeToolTest, WhatIsPulledFollowsTheMouse) {
    using Change = void (*)(CRV_VexoObject&);
    const std::pair<const char*, Change> changes[] = {
        {"plain", [](CRV_VexoObject&) {}},
        {"turned", [](CRV_VexoObject& object) { object.RotateBy(35); }},
        {"mirrored", [](CRV_VexoObject& object) { object.FlipHorizontal(); }},
        {"enlarged",
         [](CRV_VexoObject& object) {
             object.SetSize(2 * object.GetWidth(), 2 * object.GetHeight());
             object.SetPosition(3, 3);
         }},
    };
    for (const bool in_group : {false, true}) {
        for (const auto& [own_name, change_own] : changes) {
            for (const auto& [group_name, change_group] : changes) {
                if (!in_group && change_group != changes[0].second) continue;
                SCOPED_TRACE(std::string(own_name) + (in_group ? " in a group " : "") + group_name);
                PageClearLayers(*workspace.GetPage());
                CRV_VexoObject& box = workspace.AddBox("box", 4, 4, 1);
                const int id = box.id;
                change_own(box);
                if (in_group) {
                    workspace.Select({&box, &workspace.AddBox("other", 5, 6, 1)});
                    ASSERT_TRUE(Run(CommandId::Group));
                    change_group(*workspace.GetPage()->selection.Objects().front());
                    workspace.Select({&box});  // as in the Layers panel
                }
                const std::vector<CRV_Point> before = Nodes();
                const CRV_Point from = Node(box, 2), still = Node(box, 1);
                const CRV_Point to = from + CRV_Point{1, 0.7};
                hand.Press(from.x, from.y);
                hand.Move(to.x, to.y);  // a quick hand
                ExpectNear(Node(box, 2), to);
                hand.Release(to.x, to.y);
                ExpectNear(Node(box, 2), to);
                ExpectNear(Node(box, 1), still);
                ExpectUndoAndRedo(before);

                CRV_VexoObject* const again = workspace.GetPage()->FindObject(id);
                ASSERT_TRUE(again);
                workspace.Select({again});
                const std::vector<CRV_Point> pulled = Nodes();
                const CRV_Point start = Node(*again, 0), end = Node(*again, 1);
                const CRV_Point middle = (start + end) * 0.5, way{-0.8, 0.6};
                hand.Drag(middle.x, middle.y, middle.x + way.x, middle.y + way.y);
                EXPECT_EQ(*workspace.undo.GetUndoLabel(), "Move Segment");
                ExpectNear(Node(*again, 0), start + way);
                ExpectNear(Node(*again, 1), end + way);
                ExpectUndoAndRedo(pulled);
            }
        }
    }
}

TEST_F(ShapeToolTest, HandlesFarOutsideTheirOutlineCanBePulled) {
    auto made = std::make_unique<CRV_VexoObjectShape>();
    made->PathReset();
    ObjectMoveTo(*made, 5 * 96, 6 * 96);
    made->PathCurveTo(5 * 96, 2 * 96, 9 * 96, 2 * 96, 9 * 96, 6 * 96);
    CRV_VexoObject& arch = *PageAddObject(*workspace.GetPage(), std::move(made))->GetObject(0);
    CRV_VexoSubPath& outline = *arch.sub_paths[0];
    workspace.Select({&arch});
    hand.Drag(5, 2, 5, 1);
    EXPECT_NEAR(outline.nodes[1].y, 2 * 96, 1e-6) << "it doesn't show yet";

    workspace.Select({&arch});
    ObjectShowNodeHandles({&outline, 1});
    EXPECT_EQ(hand.Move(5, 2).cursor, MatCursor::NodePoint);
    hand.Drag(5, 2, 5, 1);
    EXPECT_NEAR(outline.nodes[1].y, 96, 1e-6);
}

TEST_F(ShapeToolTest, APressBesideAHiddenHandleBeginsARectangle) {
    auto made = std::make_unique<CRV_VexoObjectShape>();
    ObjectAddCircle(*made, {192, 192, 576, 576});
    ObjectFinishPaths(*made);
    CRV_VexoObject& disc = *PageAddObject(*workspace.GetPage(), std::move(made))->GetObject(0);
    workspace.Select({&disc});
    const CRV_Point handle = Node(disc, 1);
    EXPECT_EQ(hand.Move(handle.x, handle.y).cursor, MatCursor::Node);
    hand.Press(handle.x, handle.y);
    EXPECT_EQ(hand.drag.mode, MatDragMode::NodeRubberBand);
}

TEST_F(ShapeToolTest, TheNodesOfAnObjectShowOverItsLattice) {
    auto made = std::make_unique<CRV_VexoObjectShape>();
    ObjectAddCircle(*made, {192, 192, 576, 576});
    ObjectFinishPaths(*made);
    CRV_VexoObject& disc = *PageAddObject(*workspace.GetPage(), std::move(made))->GetObject(0);
    const CRV_VexoLatticeSettings strips;
    disc.SetLatticeSettings(&strips, true);
    ASSERT_TRUE(disc.decorations.lattice_object);
    workspace.Select({&disc});
    const CRV_Point node = Node(disc, 3), handle = Node(disc, 2);
    hand.Click(node.x, node.y);

    MatDisplay display;
    ASSERT_TRUE(display.Resize(1400, 1400, 1));
    display.RenderMatPicture(workspace.mat_view, {});
    display.Compose(
        {workspace.mat_view, workspace.GetPage(), hand.tool.GetOverlay(), MatToolId::Shape, {}});
    hand.Drag(handle.x, handle.y, handle.x, handle.y - 1);
    ExpectNear(Node(disc, 2), handle - CRV_Point{0, 1});
}

// With the first change the border that shows is the object's own outline.
TEST_F(ShapeToolTest, ChangesOfABorderStay) {
    const std::pair<const char*, std::function<void(CRV_Point)>> changes[] = {
        {"pulled", [&](CRV_Point node) { hand.Drag(node.x, node.y, node.x - 1, node.y - 1); }},
        {"deleted",
         [&](CRV_Point node) {
             hand.Click(node.x, node.y);
             hand.tool.DeleteNodes();
         }},
        {"converted",
         [&](CRV_Point node) {
             hand.Click(node.x, node.y);
             Run(CommandId::NodeToSmooth);
         }},
        {"removed with the Draw Tool",
         [&](CRV_Point node) {
             WorkspaceSelectTool(workspace, MatToolId::Shape);
             Hand<DrawTool>(workspace).Click(node.x, node.y);
         }},
        {"added with the Draw Tool",
         [&](CRV_Point node) {
             WorkspaceSelectTool(workspace, MatToolId::Shape);
             const CRV_Point next = Node(*workspace.GetPage()->layers.Back()->GetObject(0), 2);
             Hand<DrawTool>(workspace).Click((node.x + next.x) / 2, (node.y + next.y) / 2);
         }},
    };
    for (const auto& [how, change] : changes) {
        for (const ObjectStyle style : {ObjectStyle::Shadow, ObjectStyle::ShadowBlackout}) {
            SCOPED_TRACE(how);
            PageClearLayers(*workspace.GetPage());
            CRV_VexoObject& box = workspace.AddBox("box", 4, 4, 2);
            box.RotateBy(20);
            box.SetShadowType(ShadowType::Pointed, false);
            box.SetShadowLength(0.25);
            box.SetStyle(style, true);
            workspace.Select({&box});
            const std::vector<CRV_Point> before = Nodes();
            ASSERT_GT(box.GetWidth(), 2.8) << "it has a border";
            change(Node(box, 1));
            EXPECT_EQ(box.appearance.style,
                      style == ObjectStyle::Shadow ? ObjectStyle::Normal : ObjectStyle::Blackout);
            ExpectUndoAndRedo(before);
        }
    }
}

TEST_F(ShapeToolTest, AllPickedCornersBecomeSmooth) {
    for (const int command : {CommandId::NodeToSmooth, CommandId::NodeToSymmetric}) {
        PageClearLayers(*workspace.GetPage());
        CRV_VexoObject& box = workspace.AddBox("box", 4, 4, 2);
        workspace.Select({&box});
        for (const int each : {command, int{CommandId::NodeToCorner}, command}) {
            hand.Drag(1, 1, 9, 9);
            ASSERT_EQ(workspace.GetPage()->selection.nodes.size(), 4u);
            ASSERT_TRUE(Run(each));
        }
        CRV_VexoSubPath& outline = *box.sub_paths[0];
        ASSERT_EQ(outline.nodes.size(), 13u);
        for (std::size_t i = 0; i < 12; i += 3) {
            const CRV_Point node = outline.nodes[i].Position();
            const CRV_Point in = node - outline.nodes[(i + 11) % 12].Position();
            const CRV_Point out = outline.nodes[i + 1].Position() - node;
            EXPECT_NEAR(VectorLength(in), 48, 1e-6);
            EXPECT_LT(VectorLength(in - out), 1e-6) << "on one line, to both sides";
        }
    }
}

TEST_F(ShapeToolTest, TheMenuLeavesPickedNodesOfAMemberAlone) {
    CRV_VexoObject& box = workspace.AddBox("box", 2, 2, 2);
    workspace.Select({&box, &workspace.AddBox("other", 5, 6, 1)});
    ASSERT_TRUE(Run(CommandId::Group));
    workspace.Select({&box});
    workspace.tool = MatToolId::Shape;
    hand.Click(4, 4);
    SelectionTool(workspace, hand.drag).SelectForMenu({workspace.mat_view.ToWindow(4, 4)});
    EXPECT_TRUE(workspace.commands.IsEnabled(workspace, CommandId::NodeToSmooth));
}

TEST_F(ShapeToolTest, DeletingAllNodesDeletesTheObject) {
    workspace.AddBox("box", 2, 2, 2);
    hand.Drag(1.5, 1.5, 4.5, 4.5);
    hand.tool.DeleteNodes();
    EXPECT_TRUE(workspace.GetPage()->layers.empty());
    EXPECT_EQ(workspace.undo.GetCount(), 1u);
    EXPECT_EQ(*workspace.undo.GetUndoLabel(), "Delete Nodes");
}

}  // namespace
