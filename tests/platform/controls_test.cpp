#include <gmock/gmock.h>

#include <QApplication>
#include <QListView>
#include <QMenu>
#include <QScrollBar>

#include "platform/drawing/device_context.h"
#include "platform/windows/native_windows.h"
#include "tests/window_driver.h"

namespace {

using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::IsEmpty;

struct Notice {
    int id;
    int code;
    friend bool operator==(const Notice&, const Notice&) = default;
};

// A dialog that holds one control at a time and writes down what that reports.
class Controls : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        notices.clear();
        scrolls.clear();
        DialogTemplate dialog;
        dialog.width = 200;
        dialog.height = 150;
        dialog.style = WS_POPUP | WS_CAPTION;
        dialog.items = {{"EDIT", "", 99, 150, 5, 40, 12, WS_TABSTOP | WS_BORDER, 0, false, 0}};
        parent = CreateDialogIndirectParamA(nullptr, dialog, nullptr, Procedure, 0);
        ShowWindow(parent, SW_SHOW);
        Run(parent);
    }

    static LRESULT Procedure(HWND, UINT message, WPARAM wParam, LPARAM lParam) {
        if (message == WM_COMMAND) notices.push_back({LOWORD(wParam), HIWORD(wParam)});
        if (message == WM_HSCROLL || message == WM_VSCROLL) scrolls.push_back(LOWORD(wParam));
        if (message == WM_MOUSEWHEEL) ++wheels;
        if (message == WM_NOTIFY) {
            const auto& header = *reinterpret_cast<const NMHDR*>(lParam);
            notices.push_back({static_cast<int>(header.idFrom), static_cast<int>(header.code)});
        }
        return FALSE;
    }

    HWND Make(const char* window_class, DWORD style, int width = 120, int height = 80) {
        const HWND control =
            CreateWindowExA(WS_EX_CLIENTEDGE, window_class, "", style | WS_CHILD | WS_VISIBLE, 10,
                            10, width, height, parent, ChildId(5), nullptr, nullptr);
        Run(parent);
        notices.clear();
        return control;
    }

    static LPARAM Text(const char* text) { return reinterpret_cast<LPARAM>(text); }

    static inline std::vector<Notice> notices;
    static inline std::vector<int> scrolls;
    static inline int wheels = 0;
    HWND parent = nullptr;
};

TEST_F(Controls, ADropListChoosesNothingByItselfAndReportsAPersonsChoice) {
    const HWND list = Make("COMBOBOX", CBS_DROPDOWNLIST | WS_TABSTOP);
    EXPECT_EQ(SendMessageA(list, CB_ADDSTRING, 0, Text("Vinyl")), 0);
    EXPECT_EQ(SendMessageA(list, CB_ADDSTRING, 0, Text("Card")), 1);
    EXPECT_EQ(SendMessageA(list, CB_GETCURSEL, 0, 0), CB_ERR);
    EXPECT_EQ(SendMessageA(list, CB_DELETESTRING, 7, 0), CB_ERR);
    SetFocus(list);
    Key(parent, Qt::Key_Down);
    Key(parent, Qt::Key_Down);
    Run(parent);
    EXPECT_EQ(SendMessageA(list, CB_GETCURSEL, 0, 0), 1);
    EXPECT_THAT(notices, Contains(Notice{5, CBN_SELCHANGE}));
    EXPECT_EQ(WindowText(list), "Card");
    RECT place;
    GetWindowRect(list, &place);
    EXPECT_LT(place.bottom - place.top, 40);  // the height asked for counts the open list
}

TEST_F(Controls, TheEditPartOfAComboBoxHasAProcedureOfItsOwn) {
    const HWND combo = Make("COMBOBOX", CBS_DROPDOWN | WS_TABSTOP);
    COMBOBOXINFO info;
    ASSERT_TRUE(GetComboBoxInfo(combo, &info));
    ASSERT_TRUE(IsWindow(info.hwndItem));
    static WNDPROC previous;
    previous = SetWindowProc(
        info.hwndItem, [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
            const bool refused = message == WM_CHAR && (wParam < '0' || wParam > '9');
            return refused ? 0 : CallWindowProcA(previous, window, message, wParam, lParam);
        });
    Click(info.hwndItem);
    Type(parent, "1x2");
    Run(parent);
    EXPECT_EQ(GetFocus(), info.hwndItem);
    EXPECT_EQ(WindowText(combo), "12");
    EXPECT_EQ(WindowText(info.hwndItem), "12");
    Key(parent, Qt::Key_Tab);
    Run(parent);
    EXPECT_EQ(GetDlgCtrlID(GetFocus()), 99);
    EXPECT_THAT(notices, Contains(Notice{5, CBN_KILLFOCUS}));
}

TEST_F(Controls, ArrowsBesideAFieldAskTheField) {
    const HWND field = Make("EDIT", WS_TABSTOP, 100, 24);
    static constexpr int kLetGo = 0;
    static std::vector<int> steps;
    steps.clear();
    static WNDPROC previous;
    previous = SetWindowProc(
        field, [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
            if (message == WM_NOTIFY)
                steps.push_back(reinterpret_cast<const NMUPDOWN*>(lParam)->iDelta);
            if (message == WM_VSCROLL) steps.push_back(kLetGo);
            return CallWindowProcA(previous, window, message, wParam, lParam);
        });
    RECT client;
    GetClientRect(field, &client);
    const HWND arrows =
        CreateWindowExA(0, "msctls_updown32", "", WS_CHILD | WS_VISIBLE | UDS_ALIGNRIGHT,
                        client.right - 16, 0, 16, client.bottom, field, nullptr, nullptr, nullptr);
    SendMessageA(arrows, UDM_SETRANGE, 0, MAKELPARAM(32000, 0));
    Run(parent);
    ClickAt(arrows, {8, 4});
    ClickAt(arrows, {8, client.bottom - 4});
    Run(parent);
    EXPECT_THAT(steps, ElementsAre(1, -1, kLetGo, kLetGo));

    // A window that is minimised, or waits for a dialog or menu, never hears that the button was
    // released.
    QMenu menu;
    menu.addAction("Copy");
    const std::function<void()> interruptions[] = {[&] { menu.popup({}); },
                                                   [&] { EnableWindow(parent, FALSE); },
                                                   [&] { ShowWindow(parent, SW_MINIMIZE); }};
    for (const auto& interrupt : interruptions) {
        Press(arrows, {8, 4});
        Run(parent);
        steps.clear();
        interrupt();
        const DWORD start = GetTickCount();
        while (GetTickCount() - start < 600) Run(parent);
        EXPECT_THAT(steps, ElementsAre(kLetGo));
        menu.close();
        EnableWindow(parent, TRUE);
    }
}

TEST_F(Controls, WhatIsMarkedInNotesStaysWhenAMenuOpens) {
    const HWND notes = Make("EDIT", ES_MULTILINE | WS_TABSTOP);
    SetWindowTextA(notes, "Vinyl");
    SendMessageA(notes, EM_SETSEL, 0, -1);
    Press(notes, {12, 12});
    Run(parent);
    QMenu menu;
    menu.addAction("Copy");
    menu.popup({});
    EXPECT_EQ(SendMessageA(notes, EM_GETSEL, 0, 0), MAKELPARAM(0, 5));
}

TEST_F(Controls, AScrollBarAsksAndStaysUntilItIsSet) {
    const HWND bar = Make("SCROLLBAR", SBS_VERT, 16, 120);
    SCROLLINFO info;
    info.fMask = SIF_RANGE | SIF_POS;
    info.nMax = 100000;
    info.nPos = 70000;
    SetScrollInfo(bar, SB_CTL, &info, TRUE);
    ClickAt(bar, {8, 30});
    Run(parent);
    EXPECT_THAT(scrolls, ElementsAre(SB_PAGEUP));
    info = {};
    info.fMask = SIF_POS | SIF_TRACKPOS;
    ASSERT_TRUE(GetScrollInfo(bar, SB_CTL, &info));
    EXPECT_EQ(info.nPos, 70000);
    EXPECT_EQ(info.nTrackPos, 70000);

    // A window that waits for a dialog never hears that the button was released.
    Press(bar, {8, 30});
    Run(parent);
    EnableWindow(parent, FALSE);
    scrolls.clear();
    const DWORD start = GetTickCount();
    while (GetTickCount() - start < 600) Run(parent);
    EXPECT_THAT(scrolls, testing::Not(Contains(SB_PAGEUP)));
}

TEST_F(Controls, AHeldSliderStaysWhereItIsWhenADialogOpens) {
    const HWND slider = Make("msctls_trackbar32", WS_TABSTOP);
    SendMessageA(slider, TBM_SETPOS, TRUE, 50);
    Press(slider, {60, 40});
    Run(parent);
    EnableWindow(parent, FALSE);
    EXPECT_EQ(SendMessageA(slider, TBM_GETPOS, 0, 0), 50);
}

TEST_F(Controls, AListKeepsRowsWithCheckBoxes) {
    const HWND list = Make("SysListView32", LVS_REPORT | WS_TABSTOP, 180, 120);
    char title[] = "Name";
    LVCOLUMNA column;
    column.mask = LVCF_TEXT | LVCF_WIDTH;
    column.pszText = title;
    column.cx = 120;
    EXPECT_EQ(SendMessageA(list, LVM_INSERTCOLUMNA, 0, reinterpret_cast<LPARAM>(&column)), 0);
    for (int row = 0; row < 3; ++row) {
        std::string text = "Row " + std::to_string(row);
        LVITEMA item;
        item.mask = LVIF_TEXT | LVIF_PARAM | LVIF_STATE;
        item.iItem = row;
        item.pszText = text.data();
        item.lParam = 100 + row;
        item.stateMask = LVIS_STATEIMAGEMASK;
        item.state = row == 1 ? 0x2000 : 0x1000;
        EXPECT_EQ(SendMessageA(list, LVM_INSERTITEMA, 0, reinterpret_cast<LPARAM>(&item)), row);
    }
    EXPECT_EQ(SendMessageA(list, LVM_GETSELECTEDCOUNT, 0, 0), 0);
    EXPECT_EQ(SendMessageA(list, LVM_GETITEMSTATE, 1, LVIS_STATEIMAGEMASK), 0x2000);
    EXPECT_EQ(SendMessageA(list, LVM_GETITEMSTATE, 2, LVIS_STATEIMAGEMASK), 0x1000);
    SetFocus(list);
    Key(parent, Qt::Key_End);
    Key(parent, Qt::Key_Space);
    Run(parent);
    EXPECT_EQ(SendMessageA(list, LVM_GETNEXTITEM, static_cast<WPARAM>(-1), LVNI_SELECTED), 2);
    EXPECT_EQ(SendMessageA(list, LVM_GETITEMSTATE, 2, LVIS_STATEIMAGEMASK), 0x2000);
    char text[3];
    LVITEMA read;
    read.mask = LVIF_TEXT | LVIF_PARAM;
    read.iItem = 2;
    read.pszText = text;
    read.cchTextMax = sizeof text;
    ASSERT_TRUE(SendMessageA(list, LVM_GETITEMA, 0, reinterpret_cast<LPARAM>(&read)));
    EXPECT_STREQ(text, "Ro");
    EXPECT_EQ(read.lParam, 102);
}

TEST_F(Controls, TheWheelMovesAList) {
    const HWND list = Make("LISTBOX", WS_TABSTOP);
    for (int row = 0; row < 40; ++row) SendMessageA(list, LB_ADDSTRING, 0, Text("Row"));
    Run(parent);
    const auto* const area = qobject_cast<const QAbstractScrollArea*>(NativeWidget(list));
    ASSERT_NE(area, nullptr);
    Wheel(list, -WHEEL_DELTA);
    Run(parent);
    EXPECT_GT(area->verticalScrollBar()->value(), 0);
}

// Two fingers on the pad, or the wheel in passing, scroll what is around them.
TEST_F(Controls, TheWheelChangesNoValue) {
    const HWND list = Make("COMBOBOX", CBS_DROPDOWNLIST | WS_TABSTOP);
    for (const char* const text : {"Paper", "Card", "Vinyl"})
        SendMessageA(list, CB_ADDSTRING, 0, Text(text));
    SendMessageA(list, CB_SETCURSEL, 1, 0);
    const HWND slider = Make("msctls_trackbar32", WS_TABSTOP);
    SendMessageA(slider, TBM_SETPOS, TRUE, 50);
    wheels = 0;
    for (const HWND control : {list, slider}) {
        SetFocus(control);
        for (const int delta : {-WHEEL_DELTA, WHEEL_DELTA, WHEEL_DELTA}) Wheel(control, delta);
        Run(parent);
    }
    EXPECT_EQ(SendMessageA(list, CB_GETCURSEL, 0, 0), 1);
    EXPECT_EQ(SendMessageA(slider, TBM_GETPOS, 0, 0), 50);
    EXPECT_EQ(wheels, 6);
}

// "35.60" is one number, though its point parts two words.
TEST_F(Controls, ADoubleClickMarksWhatStandsBetweenBlanks) {
    const HWND field = Make("EDIT", WS_TABSTOP, 120, 25);
    for (const auto& [text, marked] : {std::pair{"-35.60", "-35.60"},
                                       {"35,60", "35,60"},
                                       {"1.25 x 2.5", "1.25"},
                                       {"0.5mm", "0.5mm"}}) {
        SetWindowTextA(field, text);
        for (const int x : {6, 25}) {
            DoubleClickAt(field, {x, 10});
            Run(parent);
            DWORD start = 0, end = 0;
            SendMessageA(field, EM_GETSEL, reinterpret_cast<WPARAM>(&start),
                         reinterpret_cast<LPARAM>(&end));
            EXPECT_EQ(std::string(text).substr(start, end - start), marked) << x;
        }
    }
}

TEST_F(Controls, ATreeIsSortedByItsOwnerAndReportsTheItemUnderARightClick) {
    const HWND tree =
        Make("SysTreeView32", TVS_HASBUTTONS | TVS_LINESATROOT | WS_TABSTOP, 180, 120);
    const auto insert = [tree](HTREEITEM above, LPARAM parameter) {
        std::string text = "Item " + std::to_string(parameter);
        TVINSERTSTRUCTA request;
        request.hParent = above;
        request.hInsertAfter = TVI_LAST;
        request.item.mask = TVIF_TEXT | TVIF_PARAM;
        request.item.pszText = text.data();
        request.item.lParam = parameter;
        return reinterpret_cast<HTREEITEM>(
            SendMessageA(tree, TVM_INSERTITEMA, 0, reinterpret_cast<LPARAM>(&request)));
    };
    const auto next = [tree](WPARAM relation, HTREEITEM item) {
        return reinterpret_cast<HTREEITEM>(
            SendMessageA(tree, TVM_GETNEXTITEM, relation, reinterpret_cast<LPARAM>(item)));
    };
    const HTREEITEM third = insert(TVI_ROOT, 3);
    const HTREEITEM first = insert(TVI_ROOT, 1);
    const HTREEITEM below = insert(third, 9);
    TVSORTCB sort{TVI_ROOT, [](LPARAM a, LPARAM b, LPARAM) { return static_cast<int>(a - b); }, 0};
    SendMessageA(tree, TVM_SORTCHILDRENCB, 0, reinterpret_cast<LPARAM>(&sort));
    EXPECT_EQ(next(TVGN_ROOT, nullptr), first);
    EXPECT_EQ(next(TVGN_NEXT, first), third);
    EXPECT_EQ(next(TVGN_CHILD, third), below);
    EXPECT_EQ(next(TVGN_CARET, nullptr), nullptr);

    ClickAt(tree, {60, 10});
    Run(parent);
    EXPECT_EQ(next(TVGN_CARET, nullptr), first);
    EXPECT_THAT(notices, Contains(Notice{5, static_cast<int>(TVN_SELCHANGEDA)}));
    notices.clear();
    ClickAt(tree, {60, 28}, Qt::RightButton);
    Run(parent);
    EXPECT_THAT(notices, ElementsAre(Notice{5, static_cast<int>(NM_RCLICK)}));
    EXPECT_EQ(next(TVGN_CARET, nullptr), first);
}

TEST_F(Controls, TabsReportTheirChoiceAndTellWhereTheyAre) {
    const HWND tabs = Make("SysTabControl32", WS_TABSTOP, 200, 120);
    for (int index = 0; index < 2; ++index) {
        std::string text = "Page " + std::to_string(index);
        TCITEMA item;
        item.mask = TCIF_TEXT | TCIF_PARAM;
        item.pszText = text.data();
        item.lParam = 40 + index;
        EXPECT_EQ(SendMessageA(tabs, TCM_INSERTITEMA, static_cast<WPARAM>(index),
                               reinterpret_cast<LPARAM>(&item)),
                  index);
    }
    RECT second;
    ASSERT_TRUE(SendMessageA(tabs, TCM_GETITEMRECT, 1, reinterpret_cast<LPARAM>(&second)));
    EXPECT_GT(second.right, second.left);
    EXPECT_THAT(notices, IsEmpty());
    ClickAt(tabs, {(second.left + second.right) / 2, (second.top + second.bottom) / 2});
    Run(parent);
    EXPECT_EQ(SendMessageA(tabs, TCM_GETCURSEL, 0, 0), 1);
    EXPECT_THAT(notices, Contains(Notice{5, static_cast<int>(TCN_SELCHANGE)}));
    TCITEMA read;
    read.mask = TCIF_PARAM;
    SendMessageA(tabs, TCM_GETITEMA, 1, reinterpret_cast<LPARAM>(&read));
    EXPECT_EQ(read.lParam, 41);
}

TEST_F(Controls, AToolbarSendsCommandsAndAStatusBarStandsAtTheBottom) {
    const HWND toolbar = Make("ToolbarWindow32", TBSTYLE_FLAT, 0, 0);
    const TBBUTTON buttons[] = {{0, 700, TBSTATE_ENABLED, TBSTYLE_BUTTON, 0, "New"},
                                {0, 0, TBSTATE_ENABLED, TBSTYLE_SEP, 0, nullptr},
                                {0, 701, TBSTATE_ENABLED, TBSTYLE_BUTTON, 0, "Open"}};
    SendMessageA(toolbar, TB_ADDBUTTONSA, 3, reinterpret_cast<LPARAM>(buttons));
    SendMessageA(toolbar, TB_SETBUTTONSIZE, 0, MAKELPARAM(40, 30));
    SendMessageA(toolbar, TB_AUTOSIZE, 0, 0);
    Run(parent);
    ClickAt(toolbar, {25, 18});
    Run(parent);
    EXPECT_THAT(notices, ElementsAre(Notice{700, 0}));

    const HWND status = Make("msctls_statusbar32", SBARS_SIZEGRIP, 0, 0);
    const int edges[] = {60, -1};
    SendMessageA(status, SB_SETPARTS, 2, reinterpret_cast<LPARAM>(edges));
    EXPECT_TRUE(SendMessageA(status, SB_SETTEXTA, 1, Text("Ready")));
    EXPECT_FALSE(SendMessageA(status, SB_SETTEXTA, 2, Text("")));
    RECT bar;
    RECT client;
    GetWindowRect(status, &bar);
    GetClientRect(parent, &client);
    POINT corner{client.right, client.bottom};
    ClientToScreen(parent, &corner);
    EXPECT_EQ((POINT{bar.right, bar.bottom}), corner);
    EXPECT_EQ(bar.right - bar.left, client.right);
}

TEST_F(Controls, WhatTheProgramPaintsReplacesTheLookOfAControl) {
    const HWND label = Make("STATIC", 0, 60, 20);
    static WNDPROC previous;
    previous = SetWindowProc(
        label, [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
            if (message == WM_PAINT) {
                PAINTSTRUCT paint;
                const HDC context = BeginPaint(window, &paint);
                const HBRUSH blue = CreateSolidBrush(RGB(0, 0, 255));
                FillRect(context, {0, 0, 60, 20}, blue);
                DeleteObject(blue);
                EndPaint(window, &paint);
            }
            if (message == WM_NCHITTEST) return HTCLIENT;
            if (message == WM_LBUTTONDOWN) notices.push_back({1, 1});
            return CallWindowProcA(previous, window, message, wParam, lParam);
        });
    Run(parent);
    EXPECT_EQ(ShownColor(label, {30, 10}), RGB(0, 0, 255));
    Click(label);
    Run(parent);
    EXPECT_THAT(notices, ElementsAre(Notice{1, 1}));
    SetWindowProc(label, previous);
    Run(parent);
    EXPECT_NE(ShownColor(label, {30, 10}), RGB(0, 0, 255));
}

}  // namespace
