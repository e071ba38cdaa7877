/*
 * Clicks and drags the tabs of the page bar and checks the order, names and choice of the
 * document's pages. The tabs' right edges, read from the bar after Run has let it settle, give the
 * places to click, so they must be read again once tabs have moved. Dialogs and questions are
 * answered by steps planned before the click that opens them. ManyPagesTest repeats this with more
 * tabs than fit.
 */
#include "panels/page_bar.h"

#include <QMessageBox>

#include "document/page/page.h"
#include "tests/planned_user.h"
#include "tests/workspace/open_workspace.h"
#include "workspace/commands/pages.h"
#include "workspace/undo/edit_command.h"

namespace {

class PageBarTest : public PlannedUser {
protected:
    void SetUp() override {
        PlannedUser::SetUp();
        for (const char* name : {"second", "the third"}) AddPage(name);
        bar_ = std::make_unique<CRV_VexoControlPageBar>(workspace_);
        window_ = CreateWindowExA(0, "STATIC", "", WS_POPUP, 0, 0, 500, 100, nullptr, nullptr,
                                  nullptr, nullptr);
        // The bar attaches to a child window that already exists and finds it by the id 1106, so
        // this must come before Attach.
        CreateWindowExA(0, "WNDCLASS_CONTROLVEXOPAGEBAR", "", WS_CHILD | WS_VISIBLE, 0, 0, 500, 24,
                        window_, ChildId(1106), nullptr, nullptr);
        ShowWindow(window_, SW_SHOW);
        ASSERT_TRUE(bar_->Attach(1106, window_));
        Run(window_);
    }
    void TearDown() override {
        // The bar goes before the base class tears down what it set up.
        bar_.reset();
        PlannedUser::TearDown();
    }

    void AddPage(const std::string& name) {
        auto page = std::make_unique<CRV_VexoPage>();
        page->name = name;
        DocumentAppendPage(workspace_.document, std::move(page));
    }
    // The right edge of a tab in the bar's own pixels. It shifts as the bar scrolls, and the left
    // edge of a tab is the edge of the one before it.
    [[nodiscard]] int Edge(std::size_t tab) const { return bar_->GetTabEdges()[tab]; }
    [[nodiscard]] std::string Pages() const {
        std::string names;
        for (const auto& page : workspace_.document.pages) names += page->name + "|";
        return names;
    }
    [[nodiscard]] std::string Current() const { return workspace_.GetPage()->name; }
    void Drag(int from, int to, bool cancel = false) {
        Press(bar_->GetHandle(), {from, 12});
        MoveTo(bar_->GetHandle(), {to, 12});
        if (cancel) Key(bar_->GetHandle(), Qt::Key_Escape);
        Release(bar_->GetHandle(), {to, 12});
        Run(window_);
    }

    OpenWorkspace workspace_;
    std::unique_ptr<CRV_VexoControlPageBar> bar_;
    HWND window_ = nullptr;
};

TEST_F(PageBarTest, PagesAreChosenAndMovedWithTheMouse) {
    const std::string before = Pages();
    ClickAt(bar_->GetHandle(), {Edge(1) - 18, 12});  // beside the mark that deletes
    Run(window_);
    EXPECT_EQ(Current(), "second");

    // Neither drag may change anything: the first stays within its own tab, the second is
    // cancelled with Escape.
    Drag(10, Edge(0) - 5);  // no further than its own end
    Drag(10, Edge(1) - 5, true);
    EXPECT_EQ(Pages(), before);
    EXPECT_FALSE(workspace_.undo.CanUndo());

    Drag(10, Edge(1) - 5);
    EXPECT_EQ(Pages(), "second|Page 1|the third|");
    WorkspaceUndo(workspace_);
    EXPECT_EQ(Pages(), before);
    WorkspaceRedo(workspace_);
    EXPECT_EQ(Pages(), "second|Page 1|the third|");
}

TEST_F(PageBarTest, DeletingAsksAndCanBeTakenBack) {
    const std::string before = Pages();
    // No comes first, as it leaves the page in place for the second round to delete.
    for (const auto answer : {QMessageBox::No, QMessageBox::Yes}) {
        Answer("", answer);
        ClickAt(bar_->GetHandle(), {Edge(1) - 10, 12});
        Run(window_);
        EXPECT_EQ(Pages() == before, answer == QMessageBox::No);
    }
    EXPECT_EQ(Pages(), "Page 1|the third|");
    WorkspaceUndo(workspace_);
    EXPECT_EQ(Pages(), before);
}

// In a bar of 500 pixels.
class ManyPagesTest : public PageBarTest {
protected:
    static constexpr int kAdd = 426;  // where the button for another page starts then

    void SetUp() override {
        PageBarTest::SetUp();
        for (int i = 4; i <= 20; ++i) AddPage("Page " + std::to_string(i));
        Show(0);
    }
    void Show(int page) {
        WorkspaceSelectPage(workspace_, page);
        Run(window_);
    }
};

TEST_F(ManyPagesTest, TheCurrentOneAndTheButtonForAnotherShow) {
    // The order makes the bar scroll forwards, to the last page, back again, and on to a
    // neighbour.
    for (const int page : {0, 10, 19, 9, 1, 2}) {
        Show(page);
        const auto index = static_cast<std::size_t>(page);
        // Tab 0 has no edge before it, so its start is taken as 0.
        EXPECT_GE(index == 0 ? 0 : Edge(index - 1), 0) << page;
        EXPECT_LE(Edge(index), kAdd) << page;
    }
    constexpr int kName = 3301;
    // Planned before the click, and accepts the name that the dialog offers.
    InDialogWith(kName, [](HWND dialog) { Click(GetDlgItem(dialog, IDOK)); });
    ClickAt(bar_->GetHandle(), {kAdd + 10, 12});
    Run(window_);
    EXPECT_EQ(workspace_.document.pages.size(), 21U);
    EXPECT_EQ(Edge(20), kAdd) << "the new one";
}

TEST_F(ManyPagesTest, ADoubleClickOnOneThatShowsInPartIsMeantForIt) {
    Show(9);
    const std::string before = Pages();
    // The button for another page cuts tab 10 off, so a click just left of it, at kAdd - 3, hits
    // "Page 11".
    ASSERT_GT(Edge(10), kAdd);
    constexpr int kName = 3301;
    InDialogWith(kName, [](HWND dialog) {
        // The first click chooses the page and may shift the tabs under the mouse; the dialog must
        // still be for the tab that was hit first.
        EXPECT_EQ(WindowText(GetDlgItem(dialog, kName)), "Page 11");
        Click(GetDlgItem(dialog, IDCANCEL));
    });
    DoubleClickAt(bar_->GetHandle(), {kAdd - 3, 12});
    Run(window_);
    EXPECT_EQ(Current(), "Page 11");
    EXPECT_EQ(Pages(), before);
}

TEST_F(PageBarTest, APageIsDraggedToPlacesOutOfSight) {
    for (const char* name : {"fourth", "fifth", "sixth", "seventh"}) AddPage(name);
    WorkspaceSelectPage(workspace_, 0);
    Run(window_);
    // Unlike Drag, holds the mouse still beyond the visible tabs while the bar scrolls, and
    // releases only once the condition is met.
    const auto drag_on = [&](int from, int to, std::function<bool()> until) {
        Press(bar_->GetHandle(), {from, 12});
        MoveTo(bar_->GetHandle(), {to, 12});
        When("its place", std::move(until), [=, this] { Release(bar_->GetHandle(), {to, 12}); });
        Run(window_);
    };
    const std::string before = Pages();
    // Read while the bar is at its start, where the first tab's edge equals its width.
    const int width = Edge(0), end = 426;
    ASSERT_GT(Edge(6), end);
    drag_on(10, 480, [=, this] { return Edge(6) == end; });
    EXPECT_EQ(Pages(), "second|the third|fourth|fifth|sixth|seventh|Page 1|");
    EXPECT_EQ(Edge(6), end);
    // Left of the bar, it scrolls back until more than half of the first tab shows, and the page
    // then drops in front of it.
    drag_on(end - 30, -10, [=, this] { return Edge(0) > width / 2; });
    EXPECT_EQ(Pages(), before);
}

TEST_F(PageBarTest, AddsAPageWithTheNameThatWasTyped) {
    constexpr int kName = 3301;
    InDialogWith(kName, [](HWND dialog) {
        // The ampersand must arrive in the page's name as typed, not be taken for a shortcut mark.
        SetDlgItemTextA(dialog, kName, "new & old");
        Click(GetDlgItem(dialog, IDOK));
    });
    // With three pages there is room, so the button follows directly after the last tab.
    ClickAt(bar_->GetHandle(), {Edge(2) + 20, 12});
    Run(window_);
    EXPECT_EQ(Current(), "new & old");
    EXPECT_EQ(*workspace_.undo.GetUndoLabel(), "Add page");
    WorkspaceUndo(workspace_);
    EXPECT_EQ(workspace_.document.pages.size(), 3u);
}

}  // namespace
