#include <QFileDialog>
#include <QLineEdit>
#include <QTest>
#include <algorithm>
#include <array>
#include <cmath>
#include <sstream>

#include "app/application.h"
#include "app/main_window.h"
#include "document/page/page.h"
#include "objects/text/text.h"
#include "tests/cutter/cut_lines.h"
#include "tests/cutter/played_machine.h"
#include "tests/document/outlines.h"
#include "tests/foundation/temporary_folder.h"
#include "tests/planned_user.h"
#include "workspace/mat/mat_cursors.h"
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
        char* arguments[] = {name, nullptr};
        EXPECT_EQ(CRV_Application().Run(1, arguments), 0);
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
    void ClickWith(int tool_button, MatToolId tool, const std::vector<CRV_Point>& places) {
        OnTheMat("the tool", [=] { Click(GetDlgItem(FindDialog(tool_button), tool_button)); });
        const CRV_Point hot_spot = CursorCorrection(FindMatTool(tool)->cursor);
        const QPoint tip(static_cast<int>(hot_spot.x), static_cast<int>(hot_spot.y));
        for (const CRV_Point place : places)
            OnTheMat("a click", [place, tip] { ClickAt(Mat(), OnMat(place.x, place.y) - tip); });
    }
    void Draw(const std::vector<CRV_Point>& corners) {
        ClickWith(kDrawTool, MatToolId::Draw, corners);
    }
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
    ClickWith(kTypeTool, MatToolId::Type, {{3, 5}});
    Expect("the click", "nothing 1.000 plain");
    Write({Qt::Key_A, Qt::Key_B, Qt::Key_C});
    Expect("three letters", "abc 1.000 plain");
    ClickBesideAField();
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

}  // namespace
