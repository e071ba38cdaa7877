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
        for (const char* name : {"second", "the third"}) {
            auto page = std::make_unique<CRV_VexoPage>();
            page->name = name;
            DocumentAppendPage(workspace_.document, std::move(page));
        }
        bar_ = std::make_unique<CRV_VexoControlPageBar>(workspace_);
        window_ = CreateWindowExA(0, "STATIC", "", WS_POPUP, 0, 0, 500, 100, nullptr, nullptr,
                                  nullptr, nullptr);
        CreateWindowExA(0, "WNDCLASS_CONTROLVEXOPAGEBAR", "", WS_CHILD | WS_VISIBLE, 0, 0, 500, 24,
                        window_, ChildId(1106), nullptr, nullptr);
        ShowWindow(window_, SW_SHOW);
        ASSERT_TRUE(bar_->Attach(1106, window_));
        Run(window_);
    }
    void TearDown() override {
        bar_.reset();
        PlannedUser::TearDown();
    }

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

TEST_F(PageBarTest, AddsAPageWithTheNameThatWasTyped) {
    constexpr int kName = 3301;
    InDialogWith(kName, [](HWND dialog) {
        SetDlgItemTextA(dialog, kName, "new & old");
        Click(GetDlgItem(dialog, IDOK));
    });
    ClickAt(bar_->GetHandle(), {Edge(2) + 20, 12});
    Run(window_);
    EXPECT_EQ(Current(), "new & old");
    EXPECT_EQ(*workspace_.undo.GetUndoLabel(), "Add page");
    WorkspaceUndo(workspace_);
    EXPECT_EQ(workspace_.document.pages.size(), 3u);
}

}  // namespace
