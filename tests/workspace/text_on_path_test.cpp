#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>

#include "document/object/group.h"
#include "document/object/text_object.h"
#include "document/outline/path_editing.h"
#include "document/page/layer_commands.h"
#include "document/page/page_commands.h"
#include "geometry/engine_object.h"
#include "geometry/selection_effects.h"
#include "objects/special_objects.h"
#include "objects/text/text.h"
#include "tests/workspace/hand.h"
#include "workspace/tools/draw_tool.h"
#include "workspace/tools/shape_tool.h"
#include "workspace/undo/edit_command.h"

namespace {

// "LEFT" on a line of the test's choice.
class TextOnPath : public testing::Test {
protected:
    TextOnPath() {
        EnterPathEngine();
        EnterSpecialObjects();
    }

    CRV_VexoObject& Write(std::unique_ptr<CRV_VexoObject> line) {
        CRV_VexoPage& page = *workspace_.GetPage();
        line->pen = {};
        ObjectFinishPaths(*line);
        line->name = "line";
        workspace_.Select({PageAddObject(page, std::move(line))->Objects().front().get()});
        for (const char32_t character : U"LEFT") {
            auto letter = std::make_unique<CRV_VexoObjectGlyph>();
            if (character == 0) continue;
            EXPECT_TRUE(letter->Build(
                {character, CRV_VexoFont("DejaVu Sans"), TextSubtype::OnPath, {.size = 0.5}}));
            EXPECT_TRUE(PageAddObjectToCurrent(page, std::move(letter), PageAddToFolder));
        }
        CRV_VexoObject& pair = *page.selection.Objects().front();
        EXPECT_TRUE(GroupFindTextOnPathPair(pair));
        return pair;
    }
    CRV_VexoObject& WriteOnDisc() {
        auto disc = std::make_unique<CRV_VexoObjectShape>();
        ObjectAddCircle(*disc, {200, 200, 500, 500});
        return Write(std::move(disc));
    }
    // From left to right.
    CRV_VexoObject& WriteOnWave() {
        auto wave = std::make_unique<CRV_VexoObjectShape>();
        ObjectMoveTo(*wave, 100, 300);
        wave->PathCurveTo(200, 200, 300, 400, 500, 300);
        return Write(std::move(wave));
    }

    bool Run(int command) { return workspace_.commands.Run(workspace_, command); }

    // The middle of each line that is cut, from left to right.
    [[nodiscard]] std::vector<CRV_Point> CutLines() const {
        std::vector<CRV_Point> middles;
        for (const CRV_VexoObject* object : PageCollectCutObjects(workspace_.GetPage())) {
            for (const auto& line : object->DisplayedOutline()) {
                const CRV_Bounds box = SubPathGetBounds(*line);
                middles.push_back({(box.min_x + box.max_x) / 2, (box.min_y + box.max_y) / 2});
            }
        }
        std::ranges::sort(middles, {}, &CRV_Point::x);
        return middles;
    }
    void ExpectCut(const std::vector<CRV_Point>& lines) const {
        const std::vector<CRV_Point> now = CutLines();
        ASSERT_EQ(now.size(), lines.size());
        for (std::size_t i = 0; i < now.size(); ++i)
            EXPECT_LT(VectorLength(now[i] - lines[i]), 0.01) << i;
    }

    OpenWorkspace workspace_;
};

}  // namespace

TEST_F(TextOnPath, NoCommandCutsTheLineUnderIt) {
    constexpr double kDisc = 300 * 300 * 0.7853981634;
    const auto largest_line = [&] {
        double largest = 0;
        for (const CRV_VexoObject* object : PageCollectCutObjects(workspace_.GetPage())) {
            for (const auto& line : object->DisplayedOutline()) {
                const CRV_Bounds box = SubPathGetBounds(*line);
                largest = std::max(largest, box.Width() * box.Height());
            }
        }
        return largest;
    };
    for (const int command :
         {CommandId::Union, CommandId::Merge, CommandId::Exclude, CommandId::FrontMinusBack,
          CommandId::ObjectToPath, CommandId::BreakApart, CommandId::TextToOutlines}) {
        SCOPED_TRACE(command);
        CRV_VexoObject& small = workspace_.AddBox("small", 3, 3, 0.5);
        CRV_VexoObject& pair = WriteOnDisc();
        workspace_.Select({&pair});
        if (!workspace_.commands.IsEnabled(workspace_, command)) workspace_.Select({&pair, &small});
        EXPECT_TRUE(Run(command));
        EXPECT_GT(largest_line(), 0);
        EXPECT_LT(largest_line(), kDisc / 4);
        PageClearLayers(*workspace_.GetPage());
    }

    workspace_.Select({&WriteOnDisc()});
    const auto shadow = SelectionBuildShadow(workspace_.GetPage()->selection, 0.5, {});
    ASSERT_TRUE(shadow);
    EXPECT_FALSE(shadow->HitTestOutline(350 / 96.0, 350 / 96.0, 0)) << "the middle of the disc";
}

TEST_F(TextOnPath, OnlyTheLineOfASelectedTextGetsNewNodes) {
    CRV_VexoObject& pair = WriteOnDisc();
    const CRV_VexoSubPath& disc = *GroupFindTextOnPathPair(pair).companion->sub_paths[0];
    WorkspaceSelectTool(workspace_, MatToolId::Shape);
    Hand<DrawTool> hand(workspace_);
    const double place = (350 + 150 * std::sqrt(0.5)) / 96;
    const int nodes = SubPathCountAnchors(disc);
    EXPECT_EQ(hand.Move(place, place).cursor, MatCursor::PenAdd);
    hand.Click(place, place);
    EXPECT_EQ(SubPathCountAnchors(disc), nodes + 1);
    workspace_.Select({});
    EXPECT_EQ(hand.Move(place, place).cursor, MatCursor::PenStart);
}

TEST_F(TextOnPath, AnOpenLineGoesOnUnderItsText) {
    CRV_VexoObject& pair = WriteOnWave();
    WorkspaceSelectTool(workspace_, MatToolId::Shape);
    Hand<DrawTool> hand(workspace_);
    for (const double x : {500.0, 700.0}) hand.Click(x / 96, 300.0 / 96);
    hand.tool.Finish();
    EXPECT_EQ(SubPathCountAnchors(*GroupFindTextOnPathPair(pair).companion->sub_paths[0]), 3);
    EXPECT_EQ(workspace_.GetPage()->selection.Objects(), ObjectList{&pair});
}

TEST_F(TextOnPath, StaysMirroredWhenItIsMergedOrBrokenApart) {
    for (const int command : {CommandId::Merge, CommandId::BreakApart, CommandId::ObjectToPath}) {
        SCOPED_TRACE(command);
        CRV_VexoObject& pair = WriteOnWave();
        pair.FlipHorizontal();
        workspace_.Select({&pair, &workspace_.AddBox("box", 8, 8)});
        const std::vector<CRV_Point> before = CutLines();
        EXPECT_TRUE(Run(command));
        ExpectCut(before);
        PageClearLayers(*workspace_.GetPage());
    }
}

TEST_F(TextOnPath, StaysOnItsLineWhenItsGroupIsChanged) {
    for (const bool has_border : {false, true}) {
        SCOPED_TRACE(has_border);
        auto bordered = MakeBox(200, 200, 200, 150);
        bordered->SetShadowSize(4);
        bordered->SetStyle(ObjectStyle::Shadow, true);
        CRV_VexoObject& pair = has_border ? Write(std::move(bordered)) : WriteOnWave();
        workspace_.Select({&pair, &workspace_.AddBox("box", 8, 8)});
        EXPECT_TRUE(Run(CommandId::Group));
        CRV_VexoPage& page = *workspace_.GetPage();
        CRV_VexoObject& group = *page.selection.Objects().front();
        group.Scale(1.5, 0.4);
        group.RotateBy(20);
        group.Translate(1, 0.5);
        group.RebuildDecorations();
        const std::vector<CRV_Point> before = CutLines();
        group.PushTransformToChildren();
        ExpectCut(before);
        PageUpdateGeometry(page);
        ExpectCut(before);
        PageClearLayers(page);
    }
}

TEST_F(TextOnPath, BeginsAtTheOtherEndOfAReversedLine) {
    WriteOnWave();
    EXPECT_LT(CutLines().back().x, 350);
    EXPECT_TRUE(Run(CommandId::ReversePath));
    EXPECT_GT(CutLines().front().x, 250);
}

TEST_F(TextOnPath, StaysAtItsSideOfABorderOfAnySize) {
    AutoSimplifyEnabled = true;  // as in the program
    AutoSimplifyThreshold = 0.2;
    auto box = MakeBox(200, 200, 200, 150);
    box->SetStyle(ObjectStyle::Shadow, true);
    CRV_VexoObject& pair = Write(std::move(box));
    for (double width = 2; width < 2.3; width += 0.02) {
        CRV_VexoObject& line = *GroupFindTextOnPathPair(pair).companion;
        line.SetSize(width, 1.5);
        pair.RebuildDecorations();
        const CRV_Bounds& letter = GroupFindTextOnPathPair(pair).text->children[0]->bounds;
        const CRV_Point corner = line.sub_paths.front()->nodes.front().Position();
        EXPECT_LT(VectorLength(CRV_Point{letter.min_x, letter.min_y} - corner), 50) << width;
    }
    AutoSimplifyEnabled = false;
}

TEST_F(TextOnPath, LeavesItsNextCompanionAlone) {
    CRV_VexoPage& page = *workspace_.GetPage();
    const TextOnPathPair pair = GroupFindTextOnPathPair(WriteOnWave());
    PageDeleteObject(page, *pair.companion);
    workspace_.Select({pair.text, &workspace_.AddBox("box", 8, 8)});
    EXPECT_TRUE(Run(CommandId::Group));
    const std::size_t lines = CutLines().size();
    PageSelectionTextToPath(page);
    EXPECT_EQ(CutLines().size(), lines) << "the box is no line under the text any more";
}

TEST_F(TextOnPath, TakesNoOtherShapeForItsLineWhenItIsOpenedAgain) {
    CRV_VexoLayer& box = *workspace_.AddBox("box", 8, 8).layer;
    const TextOnPathPair pair = GroupFindTextOnPathPair(WriteOnWave());
    WorkspaceCommandStep(workspace_, "Move Layer", [&](CRV_VexoPage& page) {
        PageDeleteObject(page, *pair.companion);
        PageMakeLayerCurrent(page, &box);
        PageMoveSelectedLayers(page, pair.text->layer, 1);
    });
    EXPECT_EQ(box.parent, pair.text->layer->parent);
    const std::vector<CRV_Point> before = CutLines();
    WorkspaceUndo(workspace_);
    WorkspaceRedo(workspace_);
    ExpectCut(before);
}

TEST_F(TextOnPath, FollowsItsLineWhenThatIsPulledOrConverted) {
    const auto pull = [&](CRV_Point from) {
        Hand<ShapeTool> hand{workspace_};
        hand.Drag(from.x / 96, from.y / 96, from.x / 96, from.y / 96 + 1);
    };
    const std::function<void(CRV_VexoObject&)> changes[] = {
        [&](CRV_VexoObject& line) { pull(line.sub_paths[0]->nodes.back().Position()); },
        [&](CRV_VexoObject& line) {
            std::vector<CRV_Point> points = SubPathFlatten(*line.sub_paths[0], 5, 1);
            pull(points[points.size() / 2]);
        },
        [&](CRV_VexoObject& line) {
            NodeSelectionToggle(workspace_.GetPage()->selection.nodes, &line,
                                SubPathLastNode(*line.sub_paths[0]), false);
            EXPECT_TRUE(Run(CommandId::NodeToCorner));
        },
    };
    for (const bool in_group : {false, true}) {
        for (const auto& change : changes) {
            SCOPED_TRACE(&change - changes);
            CRV_VexoObject& pair = WriteOnWave();
            CRV_VexoObject& line = *GroupFindTextOnPathPair(pair).companion;
            if (in_group) {
                workspace_.Select({&pair, &workspace_.AddBox("box", 8, 8)});
                EXPECT_TRUE(Run(CommandId::Group));
            }
            CRV_VexoObject& moved = *workspace_.GetPage()->selection.Objects().front();
            moved.FlipHorizontal();
            moved.Scale(1.5, 1.5);
            workspace_.Select({in_group ? &line : &pair});
            const std::vector<CRV_Point> before = CutLines();
            change(line);
            const std::vector<CRV_Point> after = CutLines();
            EXPECT_GT(VectorLength(after[0] - before[0]) + VectorLength(after[3] - before[3]), 0.1);
            WorkspaceUndo(workspace_);
            ExpectCut(before);
            WorkspaceRedo(workspace_);
            ExpectCut(after);
            PageClearLayers(*workspace_.GetPage());
        }
    }
}

TEST_F(TextOnPath, ComesBackWithItsLineWhenAPullIsBrokenOff) {
    CRV_VexoObject& line = *GroupFindTextOnPathPair(WriteOnWave()).companion;
    const std::vector<CRV_Point> before = CutLines();
    line.SaveTransform();
    line.Scale(2, 2);
    line.RestoreSavedTransform();
    ExpectCut(before);
}
