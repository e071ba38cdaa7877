#include "panels/properties/properties_panel.h"

#include <gmock/gmock.h>

#include <QLineEdit>
#include <QStyleOptionFrame>
#include <QTest>
#include <algorithm>
#include <random>

#include "document/object/group.h"
#include "document/page/page_commands.h"
#include "document/page/selection_style.h"
#include "document/project/project_file.h"
#include "document/project/ruler_units.h"
#include "document/style/line_style_library.h"
#include "document/style/pen_library.h"
#include "foundation/number_text.h"
#include "geometry/engine_object.h"
#include "objects/pictures/image_object.h"
#include "objects/special_objects.h"
#include "objects/text/text.h"
#include "platform/windows/native_windows.h"
#include "tests/document/project_text.h"
#include "tests/window_driver.h"
#include "tests/workspace/open_workspace.h"
#include "workspace/app_settings.h"
#include "workspace/undo/edit_command.h"

namespace {

constexpr int kX = 3501, kY = 3502, kWidth = 3503, kHeight = 3504, kKeep = 3505;
constexpr int kRotateType = 3506, kAngle = 3507;
constexpr int kFill = 3521, kStroke = 3523, kLineStyle = 3525, kCutType = 3526, kStyle = 3527,
              kShadowSize = 3529, kWeld = 3530;
constexpr int kName = 3586;

class PropertiesPanelTest : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        CreateLineStyleLibrary();
        LineStyleLibraryLoadDefaults(*GetLineStyleLibrary());
        CreatePenLibrary();
        workspace_.document.units = MatUnits::Inches;
        panel_ = std::make_unique<CRV_VexoPropertiesDialog>(workspace_);
        ASSERT_TRUE(panel_->Open(nullptr));
        panel_->Show(true);
        SetWindowPos(Window(), nullptr, 0, 0, 288, 478, SWP_NOMOVE);
        Run(Window());
    }
    void TearDown() override {
        panel_.reset();
        DestroyPenLibrary();
        LineStyleLibraryDestroyAll();
        WindowTest::TearDown();
    }

    [[nodiscard]] HWND Window() const { return panel_->GetHandle(); }
    [[nodiscard]] HWND Field(int id) const { return ShownControl(Window(), id); }
    [[nodiscard]] std::string Shown(int id) const { return WindowText(Field(id)); }
    [[nodiscard]] std::vector<std::string> ShownBox() const {
        return {Shown(kX), Shown(kY), Shown(kWidth), Shown(kHeight)};
    }

    // The field is left with the key.
    void Enter(int id, const char* text, Qt::Key key = Qt::Key_Tab) {
        StartTyping(id, text);
        Key(Window(), key);
        Run(Window());
    }
    void StartTyping(int id, const char* text) {
        SetFocus(Field(id));
        SendMessageA(Field(id), EM_SETSEL, 0, -1);
        Type(Window(), text);
        Run(Window());
    }
    void Choose(int list, int place) {
        SendMessageA(Field(list), CB_SETCURSEL, static_cast<WPARAM>(place), 0);
        SendMessageA(GetParent(Field(list)), WM_COMMAND, MAKEWPARAM(list, CBN_SELCHANGE),
                     reinterpret_cast<LPARAM>(Field(list)));
        Run(Window());
    }
    [[nodiscard]] std::string Text() const { return ProjectText(workspace_.document); }

    OpenWorkspace workspace_;
    std::unique_ptr<CRV_VexoPropertiesDialog> panel_;
};

using ::testing::ElementsAre;

TEST_F(PropertiesPanelTest, FourNumbersTypedAheadAreFourStepsAndGiveThatBox) {
    workspace_.document.units = MatUnits::Millimetres;
    CRV_VexoObject& box = workspace_.AddBox("a", 1, 1.5, 2);
    box.keep_aspect_ratio = false;
    workspace_.Select({&box});
    const std::string before = Text();
    SetFocus(Field(kX));
    SendMessageA(Field(kX), EM_SETSEL, 0, -1);
    // All at once, as while the program was busy.
    for (const char* const number : {"25", "40", "50", "30,5"}) {
        Type(Window(), number);
        Key(Window(), Qt::Key_Tab);
    }
    Run(Window());
    EXPECT_THAT(ShownBox(), ElementsAre("25.00", "40.00", "50.00", "30.50"));
    EXPECT_NEAR(box.GetX() * 25.4, 25, 1e-9);
    EXPECT_NEAR(box.GetY() * 25.4, 40, 1e-9);
    EXPECT_NEAR(box.GetWidth() * 25.4, 50, 1e-9);
    EXPECT_NEAR(box.GetHeight() * 25.4, 30.5, 1e-9);
    EXPECT_EQ(workspace_.undo.GetCount(), 4U);
    for (int step = 0; step < 4; ++step) WorkspaceUndo(workspace_);
    EXPECT_EQ(Text(), before);
}

TEST_F(PropertiesPanelTest, TypedSizesHoldWhereShadowsAreBuiltAnewForThem) {
    constexpr double kNear = 0.0005;
    EnterPathEngine();
    CRV_VexoObject& box = workspace_.AddBox("box", 1, 1, 2);
    CRV_VexoObject& turned = workspace_.AddBox("turned", 4, 2, 1);
    CRV_VexoObject& plain = workspace_.AddBox("plain", 2, 5, 1);
    turned.SetRotationCenter(4.5, 2.5);
    turned.RotateBy(30);
    turned.FlipHorizontal();
    for (CRV_VexoObject* const object : {&box, &turned}) {
        object->SetStyle(ObjectStyle::Shadow, true);
        object->SetShadowLength(0.25);
    }
    CRV_VexoSelection& selection = workspace_.GetPage()->selection;
    for (const bool keep : {false, true}) {
        for (const auto& objects : {ObjectList{&box}, {&turned}, {&box, &turned, &plain}}) {
            SelectionClear(selection);
            for (CRV_VexoObject* const object : objects) SelectionAddMarked(selection, *object);
            SelectionSetKeepAspectRatio(selection, keep);
            WorkspaceUpdateForSelection(workspace_);
            Run(Window());
            double x = 0, y = 0, height = 0, now_x = 0, now_y = 0, width = 0, now_height = 0;
            SelectionGetPosition(selection, x, y);
            SelectionGetSize(selection, width, height);
            Enter(kWidth, "6.5");
            SelectionGetSize(selection, width, now_height);
            SelectionGetPosition(selection, now_x, now_y);
            EXPECT_NEAR(width, 6.5, kNear) << objects.size();
            EXPECT_NEAR(now_x, x, kNear);
            EXPECT_NEAR(now_y, y, kNear);
            EXPECT_TRUE(keep || std::abs(now_height - height) < kNear);
            Enter(kHeight, "1.25");
            SelectionGetSize(selection, width, height);
            EXPECT_NEAR(height, 1.25, kNear) << objects.size();
            EXPECT_TRUE(keep || std::abs(width - 6.5) < kNear);
        }
    }
}

TEST_F(PropertiesPanelTest, WhatIsImpossibleLeavesTheOldValue) {
    CRV_VexoObject& box = workspace_.AddBox("a", 1, 1.5, 2);
    workspace_.Select({&box});
    struct Case {
        int field;
        const char* typed;
    };
    for (const Case& test : {Case{kWidth, "0"}, Case{kWidth, "0.004"}, Case{kX, "."},
                             Case{kHeight, "99999999"}, Case{kY, "-"}, Case{kAngle, "9999"}}) {
        Enter(test.field, test.typed);
        EXPECT_THAT(ShownBox(), ElementsAre("1.000", "1.500", "2.000", "2.000")) << test.typed;
    }
    SetFocus(Field(kX));
    SendMessageA(Field(kX), EM_SETSEL, 0, -1);
    Key(Window(), Qt::Key_Delete);
    Key(Window(), Qt::Key_Return);
    Run(Window());
    EXPECT_EQ(Shown(kX), "1.000");
    EXPECT_EQ(GetFocus(), Field(kY));
    Enter(kX, "7", Qt::Key_Escape);
    EXPECT_EQ(Shown(kX), "1.000");
    EXPECT_FALSE(workspace_.undo.CanUndo());
}

TEST_F(PropertiesPanelTest, TheSamePlaceOnceMoreIsNoStep) {
    CRV_VexoObject& box = workspace_.AddBox("box", 2, 2);
    box.SetRotationCenter(2.5, 2.5);
    box.RotateBy(33);
    workspace_.Select({&box});
    for (int times = 0; times < 3; ++times) {
        Enter(kX, "1.1");
        Enter(kY, "2.3");
        EXPECT_EQ(workspace_.undo.GetCount(), 2U);
    }
}

TEST_F(PropertiesPanelTest, AligningWhatIsAlignedIsNoStep) {
    constexpr int kFirst = 3591, kLast = 3596;
    for (double size = 0.3; size < 2; size += 0.37) {
        CRV_VexoObject& box = workspace_.AddBox("box", 2, 2, size);
        box.RotateBy(33);
        workspace_.Select({&box});
        for (int button = kFirst; button <= kLast; ++button) {
            const auto align = [&] {
                Click(Field(button));
                Run(Window());
                return workspace_.undo.GetCount();
            };
            const std::size_t steps = align();
            EXPECT_EQ(align(), steps) << button << " for " << size;
        }
    }
}

TEST_F(PropertiesPanelTest, NothingHasNoSign) {
    workspace_.Select({&workspace_.AddBox("box", -1e-7, -0.01)});
    Run(Window());
    EXPECT_THAT(ShownBox(), ElementsAre("0.000", "-0.010", "1.000", "1.000"));
}

TEST_F(PropertiesPanelTest, WhatWasTypedReachesTheObjectsOfThatMomentOnce) {
    CRV_VexoObject& first = workspace_.AddBox("a", 1, 1);
    CRV_VexoObject& second = workspace_.AddBox("b", 4, 4);
    struct Case {
        const char* name;
        std::function<void()> action;
        std::size_t steps;
    };
    const Case cases[] = {
        {"another control", [&] { SetFocus(Field(kWeld)); }, 1},
        {"a command", [&] { workspace_.commands.Run(workspace_, CommandId::SelectAll); }, 1},
        {"a command that changes no object",
         [&] { workspace_.commands.Run(workspace_, CommandId::RulerMillimetres); }, 1},
        {"a save, a cut, the end", [&] { workspace_.FinishWork(); }, 1},
        {"another control, after the values were shown again",
         [&] {
             workspace_.Refresh(WorkspacePart::Properties);
             Run(Window());
             SetFocus(Field(kWeld));
         },
         1},
        {"a step",
         [&] {
             WorkspaceCommandStep(workspace_, "Delete",
                                  [](CRV_VexoPage& page) { PageDeleteSelection(page); });
         },
         2},
        {"Undo", [&] { workspace_.commands.Run(workspace_, CommandId::Undo); }, 1},
    };
    for (const Case& test : cases) {
        workspace_.document.units = MatUnits::Inches;
        workspace_.undo.Clear();
        CRV_VexoObject& object = workspace_.AddBox("c", 1, 1);
        workspace_.Select({&object});
        Run(Window());
        StartTyping(kX, "3");
        EXPECT_FALSE(workspace_.undo.CanUndo());
        test.action();
        Run(Window());
        EXPECT_EQ(workspace_.undo.GetCount(), test.steps) << test.name;
        while (workspace_.undo.CanUndo()) WorkspaceUndo(workspace_);
        ASSERT_TRUE(workspace_.undo.CanRedo()) << test.name;
        WorkspaceRedo(workspace_);
        const CRV_VexoObject& moved = *workspace_.GetPage()->layers.Back()->Objects().front();
        EXPECT_EQ(moved.GetX(), 3) << test.name;
    }
    EXPECT_EQ(first.GetX(), 1);
    EXPECT_EQ(second.GetX(), 4);
}

TEST_F(PropertiesPanelTest, AHeldArrowIsOneStep) {
    constexpr double kNearlyTooHigh = 780'000;  // two steps of the width are possible, no third
    for (const double height : {1.0, kNearlyTooHigh}) {
        CRV_VexoObject& box = workspace_.AddBox("a", 1, 0);
        box.SetSize(1, height);
        box.keep_aspect_ratio = true;
        workspace_.Select({&box});
        const std::string before = Text();
        RECT size;
        GetClientRect(Field(kWidth), &size);
        const QPoint up(size.right - 6, 5);
        Press(Field(kWidth), up);
        for (int wait = 0; wait < 60 && box.GetWidth() < 1.15; ++wait) {
            QTest::qWait(20);
            Run(Window());
        }
        Release(Field(kWidth), up);
        Run(Window());
        EXPECT_GT(box.GetWidth(), 1.15);
        EXPECT_EQ(workspace_.undo.GetCount(), 1U);
        WorkspaceUndo(workspace_);
        EXPECT_EQ(Text(), before);
    }
}

TEST_F(PropertiesPanelTest, ProportionsCornerAndDirection) {
    CRV_VexoObject& box = workspace_.AddBox("a", 1, 1, 2);
    box.keep_aspect_ratio = true;
    workspace_.Select({&box});
    Enter(kHeight, "3");
    EXPECT_THAT(ShownBox(), ElementsAre("1.000", "1.000", "3.000", "3.000"));
    Click(Field(kKeep));
    Run(Window());
    Enter(kWidth, "4");
    EXPECT_THAT(ShownBox(), ElementsAre("1.000", "1.000", "4.000", "3.000"));

    // Clockwise: the top left corner becomes the top right one.
    const CRV_Point corner = Places(box).front();
    Enter(kAngle, "90");
    EXPECT_EQ(Shown(kAngle), "0");
    EXPECT_THAT(ShownBox(), ElementsAre("1.500", "0.500", "3.000", "4.000"));
    EXPECT_NEAR(corner.x, 96, 1e-6);
    EXPECT_NEAR(Places(box).front().x, 4.5 * 96, 1e-6);
    Choose(kRotateType, 1);
    Enter(kAngle, "45");
    EXPECT_EQ(box.rotate_type, RotateType::Skew);
    EXPECT_GT(box.GetWidth() + box.GetHeight(), 7.5);
}

TEST_F(PropertiesPanelTest, ANameThatSticksOutIsCentredOnItsCard) {
    constexpr int kAlignCentre = 3592, kAlignMiddle = 3595;
    const auto align = [&] {
        for (const int button : {kAlignCentre, kAlignMiddle}) Click(Field(button));
        Run(Window());
    };
    CRV_VexoObject& card = workspace_.AddBox("card", 2, 2, 2);
    CRV_VexoObject& name = workspace_.AddBox("name", 2.5, 3, 1);
    name.SetSize(3, 0.5);
    for (const ObjectList& clicked : {ObjectList{&card, &name}, {&name, &card}}) {
        name.SetPosition(2.5, 3);
        workspace_.Select({clicked[0], clicked[1]});
        align();
        EXPECT_NEAR(card.GetX(), 2, 1e-9);
        EXPECT_NEAR(card.GetY(), 2, 1e-9);
        EXPECT_NEAR(name.GetX(), 1.5, 1e-9);
        EXPECT_NEAR(name.GetY(), 2.75, 1e-9);
    }
    PageGroupSelection(*workspace_.GetPage(), false);
    SelectionMoveTo(workspace_.GetPage()->selection, 2, 4);
    workspace_.Select({&card, &name});
    const std::size_t steps = workspace_.undo.GetCount();
    align();
    EXPECT_EQ(workspace_.undo.GetCount(), steps) << "nothing has moved";

    CRV_VexoObject& other = workspace_.AddBox("other", 5, 2, 2);
    workspace_.Select({&card, &other});
    align();
    EXPECT_NEAR(card.GetX(), other.GetX(), 1e-9);
    EXPECT_GT(card.GetX(), 3) << "of two cards none is the largest";
}

TEST_F(PropertiesPanelTest, AColumnOfCardsStaysWhereItIsUnderLongNames) {
    constexpr int kAlignCentre = 3592;
    EnterSpecialObjects();
    const auto add_card = [&](double y) {
        CRV_VexoObject* const card = &workspace_.AddBox("card", 1, y, 1);
        PageDeselectAll(*workspace_.GetPage());
        for (const char32_t letter : {U'm', U'm', U'm'}) WorkspaceTypeCharacter(workspace_, letter);
        CRV_VexoObject* const name = GetEditedText(workspace_);
        name->SetPosition(1.1, y + 0.1);
        return std::pair(card, name);
    };
    const auto [upper, upper_name] = add_card(1);
    const auto [lower, lower_name] = add_card(3);
    ASSERT_GT(lower_name->GetWidth() * lower_name->GetHeight(), 1) << "larger than its card";

    workspace_.Select({upper_name, upper, lower, lower_name});
    Click(Field(kAlignCentre));
    Run(Window());
    for (const CRV_VexoObject* const object : {upper, upper_name, lower, lower_name})
        EXPECT_NEAR(object->GetCenter().x, 1.5, 1e-9);

    lower_name->SetPosition(lower_name->GetX() + 1, 3);
    workspace_.Select({upper_name, lower_name});
    Click(Field(kAlignCentre));
    Run(Window());
    for (const CRV_VexoObject* const name : {upper_name, lower_name})
        EXPECT_NEAR(name->GetCenter().x, 2, 1e-9) << "without a card";
}

TEST_F(PropertiesPanelTest, WithoutSelectionFillAndStrokeAreThoseOfTheNextObject) {
    workspace_.property_sections = PropertySections::AppearanceAndText;
    workspace_.Refresh(WorkspacePart::Properties);
    Run(Window());
    Choose(kFill, 0);
    EXPECT_EQ(workspace_.document.appearance.fill_type, FillType::None);
    EXPECT_FALSE(IsWindowEnabled(Field(kCutType)));
    EXPECT_FALSE(workspace_.undo.CanUndo());
    CRV_VexoObject& box = workspace_.AddBox("a", 1, 1);
    workspace_.Select({&box});
    Run(Window());
    Choose(kStroke, 0);
    EXPECT_EQ(box.appearance.stroke_type, StrokeType::None);
    EXPECT_EQ(workspace_.document.appearance.stroke_type, StrokeType::None);
    EXPECT_EQ(*workspace_.undo.GetUndoLabel(), "Stroke");
}

TEST_F(PropertiesPanelTest, ALatticeFollowsTheShadowThatItsObjectGets) {
    EnterPathEngine();
    CRV_VexoObject& box = workspace_.AddBox("box", 2, 2, 2);
    const CRV_VexoLatticeSettings strips;
    box.SetLatticeSettings(&strips, true);
    workspace_.Select({&box});
    // Undo brings another object in its place.
    const auto width = [&] {
        const CRV_VexoObject& object = *workspace_.GetPage()->layers.Front()->Objects().front();
        return object.decorations.lattice_object->bounds.Width() / 96;
    };
    EXPECT_NEAR(width(), 2, 0.01);
    Choose(kStyle, 1);
    Enter(kShadowSize, "0.25");
    EXPECT_NEAR(width(), 2.5, 0.02);
    Choose(kStyle, 0);
    EXPECT_NEAR(width(), 2, 0.01);
    WorkspaceUndo(workspace_);
    EXPECT_NEAR(width(), 2.5, 0.02);
}

TEST_F(PropertiesPanelTest, APenThatThisComputerLacksShowsItsColor) {
    constexpr ObjectColor kRed = 0x0000FF;
    CRV_VexoObject& box = workspace_.AddBox("a", 1, 1);
    box.SetStrokeType(StrokeType::Pen);
    box.SetStrokeColor(kRed);
    workspace_.Select({&box});
    Run(Window());
    const HWND button = Field(3524);
    RECT size;
    GetClientRect(button, &size);
    EXPECT_EQ(ShownColor(button, {size.right / 2, size.bottom / 2}), kRed);
}

TEST_F(PropertiesPanelTest, TheEyedropperShowsWhatItIsOver) {
    CRV_VexoObject& box = workspace_.AddBox("a", 1, 1);
    CRV_VexoObject& sample = workspace_.AddBox("b", 3, 1);
    sample.SetFillType(FillType::None);
    sample.SetStrokeType(StrokeType::None);
    workspace_.Select({&box});
    const auto shown = [&](const CRV_VexoObject* object, bool stroke) {
        workspace_.sample = {object, stroke};
        workspace_.Refresh(WorkspacePart::Properties);
        return Shown(kFill) + ' ' + Shown(kStroke);
    };
    EXPECT_EQ(shown(&sample, false), "None Color");
    EXPECT_EQ(shown(&sample, true), "Color None");
    EXPECT_EQ(shown(nullptr, false), "Color Color");
}

TEST_F(PropertiesPanelTest, TabBringsFieldsIntoSight) {
    workspace_.Select({&workspace_.AddBox("a", 1, 1)});
    SetWindowPos(Window(), nullptr, 0, 0, 288, 150, SWP_NOMOVE);
    Run(Window());
    SetFocus(Field(kX));
    RECT panel, field;
    GetWindowRect(Window(), &panel);
    for (int i = 0; i < 25; ++i) {
        Key(Window(), Qt::Key_Tab);
        Run(Window());
        GetWindowRect(GetFocus(), &field);
        EXPECT_GE(field.top, panel.top) << i;
        EXPECT_LE(field.bottom, panel.bottom) << i;
    }
}

TEST_F(PropertiesPanelTest, FieldsShowTheLongestNumbersWhole) {
    constexpr double kLargestMat = 72;  // inches
    constexpr int kShadow = 3529, kZoom = 3585;
    constexpr int kLetterSize = 3711, kLetterWidth = 3712, kTracking = 3713, kOffset = 3714,
                  kTurn = 3715, kSlant = 3716, kStart = 3710;
    const auto expect_room = [&](int id, const std::string& number) {
        ASSERT_NE(Field(id), nullptr) << id;
        auto* const field = qobject_cast<QLineEdit*>(NativeWidget(Field(id)));
        ASSERT_NE(field, nullptr) << id;
        constexpr int kInnerMargins = 4, kCaret = 1;  // that Qt leaves around the text
        QStyleOptionFrame frame;
        frame.initFrom(field);
        frame.lineWidth = field->style()->pixelMetric(QStyle::PM_DefaultFrameWidth, &frame, field);
        const int room =
            field->style()->subElementRect(QStyle::SE_LineEditContents, &frame, field).width() -
            field->textMargins().left() - field->textMargins().right() - kInnerMargins;
        EXPECT_LE(field->fontMetrics().horizontalAdvance(QString::fromStdString(number)) + kCaret,
                  room)
            << id << ' ' << number;
    };
    for (const MatUnits units : {MatUnits::Inches, MatUnits::Centimetres, MatUnits::Millimetres}) {
        workspace_.document.units = units;
        const std::string length =
            FixedToText(kLargestMat * UnitsPerInch(units), LengthDecimals(units));
        workspace_.property_sections = PropertySections::PositionAndAppearance;
        workspace_.Refresh(WorkspacePart::All);
        Run(Window());
        for (const int id : {kX, kY}) expect_room(id, '-' + length);
        for (const int id : {kWidth, kHeight}) expect_room(id, length);
        expect_room(kAngle, "-359.5");
        expect_room(kShadow, FixedToText(10 * UnitsPerInch(units), LengthDecimals(units)));
        workspace_.property_sections = PropertySections::AppearanceAndText;
        workspace_.Refresh(WorkspacePart::All);
        Run(Window());
        for (const int id : {kLetterSize, kStart}) expect_room(id, length);
        expect_room(kOffset, '-' + length);
        for (const int id : {kLetterWidth, kTracking}) expect_room(id, "10000.0");
        for (const int id : {kTurn, kSlant}) expect_room(id, "-360.0");
        workspace_.property_sections = PropertySections::DocumentAndPage;
        workspace_.Refresh(WorkspacePart::All);
        Run(Window());
        expect_room(kZoom, "10000");
    }
}

TEST_F(PropertiesPanelTest, ThePageHasItsNameHere) {
    Enter(kName, "Ωmega & Söhne", Qt::Key_Return);
    EXPECT_EQ(workspace_.undo.GetCount(), 1U);
    EXPECT_EQ(*workspace_.undo.GetUndoLabel(), "Name");
}

// ---- whatever is selected

class RandomSelections : public PropertiesPanelTest {
protected:
    void MakeObject() {
        CRV_VexoObject* object = nullptr;
        if (Any(4) == 0) {
            auto line = std::make_unique<CRV_VexoObjectShape>();
            line->PathReset();
            ObjectMoveTo(*line, 96, 96);
            line->PathLineTo(Any(2) ? 96 : 300, 200);
            ObjectFinishPaths(*line);
            object = PageAddObject(*workspace_.GetPage(), std::move(line))->Objects().front().get();
        } else {
            object = &workspace_.AddBox("box", 1 + Any(5), 1 + Any(5), 1 + Any(3));
        }
        object->SetFillType(Any(3) ? FillType::Color : FillType::None);
        object->SetStrokeType(Any(3) ? StrokeType::Color : StrokeType::None);
        object->SetCutDrawType(Any(3) ? CutDrawType::Cut : static_cast<CutDrawType>(Any(5)));
        object->SetWeld(Any(4) == 0);
        object->SetKeepAspectRatio(Any(3) != 0);
        object->SetRotateType(Any(4) ? RotateType::Angle : RotateType::Skew);
        if (Any(3) == 0) object->SetDashPattern(GetLineStyleLibrary()->styles[1 + Any(5)].get());
        if (Any(4) == 0) object->SetStyle(ObjectStyle::Shadow, true);
    }
    unsigned Any(unsigned count) { return static_cast<unsigned>(random_() % count); }

    // The place in a list, -1 for objects that differ.
    template <class Value, class Get>
    void ExpectPlace(int list, Get&& get, std::initializer_list<Value> values) {
        std::vector<CRV_VexoObject*> leaves;
        for (CRV_VexoObject* const object : workspace_.GetPage()->selection.Objects())
            ObjectCollectLeaves(*object, leaves);
        const Value first = get(*leaves.front());
        const bool same = std::ranges::all_of(
            leaves, [&](const CRV_VexoObject* leaf) { return get(*leaf) == first; });
        const auto place = std::ranges::find(values, first) - values.begin();
        const auto shown = SendMessageA(Field(list), CB_GETCURSEL, 0, 0);
        EXPECT_EQ(shown, same ? place : -1)
            << list << ' ' << leaves.size() << " leaves of "
            << workspace_.GetPage()->selection.Objects().size() << ", "
            << SendMessageA(Field(list), CB_GETCOUNT, 0, 0) << " entries";
    }
    template <class Get>
    void ExpectCheck(int box, Get&& get) {
        std::vector<CRV_VexoObject*> leaves;
        for (CRV_VexoObject* const object : workspace_.GetPage()->selection.Objects())
            ObjectCollectLeaves(*object, leaves);
        const auto on = std::ranges::count_if(leaves, get);
        const auto all = static_cast<std::ptrdiff_t>(leaves.size());
        const UINT expected = on == 0 ? BST_UNCHECKED : on == all ? BST_CHECKED : BST_INDETERMINATE;
        EXPECT_EQ(static_cast<UINT>(SendMessageA(Field(box), BM_GETCHECK, 0, 0)), expected) << box;
    }

    std::mt19937 random_{7};
};

TEST_F(RandomSelections, ShowTheSameAfterSavingAndOpening) {
    const std::string path = workspace_.undo.GetFolder() + "/shown.vexd3";
    const auto shown = [&] {
        PageSelectAll(*workspace_.GetPage(), true);
        WorkspaceUpdateForSelection(workspace_);
        Run(Window());
        std::vector<std::string> values;
        for (const int id :
             {kX, kY, kWidth, kHeight, kFill, kStroke, kCutType, kStyle, kRotateType, kShadowSize})
            values.push_back(Shown(id));
        for (const int id : {kKeep, kWeld})
            values.push_back(std::to_string(SendMessageA(Field(id), BM_GETCHECK, 0, 0)));
        values.push_back(std::to_string(SendMessageA(Field(kLineStyle), CB_GETCURSEL, 0, 0)));
        return values;
    };
    for (int round = 0; round < 10; ++round) {
        PageSelectAll(*workspace_.GetPage(), true);
        PageDeleteSelection(*workspace_.GetPage());
        for (unsigned count = 1 + Any(2); count > 0; --count) MakeObject();
        PageSelectAll(*workspace_.GetPage(), true);
        // Scored lines don't survive.
        SelectionSetCutDrawType(workspace_.GetPage()->selection,
                                Any(2) ? CutDrawType::Draw : CutDrawType::PrintCutCut);
        const std::vector<std::string> before = shown();
        CRV_VexoVexd file;
        ASSERT_TRUE(WriteProjectFile(workspace_.document, file, path));
        ASSERT_TRUE(ReadProjectFile(file, workspace_.document, path, 0));
        workspace_.DocumentReplaced();
        EXPECT_EQ(shown(), before);
    }
}

TEST_F(RandomSelections, FieldsTellWhatAllShareAndTabChangesNothing) {
    for (int round = 0; round < 25; ++round) {
        PageSelectAll(*workspace_.GetPage(), true);
        PageDeleteSelection(*workspace_.GetPage());
        for (unsigned count = 2 + Any(5); count > 0; --count) MakeObject();
        for (int nested = 0; nested < 2; ++nested) {
            SelectionClear(workspace_.GetPage()->selection);
            for (const auto& layer : workspace_.GetPage()->layers)
                for (const auto& object : layer->Objects())
                    if (Any(2)) SelectionAddMarked(workspace_.GetPage()->selection, *object);
            if (workspace_.GetPage()->selection.Objects().size() > 1)
                PageGroupSelection(*workspace_.GetPage(), false);
        }
        if (workspace_.GetPage()->selection.Objects().empty())
            PageSelectAll(*workspace_.GetPage(), true);
        WorkspaceUpdateForSelection(workspace_);
        Run(Window());

        ExpectPlace(kFill, [](const auto& object) { return object.appearance.fill_type; },
                    {FillType::None, FillType::Color});
        ExpectPlace(kStroke, [](const auto& object) { return object.appearance.stroke_type; },
                    {StrokeType::None, StrokeType::Color});
        ExpectPlace(kCutType, [](const auto& object) { return object.appearance.cutdraw_type; },
                    {CutDrawType::Cut, CutDrawType::Draw, CutDrawType::PrintCutCut,
                     CutDrawType::PrintCutPrint, CutDrawType::Score});
        ExpectPlace(kStyle, [](const auto& object) { return object.appearance.style; },
                    {ObjectStyle::Normal, ObjectStyle::Shadow});
        ExpectPlace(kRotateType, [](const auto& object) { return object.rotate_type; },
                    {RotateType::Angle, RotateType::Skew});
        const auto& styles = GetLineStyleLibrary()->styles;
        ExpectPlace<const CRV_VexoLineStyle*>(
            kLineStyle, [](const auto& object) { return object.appearance.dash_pattern; },
            {nullptr, styles[1].get(), styles[2].get(), styles[3].get(), styles[4].get(),
             styles[5].get()});
        ExpectCheck(kWeld, [](const CRV_VexoObject* leaf) { return leaf->weld; });
        ExpectCheck(kKeep, [](const CRV_VexoObject* leaf) { return leaf->keep_aspect_ratio; });

        workspace_.undo.Clear();
        const std::string before = Text();
        SetFocus(Field(kX));
        for (int field = 0; field < 30; ++field) Key(Window(), Qt::Key_Tab);
        Run(Window());
        EXPECT_EQ(Text(), before);
        EXPECT_EQ(workspace_.undo.GetCount(), 0U);
        if (HasFailure()) break;
    }
}

}  // namespace

TEST_F(PropertiesPanelTest, TheLineUnderATextHasNoSay) {
    EnterPathEngine();
    EnterSpecialObjects();
    CRV_VexoObject& line = workspace_.AddBox("line", 1, 1, 3);
    line.SetFillType(FillType::None);
    line.SetCutDrawType(CutDrawType::Draw);
    workspace_.Select({&line});
    workspace_.tool = MatToolId::TextOnPath;
    WorkspaceTypeCharacter(workspace_, U'A');
    workspace_.tool = MatToolId::Selection;
    workspace_.property_sections = PropertySections::PositionAppearanceAndText;
    PageSelectAll(*workspace_.GetPage(), true);
    WorkspaceUpdateForSelection(workspace_);
    Run(Window());
    ASSERT_TRUE(SelectionIsAllTextOnPath(workspace_.GetPage()->selection));
    EXPECT_EQ(Shown(kFill), "Color");
    EXPECT_EQ(Shown(kCutType), "Cut");
    Choose(kStyle, 1);
    EXPECT_EQ(Shown(kStyle), "Shadow");
    Enter(kShadowSize, "0.25");
    EXPECT_EQ(Shown(kShadowSize), "0.250");

    // A photo can't have one, so it has no say.
    PageAddObject(*workspace_.GetPage(), std::make_unique<CRV_VexoObjectImage>());
    PageSelectAll(*workspace_.GetPage(), true);
    WorkspaceUpdateForSelection(workspace_);
    Run(Window());
    EXPECT_EQ(Shown(kStyle), "Shadow");
    EXPECT_EQ(Shown(kShadowSize), "0.250");
}

TEST_F(PropertiesPanelTest, SettingsReachTheTextOrTheNextLetter) {
    constexpr int kSize = 3711, kWide = 3712, kBold = 3707;
    EnterSpecialObjects();
    const auto type = [&](char32_t letter) { WorkspaceTypeCharacter(workspace_, letter); };
    type(U'A');
    type(U'B');
    workspace_.undo.Clear();
    WorkspaceUpdateForSelection(workspace_);
    Run(Window());
    CRV_VexoObjectGroupText* text = GetEditedText(workspace_);
    ASSERT_NE(text, nullptr);
    Enter(kSize, "2,5");
    Enter(kWide, "150");
    EXPECT_EQ(text->GetLetter(0).GetSettings().size, 2.5);
    EXPECT_EQ(text->GetLetter(1).GetSettings().width, 1.5);
    EXPECT_EQ(workspace_.undo.GetCount(), 2U) << "one step for each change";

    // With a type tool and only a caret it is the next letter that changes.
    workspace_.tool = MatToolId::Type;
    text->SetCursor(2);
    Enter(kSize, "1");
    SendMessageA(Field(kBold), BM_CLICK, 0, 0);
    Run(Window());
    type(U'C');
    text = GetEditedText(workspace_);
    EXPECT_EQ(text->GetLetter(1).GetSettings().size, 2.5);
    EXPECT_EQ(text->GetLetter(2).GetSettings().size, 1);
    EXPECT_TRUE(text->GetLetter(2).GetFont().bold);
}
