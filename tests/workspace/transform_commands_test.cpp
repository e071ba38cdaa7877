#include "workspace/commands/transform_commands.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "cutter/cut_path_sorter.h"
#include "document/outline/path_editing.h"
#include "document/page/page_commands.h"
#include "foundation/box_index.h"
#include "geometry/engine_object.h"
#include "platform/windows/native_windows.h"
#include "tests/planned_user.h"
#include "tests/workspace/open_workspace.h"
#include "workspace/undo/edit_command.h"

namespace {

class TransformCommandsTest : public PlannedUser {
protected:
    // Fills in the next dialog, field by field; Enter ends it.
    void TypeNext(const std::vector<const char*>& texts) {
        for (const char* const& text : texts) {
            // The system may bring the dialog to the front only after a while, and the first field
            // gets the keys then.
            When(
                "a dialog to type into",
                [] {
                    const HWND dialog = FindDialog(IDOK);
                    return dialog && NativeWidget(dialog)->isActiveWindow();
                },
                [text, is_last = &text == &texts.back()] {
                    const HWND dialog = FindDialog(IDOK);
                    Type(dialog, text);
                    Key(dialog, is_last ? Qt::Key_Return : Qt::Key_Tab);
                });
        }
    }
    void RunAndType(int command, const std::vector<const char*>& texts) {
        TypeNext(texts);
        EXPECT_TRUE(workspace_.commands.Run(workspace_, command));
    }

    OpenWorkspace workspace_;
};

TEST_F(TransformCommandsTest, WhatIsTypedIsDoneOnEnter) {
    CRV_VexoObject& box = workspace_.AddBox("box", 2, 2, 2);
    workspace_.Select({&box});
    workspace_.document.units = MatUnits::Centimetres;
    RunAndType(CommandId::Move, {"2.54", "-5.x08"});
    EXPECT_NEAR(box.GetX(), 3, 1e-9);
    EXPECT_NEAR(box.GetY(), 0, 1e-9);

    RunAndType(CommandId::Scale, {"50"});  // the height follows the width
    EXPECT_NEAR(box.GetX(), 3, 1e-9);
    EXPECT_NEAR(box.GetWidth(), 1, 1e-9);
    EXPECT_NEAR(box.GetHeight(), 1, 1e-9);

    RunAndType(CommandId::Rotate, {"45"});
    EXPECT_NEAR(box.GetWidth(), std::sqrt(2.0), 1e-9);
    EXPECT_NEAR(box.GetX() + box.GetWidth() / 2, 3.5, 1e-9);
    EXPECT_EQ(workspace_.undo.GetCount(), 3u);

    RunAndType(CommandId::Move, {""});
    EXPECT_EQ(workspace_.undo.GetCount(), 3u) << "nothing was moved";
}

TEST_F(TransformCommandsTest, SeveralThingsAreMirroredAsOne) {
    EnterPathEngine();
    CRV_VexoObject& card = workspace_.AddBox("card", 1, 1, 4);
    CRV_VexoObject& name = workspace_.AddBox("name", 1.5, 2, 1);
    CRV_VexoObject& turned = workspace_.AddBox("turned", 3, 3, 1);
    workspace_.Select({&turned, &workspace_.AddBox("other member", 7, 3, 1)});
    workspace_.commands.Run(workspace_, CommandId::Group);
    SelectionTurn(workspace_.GetPage()->selection, 20);
    turned.SetStyle(ObjectStyle::Shadow, true);
    turned.SetShadowLength(0.2);

    const auto boxes = [&] { return std::array{card.bounds, name.bounds, turned.bounds}; };
    workspace_.Select({&name, &turned, &card});
    double x, y;
    SelectionGetCentre(workspace_.GetPage()->selection, x, y);
    const double across = 2 * x * InternalUnitsPerInch, down = 2 * y * InternalUnitsPerInch;
    const auto before = boxes();
    workspace_.commands.Run(workspace_, CommandId::FlipHorizontal);
    workspace_.commands.Run(workspace_, CommandId::FlipVertical);
    const auto after = boxes();
    for (std::size_t i = 0; i < before.size(); ++i) {
        EXPECT_NEAR(after[i].min_x, across - before[i].max_x, 0.01) << i;
        EXPECT_NEAR(after[i].min_y, down - before[i].max_y, 0.01) << i;
        EXPECT_NEAR(after[i].max_x, across - before[i].min_x, 0.01) << i;
    }
}

TEST_F(TransformCommandsTest, WhatWouldLeaveTheRangeOfNumbersIsRefused) {
    CRV_VexoObject& box = workspace_.AddBox("box", 2, 2, 2);
    workspace_.Select({&box});
    for (const int command : {32964, 32966}) {
        TypeNext({"1000000000000"});
        Answer("");
        EXPECT_TRUE(workspace_.commands.Run(workspace_, command));
        EXPECT_NEAR(box.GetX(), 2, 1e-9);
        EXPECT_NEAR(box.GetWidth(), 2, 1e-9);
    }
    EXPECT_FALSE(workspace_.undo.CanUndo());
}

TEST_F(TransformCommandsTest, ATurnedThingWithABorderGetsTheSizeThatIsAskedFor) {
    EnterPathEngine();
    struct Case {
        double angle, border, width, height;
    };
    for (const auto& [angle, border, width, height] :
         {Case{34, 0.4, 1.25, 5}, {70, 0.4, 3.3, 0.9}, {43, 0.4, 1.25, 0.9}}) {
        CRV_VexoObject& box = workspace_.AddBox("box", 2, 2, 1);
        box.SetRotationCenter(2.5, 2.5);
        box.RotateBy(angle);
        box.SetStyle(ObjectStyle::Shadow, true);
        box.SetShadowLength(border);
        workspace_.Select({&box});
        for (const CRV_Point size : {CRV_Point{width, box.GetHeight()}, {width, height}}) {
            EXPECT_TRUE(
                TransformSelection(*workspace_.GetPage(), [&](CRV_VexoSelection& selection) {
                    SelectionSetSize(selection, false, size.x, size.y);
                }));
        }
        EXPECT_NEAR(box.GetWidth(), width, 0.0005) << angle;
        EXPECT_NEAR(box.GetHeight(), height, 0.0005) << angle;
    }
}

TEST_F(TransformCommandsTest, TooManyCopiesAreRefusedWithTheirNumber) {
    CRV_VexoObject& box = workspace_.AddBox("box", 2, 2, 2);
    workspace_.Select({&box});
    TypeNext({"50", "21"});
    Answer("Rows times columns must be between 1 and 1000");
    TypeNext({"20"});  // the keys are in the field that was too high
    EXPECT_TRUE(workspace_.commands.Run(workspace_, CommandId::Duplicate));
    EXPECT_EQ(workspace_.GetPage()->layers.size(), 1000u);
    EXPECT_EQ(workspace_.GetPage()->current_layer, box.layer) << "marked, since it is selected";
}

TEST_F(TransformCommandsTest, TheCopyOfAMemberLiesBesideIt) {
    CRV_VexoObject& member = workspace_.AddBox("member", 2, 2);
    workspace_.Select({&member, &workspace_.AddBox("other", 5, 2)});
    WorkspaceCommandStep(workspace_, "Group", [](CRV_VexoPage& page) {
        PageGroupSelection(page, false);
        SelectionMoveTo(page.selection, 4, 4);
    });
    workspace_.Select({&member});
    RunAndType(CommandId::Duplicate, {"1", "2"});
    EXPECT_NEAR(workspace_.GetPage()->layers.Back()->GetObject(0)->GetX(), 5, 1e-6);
    EXPECT_NEAR(workspace_.GetPage()->layers.Back()->GetObject(0)->GetY(), 4, 1e-6);
}

// What comes before what lies around it.
void ExpectInnerCutFirst(const CRV_VexoPage& page) {
    CRV_VexoCutPathSorter sorter;
    sorter.AddObjects(PageCollectCutObjects(&page));
    sorter.Sort(SweepDirection::BottomToTop);
    const std::vector<OrderedCutPath>& lines = sorter.GetPaths();
    const auto box = [](const OrderedCutPath& line) {
        return BoundsGrown(SubPathGetBounds(*line.path), 0.01);
    };
    for (auto line = lines.begin(); line != lines.end(); ++line)
        for (auto later = line + 1; later != lines.end(); ++later)
            EXPECT_FALSE(BoundsInsideBounds(SubPathGetBounds(*later->path), box(*line)));
}

// Each card is a rectangle with a fold from edge to edge and a name on it.
TEST_F(TransformCommandsTest, PlaceCardsShowTheirNamesInWhateverOrderTheyWereClicked) {
    std::array<int, 3> clicks{0, 1, 2};
    do {
        OpenWorkspace table;
        const std::array parts{&table.AddBox("card", 0, 0, 2), &table.AddBox("fold", 0, 1, 2),
                               &table.AddBox("name", 0.5, 0.5, 0.5)};
        parts[1]->PathReset();
        ObjectMoveTo(*parts[1], 0, 96);
        parts[1]->PathLineTo(192, 96);
        ObjectFinishPaths(*parts[1]);
        for (const bool as_group : {false, true}) {
            table.Select({parts[clicks[0]], parts[clicks[1]], parts[clicks[2]]});
            if (as_group) table.commands.Run(table, CommandId::Group);
            TypeNext({"3", "4"});
            table.commands.Run(table, CommandId::Duplicate);
            std::string printed;
            for (const CRV_VexoObject* const object : PageCollectPrintObjects(*table.GetPage()))
                printed += object->name[0];
            std::string expected;
            for (int card = 0; card < 12; ++card) expected += "cfn";
            EXPECT_EQ(printed, expected) << as_group;
            ExpectInnerCutFirst(*table.GetPage());
            WorkspaceUndo(table);
        }
    } while (std::ranges::next_permutation(clicks).found);
}

TEST_F(TransformCommandsTest, CopiesAsAGroupTakeThePlaceOfTheirOriginal) {
    CRV_VexoObject& card = workspace_.AddBox("card", 1, 1, 2);
    workspace_.AddBox("name", 1.5, 1.5);
    workspace_.Select({&card});
    constexpr int kAsGroup = 3435;
    InDialogWith(kAsGroup, [](HWND dialog) {
        SendMessageA(GetDlgItem(dialog, kAsGroup), BM_CLICK, 0, 0);
        Key(dialog, Qt::Key_Return);
    });
    EXPECT_TRUE(workspace_.commands.Run(workspace_, CommandId::Duplicate));
    EXPECT_EQ(workspace_.Rows(), "name <Group>(card card)");
    const ObjectList& selected = workspace_.GetPage()->selection.Objects();
    ASSERT_EQ(selected.size(), 1U);
    EXPECT_NEAR(selected[0]->GetWidth(), 4, 1e-9) << "one copy beside the card";
}

TEST_F(TransformCommandsTest, AStepKeepsWhatItAddsWhereNothingCanMove) {
    constexpr double kThere = 2, kTooFar = 1e12;
    CRV_VexoObject& box = workspace_.AddBox("box", kThere, 2);
    workspace_.Select({&box});
    for (const double x : {kThere, kTooFar}) {
        workspace_.undo.MarkSaved();
        WorkspaceCommandStep(workspace_, "Add and move", [x](CRV_VexoPage& page) {
            PageAddObject(page, MakeBox(0, 0, 50, 50));
            const auto move = [x](CRV_VexoSelection& selection) {
                SelectionMoveTo(selection, x, 2);
            };
            EXPECT_EQ(TransformSelection(page, move), x == kThere);
        });
        EXPECT_TRUE(workspace_.undo.HasUnsavedChanges());
        EXPECT_EQ(workspace_.GetPage()->layers.size(), 2u);
        WorkspaceUndo(workspace_);
        EXPECT_EQ(workspace_.GetPage()->layers.size(), 1u);
    }
}

TEST_F(TransformCommandsTest, ALatticeComesToAllMembersAndIsTakenOffAgain) {
    CRV_VexoObject& first = workspace_.AddBox("first", 1, 1, 2);
    CRV_VexoObject& second = workspace_.AddBox("second", 5, 5, 2);
    workspace_.Select({&first, &second});
    const auto answer = [&](const char* direction) { RunAndType(CommandId::Lattice, {direction}); };
    answer("V");
    for (const CRV_VexoObject* const box : {&first, &second}) {
        ASSERT_NE(box->GetLatticeSettings(), nullptr);
        EXPECT_FALSE(box->GetLatticeSettings()->horizontal);
    }
    answer("N");
    EXPECT_EQ(first.GetLatticeSettings(), nullptr);
    EXPECT_EQ(second.GetLatticeSettings(), nullptr);
    EXPECT_EQ(workspace_.undo.GetCount(), 2u);
}

TEST_F(TransformCommandsTest, APathThatCannotBeSplitLeavesNoStep) {
    CRV_VexoObject& first = workspace_.AddBox("first", 1, 1, 2);
    CRV_VexoObject& second = workspace_.AddBox("second", 5, 5, 2);
    first.SetFillColor(0x0000FF);
    workspace_.Select({&first, &second});
    auto& nodes = first.sub_paths.front()->nodes;
    nodes[0].selected = nodes[2].selected = true;
    Answer("");
    EXPECT_TRUE(workspace_.commands.Run(workspace_, CommandId::SplitPath));
    EXPECT_FALSE(workspace_.undo.CanUndo());
}

}  // namespace
