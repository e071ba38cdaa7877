#include <gmock/gmock.h>

#include <QApplication>
#include <QMessageBox>

#include "platform/windows/native_windows.h"
#include "tests/window_driver.h"

namespace {

using ::testing::ElementsAre;

constexpr DWORD kDialog = WS_POPUP | WS_CAPTION | WS_SYSMENU;

DialogTemplate Question() {
    DialogTemplate dialog;
    dialog.caption = "Question";
    dialog.width = 120;
    dialog.height = 60;
    dialog.style = kDialog;
    dialog.items = {
        {"EDIT", "7", 50, 5, 5, 40, 12, WS_TABSTOP | WS_BORDER, 0, false, 0},
        {"BUTTON", "OK", IDOK, 5, 40, 40, 14, BS_DEFPUSHBUTTON | WS_TABSTOP, 0, false, 0},
        {"BUTTON", "Cancel", IDCANCEL, 50, 40, 40, 14, WS_TABSTOP, 0, false, 0},
        {"BUTTON", "More", 51, 50, 5, 40, 14, WS_TABSTOP, 0, false, 0},
    };
    return dialog;
}

// Does what the test wants at its start and with each command; OK and Cancel end it.
struct Script {
    std::function<void(HWND)> begin;
    std::function<void(HWND, int command, int code)> command;
};

LRESULT ScriptProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        SetWindowLongPtrA(window, GWL_USERDATA, lParam);
        const Script& script = *reinterpret_cast<const Script*>(lParam);
        if (script.begin) script.begin(window);
        return TRUE;
    }
    const auto* script = WindowObject<Script>(window);
    if (message != WM_COMMAND || !script) return FALSE;
    const int command = LOWORD(wParam);
    if (script->command) script->command(window, command, HIWORD(wParam));
    if (HIWORD(wParam) == BN_CLICKED && command <= IDCANCEL) EndDialog(window, command);
    return TRUE;
}

class ModalDialog : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        for (HWND& window : windows) {
            window = CreateDialogIndirectParamA(nullptr, Question(), nullptr, ScriptProcedure,
                                                reinterpret_cast<LPARAM>(&idle));
            ShowWindow(window, SW_SHOW);
            Run(window);
        }
        EnableWindow(windows[1], FALSE);
    }

    static std::intptr_t Ask(HWND owner, const Script& script) {
        return DialogBoxIndirectParamA(nullptr, Question(), owner, ScriptProcedure,
                                       reinterpret_cast<LPARAM>(&script));
    }

    std::vector<bool> Enabled() const {
        return {IsWindowEnabled(windows[0]) != FALSE, IsWindowEnabled(windows[1]) != FALSE};
    }

    Script idle;
    HWND windows[2] = {};
};

TEST_F(ModalDialog, AfterAnyNestingTheSameWindowsAreEnabledAsBefore) {
    SetFocus(GetDlgItem(windows[0], 50));
    Script inner;
    inner.begin = [&](HWND dialog) {
        EXPECT_FALSE(IsWindowEnabled(windows[0]));
        Later([dialog] { Key(dialog, Qt::Key_Escape); });
    };
    Script outer;
    outer.begin = [&](HWND dialog) {
        Later([this, dialog, &inner] {
            Click(windows[0]);  // held back
            Click(GetDlgItem(dialog, 50));
            PostMessageA(dialog, WM_COMMAND, MAKEWPARAM(99, 0), 0);
        });
    };
    std::vector<std::intptr_t> answers;
    outer.command = [&](HWND dialog, int command, int) {
        if (command != 99) return;
        answers.push_back(Ask(dialog, inner));
        EXPECT_TRUE(IsWindowEnabled(dialog));
        EXPECT_FALSE(IsWindowEnabled(windows[0]));
        Later([dialog] { Key(dialog, Qt::Key_Return); });
    };
    answers.push_back(Ask(windows[0], outer));
    EXPECT_THAT(answers, ElementsAre(IDCANCEL, IDOK));
    EXPECT_THAT(Enabled(), ElementsAre(true, false));
    EXPECT_EQ(GetFocus(), GetDlgItem(windows[0], 50));
}

TEST_F(ModalDialog, ItsLoopEndsWhenItsWindowIsDestroyedOrTheProgramQuits) {
    Script destroyed;
    destroyed.begin = [](HWND dialog) {
        Later([dialog] { PostMessageA(dialog, WM_COMMAND, MAKEWPARAM(98, 0), 0); });
    };
    destroyed.command = [](HWND dialog, int command, int) {
        if (command == 98) DestroyWindow(dialog);
    };
    EXPECT_EQ(Ask(windows[0], destroyed), 0);
    EXPECT_THAT(Enabled(), ElementsAre(true, false));

    Script quitting;
    quitting.begin = [](HWND) { Later([] { PostQuitMessage(5); }); };
    EXPECT_EQ(Ask(windows[0], quitting), -1);
    MSG message;
    while (GetMessageA(&message, nullptr, 0, 0)) {
    }
    EXPECT_EQ(message.wParam, 5U);
}

TEST_F(ModalDialog, OneHigherThanTheScreenScrollsAndItsButtonsStayInSight) {
    constexpr int kFields = 60;
    DialogTemplate form = Question();
    form.height = 60 + kFields * 16;
    for (DialogItem& item : form.items)
        if (item.id == IDOK || item.id == IDCANCEL) item.y = form.height - 20;
    for (int field = 0; field < kFields; ++field)
        form.items.push_back({"EDIT", "", 100 + field, 5, 20 + field * 16, 40, 12,
                              WS_TABSTOP | WS_BORDER, 0, false, 0});

    RECT screen;
    GetWindowRect(GetDesktopWindow(), &screen);
    const auto place = [](HWND window) {
        RECT rect;
        GetWindowRect(window, &rect);
        return rect;
    };
    Script script;
    script.begin = [&](HWND dialog) {
        Later([&, dialog] {
            const HWND ok = GetDlgItem(dialog, IDOK);
            const HWND first = GetDlgItem(dialog, 50);
            const HWND last = GetDlgItem(dialog, 100 + kFields - 1);
            const auto is_seen = [&](HWND control) {
                return place(control).top >= place(dialog).top &&
                       place(control).bottom <= place(ok).top;
            };
            const RECT ok_place = place(ok);
            EXPECT_LE(place(dialog).bottom - place(dialog).top, screen.bottom - screen.top);
            EXPECT_LE(ok_place.bottom, place(dialog).bottom);
            EXPECT_TRUE(is_seen(first));
            EXPECT_FALSE(is_seen(last));

            for (int turn = 0; turn < kFields + 4; ++turn) {
                Key(dialog, Qt::Key_Tab);
                Run(dialog);
                const HWND focus = GetFocus();
                EXPECT_TRUE(is_seen(focus) || place(focus).top == ok_place.top) << turn;
                EXPECT_EQ(place(ok).top, ok_place.top);
            }
            EXPECT_TRUE(is_seen(first));
            Key(dialog, Qt::Key_Backtab, Qt::ShiftModifier);
            Run(dialog);
            EXPECT_EQ(GetFocus(), last);
            EXPECT_TRUE(is_seen(last));

            for (int turn = 0; turn < 10; ++turn) Wheel(ok, 1200);
            Run(dialog);
            EXPECT_TRUE(is_seen(first));
            Click(first);
            Run(dialog);
            EXPECT_EQ(GetFocus(), first);
            Click(ok);
        });
    };
    EXPECT_EQ(DialogBoxIndirectParamA(nullptr, form, windows[0], ScriptProcedure,
                                      reinterpret_cast<LPARAM>(&script)),
              IDOK);
}

TEST_F(ModalDialog, TheCloseButtonMeansCancelAndWaitsWhileTheWindowIsHeldBack) {
    Script script;
    script.begin = [this](HWND dialog) {
        Later([this, dialog] {
            NativeWidget(windows[0])->close();
            NativeWidget(dialog)->close();
        });
    };
    EXPECT_EQ(Ask(windows[0], script), IDCANCEL);
    EXPECT_TRUE(IsWindow(windows[0]));
}

// Three clicks on a button, made while the program is busy, open one dialog.
TEST_F(ModalDialog, ClicksThatCameBeforeItDontReachTheWindowBehind) {
    Script answer;
    answer.begin = [](HWND dialog) { Later([dialog] { Key(dialog, Qt::Key_Return); }); };
    int asked = 0;
    idle.command = [&](HWND window, int command, int code) {
        if (command == 51 && code == BN_CLICKED && ++asked < 4) Ask(window, answer);
    };
    const HWND button = GetDlgItem(windows[0], 51);
    for (int count = 0; count < 3; ++count) Click(button);
    Run(windows[0]);
    EXPECT_EQ(asked, 1);
}

// Both windows have the same button in the same place.
TEST_F(ModalDialog, TheSecondClickOfADoubleOneIsNotMeantForAnotherWindow) {
    std::vector<std::string> clicked;
    const auto note = [&](const char* window) {
        return [&clicked, window](HWND, int command, int code) {
            if (command == 51 && code == BN_CLICKED) clicked.emplace_back(window);
        };
    };
    Script script;
    script.command = note("dialog");
    script.begin = [](HWND dialog) {
        Later([dialog] {
            const HWND button = GetDlgItem(dialog, 51);
            ClickAgain(button);
            Run(dialog);
            Click(button);
            ClickAgain(button);
            Run(dialog);
            Key(dialog, Qt::Key_Escape);
        });
    };
    const HWND button = GetDlgItem(windows[0], 51);
    Click(button);
    Run(windows[0]);
    Ask(windows[0], script);
    idle.command = note("window");
    ClickAgain(button);
    Run(windows[0]);
    Click(button);
    Run(windows[0]);
    EXPECT_THAT(clicked, ElementsAre("dialog", "dialog", "window"));
}

// A wrong value is complained about when its field is left.
TEST_F(ModalDialog, AComplaintComesOnceAndKeepsNobodyFromCancelling) {
    for (const int button : {IDCANCEL, IDOK}) {
        SCOPED_TRACE(button);
        int complaints = 0;
        std::vector<int> commands;
        Script script;
        script.begin = [button](HWND dialog) {
            Later([dialog, button] { Click(GetDlgItem(dialog, button)); });
        };
        script.command = [&](HWND dialog, int command, int code) {
            if (code == BN_CLICKED) commands.push_back(command);
            if (code != EN_KILLFOCUS || command != 50 || !IsWindowVisible(dialog)) return;
            ++complaints;
            QMessageBox box(NativeWidget(dialog)->window());
            Later([&box] { box.accept(); });
            RunNativeLoop([&box] { return box.exec(); });
            if (button == IDOK) Later([dialog] { Key(dialog, Qt::Key_Escape); });
        };
        EXPECT_EQ(Ask(windows[0], script), IDCANCEL);
        EXPECT_EQ(complaints, 1);
        EXPECT_THAT(commands, ElementsAre(IDCANCEL));
    }
}

TEST_F(ModalDialog, TheQueueGoesOnWhileQtRunsALoopOfItsOwn) {
    std::vector<int> commands;
    idle.command = [&](HWND, int command, int) {
        if (command >= 70) commands.push_back(command);
    };
    const int answer = RunNativeLoop([this] {
        QMessageBox box;
        PostMessageA(windows[0], WM_COMMAND, MAKEWPARAM(70, 0), 0);
        Later([&] {
            PostMessageA(windows[0], WM_COMMAND, MAKEWPARAM(71, 0), 0);
            Later([&box] { box.done(9); });
        });
        return box.exec();
    });
    EXPECT_EQ(answer, 9);
    EXPECT_THAT(commands, ElementsAre(70, 71));
}

TEST_F(ModalDialog, AButtonLetGoOverAWaitingWindowIsHeldNoMore) {
    Press(windows[0], {4, 4});
    EXPECT_LT(GetAsyncKeyState(VK_LBUTTON), 0);
    QMessageBox box;
    box.setWindowModality(Qt::ApplicationModal);
    box.show();
    Release(windows[0], {4, 4});
    EXPECT_EQ(GetAsyncKeyState(VK_LBUTTON), 0);
}

TEST_F(ModalDialog, AKeyHeldFromBeforeItOpenedIsNotMeantForIt) {
    std::vector<std::string> texts;
    Script script;
    script.begin = [&](HWND dialog) {
        Later([&, dialog] {
            const auto read = [&] {
                Run(dialog);
                texts.push_back(WindowText(GetDlgItem(dialog, 50)));
            };
            Repeat(dialog, '3');
            read();
            Type(dialog, "5");
            Repeat(dialog, '5');
            read();
            Key(dialog, Qt::Key_Escape);
        });
    };
    Type(windows[0], "3");
    Ask(windows[0], script);
    SetFocus(GetDlgItem(windows[0], 50));
    Repeat(windows[0], '5');
    Run(windows[0]);
    EXPECT_THAT(texts, ElementsAre("7", "55"));
    EXPECT_EQ(WindowText(GetDlgItem(windows[0], 50)), "7") << "nor for the window behind it";
}

TEST_F(ModalDialog, AMissingTemplateGivesTheFailureValue) {
    EXPECT_EQ(DialogBoxParamA(nullptr, 31999, windows[0], ScriptProcedure, 0), -1);
    EXPECT_THAT(Enabled(), ElementsAre(true, false));
}

}  // namespace
