#include <QAbstractItemView>
#include <QFileDialog>
#include <QLineEdit>
#include <QTest>
#include <QWindow>
#include <algorithm>
#include <array>
#include <cmath>
#include <sstream>

#include "app/application.h"
#include "app/main_window.h"
#include "document/page/page.h"
#include "objects/text/text.h"
#include "platform/windows/native_windows.h"
#include "tests/cutter/cut_lines.h"
#include "tests/cutter/played_machine.h"
#include "tests/document/outlines.h"
#include "tests/foundation/temporary_folder.h"
#include "tests/planned_user.h"
#include "workspace/tools/tool_table.h"
#include "workspace/tools/transform_handles.h"

namespace {

constexpr int kDrawTool = 3109, kTypeTool = 3102, kMat = 1079;
constexpr int kFonts = 3702, kBold = 3707, kItalic = 3708, kTextSize = 3711;
constexpr int kCutterModel = 3652, kCutSettings = 3609;

// The places where the program's window takes keys and clicks.
HWND Main() {
    return GetMainWindow()->GetHandle();
}
HWND Mat() {
    return GetDlgItem(Main(), kMat);
}
QPoint OnMat(double x, double y) {
    const CRV_Point place = GetMainWindow()->workspace.mat_view.ToWindow(x, y);
    return {static_cast<int>(std::lround(place.x)), static_cast<int>(std::lround(place.y))};
}
CRV_VexoPage& Page() {
    return *GetMainWindow()->workspace.GetPage();
}

// Every outline of the page as it lies on the mat, in inches.
CutLines OutlinesOf(const CRV_VexoPage& page) {
    std::vector<CRV_VexoObject*> objects;
    PageCollectObjects(page, objects);
    CutLines lines;
    for (const CRV_VexoObject* const object : objects) {
        CutLine line;
        for (const CRV_Point place : Places(*object))
            line.push_back(place * (1 / InternalUnitsPerInch));
        lines.push_back(std::move(line));
    }
    return lines;
}

// The lines that the knife has drawn, in inches of the mat. The machine counts from the right
// bottom corner, to the left and upwards.
CutLines CutsOf(const std::string& job, double mat_size) {
    constexpr double kStepsPerInch = 1016;
    CutLines lines;
    std::istringstream commands(job);
    for (std::string command; std::getline(commands, command, ';');) {
        double left = 0, up = 0;
        const bool cuts = command.starts_with("PD");
        if (!cuts && !command.starts_with("PU")) continue;
        if (std::sscanf(command.c_str() + 2, "%lf,%lf", &left, &up) != 2) continue;
        if (!cuts || lines.empty()) lines.emplace_back();
        lines.back().push_back({mat_size - left / kStepsPerInch, mat_size - up / kStepsPerInch});
    }
    std::erase_if(lines, [](const CutLine& line) { return line.size() < 2; });
    return lines;
}

double FarthestFrom(const CutLines& lines, const CutLines& expected) {
    double farthest = 0;
    for (const CutLine& line : lines)
        for (const CRV_Point point : WalkAlong(line, 0.05))
            farthest = std::max(farthest, DistanceToLines(point, expected));
    return farthest;
}

// Somebody who knows the program only by its windows.
class TheRoad : public PlannedUser {
protected:
    static void RunProgram() {
        char name[] = "vexora";
        char* arguments[] = {name, nullptr, nullptr};
        EXPECT_EQ(CRV_Application().Run(2, arguments), 0) << "the last one was Qt's";
    }

    // Whether the program has started. Its windows show earlier, before the mat has its zoom.
    bool IsRunning() {
        if (!GetMainWindow() || !Main()) return false;
        if (shown_ != Main()) {
            shown_ = Main();
            RunInWindow(shown_, [this] { running_ = shown_; });
        }
        return running_ == shown_;
    }
    void OnTheMat(const char* what, std::function<void()> act) {
        When(
            what,
            [this] {
                return IsRunning() && GetMainWindow()->IsPanelVisible(PanelId::Tools) &&
                       IsWindowEnabled(Main()) && !QApplication::activeModalWidget() &&
                       !QApplication::activePopupWidget();
            },
            std::move(act));
    }
    void ClickWith(int tool_button, const std::vector<CRV_Point>& places) {
        OnTheMat("the tool", [=] { Click(GetDlgItem(FindDialog(tool_button), tool_button)); });
        for (const CRV_Point place : places)
            OnTheMat("a click", [place] { ClickAt(Mat(), OnMat(place.x, place.y)); });
    }
    void Draw(const std::vector<CRV_Point>& corners) { ClickWith(kDrawTool, corners); }
    void Keys(const char* what, Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
        OnTheMat(what, [=] {
            // Without a screen, a panel that appears takes the keys with it.
            SetFocus(Mat());
            Key(Main(), key, modifiers);
        });
    }
    void Drag(const char* what, std::function<QPoint()> from, QPoint by) {
        OnTheMat(what, [from = std::move(from), by] {
            const QPoint start = from();
            WindowTest::Press(Mat(), start);
            MoveTo(Mat(), start + by / 2);
            MoveTo(Mat(), start + by);
            Release(Mat(), start + by);
        });
    }
    static std::function<QPoint()> Handle(MatDragMode mode) {
        return [mode] {
            const auto frame =
                GetSelectionFrame(Page().selection, GetMainWindow()->workspace.mat_view);
            const auto handle = std::ranges::find(TransformHandles, mode, &TransformHandle::mode);
            const CRV_IntPoint corner = GetHandleCorner(*handle, frame.value());
            return QPoint(corner.x, corner.y) + QPoint(16, 16);
        };
    }
    // Types into the file dialog, or goes through an open menu.
    void InFront(const char* what, std::function<QWidget*()> find, std::vector<Qt::Key> keys,
                 const QString& text = {}) {
        When(
            what, [find] { return find() != nullptr; },
            [find, keys = std::move(keys), text] {
                if (!text.isEmpty()) QTest::keyClicks(QApplication::focusWidget(), text);
                for (const Qt::Key key : keys) {
                    if (QWidget* const widget = find()) QTest::keyClick(widget, key);
                }
            });
    }

    UserFolder user_;

private:
    HWND shown_ = nullptr, running_ = nullptr;  // the main window
};

TEST_F(TheRoad, FromTheFirstLineToTheKnife) {
    CutLines drawn, moved;
    Draw({{2, 2}, {5, 2}, {5, 5}, {2, 5}, {2, 2}});
    Draw({{7, 3}, {10, 3}, {8, 6}, {7, 3}});
    OnTheMat("two shapes", [&] {
        drawn = OutlinesOf(Page());
        EXPECT_EQ(drawn.size(), 2U);
        EXPECT_LT(FarthestFrom(drawn, {{{2, 2}, {5, 2}, {5, 5}, {2, 5}, {2, 2}},
                                       {{7, 3}, {10, 3}, {8, 6}, {7, 3}}}),
                  0.1);
    });
    Keys("the arrow", Qt::Key_V);
    Drag("moving", [] { return OnMat(3, 4); }, {20, 30});
    Drag("scaling", Handle(MatDragMode::Scale), {25, 10});
    Drag("rotating", Handle(MatDragMode::Rotate), {30, 40});
    OnTheMat("the changed page", [&] {
        moved = OutlinesOf(Page());
        EXPECT_GT(FarthestFrom(moved, drawn), 0.5);
    });

    for (int step = 0; step < 5; ++step) Keys("undo", Qt::Key_Z, Qt::ControlModifier);
    OnTheMat("the empty page", [] { EXPECT_TRUE(OutlinesOf(Page()).empty()); });
    for (int step = 0; step < 5; ++step)
        Keys("redo", Qt::Key_Z, Qt::ControlModifier | Qt::ShiftModifier);
    OnTheMat("all of it again", [&] { EXPECT_LT(FarthestFrom(moved, OutlinesOf(Page())), 1e-3); });

    // Ready once a name can be typed.
    const auto dialog = []() -> QWidget* {
        auto* const shown = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
        return qobject_cast<QLineEdit*>(QApplication::focusWidget()) ? shown : nullptr;
    };
    Keys("save", Qt::Key_S, Qt::ControlModifier);
    InFront("the file dialog", dialog, {Qt::Key_Return}, "shapes");
    OnTheMat("the saved project", [] { EXPECT_EQ(WindowText(Main()), "Vexora 3: shapes.vexd3"); });
    Keys("quit", Qt::Key_Q, Qt::ControlModifier);
    RunProgram();

    PlayedMachine machine;
    const auto menu = [] { return QApplication::activePopupWidget(); };
    Keys("the File menu", Qt::Key_F, Qt::AltModifier);
    InFront("the recent projects", menu, {Qt::Key_Up, Qt::Key_Up, Qt::Key_Right});
    InFront("the first of them", menu, {Qt::Key_Return});
    OnTheMat("the project is back",
             [&] { EXPECT_LT(FarthestFrom(moved, OutlinesOf(Page())), 1e-3); });
    Keys("cut", Qt::Key_C, Qt::ControlModifier | Qt::ShiftModifier);
    InDialogWith(kCutterModel, [](HWND chooser) {
        Key(chooser, Qt::Key_G);
        Key(chooser, Qt::Key_Return);
    });
    InDialogWith(kCutSettings, [](HWND settings) { Key(settings, Qt::Key_Return); });
    Answer("Cutting data was sent");
    Keys("quit", Qt::Key_Q, Qt::ControlModifier);
    RunProgram();

    constexpr double kBladeWidth = 0.06;  // and how far it cuts over the ends
    const CutLines cut = CutsOf(machine.Received(), 12);
    EXPECT_LT(FarthestFrom(cut, moved), kBladeWidth);
    EXPECT_LT(FarthestFrom(moved, cut), kBladeWidth);
}

// The letters that are being written, their size in the panel, and whether Bold is checked there.
class TheWriter : public TheRoad {
protected:
    static HWND Control(int id) {
        return ShownControl(GetMainWindow()->GetPanel(PanelId::Properties), id);
    }
    static std::string Shown() {
        constexpr std::array kStates{"plain", "bold", "mixed"};
        const CRV_VexoObjectGroupText* const text = GetEditedText(GetMainWindow()->workspace);
        const auto bold = static_cast<std::size_t>(SendMessageA(Control(kBold), BM_GETCHECK, 0, 0));
        return (text ? text->MakeNameFromText() : "nothing") + ' ' +
               WindowText(Control(kTextSize)) + ' ' + kStates.at(bold);
    }
    void Expect(const char* after, const char* expected) {
        OnTheMat(after, [=, this] {
            EXPECT_EQ(Shown(), expected) << after;
            std::vector<RECT> places;
            for (const int id : {kFonts, kBold, kItalic, kTextSize})
                GetWindowRect(Control(id), &places.emplace_back());
            if (places_.empty()) places_ = places;
            EXPECT_EQ(places, places_) << after;
        });
    }
    void Write(std::initializer_list<Qt::Key> letters) {
        for (const Qt::Key letter : letters) Keys("a letter", letter);
    }
    void Undo() { Keys("undo", Qt::Key_Z, Qt::ControlModifier); }
    void Redo() { Keys("redo", Qt::Key_Z, Qt::ControlModifier | Qt::ShiftModifier); }
    void ClickBold() {
        OnTheMat("Bold", [] { ClickAt(Control(kBold), {8, 8}); });
        KeysAreOnTheMat();
    }
    void ClickBesideAField() {
        OnTheMat("a field", [] { ClickAt(Control(kTextSize), {8, 8}); });
        OnTheMat("beside it", [] { ClickAt(GetParent(Control(kBold)), {2, 2}); });
        KeysAreOnTheMat();
    }
    void KeysAreOnTheMat() {
        OnTheMat("the keys", [] { EXPECT_EQ(GetFocus(), Mat()); });
    }

private:
    std::vector<RECT> places_;
};

TEST_F(TheWriter, FindsEachControlAtItsPlaceWithTheRightValue) {
    ClickWith(kTypeTool, {{3, 5}});
    Expect("the click", "nothing 1.000 plain");
    Write({Qt::Key_A, Qt::Key_B, Qt::Key_C});
    Expect("three letters", "abc 1.000 plain");
    ClickBesideAField();
    OnTheMat("a size and Enter", [] {
        SetFocus(Control(kTextSize));
        Key(GetParent(Control(kTextSize)), Qt::Key_Return);
    });
    KeysAreOnTheMat();
    Undo();
    Expect("undo", "ab 1.000 plain");
    ClickBold();
    Expect("Bold for the next letter", "ab 1.000 bold");
    Keys("Ctrl alone", Qt::Key_Control);
    Expect("Ctrl alone", "ab 1.000 bold");
    Write({Qt::Key_D});
    Expect("a bold letter", "abd 1.000 bold");
    Undo();
    Expect("undo of the bold letter", "ab 1.000 plain");
    Redo();
    Expect("redo", "abd 1.000 bold");

    OnTheMat("all letters", [] {
        const CRV_VexoObjectGroupText& text = *GetEditedText(GetMainWindow()->workspace);
        const double middle = text.GetCenter().y;
        const QPoint from = OnMat(text.GetX() + 0.02, middle);
        const QPoint to = OnMat(text.GetX() + text.GetWidth() - 0.02, middle);
        MoveTo(Mat(), from);
        WindowTest::Press(Mat(), from);
        MoveTo(Mat(), to);
        Release(Mat(), to);
    });
    Expect("all letters selected", "abd 1.000 mixed");
    ClickBold();
    Expect("Bold for all", "abd 1.000 bold");
    Undo();
    Expect("undo of Bold", "abd 1.000 mixed");
    ClickBold();
    Expect("Bold again", "abd 1.000 bold");
    Undo();
    OnTheMat("Edit > Undo", [] {
        CRV_VexoWorkspaceUI& workspace = GetMainWindow()->workspace;
        workspace.commands.Run(workspace, CommandId::Undo);
    });
    Expect("undo by the menu", "ab 1.000 plain");
    Undo();
    Undo();
    Expect("undo of all", "nothing 1.000 plain");
    Write({Qt::Key_X});
    Expect("another beginning", "x 1.000 plain");
    OnTheMat("its place", [] {
        const CRV_Point start = GetEditedText(GetMainWindow()->workspace)->GetStart();
        EXPECT_NEAR(start.x, 3, 0.05);
        EXPECT_NEAR(start.y, 5, 0.05);
    });
    Keys("quit", Qt::Key_Q, Qt::ControlModifier);
    Answer("Save changes", QMessageBox::No);
    RunProgram();
}

TEST_F(TheWriter, KeepsEachLetterAndWhatIsSelectedWhileCtrlIsHeld) {
    const auto with_ctrl = [this](Qt::Key key) {
        OnTheMat("a key with Ctrl", [key] {
            SetFocus(Mat());
            QWindow* const window = NativeWidget(Main())->windowHandle();
            QTest::keyPress(window, Qt::Key_Control);
            QTest::keyClick(window, key, Qt::ControlModifier);
            QTest::keyRelease(window, Qt::Key_Control, Qt::ControlModifier);
        });
    };
    const auto expect_shapes = [this](const char* after, std::size_t shapes, std::size_t selected) {
        OnTheMat(after, [=] {
            EXPECT_EQ(OutlinesOf(Page()).size(), shapes) << after;
            EXPECT_EQ(Page().selection.Objects().size(), selected) << after;
        });
    };
    Draw({{7, 2}, {9, 2}, {9, 5}, {7, 5}, {7, 2}});
    ClickWith(kTypeTool, {{3, 5}});
    Write({Qt::Key_A, Qt::Key_B, Qt::Key_C});
    with_ctrl(Qt::Key_Backspace);
    Expect("Ctrl+Backspace", "ab 1.000 plain");
    with_ctrl(Qt::Key_Left);
    Write({Qt::Key_X});
    Expect("Ctrl+Left", "axb 1.000 plain");
    with_ctrl(Qt::Key_Z);
    with_ctrl(Qt::Key_Z);
    with_ctrl(Qt::Key_Z);
    with_ctrl(Qt::Key_Z);
    with_ctrl(Qt::Key_Z);
    Expect("undo of all letters", "nothing 1.000 plain");
    with_ctrl(Qt::Key_A);
    expect_shapes("Ctrl+A", 1, 1);
    with_ctrl(Qt::Key_C);
    with_ctrl(Qt::Key_V);
    expect_shapes("Ctrl+V", 2, 1);
    Write({Qt::Key_D});
    Expect("a new text", "d 1.000 plain");
    Keys("quit", Qt::Key_Q, Qt::ControlModifier);
    Answer("Save changes", QMessageBox::No);
    RunProgram();
}

// Somebody who chooses in the panel with the mouse and goes on with the keys.
class TheChooser : public TheWriter {
protected:
    // Another entry of a list, another colour, or just a press.
    void Choose(int item) {
        OnTheMat("a choice", [=, this] {
            const HWND control = Control(item);
            ASSERT_TRUE(control && IsWindowEnabled(control)) << item;
            // A list that has just opened takes the next click for the second half of a double one.
            QApplication::setDoubleClickInterval(0);
            // The panel scrolls to it, as for Tab.
            SendMessageA(GetAncestor(control, GA_ROOT), WM_FOCUSBYKEY, 0,
                         reinterpret_cast<LPARAM>(control));
            ClickAt(control, {8, 8});
        });
        if (IsOneOf(item, kLists))
            InList([item](QAbstractItemView& list) {
                const int other = SendMessageA(Control(item), CB_GETCURSEL, 0, 0) == 0 ? 1 : 0;
                const QRect place = list.visualRect(list.model()->index(other, 0));
                QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, place.center());
            });
        if (IsOneOf(item, kColors))
            InFront("the colours", [] { return QApplication::activeModalWidget(); },
                    {Qt::Key_Return});
        OnTheMat("what was chosen", [this] { chosen_ = Chosen(); });
    }
    // What closes the open list.
    void InList(std::function<void(QAbstractItemView&)> act) {
        When(
            "the open list", [] { return OpenList() != nullptr; },
            [act = std::move(act)] {
                act(*OpenList());
                // Without a screen, another window has come forward.
                QCoreApplication::processEvents();
                BringPanelForward();
                QCoreApplication::processEvents();
            });
    }
    // As by its title bar.
    static void BringPanelForward() {
        NativeWidget(GetMainWindow()->GetPanel(PanelId::Properties))->activateWindow();
    }
    // Where a person's keys go now.
    void Press(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
        OnTheMat("a key", [=] { Key(GetAncestor(GetFocus(), GA_ROOT), key, modifiers); });
    }
    void ExpectChoiceStays(int item) {
        OnTheMat("the choice", [=, this] { EXPECT_EQ(Chosen(), chosen_) << item; });
    }

    void ExpectLetters(int count, int item) {
        OnTheMat("the letter", [=] {
            const CRV_VexoObjectGroupText* const text = GetEditedText(GetMainWindow()->workspace);
            ASSERT_NE(text, nullptr) << item;
            EXPECT_EQ(text->CountLetters(), count) << item;
        });
    }

    // Null without one.
    static QAbstractItemView* OpenList() {
        QWidget* const popup = QApplication::activePopupWidget();
        return popup ? popup->findChild<QAbstractItemView*>() : nullptr;
    }

    static constexpr int kWidth = 3503, kCutType = 3526;

private:
    static constexpr int kLists[] = {3506, 3521, 3523, 3525, 3526, 3527,
                                     3528, 3581, 3582, 3583, 3584, 3701};
    static constexpr int kColors[] = {3522, 3524, 3587};

    static bool IsOneOf(int item, std::span<const int> items) {
        return std::ranges::find(items, item) != items.end();
    }
    // What all lists and boxes of the panel show.
    static std::string Chosen() {
        std::string chosen;
        EnumChildWindows(
            GetMainWindow()->GetPanel(PanelId::Properties),
            [](HWND child, LPARAM text) -> BOOL {
                const int item = GetDlgCtrlID(child);
                if (!IsWindowVisible(child)) return TRUE;
                auto& all = *reinterpret_cast<std::string*>(text);
                if (IsOneOf(item, kLists)) all += WindowText(child) + '\n';
                if (SendMessageA(child, BM_GETCHECK, 0, 0) == BST_CHECKED)
                    all += std::to_string(item) + '\n';
                return TRUE;
            },
            reinterpret_cast<LPARAM>(&chosen));
        return chosen;
    }

    std::string chosen_;
};

TEST_F(TheChooser, GoesOnWithTheKeysOnTheMat) {
    constexpr int kOfShapes[] = {3505, 3506, 3591, 3592, 3593, 3594, 3595, 3596, 3522,
                                 3524, 3521, 3523, 3525, 3526, 3527, 3528, 3530};
    constexpr int kOfDocument[] = {3581, 3582, 3583, 3584, 3587};
    // What has no color now has one again before it is asked for another.
    constexpr int kOfTexts[] = {3701, 3704, 3705, 3706, 3707, 3708, 3709, 3702, 3522,
                                3521, 3523, 3524, 3525, 3526, 3527, 3528, 3530};
    Draw({{2, 2}, {5, 2}, {5, 5}, {2, 5}, {2, 2}});
    Keys("the arrow", Qt::Key_V);
    double y = 0;
    const auto expect_tools = [this](int item) {
        Press(Qt::Key_H);
        OnTheMat("the hand",
                 [item] { EXPECT_EQ(GetMainWindow()->workspace.tool, MatToolId::Hand) << item; });
        ExpectChoiceStays(item);
        Press(Qt::Key_V);
    };
    const auto expect_nudge = [&](int item, const std::function<void()>& press) {
        OnTheMat("its place", [&] { y = Page().selection.Objects().front()->GetY(); });
        press();
        OnTheMat("its new place", [&y, item] {
            EXPECT_NEAR(Page().selection.Objects().front()->GetY(), y - 0.1, 1e-3) << item;
        });
    };
    for (const int item : kOfShapes) {
        Choose(item);
        expect_nudge(item, [this] { Press(Qt::Key_Up); });
        expect_tools(item);
    }
    Choose(kCutType);
    expect_nudge(kCutType, [this] {
        OnTheMat("the panel in front", [] { BringPanelForward(); });
        OnTheMat("a key", [] { Key(GetMainWindow()->GetPanel(PanelId::Properties), Qt::Key_Up); });
    });
    ExpectChoiceStays(kCutType);
    OnTheMat("a list reached with Tab", [] { SetFocus(Control(kCutType)); });
    Press(Qt::Key_Down);
    OnTheMat("the next arrow", [] { EXPECT_EQ(GetFocus(), Control(kCutType)); });
    OnTheMat("a field", [] { ClickAt(Control(kWidth), {8, 8}); });
    Press(Qt::Key_Return);
    Press(Qt::Key_C, Qt::ControlModifier | Qt::ShiftModifier);
    InDialogWith(kCutterModel, [](HWND chooser) { Key(chooser, Qt::Key_Escape); });
    OnTheMat("a field again", [] { ClickAt(Control(kWidth), {8, 8}); });
    Press(Qt::Key_F6);
    OnTheMat("the next window",
             [] { EXPECT_NE(GetActiveWindow(), GetMainWindow()->GetPanel(PanelId::Properties)); });
    OnTheMat("nothing selected", [] { ClickAt(Mat(), OnMat(1, 1)); });
    for (const int item : kOfDocument) {
        Choose(item);
        expect_tools(item);
    }

    ClickWith(kTypeTool, {{3, 8}});
    Write({Qt::Key_A});
    int written = 1;
    for (const int item : kOfTexts) {
        Choose(item);
        Press(Qt::Key_C);
        ExpectLetters(++written, item);
        ExpectChoiceStays(item);
    }
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Escape}) {
        OnTheMat("a list", [] { ClickAt(Control(kCutType), {8, 8}); });
        InList([key](QAbstractItemView& list) {
            QTest::keyClick(&list, Qt::Key_Up);
            QTest::keyClick(&list, key);
        });
        Press(Qt::Key_C);
        ExpectLetters(++written, kCutType);
    }
    Keys("quit", Qt::Key_Q, Qt::ControlModifier);
    Answer("Save changes", QMessageBox::No);
    RunProgram();
}

TEST_F(TheChooser, CopiesTheShapeAfterANumberAndEnter) {
    const auto expect_shapes = [this](std::size_t count) {
        OnTheMat("the shapes", [count] { EXPECT_EQ(OutlinesOf(Page()).size(), count); });
    };
    Draw({{2, 2}, {5, 2}, {5, 5}, {2, 5}, {2, 2}});
    Keys("the arrow", Qt::Key_V);
    OnTheMat("a field", [] { ClickAt(Control(kWidth), {8, 8}); });
    Press(Qt::Key_Return);
    Press(Qt::Key_C, Qt::ControlModifier);
    Press(Qt::Key_V, Qt::ControlModifier);
    expect_shapes(2);
    OnTheMat("a field again", [] { ClickAt(Control(kWidth), {8, 8}); });
    Press(Qt::Key_V, Qt::ControlModifier);
    expect_shapes(2);
    Keys("quit", Qt::Key_Q, Qt::ControlModifier);
    Answer("Save changes", QMessageBox::No);
    RunProgram();
}

}  // namespace
