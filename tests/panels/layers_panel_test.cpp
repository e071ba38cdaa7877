/*
 * Drives the layers panel with mouse and keys and reads the outcome from the workspace, mostly as
 * the string from Rows(), which lists the layers from the top row down with a folder's content in
 * brackets. Input goes to the list control, then Run lets the panel catch up before anything is
 * checked. Positions rest on rows 32 pixels high. ManyLayersTest adds enough layers to make the
 * list scroll.
 */
#include "panels/layers_panel.h"

#include "tests/window_driver.h"
#include "tests/workspace/open_workspace.h"
#include "workspace/undo/edit_command.h"

namespace {

class LayersPanelTest : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        // Each box gets a layer of its own, and the newest is on top: the rows read c, b, a.
        for (const char* name : {"a", "b", "c"}) workspace_.AddBox(name, 1, 1);
        panel_ = std::make_unique<CRV_VexoLayersDialog>(workspace_);
        ASSERT_TRUE(panel_->CreateModeless(CRV_VexoLayersDialog::kTemplate, nullptr));
        ShowWindow(Window(), SW_SHOW);
        SetWindowPos(Window(), nullptr, 0, 0, 300, 400, SWP_NOMOVE);
        workspace_.Refresh(WorkspacePart::All);
        Run(Window());
    }

    [[nodiscard]] HWND Window() const { return panel_->GetHandle(); }
    [[nodiscard]] HWND List() const { return GetDlgItem(Window(), 1080); }
    // Layers are stored from the bottom up, so row 0 is At(2). This holds just for the three
    // layers of SetUp without folders.
    [[nodiscard]] CRV_VexoLayer& Row(int row) const {
        return *workspace_.GetPage()->layers.At(2 - row);
    }

    void ClickRow(int x, int row) {
        ClickAt(List(), {x, row * 32 + 16});
        Run(Window());
    }
    // Escape comes while the button is still down, and the release follows all the same, so a
    // cancelled drag must also ignore that release.
    void Drag(QPoint from, QPoint to, bool cancel = false) {
        Press(List(), from);
        MoveTo(List(), to);
        if (cancel) Key(List(), Qt::Key_Escape);
        Release(List(), to);
        Run(Window());
    }

    OpenWorkspace workspace_;
    std::unique_ptr<CRV_VexoLayersDialog> panel_;
};

TEST_F(LayersPanelTest, MarksShowHideAndLockWithoutChoosingTheRow) {
    // Another row is made current first; otherwise a click on row 0 that wrongly chose it would go
    // unnoticed.
    ClickRow(150, 2);
    ASSERT_EQ(workspace_.GetPage()->current_layer, &Row(2));
    struct Case {
        int x;
        bool visible, locked;
    };
    // The cases build on each other. Clicks at 4 and 20 switch visibility off and on again, those
    // at 21 and 36 do the same for the lock, and 40 touches neither, which pins the borders of
    // both columns.
    for (const Case& test : {Case{4, false, false}, Case{20, true, false}, Case{21, true, true},
                             Case{36, true, false}, Case{40, true, false}}) {
        ClickRow(test.x, 0);
        EXPECT_EQ(Row(0).visible, test.visible) << test.x;
        EXPECT_EQ(Row(0).locked, test.locked) << test.x;
    }
    EXPECT_EQ(workspace_.GetPage()->current_layer, &Row(2));
    EXPECT_FALSE(workspace_.undo.CanUndo());
    EXPECT_TRUE(workspace_.undo.HasUnsavedChanges());
}

TEST_F(LayersPanelTest, AClickSelectsWhatTheRowHolds) {
    ClickRow(150, 1);
    EXPECT_EQ(workspace_.GetPage()->selection.Objects(), ObjectList{Row(1).Objects()[0].get()});
    EXPECT_TRUE(workspace_.commands.IsEnabled(workspace_, CommandId::Copy)) << "Copy follows";
    // With this tool a click on a row also has to put the object's id among those chosen for node
    // editing.
    WorkspaceSelectTool(workspace_, MatToolId::Shape);
    ClickRow(150, 0);
    EXPECT_TRUE(workspace_.chosen_for_nodes.contains(Row(0).Objects()[0]->id));
}

TEST_F(LayersPanelTest, ADoubleClickMakesOneCopy) {
    const HWND button = GetDlgItem(Window(), CommandId::DuplicateLayer);
    ClickRow(150, 1);
    DoubleClick(button);
    Run(Window());
    EXPECT_EQ(workspace_.Rows(), "b_(Copy) c b a");
    // Two separate clicks, unlike the double click, make two copies: 4 + 2 = 6 layers.
    Click(button);
    Click(button);
    Run(Window());
    EXPECT_EQ(workspace_.GetPage()->layers.size(), 6U);
}

TEST_F(LayersPanelTest, RowsMoveByDragging) {
    const std::string before = workspace_.Rows();
    ASSERT_EQ(before, "c b a");
    struct Case {
        QPoint from, to;
        const char* rows;
        bool cancel = false;
    };
    // Rows c, b and a start at 0, 32 and 64. A drop at 62 is at the lower edge of b, so c lands
    // between b and a; 200 is below the last row and means the end, and 2 means the top.
    const Case cases[] = {
        {{150, 16}, {155, 21}, "c b a"},  // too short for a drag
        {{150, 16}, {150, 30}, "c b a"},  // back to its own place
        {{150, 16}, {150, 62}, "b c a"}, {{150, 16}, {150, 200}, "b a c"},
        {{150, 80}, {150, 2}, "a c b"},  {{150, 80}, {150, 2}, "c b a", true},
    };
    for (const Case& test : cases) {
        Drag(test.from, test.to, test.cancel);
        EXPECT_EQ(workspace_.Rows(), test.rows) << test.to.x() << ' ' << test.to.y();
        // An undo step may exist only if the order really changed; a drag that ends where it began
        // leaves none.
        EXPECT_EQ(workspace_.undo.CanUndo(), before != test.rows);
        if (workspace_.undo.CanUndo()) {
            EXPECT_EQ(*workspace_.undo.GetUndoLabel(), "Move Layer");
            WorkspaceUndo(workspace_);
        }
        EXPECT_EQ(workspace_.Rows(), before);
        // Drops the redo step as well, so that each case starts with an empty history.
        workspace_.undo.Clear();
    }
}

TEST_F(LayersPanelTest, RowsGoIntoFoldersAndNoFolderIntoItself) {
    workspace_.commands.Run(workspace_, CommandId::AddLayerFolder);
    Run(Window());
    const std::string folder = workspace_.GetPage()->layers.Back()->name;
    ASSERT_EQ(workspace_.Rows(), folder + "() c b a");

    Drag({150, 48}, {150, 30});  // right below the folder, one level deeper
    EXPECT_EQ(workspace_.Rows(), folder + "(c) b a");
    ClickRow(98, 0);  // unfolds it
    EXPECT_TRUE(workspace_.GetPage()->layers.Back()->expanded);
    // Unfolded, the row from 32 to 64 is c, the folder's own child, so this drop would put the
    // folder inside itself. Were it still folded, b would be there.
    Drag({150, 16}, {150, 62});
    EXPECT_EQ(workspace_.Rows(), folder + "(c) b a");
}

class ManyLayersTest : public LayersPanelTest {
protected:
    void SetUp() override {
        LayersPanelTest::SetUp();
        // The last box gets the top row, so row r shows the layer of boxes_[39 - r] while the list
        // is scrolled to its start.
        for (int i = 1; i <= 40; ++i) boxes_.push_back(&workspace_.AddBox("box", i, 0, 0.5));
        workspace_.Select({});
        Run(Window());
    }
    // As a click on the mat does.
    void Choose(CRV_VexoObject& object) {
        // The layer has to become current as well: selecting the object alone doesn't bring its
        // row into view, as the test below shows.
        PageDeselectAll(*workspace_.GetPage());
        PageMakeLayerCurrent(*workspace_.GetPage(), object.layer);
        workspace_.Select({&object});
        Run(Window());
    }
    void ScrollUp() {
        for (int i = 0; i < 30; ++i) Wheel(List(), 120);
        Run(Window());
    }
    // The row that is marked shows as a whole.
    [[nodiscard]] bool ShowsChoice() const {
        constexpr COLORREF kMarked = RGB(0xB5, 0xD5, 0xFF);
        RECT list;
        GetClientRect(List(), &list);
        // Looks at whole rows only; one cut off at the lower edge doesn't count.
        for (int top = 0; top + 32 <= list.bottom; top += 32)
            if (ShownColor(List(), {3, top + 24}) == kMarked) return true;
        return false;
    }

    std::vector<CRV_VexoObject*> boxes_;
};

TEST_F(ManyLayersTest, ShowTheRowOfWhatWasChosenOnTheMat) {
    // 37 newer layers lie above this one, far more than fit in the window, so the list must scroll
    // to show it.
    Choose(*boxes_[2]);
    EXPECT_TRUE(ShowsChoice());
    ScrollUp();
    workspace_.Refresh(WorkspacePart::All);
    Run(Window());
    EXPECT_FALSE(ShowsChoice()) << "the user has scrolled on";
    for (CRV_VexoObject* const other : {boxes_[5], boxes_[6]}) {
        workspace_.Select({});
        workspace_.Select({other});  // the Shape Tool leaves the marks in the panel
        Run(Window());
        EXPECT_FALSE(ShowsChoice());
    }
    Choose(*boxes_[2]);
    EXPECT_TRUE(ShowsChoice()) << "once more";

    workspace_.commands.Run(workspace_, CommandId::AddLayerFolder);
    Run(Window());
    EXPECT_TRUE(ShowsChoice()) << "the new folder";
    CRV_VexoLayer& folder = *workspace_.GetPage()->current_layer;
    // Now the box's layer has no row of its own, and the closed folder has to stand in for it.
    folder.InsertChild(boxes_[2]->layer->Detach());
    ScrollUp();
    Choose(*boxes_[2]);
    RECT list;
    GetClientRect(List(), &list);
    // Coming from the top, the list scrolls just far enough for the folder to be the last whole
    // row.
    ClickRow(150, list.bottom / 32 - 1);
    EXPECT_EQ(workspace_.GetPage()->current_layer, &folder) << "closed, with the box in it";
}

TEST_F(ManyLayersTest, StayUnderTheMouse) {
    RECT list;
    GetClientRect(List(), &list);
    ASSERT_GT(list.bottom % 32, 4) << "the last row shows in part";
    const auto row = static_cast<std::size_t>(list.bottom / 32);
    // Choosing the cut-off row must not scroll it into full view, or the second click at the same
    // point would hit another layer.
    for (int time = 0; time < 2; ++time) {
        ClickAt(List(), {150, list.bottom - 2});
        Run(Window());
        EXPECT_EQ(workspace_.GetPage()->current_layer, boxes_[39 - row]->layer) << time;
    }
}

TEST_F(LayersPanelTest, ScrollingStopsAtTheLastRow) {
    for (int i = 0; i < 40; ++i) workspace_.AddBox("more", 1, 1);
    workspace_.Refresh(WorkspacePart::Layers);
    for (int i = 0; i < 40; ++i) Wheel(List(), -120);
    Run(Window());
    RECT list;
    GetClientRect(List(), &list);
    // The middle of the last whole row: in a list 350 pixels high, 10 * 32 - 16 = 304. The lowest
    // layer must be there, with no empty rows scrolled in below it.
    const QPoint last(150, (list.bottom / 32) * 32 - 16);
    ClickAt(List(), last);
    Run(Window());
    EXPECT_EQ(workspace_.GetPage()->current_layer, workspace_.GetPage()->layers.Front());

    // The list is still scrolled far down when its content shrinks, and has to come back for row 0
    // to show the layer that is left.
    workspace_.commands.Run(workspace_, CommandId::SelectAll);
    workspace_.commands.Run(workspace_, CommandId::Cut);
    workspace_.AddBox("one", 1, 1);
    workspace_.Refresh(WorkspacePart::Layers);
    Run(Window());
    ClickRow(150, 0);
    EXPECT_EQ(workspace_.GetPage()->current_layer, workspace_.GetPage()->layers.Front());
}

}  // namespace
