#include <filesystem>
#include <fstream>

#include "document/project/project_file.h"
#include "foundation/files.h"
#include "objects/pictures/image_object.h"
#include "platform/controls/menu.h"
#include "raster/png_codec.h"
#include "tests/app/open_program.h"
#include "tests/foundation/other_program.h"

namespace {

TEST_F(MainWindowTest, AsksBeforeWorkIsLost) {
    EXPECT_TRUE(window_->AskSaveChanges()) << "nothing to save, nothing to ask";
    Draw();
    Answer(QMessageBox::Cancel);
    Choose(CommandId::NewProject);
    EXPECT_EQ(text_of_last_box, "Save changes before closing?");
    EXPECT_EQ(Shapes(), 1U);
    Answer(QMessageBox::No);
    Choose(CommandId::NewProject);
    EXPECT_EQ(Shapes(), 0U);
    EXPECT_FALSE(window_->workspace.undo.CanUndo());
    EXPECT_TRUE(window_->AskSaveChanges());
}

TEST_F(MainWindowTest, EnterSavesTheWork) {
    Draw();
    window_->workspace.project_path = files_.In("box.vexd3");
    ASSERT_TRUE(FileCreateEmpty(window_->workspace.project_path));
    AnswerWithEnter();
    EXPECT_TRUE(window_->AskSaveChanges());
    EXPECT_EQ(text_of_last_box, "Yes");
    EXPECT_FALSE(window_->workspace.undo.HasUnsavedChanges());
}

TEST_F(MainWindowTest, AProjectKeepsItsOwnNotes) {
    const std::string with = files_.In("with.vexd3"), without = files_.In("without.vexd3");
    CRV_VexoVexd file;
    window_->workspace.document.notes.author = "Ann";
    ASSERT_TRUE(WriteProjectFile(window_->workspace.document, file, with));
    std::string text = FileReadText(with).value();
    const std::size_t notes = text.find("<project_notes");
    std::ofstream(without) << text.erase(notes, text.find('\n', notes) - notes);

    ASSERT_TRUE(window_->OpenProject(with));
    EXPECT_EQ(window_->workspace.document.notes.author, "Ann");
    ASSERT_TRUE(window_->OpenProject(without, OpenProjectFlags::Merge));
    EXPECT_EQ(window_->workspace.document.notes.author, "Ann");
    ASSERT_TRUE(window_->OpenProject(without));
    EXPECT_EQ(window_->workspace.document.notes.author, "");
}

TEST_F(MainWindowTest, ProjectsAreSavedOpenedAndMerged) {
    Draw();
    window_->workspace.project_path = files_.In("box.vexd3");
    ASSERT_TRUE(FileCreateEmpty(window_->workspace.project_path));
    EXPECT_TRUE(window_->SaveProject());
    EXPECT_FALSE(window_->workspace.undo.HasUnsavedChanges());
    EXPECT_EQ(WindowText(window_->GetHandle()), "Vexora 3: box.vexd3");
    ASSERT_EQ(window_->GetRecentProjects().paths, std::vector{files_.In("box.vexd3")});

    std::ofstream(files_.In("damaged.vexd3")) << "<xml><vexora>";
    Answer(QMessageBox::Ok);
    EXPECT_FALSE(window_->OpenProject(files_.In("damaged.vexd3")));
    Answer(QMessageBox::Ok);
    EXPECT_FALSE(window_->OpenProject(files_.In("missing.vexd3")));
    EXPECT_EQ(text_of_last_box, "Invalid project file");
    EXPECT_EQ(Shapes(), 1U);

    EXPECT_TRUE(window_->OpenProject(files_.In("box.vexd3"), OpenProjectFlags::Merge));
    EXPECT_EQ(window_->workspace.document.pages.size(), 2U);
    WorkspaceUndo(window_->workspace);
    EXPECT_EQ(window_->workspace.document.pages.size(), 1U);

    Choose(CommandId::NewProject);
    EXPECT_TRUE(Choose(CommandId::FirstRecentProject)) << "the recent project";
    EXPECT_EQ(Shapes(), 1U);
    EXPECT_FALSE(window_->workspace.undo.HasUnsavedChanges());
}

TEST_F(MainWindowTest, AsksBeforeItReplacesWhatAnotherProgramHasSaved) {
    const std::string path = files_.In("shared.vexd3");
    CRV_VexoVexd file;
    ASSERT_TRUE(WriteProjectFile(window_->workspace.document, file, path));
    ASSERT_TRUE(window_->OpenProject(path));
    Draw();
    EXPECT_TRUE(window_->SaveProject()) << "without a question";
    EXPECT_TRUE(window_->SaveProject());

    std::ofstream(path) << "another's work";
    Answer(QMessageBox::No);
    EXPECT_FALSE(window_->SaveProject());
    EXPECT_EQ(FileReadText(path), "another's work");
    Answer(QMessageBox::Yes);
    EXPECT_TRUE(window_->SaveProject());
    EXPECT_TRUE(window_->OpenProject(path));
    EXPECT_EQ(Shapes(), 1U);
}

TEST_F(MainWindowTest, ASaveThatFailsIsNoSave) {
    Draw();
    const std::string folder = files_.In("full");
    ASSERT_TRUE(FolderCreate(folder));
    window_->workspace.project_path = folder;  // can't be replaced by a file
    Answer(QMessageBox::Ok);
    EXPECT_FALSE(window_->SaveProject());
    EXPECT_TRUE(window_->workspace.undo.HasUnsavedChanges());
    EXPECT_NE(text_of_last_box.find("Is a directory"), std::string::npos) << text_of_last_box;
}

TEST_F(MainWindowTest, MenusFollowTheProject) {
    const auto checked = [&](int id) {
        return (CheckMenuItem(GetMenu(window_->GetHandle()), static_cast<UINT>(id), MF_BYCOMMAND) &
                static_cast<int>(MF_CHECKED)) != 0;
    };
    EXPECT_FALSE(Choose(CommandId::Undo)) << "nothing to undo";
    Draw();
    EXPECT_EQ(MenuLabel(CommandId::Undo), "&Undo (Draw)\tCtrl+Z");
    Choose(CommandId::Undo);
    EXPECT_EQ(MenuLabel(CommandId::Redo), "&Redo (Draw)\tCtrl+Shift+Z");

    Choose(CommandId::MatLetter);
    EXPECT_EQ(window_->workspace.document.mat_width, 11000);
    EXPECT_TRUE(checked(CommandId::MatLetter));
    Choose(CommandId::MaterialA4);
    EXPECT_EQ(window_->workspace.document.material_width, 11000) << "no larger than the mat";
    EXPECT_EQ(window_->workspace.document.material_height, 8270);
    Choose(CommandId::RulerCentimetres);
    EXPECT_EQ(MenuLabel(6204), "1 cm");
    Choose(6204);
    EXPECT_EQ(AppSettings.snapto, 14);
    Choose(CommandId::ZoomIn);
    EXPECT_TRUE(checked(6204));
    EXPECT_TRUE(window_->workspace.undo.HasUnsavedChanges()) << "the mat belongs to the project";
    window_->workspace.undo.MarkSaved();
    Choose(CommandId::RulerCentimetres);
    EXPECT_FALSE(window_->workspace.undo.HasUnsavedChanges()) << "the same unit as before";
    Choose(CommandId::RulerMillimetres);
    EXPECT_TRUE(window_->workspace.undo.HasUnsavedChanges());
}

TEST_F(MainWindowTest, KeysOfLettersWorkAgainWithAnotherTool) {
    const auto is_gray = [&](int id) {
        MENUITEMINFO item;
        item.fMask = MIIM_STATE;
        EXPECT_TRUE(
            GetMenuItemInfo(GetMenu(window_->GetHandle()), static_cast<UINT>(id), false, item));
        return (item.fState & MFS_GRAYED) != 0;
    };
    Draw();
    Choose(CommandId::SelectAll);
    Choose(CommandId::Copy);
    WorkspaceSelectTool(window_->workspace, MatToolId::Type);
    Click(GetDlgItem(window_->GetHandle(), 1079));
    Run(window_->GetHandle());
    EXPECT_TRUE(is_gray(CommandId::PasteInPlace));
    WorkspaceSelectTool(window_->workspace, MatToolId::Shape);
    EXPECT_FALSE(is_gray(CommandId::PasteInPlace));
}

TEST_F(MainWindowTest, TheMatThatIsThereAlreadyIsNoChange) {
    const auto choose = [&](CommandId::Id id) {
        const bool asks = id == CommandId::CustomMat || id == CommandId::CustomMaterial;
        if (asks) PressNext(Qt::Key_Return);
        Choose(id);
    };
    CRV_VexoDocument& document = window_->workspace.document;
    for (const CommandId::Id mat : {CommandId::Mat12x24, CommandId::CustomMat}) {
        choose(mat);
        choose(CommandId::MaterialA4);
        EXPECT_EQ(document.material_width, 11690);
        choose(CommandId::MatLies);
        window_->workspace.undo.MarkSaved();
        for (const CommandId::Id again : {mat, CommandId::MaterialA4, CommandId::CustomMaterial,
                                          CommandId::MatLies, CommandId::CustomMat}) {
            choose(again);
            EXPECT_FALSE(window_->workspace.undo.HasUnsavedChanges()) << again;
        }
        EXPECT_EQ(document.material_height, 8270);
        EXPECT_EQ(MenuLabel(CommandId::CustomMat), "Custom...");
    }
    DocumentSetMatSize(document, 20000, 15000);
    window_->workspace.Refresh(WorkspacePart::All);
    EXPECT_EQ(MenuLabel(CommandId::CustomMat), "Custom (20.00\" x 15.00\")");
    Choose(CommandId::Mat12x12);
    EXPECT_EQ(MenuLabel(CommandId::CustomMat), "Custom...");
}

TEST_F(MainWindowTest, ASizeIsTypedAsItShows) {
    constexpr int kWidth = 3331, kHeight = 3332;
    for (const CommandId::Id orientation : {CommandId::MatStands, CommandId::MatLies}) {
        Choose(orientation);
        const auto type = [&](CommandId::Id command, const char* width, const char* height) {
            InDialogWith(kWidth, [=](HWND dialog) {
                SetDlgItemTextA(dialog, kWidth, width);
                SetDlgItemTextA(dialog, kHeight, height);
                Click(GetDlgItem(dialog, IDOK));
            });
            Choose(command);
        };
        type(CommandId::CustomMat, "14", "20,5");
        type(CommandId::CustomMaterial, "5", "7");
        const CRV_VexoDocument& document = window_->workspace.document;
        const SizeInches mat = DocumentGetMatSizeOriented(document);
        const SizeInches material = DocumentGetMaterialSizeOriented(document);
        EXPECT_EQ(std::pair(mat.width, mat.height), std::pair(14.0, 20.5));
        EXPECT_EQ(std::pair(material.width, material.height), std::pair(5.0, 7.0));
        EXPECT_EQ(MenuLabel(CommandId::CustomMat), "Custom (14.00\" x 20.50\")");
        InDialogWith(kWidth, [](HWND dialog) {
            EXPECT_EQ(WindowText(GetDlgItem(dialog, kWidth)), "5.00");
            EXPECT_EQ(WindowText(GetDlgItem(dialog, kHeight)), "7.00");
            Click(GetDlgItem(dialog, IDCANCEL));
        });
        Choose(CommandId::CustomMaterial);
    }
}

TEST_F(MainWindowTest, AfterTheCacheWasCleanedSavingBringsUndoAndPhotosBack) {
    const std::string photo = files_.In("photo.png");
    CRV_Image pixels;
    ASSERT_TRUE(pixels.SetPixels(24, 40, 40) && WriteImagePngFile(pixels, photo));
    const auto place = [&] {
        return WorkspaceCommandStep(window_->workspace, "Photo", [&](CRV_VexoPage& page) {
            auto image = std::make_unique<CRV_VexoObjectImage>();
            if (image->LoadFromFile(photo)) PageAddObject(page, std::move(image));
        });
    };
    ASSERT_TRUE(place());
    Draw();
    std::filesystem::remove_all(GetAppTempFolder());
    Answer(QMessageBox::Ok);
    Draw();
    EXPECT_FALSE(Choose(CommandId::Undo)) << "the message asks to save";

    std::filesystem::remove_all(GetAppTempFolder());  // Undo has made some of it anew
    ASSERT_TRUE(FileWriteAll(files_.In("a.vexd3"), ""));
    window_->workspace.project_path = files_.In("a.vexd3");
    ASSERT_TRUE(window_->SaveProject());
    const std::string assets = AssetsFolderIn(GetAppTempFolder());
    EXPECT_EQ(FolderListEntries(assets).size(), 1U) << "the photo lies there again";
    std::filesystem::remove_all(assets);
    ASSERT_TRUE(FileWriteAll(assets, "in the way"));
    Answer(QMessageBox::Ok);
    ASSERT_TRUE(window_->SaveProject()) << "with a message";
    std::filesystem::remove(assets);
    ASSERT_TRUE(window_->SaveProject());
    EXPECT_EQ(FolderListEntries(assets).size(), 1U);
    Draw();
    std::filesystem::remove(photo);
    ASSERT_TRUE(WriteImagePngFile(pixels, photo));
    EXPECT_TRUE(place());
    EXPECT_EQ(Shapes(), 5U);
    Choose(CommandId::Undo);
    Choose(CommandId::Undo);
    EXPECT_EQ(Shapes(), 3U);
    Choose(CommandId::Redo);
    EXPECT_EQ(Shapes(), 4U);
    CRV_VexoDocument recovered;
    int missing = 0;
    EXPECT_TRUE(SessionRecover(window_->workspace.undo.GetFolder(), recovered, &missing));
    EXPECT_EQ(missing, 0);
}

TEST_F(MainWindowTest, ACrashKeepsTheMatThatTheRunBeganWith) {
    window_.reset();
    AppSettings.last_mat_xu = 2400;
    AppSettings.last_mat_units = MatUnits::Centimetres;
    window_ = std::make_unique<CRV_VexoWorkspaceDialog>();
    ASSERT_TRUE(window_->CreateModeless(CRV_VexoWorkspaceDialog::kTemplate, nullptr));
    EXPECT_EQ(window_->workspace.document.mat_width, 24000);
    EXPECT_EQ(window_->workspace.document.material_width, 24000) << "nothing is left out of a cut";
    Draw();
    Choose(CommandId::BasicWorkspace);
    EXPECT_EQ(window_->workspace.document.units, MatUnits::Centimetres)
        << "no new project any more";
    CRV_VexoDocument recovered;
    EXPECT_TRUE(SessionRecover(window_->workspace.undo.GetFolder(), recovered));
    EXPECT_EQ(recovered.mat_width, 24000);
    EXPECT_EQ(recovered.units, MatUnits::Centimetres);
}

TEST_F(MainWindowTest, EachCrashedWindowIsAskedForByItsName) {
    const std::string runs = PathRemoveFileName(GetAppTempFolder());
    for (const char* const name : {"Heart", "Star"}) {
        window_->workspace.project_path = files_.In(std::string(name) + ".vexd3");
        window_->workspace.Refresh(WorkspacePart::Title);
        Draw();
        std::filesystem::copy(GetAppTempFolder(), runs + "/run-" + name);
    }
    const auto start = [&] {
        window_ = std::make_unique<CRV_VexoWorkspaceDialog>();
        ASSERT_TRUE(window_->CreateModeless(CRV_VexoWorkspaceDialog::kTemplate, nullptr));
    };
    for (int i = 0; i < 2; ++i)
        When(
            "a message", [] { return Message() != nullptr; },
            [&] {
                if (Message()->text().contains(files_.In("Heart.vexd3").c_str()))
                    Message()->button(QMessageBox::No)->click();
                else
                    QTest::keyClick(Message()->windowHandle(), Qt::Key_Escape);
            });
    window_.reset();
    start();
    EXPECT_FALSE(FolderExists(runs + "/run-Heart"));
    EXPECT_EQ(Shapes(), 0u);
    EXPECT_TRUE(InAnotherProgram([] { return ListCrashedTempFolders().size() == 1; }))
        << "the next window asks for it, too";
    window_.reset();
    Answer(QMessageBox::Yes);
    start();
    EXPECT_NE(text_of_last_box.find(files_.In("Star.vexd3")), std::string::npos);
    EXPECT_EQ(Shapes(), 2u);
    EXPECT_FALSE(FolderExists(runs + "/run-Star"));
}

TEST_F(MainWindowTest, F6GoesRoundTheWindows) {
    for (const int panel : {PanelId::FontTable, PanelId::Shapes, PanelId::Hints})
        window_->ShowPanel(panel, false);
    Run(window_->GetHandle());
    std::vector<HWND> windows;
    for (const int command : {CommandId::NextWindow, CommandId::NextWindow, CommandId::NextWindow,
                              CommandId::PreviousWindow}) {
        Choose(command);
        windows.push_back(GetActiveWindow());
    }
    const HWND tools = window_->GetPanel(PanelId::Tools),
               properties = window_->GetPanel(PanelId::Properties);
    EXPECT_EQ(windows, (std::vector{tools, properties, window_->GetHandle(), properties}));
}

TEST_F(MainWindowTest, NamesFromOutsideStayInTheImportFolder) {
    static std::vector<std::string> imported;
    imported.clear();
    window_->workspace.importers = {
        {"Drawings", {"svg"}, {[](const std::string& path, unsigned) -> ImportedDrawing {
             imported.push_back(path);
             return {MakeBox(0, 0, 96, 96)};
         }}}};
    for (const char* name : {"cat", "../cat", "/etc/cat", ""}) window_->ImportRequested(name);
    EXPECT_EQ(imported, std::vector{GetImportFolder() + "/cat.svg"});
}

TEST_F(MainWindowTest, AFileThatGivesNothingIsReportedAndChangesNothing) {
    Answer(QMessageBox::Ok);
    window_->ImportRequested("missing");
    EXPECT_EQ(text_of_last_box.find("Failed to load the drawing."), 0u) << text_of_last_box;
    EXPECT_FALSE(window_->workspace.undo.CanUndo());
}

TEST_F(MainWindowTest, TheWheelScrollsInProportion) {
    window_->workspace.document.zoom = 4;
    window_->workspace.document.units = MatUnits::Inches;
    window_->workspace.Refresh(WorkspacePart::All);
    window_->workspace.mat_view.SetZoom(4);
    window_->workspace.mat_view.SetScroll(500, 500);
    const auto scrolled = [&](int delta) {
        const int before = window_->workspace.mat_view.GetScrollY();
        Wheel(GetDlgItem(window_->GetHandle(), 1079), delta);
        Run(window_->GetHandle());
        return window_->workspace.mat_view.GetScrollY() - before;
    };
    EXPECT_EQ(scrolled(-120), 60);
    EXPECT_EQ(scrolled(30), -15);
    int small_steps = 0;
    for (int i = 0; i < 12; ++i) small_steps += scrolled(-1);
    EXPECT_EQ(small_steps, 6);
}

TEST_F(MainWindowTest, AProjectGivenByARelativePathStaysInTheRecentList) {
    CRV_VexoVexd file;
    ASSERT_TRUE(WriteProjectFile(window_->workspace.document, file, files_.In("box.vexd3")));
    const auto before = std::filesystem::current_path();
    std::filesystem::current_path(files_.In(""));
    EXPECT_TRUE(window_->OpenProject("./box.vexd3"));
    std::filesystem::current_path(before);
    EXPECT_EQ(window_->GetRecentProjects().paths, std::vector{files_.In("box.vexd3")});
    EXPECT_EQ(window_->workspace.project_path, files_.In("box.vexd3"));
}

TEST(ExportNameTest, ATypedExtensionDecides) {
    EXPECT_EQ(ExportTypeOf("/a/out.png", ExportType::Bmp), ExportType::Png);
    EXPECT_EQ(ExportTypeOf("/a/out.JPEG", ExportType::Bmp), ExportType::Jpeg);
    EXPECT_EQ(ExportTypeOf("/a/my.design", ExportType::Tiff), ExportType::Tiff);
    EXPECT_EQ(ExportTypeOf("/a.png/out", ExportType::Svg), ExportType::Svg);
}

TEST(ExportNameTest, FollowsTheChosenType) {
    EXPECT_EQ(NameForExportType("design", ExportType::Jpeg), "design.jpg");
    EXPECT_EQ(NameForExportType("design.png", ExportType::Tiff), "design.tiff");
    EXPECT_EQ(NameForExportType("my.design", ExportType::Png), "my.png");
}

TEST_F(MainWindowTest, LongNotesInAnyScriptAreSavedAndRecovered) {
    CRV_VexoProjectNotes notes;
    notes.title = std::string(600, 'x') + " <\"&\">";
    while (notes.notes.size() < 300'000) notes.notes += "Schöne Grüße, 你好, שלום\n";
    InDialogWith(IDOK, [&](HWND dialog) {
        SetDlgItemTextA(dialog, 1292, notes.title.c_str());
        SetDlgItemTextA(dialog, 1296, notes.notes.c_str());
        SendMessageA(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    EXPECT_TRUE(Choose(CommandId::ProjectNotes));
    EXPECT_TRUE(window_->workspace.document.notes == notes);
    EXPECT_TRUE(window_->workspace.undo.HasUnsavedChanges());
    CRV_VexoDocument recovered;
    EXPECT_TRUE(SessionRecover(window_->workspace.undo.GetFolder(), recovered));
    EXPECT_EQ(recovered.notes.title, notes.title);
    EXPECT_TRUE(recovered.notes.notes == notes.notes);

    window_->workspace.project_path = files_.In("notes.vexd3");
    ASSERT_TRUE(FileCreateEmpty(window_->workspace.project_path));
    ASSERT_TRUE(window_->SaveProject());
    Choose(CommandId::NewProject);
    ASSERT_TRUE(window_->OpenProject(files_.In("notes.vexd3")));
    notes.id = window_->workspace.document.notes.id;
    EXPECT_TRUE(window_->workspace.document.notes == notes);
}

}  // namespace
