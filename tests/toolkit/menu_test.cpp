/*
 * Checks the menu class, its icons and the loop that follows a mouse drag. Menus are built or
 * loaded, changed through the class and then read back through the platform's menu functions. The
 * drag tests put messages into the queue first and then call DragLoopPumpMessage until it no
 * longer answers Dragging.
 */
#include "toolkit/controls/menu.h"

#include <gmock/gmock.h>

#include "platform/drawing/device_context.h"
#include "platform/drawing/font.h"
#include "platform/windows/messages.h"
#include "tests/window_driver.h"

namespace {

class ToolkitMenuTest : public ::testing::Test {
protected:
    // The window system is started once for the program, so it must not be started again when
    // another suite has done so.
    static void SetUpTestSuite() {
        if (!HasWindowSystem()) StartWindowSystem(0, nullptr);
    }
};

// Takes a position and not a command id. A missing item gives 0xFFFF, which equals none of the
// states expected here.
UINT StateOf(const CRV_Menu& menu, UINT position) {
    MENUITEMINFO info;
    info.fMask = MIIM_STATE;
    return GetMenuItemInfo(menu.GetHandle(), position, true, info) ? info.fState : 0xFFFF;
}

TEST_F(ToolkitMenuTest, ChecksAndGreysKeepEachOther) {
    CRV_Menu menu;
    ASSERT_TRUE(menu.CreateEmpty());
    EXPECT_EQ(GetMenuData(menu.GetHandle()), 3000u);
    menu.AppendItem("one", 11);
    menu.AppendSeparator();
    menu.AppendItem("two", 12);
    // Shifts the others down by one: "one" is now at 1, the separator at 2 and "two" at 3, the
    // position read below.
    menu.InsertItem("first", 0, 10);
    EXPECT_EQ(GetMenuItemID(menu.GetHandle(), 0), 10);

    menu.DisableAll();
    // Here the 12 is the command id of "two". The check is added to the grey state and doesn't
    // replace it.
    EXPECT_TRUE(menu.SetItemChecked(12, false, true));
    EXPECT_EQ(StateOf(menu, 3), MFS_CHECKED | MFS_GRAYED);
    menu.UncheckAll();
    EXPECT_EQ(StateOf(menu, 3), MFS_GRAYED);
    menu.EnableAll(true);
    EXPECT_EQ(StateOf(menu, 3), MFS_ENABLED);
    EXPECT_FALSE(menu.SetItemChecked(99, false, true));
    menu.Clear();
    EXPECT_EQ(menu.GetCount(), 0);
    DestroyMenu(menu.GetHandle());
}

TEST_F(ToolkitMenuTest, ItemsWithIconsMeasureAndDrawThemselves) {
    CRV_Menu menu(LoadMenu(205));
    CRV_Menu path(GetSubMenu(menu.GetHandle(), 3));
    path.MakeOwnerDraw();
    EXPECT_TRUE(path.SetItemIcon(0, 325));
    // An icon that doesn't exist and, below, an item that doesn't exist are both refused.
    EXPECT_FALSE(path.SetItemIcon(0, 9999));
    EXPECT_FALSE(path.SetItemIcon(50, 325));

    MENUITEMINFO info;
    info.fMask = MIIM_DATA | MIIM_FTYPE;
    ASSERT_TRUE(GetMenuItemInfo(path.GetHandle(), 0, true, info));
    EXPECT_NE(info.fType & MFT_OWNERDRAW, 0u);
    // The item's data points to the record that measures it, so the record is used before the menu
    // is destroyed.
    auto* record = reinterpret_cast<CRV_Menu::MENU_ITEM_DRAW*>(info.dwItemData);
    EXPECT_EQ(record->text, "Union");

    const HWND window = CreateWindowExA(0, "STATIC", "", WS_POPUP, 0, 0, 50, 50, nullptr, nullptr,
                                        nullptr, nullptr);
    const HDC dc = GetDC(window);
    // The expected size has to be measured in the font that the menu uses.
    SelectObject(dc, GetStockObject(DEFAULT_GUI_FONT));
    SIZE text;
    ASSERT_TRUE(GetTextExtentPoint32A(dc, "Union", text));
    ReleaseDC(window, dc);
    MEASUREITEMSTRUCT measure;
    record->Measure(window, measure);
    // The width is that of the text and 32 more, and the height is 24. The offset centres the
    // text: one 14 high would start at 5.
    EXPECT_EQ(measure.itemWidth, static_cast<UINT>(text.cx + 32));
    EXPECT_EQ(measure.itemHeight, 24u);
    EXPECT_EQ(record->text_offset, (24 - text.cy) / 2);
    DestroyWindow(window);
    DestroyMenu(menu.GetHandle());
}

// A drag as a tool runs it, until the loop says that it is over.
DragLoopState RunDrag(HWND window, int& steps) {
    POINT cursor;
    DragLoopState state = DragLoopState::Dragging;
    // The limit of 100 steps keeps a drag that never ends from hanging the test.
    for (steps = 0; state == DragLoopState::Dragging && steps < 100; ++steps)
        state = DragLoopPumpMessage(cursor, window);
    return state;
}

TEST_F(ToolkitMenuTest, ADragEndsWithTheButtonAndIsCancelledByEscape) {
    const HWND window = CreateWindowExA(0, "STATIC", "", WS_POPUP, 0, 0, 50, 50, nullptr, nullptr,
                                        nullptr, nullptr);
    struct Case {
        UINT message;
        WPARAM key;
        DragLoopState end;
    };
    for (const Case& test : {Case{WM_LBUTTONUP, 0, DragLoopState::Finished},
                             Case{WM_KEYDOWN, VK_ESCAPE, DragLoopState::Cancelled},
                             Case{WM_CANCELMODE, 0, DragLoopState::Finished}}) {
        SetCapture(window);
        // The move and the ordinary key come first and must not end the drag, or Escape would come
        // too late to cancel it.
        PostMessageA(window, WM_MOUSEMOVE, 0, 0);
        PostMessageA(window, WM_KEYDOWN, 'A', 0);
        PostMessageA(window, test.message, test.key, 0);
        int steps = 0;
        EXPECT_EQ(RunDrag(window, steps), test.end);
        EXPECT_EQ(GetCapture(), nullptr);
    }

    // Who asks the program to end must still be heard afterwards.
    SetCapture(window);
    PostQuitMessage(7);
    int steps = 0;
    EXPECT_EQ(RunDrag(window, steps), DragLoopState::Cancelled);
    MSG message;
    // GetMessageA returns 0 for the quit message alone. So the loop has put it back, together with
    // its exit code of 7.
    EXPECT_FALSE(GetMessageA(&message, nullptr, 0, 0));
    EXPECT_EQ(message.wParam, 7u);
    DestroyWindow(window);
}

class FollowedDragTest : public WindowTest {};

TEST_F(FollowedDragTest, EndsWhereTheButtonWasLetGo) {
    const HWND window = CreateWindowExA(0, "STATIC", "", WS_POPUP | WS_VISIBLE, 0, 0, 90, 90,
                                        nullptr, nullptr, nullptr, nullptr);
    Press(window, {10, 10});
    Run(window);
    SetCapture(window);
    // A quick hand is elsewhere before the program comes to see it.
    Release(window, {30, 30});
    // Both are waiting before the loop runs. The end has to come from the place stored with the
    // release, 30,30, and not from where the pointer is by then.
    MoveTo(window, {80, 80});
    POINT cursor;
    while (DragLoopPumpMessage(cursor, window) == DragLoopState::Dragging) {
    }
    // The loop reports the place on the screen, so it is converted before comparing.
    ScreenToClient(window, &cursor);
    EXPECT_EQ(cursor.x, 30);
    EXPECT_EQ(cursor.y, 30);
    DestroyWindow(window);
}

}  // namespace
