#include "workspace/tools/type_tool.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "document/outline/path_editing.h"
#include "document/page/page_commands.h"
#include "document/page/selection_text.h"
#include "objects/special_objects.h"
#include "objects/text/text.h"
#include "tests/workspace/hand.h"
#include "tests/workspace/kinds_of_things.h"
#include "toolkit/windows/keys.h"
#include "workspace/commands/layers.h"
#include "workspace/text/text_settings.h"
#include "workspace/undo/edit_command.h"

namespace {

class Typist {
public:
    explicit Typist(MatToolId id = MatToolId::Type) {
        EnterSpecialObjects();
        workspace.tool = id;
        workspace.mat_view.SetWindowSize(1400, 1400);
        tool = std::make_unique<TypeTool>(workspace, drag, id);
        tool->Start();
    }

    void Click(double x, double y) {
        tool->Press(At(x, y));
        tool->Release(At(x, y));
        MatDragEnd(drag);
    }
    void Select(double x, double to_x, double y) {
        tool->Press(At(x, y));
        tool->Move(At(to_x, y));
        tool->Release(At(to_x, y));
        MatDragEnd(drag);
    }
    void Type(std::u32string_view letters) {
        for (const char32_t letter : letters) tool->Type(letter);
    }
    void Press(int key, int times = 1) {
        for (int i = 0; i < times; ++i) tool->Key(key);
    }
    void Undo() {
        WorkspaceUndo(workspace);
        tool->DocumentReplaced();
    }
    [[nodiscard]] std::string Text() const {
        const CRV_VexoObjectGroupText* const text = GetEditedText(workspace);
        return text ? text->MakeNameFromText() : "";
    }

    OpenWorkspace workspace;
    MatDragState drag{workspace};
    std::unique_ptr<TypeTool> tool;

private:
    [[nodiscard]] MatMouse At(double x, double y) const {
        return {workspace.mat_view.ToWindow(x, y), false, false};
    }
};

}  // namespace

TEST(TypeTool, WritesWhereTheCaretStands) {
    Typist typist;
    typist.Click(2, 3);
    ASSERT_TRUE(typist.tool->GetOverlay().caret);
    EXPECT_EQ(*typist.tool->GetOverlay().caret, (CaretLine{{192, 288}, {192, 192}}));
    typist.Type(U"Hőt\t\x01€");
    EXPECT_EQ(typist.Text(), "Hőt€") << "keys that write nothing are passed over";
    typist.Type(U"\U0010FFFD");
    typist.Type(U"\u200D\uFE0F\u200E\U0001F3FD");
    EXPECT_EQ(typist.Text(), "Hőt€") << "what holds emoji together writes nothing, either";
    EXPECT_EQ(typist.workspace.GetShownStatusText(), "This font has no letter \U0010FFFD");
    EXPECT_NEAR(GetEditedText(typist.workspace)->GetLetter(0).GetCellEdge(true).from.x, 192, 1e-6);
    EXPECT_NEAR(GetEditedText(typist.workspace)->GetLetter(0).bounds.max_y, 288, 1e-6);

    typist.Press(Keys::Left);
    typist.Press(Keys::Backspace);
    typist.Type(U"w");
    EXPECT_EQ(typist.Text(), "Hőw€");
    typist.Undo();
    typist.Type(U"x");
    EXPECT_EQ(typist.Text(), "Hőx€") << "where the letter was that is taken back";

    typist.Press(Keys::Up);
    const std::size_t steps = typist.workspace.undo.GetCount();
    typist.Press(Keys::Backspace);
    EXPECT_EQ(typist.workspace.undo.GetCount(), steps) << "nothing stands before it";
    typist.Press(Keys::Delete, 4);
    EXPECT_TRUE(typist.workspace.GetPage()->layers.empty());
    typist.Type(U"n");
    EXPECT_NEAR(GetEditedText(typist.workspace)->GetLetter(0).GetCellEdge(true).from.x, 192, 1e-6);
}

TEST(TypeTool, AClickMayMissItsTextByThreePixelsAtAnyZoom) {
    Typist typist;
    typist.workspace.AddBox("plate", 1, 1, 8);
    typist.Click(2, 3);
    typist.Type(U"nn");
    typist.Click(2, 4.5);
    typist.Type(U"nn");
    const ObjectList& selected = typist.workspace.GetPage()->selection.Objects();
    CRV_VexoObject& lower = *selected.front();
    for (const double zoom : {0.2, 1.0, 5.0}) {
        typist.workspace.mat_view.SetZoom(zoom);
        const double miss = 3 / typist.workspace.mat_view.PixelsPerInch();
        typist.Click(6, 8);
        typist.Click(lower.GetX() - miss, lower.GetY() + 0.1);
        EXPECT_EQ(selected, ObjectList{&lower}) << zoom;
    }
}

TEST(TypeTool, TypingGoesOnBehindWhatRedoBroughtBack) {
    Typist typist;
    typist.Click(2, 3);
    typist.Type(U"abc");
    typist.Undo();
    typist.Undo();
    KeepTextCaret(typist.workspace);  // as while Ctrl is held
    WorkspaceRedo(typist.workspace);
    typist.tool->DocumentReplaced();
    typist.Type(U"x");
    EXPECT_EQ(typist.Text(), "abx");
}

TEST(TypeTool, ATextBeginsAgainWhereItsFirstLetterWasTakenBack) {
    for (const MatToolId id : {MatToolId::Type, MatToolId::VerticalType, MatToolId::TextOnPath}) {
        Typist typist(id);
        typist.workspace.AddBox("box", 2, 2, 4);
        typist.Click(5, 2.01);
        typist.Type(U"H");
        const CRV_Bounds before = GetEditedText(typist.workspace)->bounds;
        const auto expect_same_place = [&](const char* after) {
            const CRV_VexoObjectGroupText* const text = GetEditedText(typist.workspace);
            ASSERT_NE(text, nullptr) << after;
            EXPECT_NEAR(text->bounds.min_x, before.min_x, 1e-3) << after;
            EXPECT_NEAR(text->bounds.max_y, before.max_y, 1e-3) << after;
        };
        typist.Undo();
        EXPECT_EQ(typist.Text(), "");
        typist.Type(U"H");
        expect_same_place("undo");
        typist.Press(Keys::Backspace);
        typist.Type(U"H");
        expect_same_place("Backspace");
        typist.Undo();
        WorkspaceRedo(typist.workspace);
        typist.tool->DocumentReplaced();
        typist.Type(U"i");
        EXPECT_EQ(typist.Text(), "Hi") << "after redo";
    }
}

// Its Cut Type, its size and turn on the mat, and the group that it is in.
TEST(TypeTool, AnEmptiedTextStaysTheSameUntilAClickElsewhere) {
    for (const MatToolId id : {MatToolId::Type, MatToolId::VerticalType, MatToolId::TextOnPath}) {
        Typist typist(id);
        CRV_VexoPage& page = *typist.workspace.GetPage();
        CRV_VexoObject& box = typist.workspace.AddBox("box", 2, 2, 4);
        typist.Click(5, 2.01);
        typist.Type(U"ab");
        WorkspaceCommandStep(typist.workspace, "Looks", [&](CRV_VexoPage&) {
            CRV_VexoObjectGroupText& text = *GetEditedText(typist.workspace);
            text.SetCutDrawType(CutDrawType::Draw);
            text.SetStrokeColor(0x123456);
            text.SetWeld(true);
            text.SetStyle(ObjectStyle::Shadow, true);
            if (id != MatToolId::TextOnPath) text.RotateBy(30);
        });
        const auto expect_same = [&](std::string_view letters, const char* after) {
            const CRV_VexoObjectGroupText* const text = GetEditedText(typist.workspace);
            ASSERT_NE(text, nullptr) << after;
            EXPECT_EQ(typist.Text(), letters) << after;
            EXPECT_EQ(text->GetLetter(0).appearance.cutdraw_type, CutDrawType::Draw) << after;
            EXPECT_EQ(text->GetLetter(0).appearance.stroke_color, 0x123456U) << after;
            EXPECT_TRUE(text->GetLetter(text->CountLetters() - 1).weld) << after;
            const double slope = text->transform[1] / text->transform[0];
            EXPECT_NEAR(slope, id == MatToolId::TextOnPath ? 0 : -std::tan(std::numbers::pi / 6),
                        1e-6)
                << after;
        };
        const auto empty = [&] {
            typist.Press(Keys::Up);
            typist.Press(Keys::Delete, 2);
            EXPECT_EQ(GetEditedText(typist.workspace), nullptr);
        };
        empty();
        CurrentTextStyle(typist.workspace).settings.size = 0.5;
        typist.workspace.undo.MarkSaved();
        typist.Type(U"xy");
        expect_same("xy", "typing anew");
        EXPECT_EQ(GetEditedText(typist.workspace)->GetLetter(0).GetSettings().size, 0.5);

        empty();
        typist.Undo();
        WorkspaceRedo(typist.workspace);
        typist.tool->DocumentReplaced();
        typist.Type(U"vw");
        expect_same("vw", "undo and redo");
        for (int i = 0; i < 2; ++i) typist.Undo();
        EXPECT_EQ(typist.Text(), "");
        typist.Type(U"z");
        expect_same("z", "undo of both letters");

        empty();
        WorkspaceCommandStep(typist.workspace, "Page Name", [](CRV_VexoPage& renamed) {
            renamed.name = "Card";
            CountDocumentEdit();
        });
        typist.Type(U"r");
        const CRV_VexoObject& letter = GetEditedText(typist.workspace)->GetLetter(0);
        EXPECT_EQ(letter.appearance.cutdraw_type, CutDrawType::Draw) << "after another step";
        EXPECT_EQ(letter.appearance.stroke_color, 0x123456U) << "after another step";
        EXPECT_EQ(letter.appearance.style, ObjectStyle::Shadow) << "after another step";
        for (int i = 0; i < 3; ++i) typist.Undo();

        if (id == MatToolId::TextOnPath) continue;
        CRV_VexoObjectGroupText& text = *GetEditedText(typist.workspace);
        WorkspaceCommandStep(typist.workspace, "Group", [&](CRV_VexoPage&) {
            typist.workspace.Select({&text, &box});
            PageGroupSelection(page, false);
        });
        typist.workspace.Select({&text});
        typist.Press(Keys::Delete);
        typist.Press(Keys::Backspace);
        typist.Type(U"g");
        expect_same("g", "in a group");
        const CRV_VexoObject* const group = GetEditedText(typist.workspace)->parent;
        ASSERT_NE(group, nullptr);
        EXPECT_EQ(group->children.size(), 2) << "with the box";

        typist.Press(Keys::Backspace);
        typist.workspace.document.appearance.fill_color = 0xABCDEF;
        typist.Type(U"c");
        expect_same("c", "another fill was chosen for it");
        EXPECT_EQ(GetEditedText(typist.workspace)->GetLetter(0).appearance.fill_color, 0xABCDEFU);

        typist.Press(Keys::Backspace);
        typist.Click(8, 8);
        typist.Type(U"n");
        EXPECT_EQ(GetEditedText(typist.workspace)->GetLetter(0).appearance.cutdraw_type,
                  CutDrawType::Cut);
    }
}

TEST(TypeTool, ANewTextIsSeenWhateverShapesWentWithout) {
    Typist typist;
    AppearanceHolder& next = typist.workspace.document.appearance;
    next.fill_type = FillType::None;
    next.fill_color = 0xFF;
    next.stroke_type = StrokeType::None;
    const auto expect_seen = [&] {
        typist.Type(U"ab");
        for (int i = 0; i < 2; ++i) {
            const ObjectAppearance& look = GetEditedText(typist.workspace)->GetLetter(i).appearance;
            EXPECT_EQ(look.fill_type, FillType::Color);
            EXPECT_EQ(look.fill_color, 0xFFU);
            EXPECT_EQ(look.stroke_type, StrokeType::None);
        }
    };
    typist.Click(2, 3);
    expect_seen();
    // With the caret on the mat, a shape's fill is taken away again.
    next.fill_type = FillType::Color;
    for (int i = 0; i < 2; ++i) typist.tool->Key(Keys::Backspace);
    next.fill_type = FillType::None;
    expect_seen();
}

TEST(TypeTool, TheNextTextIsDrawnLikeTheLastUntilANewProjectBegins) {
    Typist typist;
    CRV_VexoDocument& document = typist.workspace.document;
    document.appearance.text_is_drawn = true;
    typist.Click(2, 3);
    typist.Type(U"ab");
    EXPECT_EQ(GetEditedText(typist.workspace)->GetLetter(1).appearance.cutdraw_type,
              CutDrawType::Draw);
    DocumentStartPagesAnew(document);
    EXPECT_FALSE(document.appearance.text_is_drawn);
}

TEST(TypeTool, WhatIsHiddenAndLockedStaysSoBeforeAndAfterATextWasEmptied) {
    Typist typist;
    typist.Click(2, 3);
    typist.Type(U"ab");
    typist.Press(Keys::Backspace, 2);
    typist.Type(U"x");
    const auto row = [&]() -> CRV_VexoLayer& {
        return *typist.workspace.GetPage()->layers.Front();
    };
    for (const bool visible : {false, true}) {
        WorkspaceSetLayerVisible(typist.workspace, row(), visible);
        WorkspaceSetLayerLocked(typist.workspace, row(), !visible);
        for (int i = 0; i < 3; ++i) visible ? WorkspaceRedo(typist.workspace) : typist.Undo();
        EXPECT_EQ(TextBehind(row().GetObject(0))->CountLetters(), visible ? 1 : 2);
        EXPECT_EQ(row().visible, visible);
        EXPECT_EQ(row().locked, !visible);
    }
}

TEST(TypeTool, KeysOfLettersPasteAndUngroupNothing) {
    Typist typist;
    OpenWorkspace& workspace = typist.workspace;
    typist.workspace.Select({&typist.workspace.AddBox("box", 5, 5)});
    ASSERT_TRUE(workspace.commands.Run(workspace, CommandId::Copy));
    const auto expect_enabled = [&](bool enabled, const char* when) {
        EXPECT_EQ(workspace.commands.IsEnabled(workspace, CommandId::PasteInPlace), enabled)
            << when;
    };
    typist.Click(2, 3);
    expect_enabled(false, "the caret waits");
    typist.Type(U"ab");
    expect_enabled(false, "letters stand before it");
    EXPECT_FALSE(workspace.commands.IsEnabled(workspace, CommandId::Ungroup));
    workspace.tool = MatToolId::TextOnPath;
    expect_enabled(true, "the line of a text is needed, too");
    workspace.tool = MatToolId::Selection;
    typist.tool->Finish();
    expect_enabled(true, "it is written");
    EXPECT_TRUE(workspace.commands.IsEnabled(workspace, CommandId::Ungroup));
}

TEST(TypeTool, KeysDeleteShapesButNoWholeTexts) {
    Typist typist;
    CRV_VexoPage& page = *typist.workspace.GetPage();
    for (const double y : {3.0, 6.0}) {
        typist.Click(2, y);
        typist.Type(U"H");
    }
    const auto select_all = [&] {
        PageSelectAll(page, true);
        typist.tool->Start();  // Ctrl has lent another tool
    };
    select_all();
    EXPECT_TRUE(typist.tool->Key(Keys::Backspace).taken);
    CRV_VexoObject& box = typist.workspace.AddBox("box", 8, 8);
    select_all();
    EXPECT_TRUE(typist.tool->Key(Keys::Delete).taken);
    EXPECT_EQ(page.layers.size(), 3U);
    typist.workspace.Select({&box});
    EXPECT_FALSE(typist.tool->Key(Keys::Delete).taken) << "the mat deletes the shape";

    typist.Click(2.3, 2.8);
    EXPECT_EQ(page.current_layer, GetEditedText(typist.workspace)->layer) << "marked in Layers";
}

TEST(TypeTool, TypedLettersReplaceSelectedOnes) {
    Typist typist;
    typist.Click(1, 3);
    typist.Type(U"HHHH");
    const CRV_VexoObjectGroupText& text = *GetEditedText(typist.workspace);
    typist.Select(text.GetLetter(1).GetX() + 0.01, 11, 2.7);
    EXPECT_EQ(text.GetSelectionRange().to, 4) << "a quick pull ends far behind them";
    typist.Select(text.GetLetter(1).GetX() + 0.01, text.GetLetter(2).GetX() + 0.6, 2.7);
    typist.Type(U"o");
    EXPECT_EQ(typist.Text(), "HoH");

    const auto is_mixed = [&] { return GetShownTextStyle(typist.workspace).mixed.bold; };
    for (const bool first_deleted : {false, true}) {
        CurrentTextStyle(typist.workspace).font.bold = true;
        typist.Type(U"b");
        typist.Select(text.GetLetter(1).GetX() + 0.01, text.GetLetter(2).GetX() + 0.6, 2.7);
        EXPECT_TRUE(is_mixed());
        if (first_deleted) typist.Press(Keys::Delete);
        EXPECT_EQ(is_mixed(), !first_deleted);
        typist.Type(U"o");
        EXPECT_FALSE(is_mixed()) << "the next letter has one font";
    }
}

TEST(TypeTool, LettersThatRunIntoEachOtherAreOneAreaForOtherShapes) {
    Typist typist;
    typist.Click(2, 3);
    typist.Type(U"nnnn");
    CRV_VexoObjectGroupText& text = *GetEditedText(typist.workspace);
    text.SetTrackingForRange(0.6, true);
    typist.workspace.Select({&text, &typist.workspace.AddBox("box", 0, 0, 9)});
    ASSERT_TRUE(typist.workspace.commands.Run(typist.workspace, CommandId::Intersection));
    const ObjectList& made = typist.workspace.GetPage()->selection.Objects();
    ASSERT_EQ(made.size(), 1U);
    EXPECT_EQ(made[0]->sub_paths.size(), 1U);
}

TEST(TypeTool, WritesAlongTheShapeFromThePlaceThatWasClicked) {
    Typist typist(MatToolId::TextOnPath);
    CRV_VexoObject& box = typist.workspace.AddBox("box", 2, 2, 4);
    box.SetFillColor(0x123456);
    typist.Click(4, 2.1);
    typist.Type(U"Hi");
    const CRV_VexoObjectGroupText* text = GetEditedText(typist.workspace);
    ASSERT_NE(text, nullptr);
    EXPECT_NEAR(text->GetLetter(0).bounds.max_y, 192, 0.1) << "on the upper side";
    EXPECT_NEAR(text->GetLetter(0).GetX(), 4, 0.2);
    EXPECT_EQ(typist.Text(), "Hi");
    typist.Click(text->GetLetter(0).bounds.max_x / InternalUnitsPerInch + 0.02, 1.8);
    EXPECT_EQ(text->GetCursor(), 1) << "beside a letter";
    typist.Click(6, 5);
    EXPECT_EQ(text->GetCursor(), 2) << "on its line, far behind them";
    typist.Press(Keys::Backspace, 2);
    ASSERT_EQ(typist.workspace.GetPage()->selection.Objects().size(), 1u);
    EXPECT_EQ(typist.workspace.GetPage()->selection.Objects().front(), &box);
    EXPECT_EQ(box.appearance.fill_color, 0x123456U);
    typist.Type(U"Z");
    EXPECT_EQ(typist.Text(), "Z");
}

TEST(TypeTool, FindsTheLineThatWasClickedBetweenOtherShapes) {
    Typist typist(MatToolId::TextOnPath);
    typist.workspace.AddBox("plate", 1, 1, 6);
    CRV_VexoObject& line = typist.workspace.AddBox("line", 2, 2, 4);
    typist.workspace.AddBox("logo", 3, 1.5, 2);
    for (const double y : {1.99, 2.01}) {
        typist.Click(4, y);
        const auto& selected = typist.workspace.GetPage()->selection.Objects();
        ASSERT_EQ(selected.size(), 1U) << y;
        EXPECT_EQ(selected.front(), &line) << y;
    }
}

TEST(TypeTool, ReachesTheTextWhoseLettersLieThereWhateverStandsAroundIt) {
    Typist typist;
    const auto take = [&](MatToolId id) {
        WorkspaceSelectTool(typist.workspace, id);
        typist.tool = std::make_unique<TypeTool>(typist.workspace, typist.drag, id);
        typist.tool->Start();
    };
    const auto expect_text = [&](CRV_Point place, const std::string& text, int cursor) {
        take(MatToolId::Type);
        typist.Click(place.x, place.y);
        ASSERT_EQ(typist.Text(), text) << place.x << ", " << place.y;
        const CRV_VexoObjectGroupText* const edited = GetEditedText(typist.workspace);
        EXPECT_EQ(edited ? edited->GetCursor() : 0, cursor) << text;
    };
    typist.Click(3, 4);
    typist.Type(U"nn");
    const CRV_VexoObjectGroupText& name = *GetEditedText(typist.workspace);
    typist.workspace.AddBox("ring", 1, 1, 6);
    take(MatToolId::TextOnPath);
    typist.Click(2, 1);
    typist.Type(U"nnn");
    const CRV_VexoObjectGroupText& around = *GetEditedText(typist.workspace);
    const CRV_Point second = around.GetLetter(1).GetCenter(),
                    last = around.GetLetter(2).GetCenter();
    const CRV_Point step = last - second;

    expect_text(name.GetLetter(0).GetCenter() + CRV_Point{0.1, 0}, "nn", 1);
    expect_text(last + CRV_Point{0.1, 0}, "nnn", 3);
    expect_text(last + step * 0.8, "nnn", 3);
    expect_text(last + step * 2, "", 0);
    expect_text({4, 6}, "", 0);
    expect_text({3, 4.15}, "", 0);  // room for a second line
    typist.workspace.AddBox("frame", 2, 2, 4).appearance.fill_type = FillType::None;
    expect_text(name.GetLetter(1).GetCenter() + CRV_Point{0.1, 0}, "nn", 2);
    take(MatToolId::TextOnPath);
    CRV_VexoObject& line = typist.workspace.AddBox("line", name.GetCenter().x, 3, 2);
    line.appearance.fill_type = FillType::None;
    typist.Click(line.GetX(), name.GetCenter().y);
    EXPECT_EQ(typist.workspace.GetPage()->selection.Objects(), ObjectList{&line})
        << "a line in front of the letters";
    const ThingDrawer drawer(typist.workspace);
    drawer.Add(drawer.Photo()).SetPosition(name.GetX() - 0.5, name.GetY() - 0.5);
    const CRV_Point letter = name.GetLetter(0).GetCenter();
    expect_text(letter + CRV_Point{0.1, 0}, "nn", 1);  // a picture may have a clear middle
    const CRV_VexoRhinestoneSettings stones;
    drawer.Box(2, 2, 4, 4).SetRhinestoneSettings(&stones, true);
    drawer.Box(2, 2, 4, 4);
    SetDashes(drawer.Selection());
    expect_text(letter + CRV_Point{0.1, 0}, "nn", 1);  // neither of them shows its fill
    typist.workspace.AddBox("plate", 2, 2, 4);
    expect_text(name.GetLetter(1).GetCenter(), "", 0);  // nobody sees the letters beneath
}

TEST(TypeTool, GoesOnBesideATextAlongALineThatItHasCorrected) {
    Typist typist;
    const auto take = [&](MatToolId id) { WorkspaceSelectTool(typist.workspace, id); };
    typist.workspace.AddBox("plate", 0.5, 0.5, 8);
    typist.workspace.AddBox("ring", 1, 1, 6).appearance.fill_type = FillType::None;
    take(MatToolId::TextOnPath);
    typist.Click(2, 1);
    typist.Type(U"nnn");
    const CRV_Point letter = GetEditedText(typist.workspace)->GetLetter(1).GetCenter();
    take(MatToolId::Type);
    typist.Click(letter.x + 0.1, letter.y);
    EXPECT_EQ(typist.workspace.tool, MatToolId::TextOnPath);
    typist.Click(4, 7);
    EXPECT_EQ(typist.Text(), "nnn") << "the free part of its line";
    typist.Click(4, 4);
    EXPECT_EQ(typist.workspace.tool, MatToolId::Type);
    typist.Type(U"Tom");
    EXPECT_EQ(typist.Text(), "Tom");

    // A line that passes close behind a name is free for a text of its own.
    const CRV_VexoObject& name = *GetEditedText(typist.workspace);
    CRV_VexoObject& line = typist.workspace.AddBox("line", name.bounds.max_x / 96 + 0.05, 3, 2);
    line.appearance.fill_type = FillType::None;
    line.layer->MoveToBack();
    take(MatToolId::TextOnPath);
    typist.Click(line.GetX(), name.GetCenter().y);
    EXPECT_EQ(typist.workspace.GetPage()->selection.Objects(), ObjectList{&line});
}

TEST(TypeTool, FindsBlanksButNotTheRoomBesideLargeLetters) {
    Typist typist;
    const auto text_at = [&](double x, double y) {
        typist.Click(x, y);
        return typist.Text();
    };
    typist.Click(1, 2);
    typist.Type(U"   ");
    EXPECT_EQ(text_at(1.1, 1.9), "___");
    typist.Click(1, 4);
    typist.Type(U"ab   ");
    const CRV_VexoObjectGroupText& text = *GetEditedText(typist.workspace);
    for (int i = 2; i < 5; ++i) {
        const CaretLine edge = text.GetLetter(i).GetCellEdge(false);
        const CRV_Point middle = (edge.from + edge.to) * (0.5 / InternalUnitsPerInch);
        EXPECT_EQ(text_at(middle.x - 0.02, middle.y), text.MakeNameFromText()) << i;
    }
    StyleOfNewTexts(typist.workspace).settings.size = 4;
    typist.Click(1, 10);
    typist.Type(U"M");
    const double end = GetEditedText(typist.workspace)->bounds.max_x / InternalUnitsPerInch;
    EXPECT_EQ(text_at(end + 0.07, 9), "M");
    EXPECT_EQ(text_at(end + 0.3, 9), "");
}

TEST(TypeTool, ALongLineKeepsTheHistoryBeforeIt) {
    Typist typist;
    WorkspaceCommandStep(typist.workspace, "Box",
                         [&](CRV_VexoPage& page) { PageAddObject(page, MakeBox(0, 0, 9, 9)); });
    typist.Click(1, 3);
    for (int i = 0; i < 60; ++i) typist.Type(U"a");
    EXPECT_LE(typist.workspace.undo.GetCount(), 25u);
    while (typist.workspace.undo.CanUndo()) WorkspaceUndo(typist.workspace);
    EXPECT_TRUE(typist.workspace.GetPage()->layers.empty()) << "the box was taken back, too";
}

TEST(TypeTool, UndoInAnotherTextPutsTheCaretWhereTheLetterWas) {
    Typist typist;
    typist.Click(2, 3);
    typist.Type(U"abc");
    typist.Press(Keys::Left, 2);
    typist.Type(U"x");
    typist.Press(Keys::Right);
    typist.Click(2, 6);
    typist.Type(U"d");
    typist.Undo();
    typist.Undo();
    EXPECT_EQ(typist.Text(), "abc");
    typist.Type(U"y");
    EXPECT_EQ(typist.Text(), "aybc");
    typist.Click(2, 9);
    typist.Undo();
    WorkspaceRedo(typist.workspace);
    typist.tool->DocumentReplaced();
    typist.Type(U"z");
    EXPECT_EQ(typist.Text(), "ayzbc") << "after redo";
    typist.Click(2, 9);
    typist.Type(U"q");
    typist.Click(2.1, 2.8);
    typist.Undo();
    typist.Type(U"r");
    EXPECT_NEAR(GetEditedText(typist.workspace)->GetStart().y, 9, 1e-3) << "its only letter";
}

TEST(TypeTool, WithoutALineForItATextOnPathChangesNothing) {
    Typist typist(MatToolId::TextOnPath);
    WorkspaceCommandStep(typist.workspace, "Boxes", [](CRV_VexoPage& page) {
        for (const double x : {0, 200}) PageAddObject(page, MakeBox(x, 0, 96, 96));
    });
    WorkspaceUndo(typist.workspace);
    typist.Type(U"a");
    EXPECT_TRUE(typist.workspace.undo.CanRedo());
    EXPECT_EQ(typist.workspace.status_text, "Click a line for the text");
    WorkspaceRedo(typist.workspace);
    PageSelectAll(*typist.workspace.GetPage(), true);
    typist.Type(U"a");
    EXPECT_EQ(typist.workspace.undo.GetCount(), 1U);

    const ThingDrawer drawer(typist.workspace);
    CRV_VexoObject& photo = drawer.Add(drawer.Photo());
    typist.Type(U"a");
    EXPECT_EQ(typist.workspace.undo.GetCount(), 1U);
    EXPECT_FALSE(ObjectMakePathObject(photo, true));
    EXPECT_TRUE(ObjectTakesPart(photo)) << "it is printed as before";
}

TEST(TypeTool, BlanksBecomeNoObjects) {
    Typist typist;
    typist.Click(2, 3);
    typist.Type(U"a b");
    CRV_VexoPage& page = *typist.workspace.GetPage();
    PageUngroupSelection(page);
    EXPECT_EQ(page.layers.Front()->children.size(), 2U);
    PageSelectAll(page, true);
    SelectionSetSize(page.selection, false, 3, 2);
    CRV_Bounds cut = EmptyBounds;
    for (const CRV_VexoObject* const letter : PageCollectCutObjects(&page))
        BoundsExtend(cut, letter->bounds);
    EXPECT_NEAR(cut.Height(), 2 * InternalUnitsPerInch, 1e-3);
}

TEST(TypeTool, SettingsAreForAllTextsThatAreSelected) {
    Typist typist;
    for (const double y : {3.0, 6.0}) {
        typist.Click(2, y);
        typist.Type(U"H");
    }
    PageSelectAll(*typist.workspace.GetPage(), true);
    typist.tool->Start();  // Ctrl has lent another tool
    WorkspaceSetTextSize(typist.workspace, 2);
    for (CRV_VexoObject* const text : typist.workspace.GetPage()->selection.Objects())
        EXPECT_EQ(TextBehind(text)->GetLetter(0).GetSettings().size, 2);
    EXPECT_EQ(GetShownTextStyle(typist.workspace).settings.size, 2);
}

TEST(TypeTool, TheShownSettingsAreThoseOfTheNextLetter) {
    Typist typist;
    typist.Click(2, 3);
    typist.Type(U"n");
    typist.Click(2, 6);
    WorkspaceSetTextSize(typist.workspace, 2);
    typist.Type(U"n");
    const auto expect = [&](double size) {
        EXPECT_EQ(GetShownTextStyle(typist.workspace).settings.size, size);
        typist.Type(U"n");
        const CRV_VexoObjectGroupText& text = *GetEditedText(typist.workspace);
        for (int i = 0; i < text.CountLetters(); ++i)
            EXPECT_EQ(text.GetLetter(i).GetSettings().size, size);
    };
    typist.Click(2.1, 2.8);
    typist.Press(Keys::Delete);
    typist.Press(Keys::Backspace);
    ASSERT_FALSE(GetEditedText(typist.workspace));
    expect(1);
    CRV_VexoObject* const small = typist.workspace.GetPage()->selection.Objects().front();
    SelectionClear(typist.workspace.GetPage()->selection);
    expect(2);

    // Chosen in the list of layers.
    typist.workspace.Select({small});
    expect(1);
    WorkspaceSetTextSize(typist.workspace, 3);
    WorkspaceUpdateForSelection(typist.workspace);
    EXPECT_EQ(GetShownTextStyle(typist.workspace).settings.size, 3);
    WorkspaceSetTextSize(typist.workspace, 2);

    // The table of letters types with all tools.
    WorkspaceSelectTool(typist.workspace, MatToolId::Selection);
    typist.tool->Finish();
    typist.workspace.Select({small});
    expect(1);
    typist.workspace.Select({});
    expect(2);
}

// A text that was pulled, turned and mirrored, one in a column, one along an enlarged shape.
TEST(TypeTool, SizesAndOffsetsAreThoseOnTheMat) {
    Typist typist;
    CRV_VexoPage& page = *typist.workspace.GetPage();
    const auto write = [&](MatToolId id, double x, double y) -> CRV_VexoObject& {
        Typist& t = typist;
        t.workspace.tool = id;
        t.tool = std::make_unique<TypeTool>(t.workspace, t.drag, id);
        t.tool->Start();
        t.Click(x, y);
        t.Type(U"HH");
        return *page.selection.Objects().front();
    };
    typist.workspace.AddBox("box", 6, 6, 4);
    CRV_VexoObject& plain = write(MatToolId::Type, 1, 2);
    CRV_VexoObject& pulled = write(MatToolId::Type, 1, 5);
    pulled.Scale(3, 0.5);
    pulled.FlipHorizontal();
    pulled.RotateBy(30);
    CRV_VexoObject& column = write(MatToolId::VerticalType, 5, 2);
    column.Scale(2, 0.7);
    CRV_VexoObject& on_path = write(MatToolId::TextOnPath, 7, 6.01);
    on_path.Scale(1.5, 1.5);
    const auto shown = [&] { return GetShownTextStyle(typist.workspace); };
    const ObjectList all{&plain, &pulled, &column, &on_path};

    typist.workspace.tool = MatToolId::Selection;
    typist.workspace.Select({&pulled});
    EXPECT_NEAR(shown().settings.size, 0.5, 1e-6);
    typist.workspace.Select({&plain, &pulled, &column, &on_path});
    EXPECT_TRUE(shown().mixed.size);
    WorkspaceSetTextSize(typist.workspace, 0.4);
    SelectionSetTextVerticalOffset(page.selection, 0.1, true);
    EXPECT_FALSE(shown().mixed.size || shown().mixed.vertical_offset);
    EXPECT_NEAR(shown().settings.size, 0.4, 1e-6);
    EXPECT_NEAR(shown().settings.vertical_offset, 0.1, 1e-6);
    for (CRV_VexoObject* const object : all) {
        const CRV_VexoObjectGroupText& text = *TextBehind(object);
        const CaretLine edge = text.GetLetter(0).GetCellEdge(true);
        const bool vertical = text.GetSubtype() == TextSubtype::Vertical;
        // A letter in a column has its edge above it.
        const double height = vertical ? text.GetLetter(1).GetCellEdge(true).from.y - edge.from.y
                                       : VectorLength(edge.to - edge.from);
        EXPECT_NEAR(height, 0.4 * InternalUnitsPerInch, 0.01) << text.MakeNameFromText();
    }

    SelectionClear(page.selection);
    SelectionAddMarked(page.selection, pulled);
    GatherTextStyle(typist.workspace);
    typist.Type(U"H");
    CRV_VexoObjectGroupText& text = *TextBehind(&pulled);
    EXPECT_NEAR(text.GetLetter(2).GetSettings().size, text.GetLetter(0).GetSettings().size, 1e-6)
        << "the next letter is like the others";
}

TEST(TypeTool, TheStartOnAnEnlargedShapeIsMeasuredOnTheMat) {
    Typist typist(MatToolId::TextOnPath);
    typist.workspace.AddBox("box", 1, 1, 3);
    typist.Click(1.5, 1.01);
    typist.Type(U"H");
    CRV_VexoSelection& selection = typist.workspace.GetPage()->selection;
    selection.Objects().front()->Scale(2, 2);
    EXPECT_NEAR(SelectionGetTextStartLength(selection), 1 * InternalUnitsPerInch, 0.05);
    const CRV_VexoObjectGlyph& letter = GetEditedText(typist.workspace)->GetLetter(0);
    const double before = letter.GetX();
    EXPECT_TRUE(SelectionSetTextStartLength(selection, 2 * InternalUnitsPerInch));
    EXPECT_NEAR(letter.GetX(), before + 1, 0.01);
    const CRV_VexoObjectGroupText& text = *GetEditedText(typist.workspace);
    EXPECT_NEAR(text.GetStart().x, 4, 0.01);
    selection.Objects().front()->BakeTransformTree();
    EXPECT_NEAR(text.GetStart().x, 4, 0.01);
}

TEST(TypeTool, TellsWhichLettersAreMissingUntilTheTextIsLeft) {
    Typist typist;
    OpenWorkspace& workspace = typist.workspace;
    const auto shown = [&] { return workspace.GetShownStatusText(); };
    workspace.fonts.AddInstalledFonts();
    WorkspaceSelectTool(workspace, MatToolId::Type);
    typist.Click(2, 3);
    WorkspaceSelectFont(workspace, CRV_VexoFont("DejaVu Sans"));
    typist.Type(U"\U0010FFFDa\u2713b");
    EXPECT_EQ(shown(), "This font has no letter \U0010FFFD") << "also behind the next letters";
    typist.Click(2, 6);
    EXPECT_EQ(shown(), "Type Tool");

    WorkspaceSelectTool(workspace, MatToolId::Selection);
    PageSelectAll(*workspace.GetPage(), true);
    WorkspaceSelectFont(workspace, CRV_VexoFont("Liberation Sans"));
    EXPECT_EQ(shown(), "This font has no letter \u2713");
    WorkspaceUndo(workspace);
    EXPECT_EQ(shown(), "Selection Tool");
    WorkspaceRedo(workspace);
    EXPECT_EQ(shown(), "This font has no letter \u2713");
    workspace.Select({});
    EXPECT_EQ(shown(), "Selection Tool");
    for (int step = 0; step < 2; ++step) WorkspaceUndo(workspace);
    EXPECT_EQ(shown(), "Selection Tool") << "the text was left before";
}
