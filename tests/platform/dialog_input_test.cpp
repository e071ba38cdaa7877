#include <gmock/gmock.h>

#include "tests/window_driver.h"

namespace {

using ::testing::ElementsAre;

constexpr DWORD kDialog = WS_POPUP | WS_CAPTION | WS_SYSMENU;
constexpr DWORD kButton = BS_PUSHBUTTON | WS_TABSTOP;
constexpr DWORD kField = ES_AUTOHSCROLL | WS_TABSTOP | WS_BORDER;
constexpr int kFirst = 101;
constexpr int kSecond = 102;
constexpr int kApply = 103;

// A small order form; it writes down what it hears, and reads its fields when they are left.
struct Form {
    HWND window = nullptr;
    std::vector<std::string> heard;
    std::string value;

    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        if (message == WM_INITDIALOG) SetWindowLongPtrA(window, GWL_USERDATA, lParam);
        Form* form = WindowObject<Form>(window);
        if (!form) return FALSE;
        if (message == WM_INITDIALOG) return TRUE;
        if (message != WM_COMMAND) return FALSE;
        const int id = LOWORD(wParam);
        const int code = HIWORD(wParam);
        if (code == EN_KILLFOCUS && id < kApply) {
            char text[64];
            GetDlgItemTextA(window, id, text, sizeof text);
            form->value = text;
            form->heard.push_back("left " + std::to_string(id) + " with " + text);
        }
        if (code == BN_CLICKED) form->heard.push_back("command " + std::to_string(id));
        return TRUE;
    }

    static DialogTemplate Template() {
        DialogTemplate dialog;
        dialog.caption = "Order";
        dialog.width = 160;
        dialog.height = 90;
        dialog.style = kDialog;
        dialog.items = {
            {"STATIC", "&Width:", 1001, 5, 8, 40, 10, SS_LEFT, 0, false, 0},
            {"EDIT", "10", kFirst, 50, 6, 50, 12, kField, 0, false, 0},
            {"STATIC", "&Height:", 1002, 5, 24, 40, 10, SS_LEFT, 0, false, 0},
            {"EDIT", "20", kSecond, 50, 22, 50, 12, kField, 0, false, 0},
            {"BUTTON", "&Apply", kApply, 5, 40, 40, 14, kButton, 0, false, 0},
            {"BUTTON", "Small", 110, 5, 58, 40, 12, BS_AUTORADIOBUTTON | WS_TABSTOP | WS_GROUP, 0,
             false, 0},
            {"BUTTON", "Large", 111, 50, 58, 40, 12, BS_AUTORADIOBUTTON | WS_TABSTOP, 0, false, 0},
            {"BUTTON", "OK", IDOK, 50, 74, 40, 14, kButton | BS_DEFPUSHBUTTON | WS_GROUP, 0, false,
             0},
            {"BUTTON", "Cancel", IDCANCEL, 95, 74, 40, 14, kButton, 0, false, 0},
        };
        return dialog;
    }
};

class DialogInput : public WindowTest {
protected:
    void Open() {
        form.window = CreateDialogIndirectParamA(nullptr, Form::Template(), nullptr,
                                                 Form::Procedure, reinterpret_cast<LPARAM>(&form));
        ASSERT_NE(form.window, nullptr);
        ShowWindow(form.window, SW_SHOW);
        Run(form.window);
        form.heard.clear();
    }

    HWND Item(int id) const { return GetDlgItem(form.window, id); }
    int Focused() const { return GetDlgCtrlID(GetFocus()); }

    Form form;
};

TEST_F(DialogInput, AFieldIsReadBeforeTheClickedButtonActs) {
    Open();
    EXPECT_EQ(Focused(), kFirst);
    Type(form.window, "35.5");
    Click(Item(kApply));
    Run(form.window);
    EXPECT_THAT(form.heard, ElementsAre("left 101 with 35.5", "command 103"));
}

TEST_F(DialogInput, KeysGoWhereAPersonExpects) {
    struct Case {
        const char* what;
        int from;
        Qt::Key key;
        Qt::KeyboardModifiers modifiers;
        int focus;
        std::vector<std::string> heard;
    };
    const Case cases[] = {
        {"Tab", kFirst, Qt::Key_Tab, {}, kSecond, {"left 101 with 10"}},
        {"Shift+Tab", kSecond, Qt::Key_Backtab, Qt::ShiftModifier, kFirst, {"left 102 with 20"}},
        {"Tab at the end", IDCANCEL, Qt::Key_Tab, {}, kFirst, {}},
        {"Shift+Tab at the start",
         kFirst,
         Qt::Key_Backtab,
         Qt::ShiftModifier,
         IDCANCEL,
         {"left 101 with 10"}},
        {"Enter in a field", kFirst, Qt::Key_Return, {}, IDOK, {"left 101 with 10", "command 1"}},
        {"Enter on a button", kApply, Qt::Key_Return, {}, kApply, {"command 103"}},
        {"Space on a button", kApply, Qt::Key_Space, {}, kApply, {"command 103"}},
        {"Esc leaves the field unread", kFirst, Qt::Key_Escape, {}, kFirst, {"command 2"}},
        {"Letter of a label", kFirst, Qt::Key_H, Qt::AltModifier, kSecond, {"left 101 with 10"}},
        {"Letter of a button",
         kFirst,
         Qt::Key_A,
         Qt::AltModifier,
         kApply,
         {"left 101 with 10", "command 103"}},
        {"Arrow among options", 110, Qt::Key_Right, {}, 111, {"command 111"}},
        {"Arrow in a text", kFirst, Qt::Key_Right, {}, kFirst, {}},
    };
    Open();
    for (const Case& each : cases) {
        SCOPED_TRACE(each.what);
        SetFocus(Item(each.from));
        Run(form.window);
        form.heard.clear();
        Key(form.window, each.key, each.modifiers);
        Run(form.window);
        EXPECT_EQ(Focused(), each.focus);
        EXPECT_EQ(form.heard, each.heard);
    }
    EXPECT_EQ(SendDlgItemMessageA(form.window, 111, BM_GETCHECK, 0, 0), BST_CHECKED);
    EXPECT_EQ(SendDlgItemMessageA(form.window, 110, BM_GETCHECK, 0, 0), BST_UNCHECKED);
}

TEST_F(DialogInput, AHeldEnterPressesOneButton) {
    Open();
    constexpr LPARAM kRepeated = 0x40000001;
    for (const LPARAM details : {LPARAM{1}, kRepeated, kRepeated}) {
        MSG message{Item(kApply), WM_KEYDOWN, VK_RETURN, details, 0, {}, 0};
        EXPECT_TRUE(IsDialogMessageA(form.window, &message));
    }
    EXPECT_THAT(form.heard, ElementsAre("left 101 with 10", "command 103"));
}

TEST_F(DialogInput, TheButtonThatEnterPressesLooksSo) {
    Open();
    const auto is_marked = [&](int id) {
        return (SendMessageA(Item(id), WM_GETDLGCODE, 0, 0) & DLGC_DEFPUSHBUTTON) != 0;
    };
    struct Case {
        int focus;
        int marked;
    };
    for (const Case& each : {Case{kFirst, IDOK}, Case{kApply, kApply}, Case{IDCANCEL, IDCANCEL},
                             Case{IDOK, IDOK}, Case{kApply, kApply}, Case{110, IDOK}}) {
        SetFocus(Item(each.focus));
        for (const int button : {kApply, IDOK, IDCANCEL}) {
            EXPECT_EQ(is_marked(button), button == each.marked) << each.focus << " " << button;
        }
    }
}

TEST_F(DialogInput, AReplacedProcedureDecidesWhatAFieldAccepts) {
    Open();
    static WNDPROC previous;
    previous = SetWindowProc(
        Item(kFirst), [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
            const bool is_letter = wParam >= 'A' && message == WM_CHAR;
            return is_letter ? 0 : CallWindowProcA(previous, window, message, wParam, lParam);
        });
    Type(form.window, "4a2b");
    Key(form.window, Qt::Key_Backspace);
    Type(form.window, "7");
    Run(form.window);
    EXPECT_EQ(WindowText(Item(kFirst)), "47");
}

TEST_F(DialogInput, ADisabledFieldIsPassedOverAndTakesNoClick) {
    Open();
    EnableWindow(Item(kSecond), FALSE);
    Key(form.window, Qt::Key_Tab);
    Run(form.window);
    EXPECT_EQ(Focused(), kApply);
    Click(Item(kSecond));
    Run(form.window);
    EXPECT_EQ(Focused(), kApply);
}

}  // namespace
