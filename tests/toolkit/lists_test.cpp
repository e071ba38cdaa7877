/*
 * Checks lists, trees, tabs, scroll bars, the font list and the fields of picture filters on real
 * windows. For most tests, SetUp makes a parent and Add puts one bare control with the id 20 into
 * it, which the object under test then takes over with Attach. The scroll bar and the filter
 * controls make their own windows instead. The tests change the controls through their methods,
 * messages or clicks, and compare the return values, the state read back and what the listeners
 * were told.
 */
#include <gmock/gmock.h>

#include "tests/window_driver.h"
#include "toolkit/controls/image_filter_controls.h"
#include "toolkit/controls/list_view.h"
#include "toolkit/controls/scroll_bar.h"
#include "toolkit/controls/tab_control.h"
#include "toolkit/controls/tree_view.h"
#include "toolkit/drawing/font_names.h"

namespace {

using ::testing::ElementsAre;

class ListsTest : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        parent_ = CreateWindowExA(0, "#32770", "", WS_POPUP | WS_VISIBLE, 0, 0, 400, 300, nullptr,
                                  nullptr, nullptr, nullptr);
    }

    // Uses the same id for whatever it makes, so a test can call it just once and then attaches
    // with 20.
    void Add(const char* window_class, DWORD style) {
        CreateWindowExA(0, window_class, "", WS_CHILD | WS_VISIBLE | style, 5, 5, 300, 200, parent_,
                        ChildId(20), nullptr, nullptr);
    }

    HWND parent_ = nullptr;
};

TEST_F(ListsTest, RowsKeepTheirTextsParametersAndChecks) {
    Add("SysListView32", LVS_REPORT);
    CRV_ControlListView list;
    ASSERT_TRUE(list.Attach(20, parent_));
    EXPECT_EQ(list.InsertColumn({.width = 90, .text = "Name"}, 0), 0);
    EXPECT_EQ(list.InsertColumn({.width = 90, .text = "", .text_id = 133}, 1), 1);
    // Without a selection the answer is -1, since 0 is a valid row.
    EXPECT_EQ(list.GetFirstSelected(), -1);
    for (int row = 0; row < 3; ++row) {
        ListViewItem item;
        item.mask = LVIF_TEXT | LVIF_PARAM | LVIF_CHECKBOX;
        item.item = row;
        // The rows differ in their last character alone, after 600 equal ones. A text cut short by
        // a fixed buffer would fail the comparison below.
        item.text = std::string(600, 'a') + std::to_string(row);
        item.parameter = 100 + row;
        item.checked = row == 1;
        EXPECT_EQ(list.InsertItem(item), row);
    }
    ListViewItem marked;
    // The mask limits the change to the state, so the text, parameter and check set above have to
    // survive it, as the next loop shows.
    marked.mask = LVIF_STATE;
    marked.item = 2;
    marked.state = marked.state_mask = LVIS_SELECTED;
    EXPECT_TRUE(list.SetItem(marked));
    EXPECT_EQ(list.GetFirstSelected(), 2);

    ListViewItem read;
    read.mask = LVIF_TEXT | LVIF_PARAM | LVIF_CHECKBOX;
    for (int row = 0; row < 3; ++row) {
        read.item = row;
        ASSERT_TRUE(list.GetItem(read));
        EXPECT_EQ(read.text, std::string(600, 'a') + std::to_string(row));
        EXPECT_EQ(read.parameter, 100 + row);
        EXPECT_EQ(read.checked, row == 1);
    }
    // Rows count from 0, so 3 is the first that doesn't exist.
    read.item = 3;
    EXPECT_FALSE(list.GetItem(read));
    EXPECT_TRUE(list.ClearItems());
    EXPECT_EQ(list.GetItemCount(), 0);
}

class NumberTree : public CRV_ControlTree {
public:
    std::vector<HTREEITEM> clicked;

protected:
    // Gets the parameters of the two items and not their handles or texts. A negative result puts
    // the first one ahead.
    int CompareItems(LPARAM first, LPARAM second) override {
        return static_cast<int>(first - second);
    }
    void OnItemRightClicked(HTREEITEM item) override { clicked.push_back(item); }
};

TEST_F(ListsTest, ATreeSortsAllItsLevelsAndReportsTheHighlightedItem) {
    Add("SysTreeView32", TVS_HASBUTTONS);
    NumberTree tree;
    ASSERT_TRUE(tree.Attach(20, parent_));
    // Both levels are filled in the wrong order, 9 before 1 and below it 2 before 1, so the checks
    // can't pass without sorting.
    const HTREEITEM last = tree.InsertItem(nullptr, "last", 0, 9);
    const HTREEITEM first = tree.InsertItem(nullptr, "first", 0, 1);
    tree.InsertItem(last, "b", 0, 2);
    const HTREEITEM a = tree.InsertItem(last, "a", 0, 1);
    const auto next = [&](UINT relation, HTREEITEM item) {
        return reinterpret_cast<HTREEITEM>(SendMessageA(tree.GetHandle(), TVM_GETNEXTITEM, relation,
                                                        reinterpret_cast<LPARAM>(item)));
    };
    // One call for the root also sorts the children of "last".
    ASSERT_TRUE(tree.SortChildren(TVI_ROOT));
    EXPECT_EQ(next(TVGN_ROOT, nullptr), first);
    EXPECT_EQ(next(TVGN_CHILD, last), a);

    SendMessageA(tree.GetHandle(), TVM_SELECTITEM, TVGN_CARET, reinterpret_cast<LPARAM>(first));
    NMHDR notice{tree.GetHandle(), 20, NM_RCLICK};
    // The notice is meant for id 21, so the tree with id 20 ignores it. The list of clicks has no
    // entry for it.
    tree.DispatchNotify(notice, 21);
    tree.DispatchNotify(notice, 20);
    // Now the highlighted item and the selected one differ. The highlighted one is reported, while
    // the call before, without a highlight, reported the selected one.
    SendMessageA(tree.GetHandle(), TVM_SELECTITEM, TVGN_DROPHILITE, reinterpret_cast<LPARAM>(last));
    tree.DispatchNotify(notice, 20);
    EXPECT_THAT(tree.clicked, ElementsAre(first, last));
}

TEST_F(ListsTest, OnlyTheChosenTabShowsItsPage) {
    Add("SysTabControl32", 0);
    CRV_ControlTab tabs;
    ASSERT_TRUE(tabs.Attach(20, parent_));
    int chosen = 0;
    tabs.selection_event.AddListener([&](CRV_ControlTab&) { ++chosen; });
    HWND pages[2] = {};
    for (int index = 0; index < 2; ++index) {
        pages[index] = CreateWindowExA(0, "#32770", "", WS_CHILD, 0, 0, 100, 50, parent_, nullptr,
                                       nullptr, nullptr);
        EXPECT_EQ(tabs.AddPage(pages[index], "Page"), index);
        // AddPage moves the page from the dialog into the tab control.
        EXPECT_EQ(GetParent(pages[index]), tabs.GetHandle());
    }
    EXPECT_TRUE(IsWindowVisible(pages[0]));
    EXPECT_FALSE(IsWindowVisible(pages[1]));
    // Adding pages may have counted too, so the count starts again here.
    chosen = 0;
    tabs.SelectPage(1);
    // Choosing the page that is already shown tells the listeners again, which makes two.
    tabs.SelectPage(1);
    EXPECT_FALSE(IsWindowVisible(pages[0]));
    EXPECT_TRUE(IsWindowVisible(pages[1]));
    EXPECT_EQ(tabs.GetSelectedPage(), 1);
    EXPECT_EQ(chosen, 2);
}

TEST_F(ListsTest, AScrollBarMovesWithinItsRange) {
    CRV_ControlScrollBar bar;
    ASSERT_TRUE(bar.CreateFromResource(parent_, 20, {5, 5, 21, 105}, kScrollBarVertical));
    bar.SetRange(250);
    bar.SetLineStep(10);
    bar.SetPageDivisor(0);
    std::vector<long> heard;
    bar.change_event.AddListener([&](long position) { heard.push_back(position); });
    // The steps start at 0. A line up can't move and stays silent, a line down gives 10, and pages
    // of 100 lead to 110, 210 and then 250, where the range ends. The fourth page down is silent,
    // and the page up gives 150. Requests that move nothing still count as handled.
    for (const WPARAM request :
         {SB_LINEUP, SB_LINEDOWN, SB_PAGEDOWN, SB_PAGEDOWN, SB_PAGEDOWN, SB_PAGEDOWN, SB_PAGEUP}) {
        EXPECT_TRUE(bar.HandleScrollRequest(request));
    }
    EXPECT_FALSE(bar.HandleScrollRequest(SB_ENDSCROLL));
    EXPECT_THAT(heard, ElementsAre(10, 110, 210, 250, 150));
    // A position outside the range is refused and not cut to 250, so the bar stays at 150.
    EXPECT_FALSE(bar.SetPosition(251));
    EXPECT_EQ(bar.GetPosition(), 150);
    // Returns how far the bar really moved: from 150 there are just 150 left to the start, and
    // then none.
    EXPECT_EQ(bar.ScrollBy(-500), -150);
    EXPECT_EQ(bar.ScrollBy(-1), 0);
}

TEST_F(ListsTest, AFontThatIsMissingHeadsTheListWhileItIsShown) {
    FontList list;
    Add("WNDCLASS_VEXO_FONT_LIST", 0);
    ASSERT_TRUE(list.Attach(20, parent_));
    list.SetFonts({CRV_VexoFont("Arial"), CRV_VexoFont("DejaVu Sans")});
    for (const char* const name : {"No Such Font", "Nor This One"}) {
        const CRV_VexoFont missing(name);
        // Each missing font is shown twice, to see that its row is replaced and doesn't pile up.
        // After these four calls Arial is still in the second row.
        for (int again = 0; again < 2; ++again) {
            list.ShowMissing(&missing);
            list.Choose(&missing);
            ASSERT_NE(list.GetChosen(), nullptr);
            EXPECT_EQ(list.GetChosen()->face_name, name);
        }
    }
    Click(list.GetHandle());
    ClickAt(list.GetHandle(), {20, 30});
    Run(parent_);
    EXPECT_EQ(list.GetChosen()->face_name, "Arial") << "the second row";
    // Without a missing font its row goes away and Arial moves up to the first. The choice follows
    // the font and not the row number.
    list.ShowMissing(nullptr);
    EXPECT_EQ(list.GetChosen()->face_name, "Arial");
    // The same place now hits the font after Arial.
    ClickAt(list.GetHandle(), {20, 30});
    Run(parent_);
    EXPECT_EQ(list.GetChosen()->face_name, "DejaVu Sans");
}

TEST_F(ListsTest, FieldAndSliderOfAPictureFilterFollowEachOther) {
    CRV_ImageFilterBrightness filter;
    ImageFilterControls controls(filter);
    ASSERT_TRUE(controls.CreateControls(parent_, {10, 10}));
    RECT window;
    GetWindowRect(parent_, &window);
    // The parent was 300 high, so CreateControls has made it 120 higher to hold the new fields.
    EXPECT_EQ(window.bottom - window.top, 420);
    int changes = 0;
    controls.change_event.AddListener([&](CRV_ImageFilter*) { ++changes; });

    // The 150 is cut to 100, and this value goes to the filter, back into the field and on to the
    // slider.
    SetDlgItemTextA(parent_, 1002, "150");
    EXPECT_TRUE(controls.OnCommand(1002));
    EXPECT_EQ(filter.brightness, 100);
    EXPECT_EQ(WindowText(GetDlgItem(parent_, 1002)), "100");
    EXPECT_EQ(SendDlgItemMessageA(parent_, 1001, TBM_GETPOS, 0, 0), 100);

    SendDlgItemMessageA(parent_, 1004, TBM_SETPOS, TRUE, -30);
    // While the thumb is dragged the filter keeps its value. It takes the new one when the thumb
    // is let go, in the request below.
    controls.OnScroll(SB_THUMBTRACK, GetDlgItem(parent_, 1004));
    EXPECT_EQ(filter.contrast, 0);
    controls.OnScroll(SB_THUMBPOSITION, GetDlgItem(parent_, 1004));
    EXPECT_EQ(filter.contrast, -30);
    EXPECT_EQ(WindowText(GetDlgItem(parent_, 1005)), "-30");
    // One change came from the field and one from the slider. Dragging told nobody.
    EXPECT_EQ(changes, 2);
    // The id belongs to none of these controls, so the caller learns that the command wasn't
    // handled.
    EXPECT_FALSE(controls.OnCommand(1000));
    controls.DestroyControls();
    EXPECT_EQ(GetDlgItem(parent_, 1004), nullptr);
}

}  // namespace
