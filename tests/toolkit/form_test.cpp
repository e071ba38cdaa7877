/*
 * Drives a dialog that binds controls of many kinds, and a self-drawn control on a plain window,
 * with simulated mouse and keys. Bind links a control to a callback, which here writes a name into
 * heard, and for simple fields also to a variable. A dialog test sets begin, which OnInitDialog
 * calls once everything is bound. The steps started there have to end the dialog, since
 * RunModalIndirect doesn't return before that. Then the test compares heard with the variables:
 * changes are heard while the dialog is open, but the variables take them over only with OK.
 */
#include "toolkit/windows/form.h"

#include <gmock/gmock.h>

#include <thread>

#include "tests/window_driver.h"
#include "toolkit/controls/list_view.h"
#include "toolkit/controls/slider.h"
#include "toolkit/controls/tab_control.h"
#include "toolkit/drawing/self_drawn_control.h"
#include "toolkit/windows/ok_cancel_dialog.h"

namespace {

using ::testing::ElementsAre;

// Draws the letters that it gets, and writes down what it hears.
class Pad : public SelfDrawnControl {
public:
    Pad() : SelfDrawnControl("WNDCLASS_TEST_PAD", DialogKeys::Takes) {}
    std::string heard;

protected:
    // One plain colour fills the control, so a single pixel shows whether a redraw has taken
    // place.
    void Paint(CRV_DrawSurface& picture) override { DrawSurfaceClear(picture, color_); }
    void OnPress(const MouseAt& mouse) override {
        // The place counts from the control's own corner. The control lies at 5,5 in its parent,
        // so a place counted from there would come as 15,17 and be noted as "beside".
        heard += mouse.x == 10 && mouse.y == 12 ? "press " : "beside ";
        // Without the hold, moves and the release outside the control wouldn't arrive here.
        HoldMouse();
        TellListener();
    }
    void OnMove(const MouseAt&) override {
        if (HoldsMouse()) heard += "drag ";
    }
    void OnRelease(const MouseAt&) override { heard += "release "; }
    void OnMouseLost() override { heard += "lost "; }
    void OnCharacter(char32_t character) override {
        heard += character == U'ä' ? "letter " : "key ";
        // The colour has to change before Redraw, because Paint reads it.
        color_ = 0x0000FF;
        Redraw();
    }
    void OnFocus(bool gained) override { heard += gained ? "focus " : "left "; }

private:
    std::uint32_t color_ = 0x00FF00;
};

// Has a field of every kind, and writes down which have told of a change.
class AllFields : public CRV_OkCancelDialog {
public:
    AllFields() : CRV_OkCancelDialog(0) {}

    // Runs at the end of OnInitDialog, when the controls exist and are bound. It may stay empty.
    std::function<void(AllFields&)> begin;
    std::vector<std::string> heard;
    std::string name = "first";
    int count = 3;
    // Has so many digits that a number read back from a rounded text would differ from it.
    double size = 1.23456;
    double gap = 2.5;
    bool whole = false;
    int row = 0;
    CRV_ControlSlider slider;
    CRV_ControlListView table;
    CRV_ControlTab tabs;
    ListBox list;
    Pad pad;

    [[nodiscard]] HWND Item(int id) const { return GetDlgItem(window_, id); }

protected:
    bool OnInitDialog() override {
        // Makes the callback for one control. It keeps just the pointer to the name, which is
        // enough for string literals.
        const auto hear = [this](const char* what) {
            return [this, what] { heard.emplace_back(what); };
        };
        // The ids follow the order of the list, from 10 for the first edit field to 21 for the
        // last button. The Bind calls below rely on it, so a new control belongs at the end.
        int id = 10;
        for (const auto& [window_class, style] :
             std::initializer_list<std::pair<const char*, DWORD>>{{"EDIT", 0},
                                                                  {"EDIT", 0},
                                                                  {"EDIT", 0},
                                                                  {"EDIT", 0},
                                                                  {"BUTTON", BS_AUTOCHECKBOX},
                                                                  {"COMBOBOX", CBS_DROPDOWNLIST},
                                                                  {"msctls_trackbar32", 0},
                                                                  {"SysListView32", LVS_REPORT},
                                                                  {"SysTabControl32", 0},
                                                                  {"LISTBOX", LBS_NOTIFY},
                                                                  {"WNDCLASS_TEST_PAD", 0},
                                                                  {"BUTTON", 0}}) {
            // Each control gets a strip of its own, 40 apart and 36 high: id 14 starts at 160 and
            // ends at 196. Clicks therefore can't hit a neighbour.
            CreateWindowExA(0, window_class, "", WS_CHILD | WS_VISIBLE | WS_TABSTOP | style, 5,
                            40 * (id - 10), 200, 36, window_, ChildId(id), nullptr, nullptr);
            ++id;
        }
        Bind(10, name, hear("name"));
        Bind(11, count, hear("count")).SetSpinRange(0, 9, 1);
        Bind(12, size, EditKind::Decimal, hear("size"));
        Bind(13, gap, EditKind::Decimal, hear("gap"));
        Bind(14, whole, hear("whole"));
        Bind(15, row, {"one", "two"}, hear("row"));
        Bind(slider, 16, hear("slider"));
        Bind(table, 17, hear("table"));
        Bind(tabs, 18, hear("tabs"));
        Bind(list, 19, hear("list"));
        Bind(pad, 20, hear("pad"));
        Bind(21, hear("button"));
        list.AddItem("only");
        tabs.AddPage(CreateWindowExA(0, "STATIC", "", WS_CHILD, 0, 0, 9, 9, window_, ChildId(30),
                                     nullptr, nullptr),
                     "first");
        tabs.AddPage(CreateWindowExA(0, "STATIC", "", WS_CHILD, 0, 0, 9, 9, window_, ChildId(31),
                                     nullptr, nullptr),
                     "second");
        // Filling the list and the tabs may already have been heard. From here on, heard holds
        // just what the test causes.
        heard.clear();
        if (begin) begin(*this);
        return true;
    }
    // By now count holds what was typed, so a typed 100 is refused and the dialog stays open.
    bool Accept() override { return count < 100; }
};

class FormTest : public WindowTest {
protected:
    // Returns the command that ended the dialog, IDOK or IDCANCEL. The name hides the Run of
    // WindowTest, which handles waiting messages, so the tests have to call that one with its
    // class name.
    static std::intptr_t Run(AllFields& form) {
        return form.RunModalIndirect({0, 0, 400, 500}, nullptr, WS_POPUP | WS_CAPTION);
    }
};

TEST_F(FormTest, EveryKindOfFieldTellsOfAChangeInTheSameWay) {
    AllFields form;
    form.begin = [](AllFields& self) {
        Later([&self] {
            // Passing through a field without typing isn't a change: neither "name" nor "size" is
            // expected below.
            for (const int untouched : {10, 12}) SetFocus(self.Item(untouched));
            SetFocus(self.Item(11));
            Type(self.GetHandle(), "7");
            WindowTest::Run(self.GetHandle());
            // Moves the focus out of the count field, so that its typed text is finished.
            SetFocus(self.Item(16));
            Key(self.GetHandle(), Qt::Key_Right);
            WindowTest::Run(self.GetHandle());
            // The box is in the middle of the height of 36, hence 18.
            ClickAt(self.Item(14), {8, 18});
            WindowTest::Run(self.GetHandle());
            SetFocus(self.Item(15));
            Key(self.GetHandle(), Qt::Key_Down);
            WindowTest::Run(self.GetHandle());
            ClickAt(self.Item(19), {20, 8});
            ClickAt(self.Item(20), {10, 12});
            WindowTest::Run(self.GetHandle());
            ClickAt(self.Item(18), {70, 8});
            Click(self.Item(21));
            WindowTest::Run(self.GetHandle());
            // Changing the page must hide the page and not the tab control around it.
            EXPECT_TRUE(IsWindowVisible(self.Item(18)));
            self.table.InsertColumn({.width = 90, .text = "Name"}, 0);
            self.table.InsertItem({.text = "row"});
            // The mark comes after the new column and row. As nothing stands between "button" and
            // the mark, a row inserted by code isn't heard, but the click on it is.
            self.heard.emplace_back("-");
            ClickAt(self.Item(17), {20, 30});
            WindowTest::Run(self.GetHandle());
            Click(self.Item(21));
            // Closes in a later turn, so that the last click can still be heard.
            Later([&self] { PostMessageA(self.GetHandle(), WM_COMMAND, IDCANCEL, 0); });
        });
    };
    EXPECT_EQ(Run(form), IDCANCEL);
    EXPECT_THAT(form.heard, ElementsAre("count", "slider", "whole", "row", "list", "pad", "tabs",
                                        "button", "-", "table", "button"));
    // Nothing was taken over.
    EXPECT_EQ(form.count, 3);
    EXPECT_FALSE(form.whole);
}

// The field with the focus tells of its text, so "gap" is heard. The count is set without the
// focus and stays silent, but OK takes it over as well.
TEST_F(FormTest, OkTakesWhatWasTypedLastAndLeavesOtherNumbersAsTheyWere) {
    AllFields form;
    form.begin = [](AllFields& self) {
        Later([&self] {
            SetFocus(self.Item(13));
            // A comma is read as the decimal point, which gives 4.5.
            SetWindowTextA(self.Item(13), "4,5");
            SetWindowTextA(self.Item(11), "100");
            Key(self.GetHandle(), Qt::Key_Return);
            WindowTest::Run(self.GetHandle());
            EXPECT_TRUE(IsWindow(self.GetHandle()));  // so many are refused
            // The 12 lies above the spin range of 0 to 9 and is still taken: the range doesn't
            // limit what is typed.
            SetWindowTextA(self.Item(11), "12");
            Key(self.GetHandle(), Qt::Key_Return);
        });
    };
    EXPECT_EQ(Run(form), IDOK);
    EXPECT_THAT(form.heard, ElementsAre("gap"));
    EXPECT_EQ(form.gap, 4.5);
    EXPECT_EQ(form.count, 12);
    EXPECT_EQ(form.size, 1.23456);
    EXPECT_EQ(form.name, "first");
}

TEST_F(FormTest, WhatAnotherThreadAsksForRunsInTheWindow) {
    AllFields form;
    std::thread other;
    form.begin = [&](AllFields& self) {
        // The window and the thread's id are captured here, in the thread of the dialog, before
        // the new thread starts. Asked for inside, the id would be that of the other thread.
        other = std::thread([&self, window = self.GetHandle(), here = std::this_thread::get_id()] {
            RunInWindow(window, [&self, here] {
                EXPECT_EQ(std::this_thread::get_id(), here);
                PostMessageA(self.GetHandle(), WM_COMMAND, IDCANCEL, 0);
            });
        });
    };
    EXPECT_EQ(Run(form), IDCANCEL);
    // A thread that is still joinable when destroyed ends the program. The form is declared before
    // it and outlives the join, so self stays valid.
    other.join();
}

TEST_F(FormTest, ADrawnControlHearsMouseAndKeysAndShowsWhatItDraws) {
    const HWND parent = CreateWindowExA(0, "#32770", "", WS_POPUP | WS_VISIBLE, 0, 0, 200, 100,
                                        nullptr, nullptr, nullptr, nullptr);
    Pad pad;
    const HWND window = CreateWindowExA(0, "WNDCLASS_TEST_PAD", "", WS_CHILD | WS_VISIBLE, 5, 5,
                                        100, 50, parent, ChildId(20), nullptr, nullptr);
    // The window is made first, and Attach then finds it by its id in the parent.
    ASSERT_TRUE(pad.Attach(20, parent));
    EXPECT_EQ(ShownColor(window, {50, 25}), 0x00FF00U);
    Press(window, {10, 12});
    // The control is 100 wide, so 300 lies outside. The move is heard as "drag" just because the
    // press has taken hold of the mouse.
    MoveTo(window, {300, 12});
    Release(window, {300, 12});
    WindowTest::Run(parent);
    EXPECT_EQ(pad.heard, "focus press drag release ");
    pad.heard.clear();
    Press(window, {10, 12});
    WindowTest::Run(parent);
    // Another window takes the mouse away in the middle of a press, which is heard as "lost" and
    // not as a release.
    SetCapture(parent);
    ReleaseCapture();
    PostMessageA(window, WM_CHAR, U'ä', 0);
    WindowTest::Run(parent);
    SetFocus(nullptr);
    EXPECT_EQ(pad.heard, "press lost letter left ");

    // A window that waits for a dialog leaves the mouse to it.
    Press(window, {10, 12});
    WindowTest::Run(parent);
    pad.heard.clear();
    // The loss has to be heard at once, within EnableWindow, as no messages are handled before the
    // check.
    EnableWindow(parent, FALSE);
    EXPECT_EQ(pad.heard, "lost ");
    Release(window, {10, 12});
    EnableWindow(parent, TRUE);
    // Where the release isn't heard of, the drag ends with the next move.
    SetCapture(window);
    MoveTo(window, {20, 12});
    WindowTest::Run(parent);
    EXPECT_EQ(GetCapture(), nullptr);
    Press(window, {10, 12});
    WindowTest::Run(parent);
    pad.heard.clear();
    // Hiding the parent takes the mouse from its child too.
    ShowWindow(parent, SW_HIDE);
    EXPECT_EQ(pad.heard, "lost ");
    EXPECT_EQ(ShownColor(window, {50, 25}), 0x0000FFU);
}

}  // namespace
