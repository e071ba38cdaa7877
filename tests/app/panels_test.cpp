#include <QTreeWidget>
#include <filesystem>
#include <fstream>

#include "foundation/files.h"
#include "platform/windows/native_windows.h"
#include "tests/app/open_program.h"
#include "workspace/mat/pixel_rects.h"

namespace {

struct ClosablePanelItem {
    int panel, command;
};
constexpr ClosablePanelItem kPanels[] = {
    {PanelId::Hints, CommandId::ShowHints},
    {PanelId::Layers, CommandId::LayersPanel},
    {PanelId::FontTable, CommandId::FontTable},
    {PanelId::Shapes, CommandId::ShapesLibrary},
    {PanelId::PersonalLibrary, CommandId::PersonalLibrary},
};

class PanelsTest : public MainWindowTest {
protected:
    void StartAgain() {
        window_.reset();
        window_ = std::make_unique<CRV_VexoWorkspaceDialog>();
        ASSERT_TRUE(window_->CreateModeless(CRV_VexoWorkspaceDialog::kTemplate, nullptr));
        window_->ShowFirstTime();
    }
    QWidget* Find(int panel) { return ShownWindow(WindowText(window_->GetPanel(panel))); }
    // What a person sees in the panel while the keys go to the mat; nothing while it is hidden.
    QImage Look(int panel) {
        Run(window_->GetPanel(panel));
        window_->workspace.canvas->TakeFocus();
        Run(window_->GetHandle());
        QWidget* const widget = Find(panel);
        return widget ? widget->grab().toImage() : QImage();
    }
    CRV_IntRect PlaceOf(int panel) const {
        const WindowFrame frame = GetWindowFrame(window_->GetPanel(panel));
        return {frame.x, frame.y, frame.x + frame.width, frame.y + frame.height};
    }
};

TEST_F(PanelsTest, ComeBackWithTheirContentAfterTheyWereClosed) {
    Draw();
    Choose(CommandId::AdvancedWorkspace);
    window_->ShowPanel(PanelId::PersonalLibrary, true);
    for (const auto& [panel, command] : kPanels) {
        SCOPED_TRACE(panel);
        const QImage before = Look(panel);
        ASSERT_FALSE(before.isNull());
        const CRV_IntRect place = PlaceOf(panel);
        for (int time = 0; time < 2; ++time) {
            Find(panel)->close();
            EXPECT_TRUE(Look(panel).isNull());
            Choose(command);
            EXPECT_EQ(Look(panel), before);
            EXPECT_EQ(PlaceOf(panel), place);
        }
    }
    for (const int lasting : {PanelId::Tools, PanelId::Properties}) {
        Find(lasting)->close();
        EXPECT_FALSE(Look(lasting).isNull()) << lasting;
    }
}

TEST_F(PanelsTest, OpenWithTheirContentInARunThatBeganWithoutThem) {
    window_->ShowPanel(PanelId::Hints, false);  // the fonts are wider without them
    window_->ShowPanel(PanelId::PersonalLibrary, true);
    window_->ShowPanel(PanelId::Layers, true);
    const std::span others = std::span(kPanels).subspan(1);
    std::vector<QImage> before;
    for (const auto& [panel, command] : others) before.push_back(Look(panel));
    for (const auto& [panel, command] : others) window_->ShowPanel(panel, false);
    AppSettings.workspaces = {window_->CaptureLayout()};
    AppSettings.workspaces.front().personal_library = {};  // missing where older runs saved it
    AppSettings.current_workspace = kFirstSavedLayout;
    StartAgain();
    for (int index = 0; const auto& [panel, command] : others) {
        SCOPED_TRACE(panel);
        EXPECT_TRUE(Look(panel).isNull());
        Choose(command);
        EXPECT_EQ(Look(panel), before[index++]);
    }
}

TEST_F(PanelsTest, WhatTheyPutOnTheMatHasTheKeys) {
    constexpr int kLetters = 3212, kShapes = 3203, kFiles = 3222;
    const CRV_VexoControlMat& canvas = *window_->workspace.canvas;
    const HWND mat = canvas.GetHandle();
    const QPoint middle(canvas.GetWidth() / 2, canvas.GetHeight() / 2);
    const auto part = [&](int panel, int item) {
        ActivateWindow(window_->GetPanel(panel));
        Run(window_->GetPanel(panel));
        return GetDlgItem(window_->GetPanel(panel), item);
    };
    const auto expect_keys_on_mat = [&](const char* what) {
        Run(window_->GetHandle());
        EXPECT_EQ(Shapes(), 1U) << what;
        EXPECT_EQ(GetFocus(), mat) << what;
        Key(mat, Qt::Key_Delete);
        Run(window_->GetHandle());
        EXPECT_EQ(Shapes(), 0U) << what;
    };
    const HWND letters = part(PanelId::FontTable, kLetters);
    Press(letters, {8, 8});
    MoveTo(letters, {28, 20});
    Release(letters, {28, 20});
    expect_keys_on_mat("a letter");

    const HWND shapes = part(PanelId::Shapes, kShapes);
    Press(shapes, {20, 20});
    Later([&] { Release(mat, middle); });
    expect_keys_on_mat("a shape");

    std::ofstream(PathJoin(AppSettings.user_art_path, "box.svg"))
        << "<svg xmlns='http://www.w3.org/2000/svg'><rect width='96' height='96'/></svg>";
    Choose(CommandId::PersonalLibrary);
    ClickAt(part(PanelId::PersonalLibrary, kFiles), {40, 40});
    expect_keys_on_mat("a file");
}

TEST_F(PanelsTest, AFileComesOnceForADoubleClickAndForNoSwipe) {
    constexpr int kFiles = 3222;
    std::ofstream(PathJoin(AppSettings.user_art_path, "box.svg"))
        << "<svg xmlns='http://www.w3.org/2000/svg'><rect width='96' height='96'/></svg>";
    Choose(CommandId::PersonalLibrary);
    const HWND panel = window_->GetPanel(PanelId::PersonalLibrary);
    Run(panel);
    const HWND files = GetDlgItem(panel, kFiles);
    for (const int way : {20, 200}) {
        Press(files, {40, 20});
        MoveTo(files, {40, 20 + way});
        Release(files, {40, 20 + way});
        Run(panel);
        EXPECT_EQ(Shapes(), 0U) << way;
    }
    DoubleClickAt(files, {40, 40});
    Run(panel);
    EXPECT_EQ(Shapes(), 1U);
}

TEST_F(PanelsTest, WhatIsPulledOutOfALibraryComesWhereItIsLetGo) {
    constexpr int kLetters = 3212, kShapes = 3203, kFiles = 3222;
    std::ofstream(PathJoin(AppSettings.user_art_path, "box.svg"))
        << "<svg xmlns='http://www.w3.org/2000/svg'><rect width='96' height='96'/></svg>";
    Choose(CommandId::PersonalLibrary);
    const CRV_VexoControlMat& canvas = *window_->workspace.canvas;
    const HWND mat = canvas.GetHandle();
    const QPoint place(canvas.GetWidth() / 2, canvas.GetHeight() / 2);
    RECT mat_place;
    canvas.GetScreenRect(mat_place);
    MoveWindowTo(window_->GetPanel(PanelId::PersonalLibrary), {mat_place.right, mat_place.top});
    const auto pull = [&](HWND from, HWND to, QPoint point, bool escape = false) {
        ActivateWindow(GetParent(from));
        Run(GetParent(from));
        Press(from, {30, 30});
        Later([=] {
            MoveTo(to, point);
            if (escape) Key(from, Qt::Key_Escape);
            Release(to, point);
        });
        Run(GetParent(from));
    };
    for (const auto& [panel, item] : {std::pair(PanelId::FontTable, kLetters),
                                      {PanelId::Shapes, kShapes},
                                      {PanelId::PersonalLibrary, kFiles}}) {
        SCOPED_TRACE(panel);
        const HWND list = GetDlgItem(window_->GetPanel(panel), item);
        pull(list, list, {30, 90});
        EXPECT_EQ(Shapes(), 0U) << "only swiped over";
        if (panel == PanelId::FontTable) continue;
        pull(list, mat, place, true);
        EXPECT_EQ(Shapes(), 0U) << "Escape";
        pull(list, mat, place);
        ASSERT_EQ(Shapes(), 1U);
        const CRV_VexoObject& object = *window_->workspace.GetPage()->selection.Objects().front();
        const CRV_Point corner = window_->workspace.mat_view.ToInches(place.x(), place.y());
        EXPECT_NEAR(object.GetX(), corner.x, 1e-6);
        EXPECT_NEAR(object.GetY(), corner.y, 1e-6);
        WorkspaceUndo(window_->workspace);
        EXPECT_EQ(Shapes(), 0U) << "Undo";
        Answer(QMessageBox::Ok);
        pull(list, mat, {1, 1});
        EXPECT_EQ(Shapes(), 0U) << "beside the mat";
    }
}

TEST_F(PanelsTest, TheLibraryStaysWhereItWasAndNamesWhatIsUnderTheMouse) {
    constexpr int kFiles = 3222, kName = 3224;
    const auto path = [](int number) {
        return PathJoin(AppSettings.user_art_path, "box" + std::to_string(number) + ".svg");
    };
    for (int number = 10; number < 90; ++number)
        std::ofstream(path(number))
            << "<svg xmlns='http://www.w3.org/2000/svg'><rect width='96' height='96'/></svg>";
    Choose(CommandId::PersonalLibrary);
    const HWND panel = window_->GetPanel(PanelId::PersonalLibrary);
    const HWND files = GetDlgItem(panel, kFiles);
    Run(panel);
    const auto name_at = [&](QPoint place) {
        MoveTo(files, place);
        Run(panel);
        return WindowText(GetDlgItem(panel, kName));
    };
    RECT size;
    GetClientRect(files, &size);
    const QPoint middle(size.right / 2, size.bottom / 2);  // where the wheel turns
    const std::string first = name_at(middle);
    Wheel(files, -480);
    Run(panel);
    const std::string name = WindowText(GetDlgItem(panel, kName));
    EXPECT_NE(name, first);
    EXPECT_EQ(name_at(middle + QPoint(1, 0)), name);
    std::filesystem::remove(path(89));
    EXPECT_EQ(name_at(middle), name);
}

TEST_F(PanelsTest, FoldersOfOtherProgramsShowWhenTheLibraryOpens) {
    const std::string& top = AppSettings.user_art_path;
    const auto shown = [&] {
        Choose(CommandId::PersonalLibrary);
        std::string names;
        const auto* const tree = Find(PanelId::PersonalLibrary)->findChild<QTreeWidget*>();
        for (QTreeWidgetItemIterator each(tree->invisibleRootItem()->child(0)); *each; ++each)
            names += (*each)->text(0).toStdString() + ((*each)->isExpanded() ? "> " : " ");
        if (tree->currentItem()) names += "| " + tree->currentItem()->text(0).toStdString();
        Choose(CommandId::PersonalLibrary);
        return names;
    };
    EXPECT_EQ(shown(), "Artwork> | Artwork");
    ASSERT_TRUE(FolderCreate(top + "/b") && FolderCreate(top + "/b/inner"));
    EXPECT_EQ(shown(), "Artwork> b inner | Artwork");
    auto* const widget = qobject_cast<QTreeWidget*>(
        NativeWidget(GetDlgItem(window_->GetPanel(PanelId::PersonalLibrary), 3221)));
    QTreeWidgetItem* const b = widget->invisibleRootItem()->child(0)->child(0);
    b->setExpanded(true);
    widget->setCurrentItem(b->child(0));
    ASSERT_TRUE(FolderCreate(top + "/A") && FolderCreate(top + "/b/inner/most"));
    EXPECT_EQ(shown(), "Artwork> A b> inner most | inner");
    std::filesystem::remove_all(top + "/b");
    EXPECT_EQ(shown(), "Artwork> A | Artwork");
}

TEST_F(PanelsTest, HintsAreNeverThoseOfAnotherTool) {
    constexpr int kText = 3231;
    const auto hint = [&](MatToolId tool) {
        WorkspaceSelectTool(window_->workspace, tool);
        const std::string text = WindowText(GetDlgItem(window_->GetPanel(PanelId::Hints), kText));
        return text.substr(0, text.find_first_of("\r\n"));
    };
    EXPECT_EQ(hint(MatToolId::Draw), "Draw Tool");
    EXPECT_EQ(hint(MatToolId::Distort), "");
    EXPECT_EQ(hint(MatToolId::Hand), "Hand Tool");
    EXPECT_EQ(hint(MatToolId::Eyedropper), "");
}

TEST_F(PanelsTest, ThePropertiesEndWhereTheLayersBegin) {
    for (int time = 0; time < 2; ++time) {
        Choose(CommandId::LayersPanel);
        EXPECT_EQ(PlaceOf(PanelId::Properties).bottom, PlaceOf(PanelId::Layers).top);
        Choose(CommandId::LayersPanel);
        EXPECT_EQ(PlaceOf(PanelId::Properties).bottom, PlaceOf(PanelId::Layers).bottom);
    }
}

TEST_F(PanelsTest, AnArrangementOfALargeScreenStaysAsItWasSaved) {
    WorkspaceLayout large = window_->CaptureLayout();
    large.properties.x = large.shapes.y = 3000;
    large.main_window.width = large.main_window.height = 2500;
    AppSettings.workspaces = {large};
    window_->ArrangePanels(kFirstSavedLayout);
    const CRV_IntRect screen = GetWorkArea(window_->GetHandle());
    for (const int panel : {PanelId::Properties, PanelId::Shapes})
        EXPECT_EQ(IntersectionOf(PlaceOf(panel), screen), PlaceOf(panel));
    EXPECT_EQ(AppSettings.workspaces.front(), large);
}

TEST_F(PanelsTest, StandAsAtTheFirstStartWhenTheMonitorOfOneIsGone) {
    const auto width = [this] { return GetWindowFrame(window_->GetHandle()).width; };
    const int usual = width();
    const CRV_IntRect shapes = PlaceOf(PanelId::Shapes);
    window_->ShowPanel(PanelId::PersonalLibrary, true);
    WorkspaceLayout wide = window_->CaptureLayout();
    wide.shapes.x += 2000;
    AppSettings.workspaces = {wide};
    AppSettings.current_workspace = kFirstSavedLayout;
    StartAgain();
    EXPECT_EQ(width(), usual);
    EXPECT_EQ(PlaceOf(PanelId::Shapes), shapes);
    EXPECT_TRUE(window_->IsPanelVisible(PanelId::PersonalLibrary));
}

TEST_F(PanelsTest, MakeNoRoomWhereTheUserSavedOneOverAnother) {
    const CRV_IntRect fonts = PlaceOf(PanelId::FontTable);
    const WindowFrame hints = GetWindowFrame(window_->GetPanel(PanelId::Hints));
    MoveWindowTo(window_->GetPanel(PanelId::Hints),
                 {fonts.left + 50, fonts.top - 100, hints.width, hints.height});
    AppSettings.workspaces = {window_->CaptureLayout()};
    AppSettings.current_workspace = kFirstSavedLayout;
    StartAgain();
    EXPECT_EQ(PlaceOf(PanelId::FontTable).Width(), fonts.Width());
}

// As those of some desktops are.
class LargeLettersTest : public PanelsTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        usual_ = QApplication::font();
        QApplication::setFont(QFont(usual_.family(), 14));
        PanelsTest::SetUp();
    }
    void TearDown() override {
        PanelsTest::TearDown();
        QApplication::setFont(usual_);
    }

    QFont usual_;
};

TEST_F(LargeLettersTest, NoFieldOfThePropertiesIsCutOff) {
    Draw();
    Choose(CommandId::SelectAll);
    Run(window_->GetHandle());
    const QWidget* const panel = Find(PanelId::Properties);
    ASSERT_NE(panel, nullptr);
    int fields = 0;
    for (const QWidget* const field : panel->findChildren<QWidget*>()) {
        if (!field->isVisible()) continue;
        ++fields;
        EXPECT_LE(field->mapTo(panel, field->rect().bottomRight()).x(), panel->width());
    }
    EXPECT_GT(fields, 20);
}

}  // namespace
