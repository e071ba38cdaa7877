/*
 * Runs rounds of 150 random actions on one main window and checks the document after each.
 * DoAndCheck notes the state, lets DoAnything act, and if exactly one new undo step came of it,
 * TryUndo takes that step back and forth. Since a command may block in a modal dialog, a timer
 * started in SetUp keeps calling AnswerDialog to get it closed. The choices come from random_,
 * which is seeded with the round's number, and last_ names the latest action both for failure
 * messages and for the way DoAndCheck compares.
 */
#include <QMenu>
#include <QTimer>
#include <algorithm>
#include <cstdlib>
#include <random>

#include "document/page/page_commands.h"
#include "foundation/files.h"
#include "platform/controls/menu.h"
#include "platform/system/resources.h"
#include "tests/app/open_program.h"
#include "tests/document/project_text.h"

namespace {

// What leaves the program: files that the user would choose, pages in the browser, the machine.
constexpr int kLeftOut[] = {
    CommandId::Exit,           CommandId::OpenProject,      CommandId::SaveProjectAs,
    CommandId::Export,         CommandId::Import,           CommandId::CutWithCutter,
    CommandId::Help,           CommandId::OnlineForums,     CommandId::OnlineVideos,
    CommandId::InstallDriver,  CommandId::TechnicalSupport, CommandId::SystemInformation,
    CommandId::CheckForUpdates};

void CollectCommands(HMENU menu, std::vector<int>& commands) {
    for (int position = 0; position < GetMenuItemCount(menu); ++position) {
        // A submenu's entry has the id -1 and a separator 0, so the test for a positive id keeps
        // them out while the entries of the submenu are collected here. A command found in several
        // menus is listed several times and is chosen more often.
        if (const HMENU submenu = GetSubMenu(menu, position)) CollectCommands(submenu, commands);
        const int id = GetMenuItemID(menu, position);
        if (id > 0 && std::ranges::find(kLeftOut, id) == std::end(kLeftOut)) commands.push_back(id);
    }
}

// A user who tries everything, in any order.
class RandomCommandsTest : public MainWindowTest {
protected:
    void SetUp() override {
        MainWindowTest::SetUp();
        CollectCommands(GetMenu(Main()), commands_);
        for (const int context_menu : {259, 289, 297, 373}) {
            const HMENU menu = LoadMenu(context_menu);
            // The ids are copied, so the menu can be destroyed at once.
            CollectCommands(menu, commands_);
            DestroyMenu(menu);
        }
        mat_ = GetDlgItem(Main(), 1079);
        // The timer fires inside the message loop of a modal dialog, while the action that opened
        // it is still waiting. Without it the test would hang at the first such dialog.
        QObject::connect(&answering_, &QTimer::timeout, [this] { AnswerDialog(); });
        answering_.start(1);
    }
    void TearDown() override {
        // Stopped first, since AnswerDialog uses the window that the base class takes down.
        answering_.stop();
        MainWindowTest::TearDown();
    }

    [[nodiscard]] HWND Main() const { return window_->GetHandle(); }
    unsigned Any(std::size_t count) { return static_cast<unsigned>(random_() % count); }

    // Fills in some numbers and presses one of the buttons.
    void AnswerDialog() {
        // Qt popups and modal widgets are dealt with before native dialogs. If an OK is refused
        // the dialog stays, and a later tick tries again; one answer in four is Cancel, which lets
        // it end.
        if (QWidget* const popup = QApplication::activePopupWidget()) popup->close();
        if (auto* const box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget())) {
            const auto buttons = box->buttons();
            buttons[static_cast<int>(Any(static_cast<std::size_t>(buttons.size())))]->click();
        } else if (QWidget* const other = QApplication::activeModalWidget()) {
            other->close();
        }
        // A modal native dialog disables the main window, so an enabled one means that there is
        // nothing to answer. It also keeps the main window from being taken for the dialog below.
        if (IsWindowEnabled(Main())) return;
        HWND dialog = nullptr;
        EnumThreadWindows(
            GetCurrentThreadId(),
            [](HWND window, LPARAM found) -> BOOL {
                if (IsWindowVisible(window) && IsWindowEnabled(window))
                    *reinterpret_cast<HWND*>(found) = window;
                return TRUE;
            },
            reinterpret_cast<LPARAM>(&dialog));
        if (!dialog) return;
        EnumChildWindows(
            dialog,
            [](HWND child, LPARAM test) -> BOOL {
                std::array<char, 32> name{};
                GetClassNameA(child, name.data(), static_cast<int>(name.size()));
                auto& self = *reinterpret_cast<RandomCommandsTest*>(test);
                // About half of the fields get a number from 0 to 6, so zero, which a dialog may
                // refuse, is tried too.
                if (std::string_view(name.data()) == "EDIT" && self.Any(2) == 0)
                    SetWindowTextA(child, std::to_string(self.Any(7)).c_str());
                return TRUE;
            },
            reinterpret_cast<LPARAM>(this));
        // A dialog that refuses its numbers can still be left.
        PostMessageA(dialog, WM_COMMAND, Any(4) ? IDOK : IDCANCEL, 0);
    }

    // As text, a state stays as it was while the document changes, and two of them can be
    // compared.
    std::string State() { return ProjectText(window_->workspace.document); }

    void Mouse(UINT message, int x, int y, WPARAM keys) {
        // Here the places are pixels within the mat and never negative, so they can be packed
        // without a cast to 16 bits.
        SendMessageA(mat_, message, keys, static_cast<LPARAM>(y << 16 | x));
    }

    // A click or a drag on the mat, with a look at the picture in between.
    void UseMouse() {
        RECT mat;
        GetClientRect(mat_, &mat);
        // A client rectangle starts at 0, so right is the width and the result runs from 0 to the
        // width less one.
        const auto x = [&] { return static_cast<int>(Any(static_cast<std::size_t>(mat.right))); };
        const auto y = [&] { return static_cast<int>(Any(static_cast<std::size_t>(mat.bottom))); };
        const WPARAM keys = Any(4) == 0 ? MK_SHIFT : 0;
        int at_x = x(), at_y = y();
        Mouse(WM_MOUSEMOVE, at_x, at_y, keys);
        Mouse(WM_LBUTTONDOWN, at_x, at_y, keys | MK_LBUTTON);
        // Zero to three moves: with none it is a plain click.
        for (unsigned moves = Any(4); moves > 0; --moves) {
            at_x = x();
            at_y = y();
            Mouse(WM_MOUSEMOVE, at_x, at_y, keys | MK_LBUTTON);
            // Paints at once, in the middle of the drag, instead of when the queue is next
            // emptied.
            if (Any(3) == 0) UpdateWindow(mat_);
        }
        if (Any(12) == 0) SendMessageA(mat_, WM_KEYDOWN, VK_ESCAPE, 0);
        // A shortcut may come in the middle of a drag.
        if (Any(12) == 0) ChooseAny();
        Mouse(WM_LBUTTONUP, at_x, at_y, keys);
        // Set again because a shortcut within the drag has put its own name here, and DoAndCheck
        // must still treat the whole as a mouse action.
        last_ = "mouse";
    }

    // A click or a drag on the rows of the layers panel, or on the tabs of the pages.
    void UsePanels() {
        const HWND panel = window_->GetPanel(246);
        const HWND place = Any(2) ? GetDlgItem(panel, 1080) : GetDlgItem(Main(), 1106);
        // A command may have hidden the panel or the tabs; then nothing is done.
        if (!IsWindowVisible(place)) return;
        RECT area;
        GetClientRect(place, &area);
        const auto any_point = [&] {
            return QPoint(static_cast<int>(Any(static_cast<std::size_t>(area.right))),
                          static_cast<int>(Any(static_cast<std::size_t>(area.bottom))));
        };
        const QPoint from = any_point();
        // Half of the time press and release fall on the same point, which is a click.
        const QPoint to = Any(2) ? from : any_point();
        Press(place, from);
        if (to != from) MoveTo(place, to);
        if (Any(10) == 0) Key(place, Qt::Key_Escape);
        Release(place, to);
        Run(Main());
    }

    void ChooseAny() {
        // Set before the command runs, so a failure inside it has the right name. The number is
        // read back from behind the 8 characters of "command ", so that prefix and the offset must
        // change together.
        last_ = "command " + std::to_string(commands_[Any(commands_.size())]);
        Choose(std::atoi(last_.c_str() + 8));
    }

    void AddSomething() {
        // The whole change is one undo step, which is what TryUndo needs. Sides are 1 to 3 and
        // positions 0 to 7.
        WorkspaceCommandStep(window_->workspace, "Draw", [&](CRV_VexoPage& page) {
            auto shape = MakeRandomShape(random_);
            shape->SetSize(1 + Any(3), 1 + Any(3));
            shape->SetPosition(Any(8), Any(8));
            PageAddObject(page, std::move(shape));
            if (Any(2)) PageSelectAll(page, true);
        });
    }

    void DoAnything() {
        // Of 13 equal chances, four go to menu commands, three to the mouse on the mat, and one to
        // each other kind of action.
        switch (Any(13)) {
            case 0:
                last_ = "add";
                return AddSomething();
            case 1:
                last_ = "save";
                window_->workspace.project_path =
                    files_.In("project" + std::to_string(Any(3)) + ".vexd3");
                // Three names are shared by saving and opening, so files are overwritten and read
                // again. The path is set and the file exists before SaveProject is called.
                if (!FileExists(window_->workspace.project_path))
                    static_cast<void>(FileCreateEmpty(window_->workspace.project_path));
                window_->SaveProject();
                return;
            case 2: {
                last_ = "open";
                const std::string path = files_.In("project" + std::to_string(Any(3)) + ".vexd3");
                // No more merging once there are five pages, so that repeated merges can't swell
                // the document without end.
                const bool merge = Any(3) == 0 && window_->workspace.document.pages.size() < 5;
                if (FileExists(path))
                    window_->OpenProject(path, merge ? unsigned{OpenProjectFlags::Merge} : 0);
                return;
            }
            case 3:
                last_ = "tool";
                WorkspaceSelectTool(window_->workspace, static_cast<MatToolId>(Any(14)));
                return;
            case 4:
            case 5:
            case 6:
                last_ = "mouse";
                return UseMouse();
            case 12:
                last_ = "panels";
                return UsePanels();
            case 7: {
                constexpr int kKeys[] = {VK_LEFT,   VK_UP,    VK_DELETE, VK_BACK,
                                         VK_RETURN, VK_SPACE, VK_CONTROL};
                const int key = kKeys[Any(std::size(kKeys))];
                last_ = "key " + std::to_string(key);
                SendMessageA(mat_, WM_KEYDOWN, static_cast<WPARAM>(key), 0);
                // Otherwise the key goes down and isn't released, as if it were held during the
                // next actions.
                if (Any(2)) SendMessageA(mat_, WM_KEYUP, static_cast<WPARAM>(key), 0);
                return;
            }
            default:
                return ChooseAny();
        }
    }

    // Where two states differ; their full text would fill the screen.
    static std::string Difference(const std::string& a, const std::string& b) {
        if (a == b) return "";
        const auto [first, second] = std::ranges::mismatch(a, b);
        const auto start = static_cast<std::size_t>(first - a.begin());
        // Shows 250 characters of both, from 100 before the first difference: a difference at 340
        // shows from 240, one at 40 from the start. That point is never beyond the end of the
        // shorter text, so substr can't throw.
        const std::size_t from = start > 100 ? start - 100 : 0;
        return a.substr(from, 250) + "\n-----\n" + b.substr(from, 250);
    }

    // What was one step goes away whole and comes back whole, as often as one likes.
    void TryUndo(const std::string& before) {
        const std::string after = State();
        // The second time round finds a redo that restores the text but leaves the step unable to
        // be undone again. The loop ends redone, so the next action starts from the state after
        // this one.
        for (int i = 0; i < 2; ++i) {
            WorkspaceUndo(window_->workspace);
            ASSERT_EQ(Difference(State(), before), "");
            WorkspaceRedo(window_->workspace);
            ASSERT_EQ(Difference(State(), after), "");
        }
    }

    // One action, and what must hold after each.
    void DoAndCheck() {
        // Work still pending from earlier is finished first, or its step would be counted as this
        // action's.
        window_->workspace.FinishWork();
        std::string before = State();
        const std::size_t position = window_->workspace.undo.GetPosition();
        const unsigned revision = window_->workspace.undo.GetRevision().step;
        DoAnything();
        // Work that the action left open becomes its step now, before the positions are compared.
        window_->workspace.FinishWork();
        for (const auto& page : window_->workspace.document.pages) {
            // Exactly one row is marked when the page has a current layer, and none when it
            // hasn't.
            const std::size_t current = page->current_layer ? 1 : 0;
            ASSERT_EQ(page->selected_rows.size(), current) << "rows that are marked";
        }
        // From position 7 only 8 goes on. If nothing was recorded, or the action went back or made
        // several steps, a single undo wouldn't lead to the noted state.
        if (window_->workspace.undo.GetRevision().step <= revision ||
            window_->workspace.undo.GetPosition() != position + 1)
            return;
        if (last_ == "mouse" || last_ == "panels") {
            // The press has selected something else before the drag began.
            WorkspaceUndo(window_->workspace);
            // This text comes from the undo itself, so for these actions TryUndo checks that undo
            // and redo repeat exactly, not that they lead to the state before the press.
            before = State();
            WorkspaceRedo(window_->workspace);
        }
        ExpectKeptTextsAreFresh(window_->workspace.document, files_.In("texts"));
        TryUndo(before);
    }

    std::vector<int> commands_;
    std::mt19937 random_;
    QTimer answering_;
    HWND mat_ = nullptr;
    std::string last_;
};

// RANDOM_COMMANDS in the environment asks for more rounds.
TEST_F(RandomCommandsTest, NothingBreaksAndEveryStepComesBack) {
    const char* const asked = std::getenv("RANDOM_COMMANDS");
    // A value of 20 runs the seeds 0 to 19. Text that isn't a number gives 0, and then no round is
    // run.
    const unsigned rounds = asked ? static_cast<unsigned>(std::atoi(asked)) : 1;
    for (unsigned round = 0; round < rounds; ++round) {
        // The same round number gives the same random choices. The document is carried over from
        // the round before, so a later round alone may not repeat a failure.
        random_.seed(round);
        for (int i = 0; i < 150; ++i) {
            DoAndCheck();
            // An ASSERT that fails in DoAndCheck or TryUndo ends just that function, so the test
            // has to ask and stop here.
            ASSERT_FALSE(HasFatalFailure()) << "round " << round << ", " << i << ": " << last_;
            Run(Main());
        }
    }
}

}  // namespace
