#include "workspace/tools/draw_tool.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "document/object/shape_object.h"
#include "tests/workspace/hand.h"
#include "toolkit/windows/keys.h"
#include "workspace/tools/node_hit.h"
#include "workspace/tools/shape_tool.h"
#include "workspace/undo/edit_command.h"

namespace {

class DrawToolTest : public ::testing::Test {
protected:
    CRV_VexoObject* Drawn() const {
        const CRV_VexoLayer* const row = workspace.GetPage()->layers.Back();
        return row ? row->GetObject(0) : nullptr;
    }
    void DrawLine(std::initializer_list<CRV_Point> points) {
        for (const CRV_Point point : points) hand.Click(point.x, point.y);
        hand.tool.Key(Keys::Enter);
    }
    // What is selected, with the Shape Tool.
    void Choose() { WorkspaceSelectTool(workspace, MatToolId::Shape); }
    int CountNodes() const { return SubPathCountAnchors(*Drawn()->sub_paths[0]); }
    // As the canvas hands it on.
    void DoubleClick(double x, double y) {
        hand.Click(x, y);
        if (!hand.tool.DoubleClick({}).taken) hand.Click(x, y);
    }
    // What the pointer tells there; nodes show only where a click would change something.
    MatCursor HoverAt(CRV_Point place) {
        const auto cursor = hand.Move(place.x, place.y).cursor;
        EXPECT_EQ(hand.tool.GetOverlay().highlighted == nullptr, cursor == MatCursor::PenStart);
        return cursor.value_or(MatCursor::None);
    }

    DefaultPreferences preferences;
    OpenWorkspace workspace;
    Hand<DrawTool> hand{workspace};
};

TEST_F(DrawToolTest, FourClicksAndTheFirstPointAgainMakeAClosedPath) {
    for (const CRV_Point point : {CRV_Point{1, 1}, {3, 1}, {3, 2}, {1, 2}, {1, 1}})
        hand.Click(point.x, point.y);
    ASSERT_NE(Drawn(), nullptr);
    ASSERT_EQ(Drawn()->sub_paths.size(), 1u);
    EXPECT_TRUE(Drawn()->sub_paths[0]->closed);
    EXPECT_EQ(SubPathCountAnchors(*Drawn()->sub_paths[0]), 4);
    EXPECT_EQ(Drawn()->layer->name, "<path>");
    EXPECT_EQ(Drawn()->appearance.fill_color, Drawn()->layer->color);
    EXPECT_NEAR(Drawn()->GetWidth(), 2, 1e-9);
    ASSERT_EQ(workspace.undo.GetCount(), 1u);
    EXPECT_EQ(*workspace.undo.GetUndoLabel(), "Draw Path");
    WorkspaceUndo(workspace);
    EXPECT_EQ(Drawn(), nullptr);
}

TEST_F(DrawToolTest, ClosesBesideTheFirstPointButDrawsShortLines) {
    const double pixel = 1 / workspace.mat_view.PixelsPerInch();
    DrawLine({{1, 1}, {1 + 5 * pixel, 1}});
    EXPECT_EQ(SubPathCountAnchors(*Drawn()->sub_paths[0]), 2);
    DrawLine({{3, 3}, {4, 3}, {4, 4}, {3 + 6 * pixel, 3 + 6 * pixel}});
    EXPECT_TRUE(Drawn()->sub_paths[0]->closed);
    hand.Drag(7, 8, 7, 7);
    hand.Drag(9, 8, 9, 9);
    hand.Click(7 - 6 * pixel, 8);
    const auto& bent = Drawn()->sub_paths[0]->nodes;
    EXPECT_LT(VectorLength(bent.back().Position() - bent[bent.size() - 2].Position()), 1e-6);
    // A strip and a needle, as wide.
    DrawLine({{5, 3}, {5, 5}, {5 + 6 * pixel, 5}, {5 + 6 * pixel, 3}});
    EXPECT_EQ(SubPathCountAnchors(*Drawn()->sub_paths[0]), 4);
    DrawLine({{7, 3}, {7 + 3 * pixel, 5}, {7 + 6 * pixel, 3}});
    EXPECT_EQ(SubPathCountAnchors(*Drawn()->sub_paths[0]), 3);
}

TEST_F(DrawToolTest, BackAtItsStartAStraightLineOnlyEnds) {
    for (const CRV_Point point : {CRV_Point{1, 1}, {3, 2}, {1, 1}}) hand.Click(point.x, point.y);
    EXPECT_EQ(hand.tool.GetOverlay().drawn_path, nullptr);
    EXPECT_FALSE(Drawn()->sub_paths[0]->closed);
    EXPECT_EQ(CountNodes(), 2);
    Choose();
    for (const CRV_Point point : {CRV_Point{3, 2}, {1, 1}}) hand.Click(point.x, point.y);
    EXPECT_EQ(CountNodes(), 2);
    EXPECT_EQ(workspace.undo.GetCount(), 1U) << "nothing has changed";
    for (const CRV_Point point : {CRV_Point{3, 2}, {5, 3}, {1, 1}}) hand.Click(point.x, point.y);
    EXPECT_EQ(HoverAt({5, 3}), MatCursor::PenStart) << "where another line may begin";
    for (const CRV_Point point : {CRV_Point{5, 1}, {7, 2}}) hand.Click(point.x, point.y);
    hand.Drag(5, 1, 5, 3);
    EXPECT_TRUE(Drawn()->sub_paths[0]->closed) << "a bent way back encloses something";
}

TEST_F(DrawToolTest, ASinglePointLeavesNothingBehind) {
    hand.Click(1, 1);
    hand.Click(1, 1);
    hand.tool.Finish();
    EXPECT_TRUE(workspace.GetPage()->layers.empty());
    EXPECT_FALSE(workspace.undo.CanUndo());
}

TEST_F(DrawToolTest, ADoubleClickLaysOneNode) {
    DrawLine({{1, 1}, {3, 1}, {3, 1}, {3, 2}, {3, 2}});
    EXPECT_EQ(SubPathCountAnchors(*Drawn()->sub_paths[0]), 3);
}

TEST_F(DrawToolTest, ADoubleClickOnANodeMeansOneClick) {
    for (const CRV_Point point : {CRV_Point{1, 1}, {3, 1}, {3, 3}, {1, 3}})
        hand.Click(point.x, point.y);
    const auto count = [&] { return SubPathCountAnchors(*Drawn()->sub_paths[0]); };
    DoubleClick(1, 1);
    EXPECT_TRUE(Drawn()->sub_paths[0]->closed);
    EXPECT_EQ(count(), 4);
    Choose();
    DoubleClick(2, 1);
    EXPECT_EQ(count(), 5);
    DoubleClick(2, 1);
    EXPECT_EQ(count(), 4);
    EXPECT_EQ(workspace.GetPage()->layers.size(), 1u);
    EXPECT_EQ(hand.tool.GetOverlay().drawn_path, nullptr);
}

TEST_F(DrawToolTest, AQuickLineBeginsWhereTheLastOneWasLeft) {
    DrawLine({{1, 1}, {3, 1}});
    EXPECT_FALSE(hand.tool.DoubleClick({}).taken) << "Enter came between the two clicks";
}

TEST_F(DrawToolTest, LinesBeginOnACardAndWhereOthersEnd) {
    Choose();  // something else, before
    CRV_VexoObject& card = workspace.AddBox("card", 2, 2, 4);
    workspace.Select({&card});  // as what was just placed
    std::size_t lines = 0;
    // What was drawn last is selected, and lies over the card.
    for (const auto& [from, to] : {std::pair{CRV_Point{2, 4}, CRV_Point{6, 4}},
                                   {{2, 2}, {6, 6}},
                                   {{6, 2}, {2, 6}},
                                   {{3, 2}, {3, 6}}}) {
        EXPECT_EQ(HoverAt(from), MatCursor::PenStart);
        DrawLine({from, to});
        EXPECT_EQ(workspace.GetPage()->layers.size(), 1 + ++lines);
        EXPECT_EQ(SubPathCountAnchors(*Drawn()->sub_paths[0]), 2);
    }
    EXPECT_EQ(SubPathCountAnchors(*card.sub_paths[0]), 4);
    const CRV_Point end{3 + 3 / workspace.mat_view.PixelsPerInch(), 6};  // nearer to the edge
    EXPECT_EQ(HoverAt(end), MatCursor::PenStart);
    Choose();
    EXPECT_EQ(HoverAt(end), MatCursor::PenContinue);
    DrawLine({end, {3, 7}});
    EXPECT_EQ(workspace.GetPage()->layers.size(), 1 + lines);
    EXPECT_EQ(CountNodes(), 3);
}

TEST_F(DrawToolTest, NoNodeStaysPickedBehindANewOne) {
    const CRV_VexoObject& card = workspace.AddBox("card", 2, 2, 4);
    Hand<ShapeTool> shape(workspace);
    workspace.tool = MatToolId::Shape;
    shape.Click(2, 4);
    shape.Click(6, 6);
    WorkspaceSelectTool(workspace, MatToolId::Draw);
    hand.Click(4, 2);
    ASSERT_EQ(SubPathCountAnchors(*card.sub_paths[0]), 5);
    WorkspaceSelectTool(workspace, MatToolId::Shape);
    shape.Click(6, 2);
    EXPECT_EQ(std::ranges::count(card.sub_paths[0]->nodes, true, &CRV_VexoPathNode::selected), 1);
}

TEST_F(DrawToolTest, WhatTheShapeToolHasChosenStaysSo) {
    workspace.AddBox("card", 2, 2, 4);
    const auto run = [&](int command) { return workspace.commands.Run(workspace, command); };
    const auto changes_card = [&] {
        hand.tool.DocumentReplaced();
        return HoverAt({4, 2}) == MatCursor::PenAdd;
    };
    Hand<ShapeTool> shape(workspace);
    workspace.tool = MatToolId::Shape;
    shape.Click(2, 4);
    EXPECT_TRUE(changes_card());
    WorkspaceSelectTool(workspace, MatToolId::Hand);
    WorkspaceSelectTool(workspace, MatToolId::Draw);
    EXPECT_TRUE(changes_card());
    hand.Click(4, 2);
    WorkspaceUndo(workspace);
    EXPECT_TRUE(changes_card()) << "a second attempt";
    DrawLine({{1, 1}, {1, 5}});
    EXPECT_FALSE(changes_card()) << "the line is selected";
    WorkspaceUndo(workspace);
    EXPECT_TRUE(changes_card());
    WorkspaceSelectTool(workspace, MatToolId::Selection);
    WorkspaceSelectTool(workspace, MatToolId::Draw);
    EXPECT_FALSE(changes_card()) << "as an object";

    WorkspaceSelectTool(workspace, MatToolId::Shape);
    EXPECT_TRUE(changes_card());
    ASSERT_TRUE(run(CommandId::Copy) && run(CommandId::PasteInPlace));
    EXPECT_FALSE(changes_card()) << "the copy is selected";
    WorkspaceUndo(workspace);
    WorkspaceRedo(workspace);
    EXPECT_FALSE(changes_card());
    ASSERT_TRUE(run(CommandId::SelectAll));
    EXPECT_TRUE(changes_card());
}

TEST_F(DrawToolTest, OnlyWhatTheShapeToolHasChosenGetsAndLosesNodes) {
    const auto id = workspace.AddBox("card", 2, 2, 4).id;
    const auto other = workspace.AddBox("other", 7, 2, 1).id;
    const auto find = [&](auto object) { return workspace.GetPage()->FindObject(object); };
    const auto count = [&] { return SubPathCountAnchors(*find(id)->sub_paths[0]); };
    DrawLine({{2.5, 1}, {5, 7}});  // over the card
    for (const bool is_member : {false, true}) {
        SCOPED_TRACE(is_member);
        if (is_member) {
            workspace.Select({find(id), find(other)});
            ASSERT_TRUE(workspace.commands.Run(workspace, CommandId::Group));
            EXPECT_EQ(HoverAt({6, 3}), MatCursor::PenStart) << "the group is selected";
        }
        WorkspaceSelectTool(workspace, MatToolId::Selection);
        workspace.Select({find(id)});
        EXPECT_EQ(HoverAt({6, 3}), MatCursor::PenStart);
        Choose();
        for (const CRV_Point place : {CRV_Point{6, 3}, {2, 5}, {4, 2}}) {
            EXPECT_EQ(HoverAt(place), MatCursor::PenAdd);
            hand.Click(place.x, place.y);
            EXPECT_EQ(count(), 5);
            EXPECT_EQ(HoverAt(place), MatCursor::PenRemove);
            hand.Click(place.x, place.y);
            EXPECT_EQ(count(), 4);
        }
        EXPECT_EQ(HoverAt({2, 2}), MatCursor::PenRemove) << "where the outline begins";
        hand.Click(2, 2);
        EXPECT_EQ(count(), 3);
        WorkspaceUndo(workspace);
        hand.tool.DocumentReplaced();
    }
}

TEST_F(DrawToolTest, APullMakesACurve) {
    hand.Click(1, 1);
    hand.Drag(3, 1, 4, 2);
    hand.Click(5, 1);
    hand.tool.Finish();
    const CRV_VexoSubPath& line = *Drawn()->sub_paths[0];
    EXPECT_EQ(SubPathCountAnchors(line), 3);
    EXPECT_EQ(line.nodes[3].kind, NodeKind::CurveEnd);
    EXPECT_NEAR(line.nodes[3].x, 3 * 96, 1e-6);
    // The handles lie across the node from each other.
    EXPECT_NEAR(line.nodes[2].x + line.nodes[4].x, 6 * 96, 1e-6);
}

TEST_F(DrawToolTest, ALoopIsClosedAtOnceAsWhenItIsOpenedAgain) {
    hand.Click(2, 2);
    hand.Drag(2, 2, 3, 1);
    hand.tool.Finish();
    ASSERT_EQ(Drawn()->sub_paths.size(), 1u);
    EXPECT_TRUE(Drawn()->sub_paths[0]->closed);
    WorkspaceUndo(workspace);
    WorkspaceRedo(workspace);
    EXPECT_TRUE(Drawn()->sub_paths[0]->closed);
}

TEST_F(DrawToolTest, GoesOnFromAnEndOfAMovedLine) {
    DrawLine({{1, 1}, {3, 1}, {3, 3}});
    Drawn()->Translate(1, 0);
    Choose();
    DrawLine({{4, 3}, {6, 3}});
    ASSERT_EQ(workspace.GetPage()->layers.size(), 1u);
    ASSERT_EQ(Drawn()->sub_paths.size(), 1u);
    EXPECT_EQ(SubPathCountAnchors(*Drawn()->sub_paths[0]), 4);
    EXPECT_NEAR(Drawn()->GetX(), 2, 1e-6);
    EXPECT_NEAR(Drawn()->GetWidth(), 4, 1e-6);
}

TEST_F(DrawToolTest, GoesOnFromTheStartInTheDirectionOfTheLine) {
    DrawLine({{1, 1}, {3, 1}});
    Hand<ShapeTool> shape(workspace);
    workspace.tool = MatToolId::Shape;
    shape.Click(1, 1);
    WorkspaceSelectTool(workspace, MatToolId::Draw);
    DrawLine({{1, 1}, {1, 3}});
    const auto& nodes = Drawn()->sub_paths[0]->nodes;
    ASSERT_EQ(nodes.size(), 3u);
    EXPECT_NEAR(nodes.front().y, 3 * 96, 1e-6);
    EXPECT_NEAR(nodes.back().x, 3 * 96, 1e-6);
    EXPECT_EQ(std::ranges::count(nodes, true, &CRV_VexoPathNode::selected), 0);
}

TEST_F(DrawToolTest, APullAtTheEndOfALineBendsItOnceItIsOver) {
    DrawLine({{1, 1}, {3, 1}});
    Choose();
    hand.Press(3, 1);
    hand.Move(4, 2);
    hand.tool.Key(Keys::Escape);
    hand.Release(4, 2);
    ASSERT_NE(Drawn(), nullptr);
    EXPECT_EQ(CountNodes(), 2);
    EXPECT_NEAR(Drawn()->GetHeight(), 0, 1e-9);

    hand.Drag(3, 1, 4, 2);
    hand.tool.Key(Keys::Enter);
    EXPECT_GT(Drawn()->GetHeight(), 0.1);
    WorkspaceUndo(workspace);
    EXPECT_NEAR(Drawn()->GetHeight(), 0, 1e-9) << "it is a step";
}

TEST_F(DrawToolTest, ALineThatWasEndedIsNotGoneOnWith) {
    DrawLine({{1, 1}, {3, 1}});
    Choose();
    EXPECT_EQ(HoverAt({3, 1}), MatCursor::PenContinue);
    DrawLine({{3, 1}, {5, 1}});
    const auto has_ended = [&](CRV_Point end) { return HoverAt(end) == MatCursor::PenStart; };
    const auto go = [&](void (*where)(CRV_VexoWorkspaceUI&)) {
        where(workspace);
        hand.tool.DocumentReplaced();
    };
    EXPECT_TRUE(has_ended({5, 1}) && has_ended({1, 1}));
    for (int i = 0; i < 30; ++i) hand.Click(2, 1);  // adds a node, and removes it
    EXPECT_EQ(CountNodes(), 3);
    EXPECT_TRUE(has_ended({5, 1}));
    go(WorkspaceUndo);
    EXPECT_EQ(CountNodes(), 4);
    EXPECT_TRUE(has_ended({5, 1})) << "only the node was taken back";
    DrawLine({{5, 1}, {5, 4}});
    EXPECT_EQ(workspace.GetPage()->layers.size(), 2u);
    Choose();
    EXPECT_EQ(HoverAt({5, 4}), MatCursor::PenContinue) << "it was chosen anew";

    DrawLine({{5, 4}, {7, 4}});
    go(WorkspaceUndo);
    EXPECT_EQ(HoverAt({5, 4}), MatCursor::PenContinue) << "a second attempt";
    go(WorkspaceRedo);
    EXPECT_TRUE(has_ended({7, 4}));
    go(WorkspaceUndo);
    hand.Click(5, 2);
    EXPECT_EQ(HoverAt({5, 4}), MatCursor::PenContinue) << "another step has taken its place";
    for (int i = 0; i < 30; ++i) hand.Click(5, 2);
    EXPECT_EQ(HoverAt({5, 4}), MatCursor::PenContinue) << "nobody remembers the step";
}

TEST_F(DrawToolTest, WhatComesInBetweenEndsNoLine) {
    DrawLine({{1, 1}, {3, 1}});
    Choose();
    for (const CRV_Point point : {CRV_Point{3, 1}, {5, 1}, {5, 3}}) hand.Click(point.x, point.y);
    hand.tool.Finish();  // as for Save
    const double pixel = 1 / workspace.mat_view.PixelsPerInch();
    EXPECT_EQ(HoverAt({5, 3 + 6 * pixel}), MatCursor::PenContinue);
    DoubleClick(5, 3 + 6 * pixel);
    hand.Click(1, 3);
    hand.Click(1, 1);
    EXPECT_EQ(workspace.GetPage()->layers.size(), 1u);
    EXPECT_TRUE(Drawn()->sub_paths[0]->closed);
    EXPECT_EQ(CountNodes(), 5);
}

TEST_F(DrawToolTest, ALineBeginsRightAtTheEndOfOneThatWasGoneOnWith) {
    const double pixel = 1 / workspace.mat_view.PixelsPerInch();
    DrawLine({{1, 1}, {3, 1}});
    Choose();
    DrawLine({{3, 1}, {5, 1}});
    const CRV_Point end = Drawn()->sub_paths[0]->nodes.back().Position();
    const CRV_Point beside = end * (1 / InternalUnitsPerInch) + CRV_Point{4 * pixel, 5 * pixel};
    DoubleClick(beside.x, beside.y);
    DrawLine({{3, 6}});
    EXPECT_EQ(CountNodes(), 2);
    EXPECT_EQ(Drawn()->sub_paths[0]->nodes.front().Position(), end);
}

TEST_F(DrawToolTest, LinesCloseToEachOtherStayParallel) {
    const double gap = 5 / workspace.mat_view.PixelsPerInch();
    DrawLine({{1, 1}, {4, 1}});
    DrawLine({{4, 1 + gap}, {1, 1 + gap}});
    const auto& nodes = Drawn()->sub_paths[0]->nodes;
    EXPECT_EQ(nodes.front().Position().y, nodes.back().Position().y);
}

TEST_F(DrawToolTest, ALineStaysEndedWhenOthersOfItsShapeGo) {
    auto made = std::make_unique<CRV_VexoObjectShape>();
    for (const int y : {1, 3, 5}) {
        ObjectMoveTo(*made, 96, y * 96);
        made->PathLineTo(3 * 96, y * 96);
        ObjectFinishPaths(*made);
    }
    CRV_VexoObject& shape = *made;
    PageAddObject(*workspace.GetPage(), std::move(made));
    workspace.Select({&shape});
    Choose();
    DrawLine({{3, 3}, {5, 3}});
    EXPECT_EQ(HoverAt({5, 3}), MatCursor::PenStart);
    EXPECT_EQ(HoverAt({3, 5}), MatCursor::PenContinue);
    NodeSelection& nodes = workspace.GetPage()->selection.nodes;
    NodeSelectionClear(nodes);
    for (int i : {0, 1}) NodeSelectionToggle(nodes, &shape, {shape.sub_paths[0].get(), i}, true);
    DeleteSelectedNodes(workspace);
    ASSERT_EQ(shape.sub_paths.size(), 2u);
    EXPECT_EQ(HoverAt({5, 3}), MatCursor::PenStart);
}

TEST_F(DrawToolTest, ClicksOnALineAddAndRemoveNodes) {
    DrawLine({{1, 1}, {5, 1}, {5, 3}});
    Choose();
    hand.Click(3, 1);
    EXPECT_EQ(*workspace.undo.GetUndoLabel(), "Draw Segment");
    EXPECT_EQ(SubPathCountAnchors(*Drawn()->sub_paths[0]), 4);
    hand.Click(5, 1);
    EXPECT_EQ(*workspace.undo.GetUndoLabel(), "Remove Node");
    EXPECT_EQ(SubPathCountAnchors(*Drawn()->sub_paths[0]), 3);
}

TEST_F(DrawToolTest, UndoAndRedoGoThroughTheClicks) {
    const auto run = [&](int command) { return workspace.commands.Run(workspace, command); };
    for (const CRV_Point point : {CRV_Point{1, 1}, {3, 1}, {3, 2}, {5, 5}})
        hand.Click(point.x, point.y);
    EXPECT_EQ(*WorkspaceGetUndoLabel(workspace), "Draw Path");
    EXPECT_FALSE(run(CommandId::Redo));
    EXPECT_TRUE(run(CommandId::Undo) && run(CommandId::Undo) && run(CommandId::Redo));
    hand.Click(1, 2);
    EXPECT_FALSE(run(CommandId::Redo)) << "another point was laid since";
    hand.tool.Finish();
    EXPECT_EQ(CountNodes(), 4);
    EXPECT_NEAR(Drawn()->GetWidth(), 2, 1e-9);
    EXPECT_NEAR(Drawn()->GetHeight(), 1, 1e-9);
    EXPECT_EQ(workspace.undo.GetCount(), 1u);
    EXPECT_TRUE(run(CommandId::Undo) && run(CommandId::Redo));
    EXPECT_EQ(CountNodes(), 4);
}

TEST_F(DrawToolTest, WhenTheFirstClickIsTakenBackAllIsAsBefore) {
    const auto card = workspace.AddBox("card", 2, 2, 4).id;
    workspace.Select({workspace.GetPage()->FindObject(card)});
    for (const int clicks : {1, 3}) {
        SCOPED_TRACE(clicks);
        for (int i = 0; i < clicks; ++i) hand.Click(1 + i, 1);
        for (int i = 0; i < clicks; ++i) WorkspaceUndo(workspace);
        EXPECT_EQ(workspace.GetPage()->layers.size(), 1u);
        ASSERT_EQ(workspace.GetPage()->selection.Objects().size(), 1u);
        EXPECT_EQ(workspace.GetPage()->selection.Objects().front()->id, card);
        EXPECT_EQ(hand.tool.GetOverlay().drawn_path, nullptr);
        EXPECT_FALSE(workspace.undo.CanUndo());
        EXPECT_EQ(workspace.undo.CanRedo(), clicks > 1);
        hand.Move(5, 1);
        EXPECT_TRUE(hand.tool.Key(Keys::Backspace).taken) << "it must not reach the card";
    }
    WorkspaceRedo(workspace);
    EXPECT_EQ(CountNodes(), 3) << "the whole line comes back";
}

TEST_F(DrawToolTest, TakingBackLeavesCurvesAndWhatWasThereBefore) {
    hand.Drag(1, 3, 2, 1);
    hand.Drag(4, 3, 5, 5);
    hand.Click(7, 3);
    const auto nodes = [&] {
        std::vector<CRV_Point> places;
        for (const CRV_VexoPathNode& node : Drawn()->sub_paths[0]->nodes)
            places.push_back(node.Position());
        return places;
    };
    const std::vector<CRV_Point> before = nodes();
    WorkspaceUndo(workspace);
    hand.Click(7, 3);
    EXPECT_EQ(nodes(), before);
    hand.Press(9, 3);
    hand.Move(9, 4);
    WorkspaceUndo(workspace);  // while the button is held
    hand.Release(9, 4);
    hand.Move(7, 3);
    EXPECT_EQ(nodes(), before);
    hand.tool.Finish();
    ASSERT_EQ(CountNodes(), 3);

    Choose();
    const std::vector<CRV_Point> drawn = nodes();
    hand.Click(7, 3);
    hand.tool.Finish();
    EXPECT_EQ(workspace.undo.GetCount(), 1u) << "nothing was added";
    for (const int clicks : {1, 2}) {
        SCOPED_TRACE(clicks);
        for (int i = 0; i < clicks; ++i) hand.Click(7 + 2 * i, 3);
        for (int i = 0; i < clicks + 1; ++i) hand.tool.Key(Keys::Backspace);
        EXPECT_EQ(nodes(), drawn);
        EXPECT_EQ(workspace.undo.GetPosition(), 1u);
    }
}

TEST(PenDirection, KeepsToEighths) {
    const auto degrees = [](double angle) {
        const double radians = angle * 3.14159265358979 / 180;
        const CRV_Point to = ConstrainDirection({0, 0}, {std::cos(radians), std::sin(radians)});
        return std::lround(std::atan2(to.y, to.x) * 180 / 3.14159265358979);
    };
    EXPECT_EQ(degrees(22.6), 45);
    EXPECT_EQ(degrees(-22.6), -45);
    EXPECT_EQ(degrees(22.4), 0);
}

}  // namespace
