/*
 * Builds the main window step by step and then puts a document into it. OnInitDialog sets the
 * order: the log and a possible reset of the settings come first, then libraries, fonts, controls,
 * panels and menus, and last a blank document that a recovered project may replace. ShowFirstTime
 * finishes what needs the window on screen, such as the zoom. Steps report to the splash window
 * and the log, and a folder, library or panel that can't be had is passed over so that the start
 * goes on.
 */
#include <pwd.h>
#include <unistd.h>

#include "app/main_window.h"
#include "app/splash.h"
#include "cutter/cutter_list.h"
#include "dialogs/font_count_dialog.h"
#include "document/object/object.h"
#include "document/object/object_defaults.h"
#include "document/style/line_style_library.h"
#include "document/style/pen_library.h"
#include "fileio/library/file_entry.h"
#include "fileio/svg/svg_importer.h"
#include "foundation/files.h"
#include "foundation/log_file.h"
#include "foundation/special_folders.h"
#include "foundation/string_buffer.h"
#include "foundation/system_info.h"
#include "foundation/version.h"
#include "objects/patterns/pattern_library.h"
#include "objects/stones/svg_shape_library.h"
#include "panels/panel_ids.h"
#include "platform/system/folders.h"
#include "platform/system/machine.h"
#include "raster/still_importers.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/picture_ids.h"
#include "toolkit/resources/text_ids.h"
#include "toolkit/windows/keys.h"
#include "workspace/app_settings.h"
#include "workspace/commands/view_commands.h"
#include "workspace/importing/library_shapes.h"
#include "workspace/mat/mat_zoom.h"
#include "workspace/project_preview.h"

namespace {

constexpr int kPageBar = 1106, kMat = 1079, kHorizontalBar = 1689, kVerticalBar = 1680;
// The zero id stands for a separator; CreateToolbar tells it from a command by testing for zero.
constexpr CommandId::Id kGap{};
constexpr CommandId::Id kToolbar[] = {CommandId::NewProject,
                                      CommandId::OpenProject,
                                      CommandId::SaveProject,
                                      kGap,
                                      CommandId::Import,
                                      CommandId::TraceImage,
                                      CommandId::ShapesLibrary,
                                      kGap,
                                      CommandId::CutPreview,
                                      CommandId::CutWithCutter,
                                      kGap,
                                      CommandId::Help};
// The texts that the toolbar's buttons show under the mouse.
struct ToolTip {
    CommandId::Id command;
    TextId::Id text;
};
constexpr ToolTip kToolTips[] = {
    {CommandId::NewProject, TextId::NewProject},
    {CommandId::OpenProject, TextId::OpenProject},
    {CommandId::SaveProject, TextId::SaveProject},
    {CommandId::Import, TextId::Import},
    {CommandId::TraceImage, TextId::TraceImage},
    {CommandId::ShapesLibrary, TextId::ShapesLibrary},
    {CommandId::CutPreview, TextId::Preview},
    {CommandId::CutWithCutter, TextId::CutWithCutter},
    {CommandId::Help, TextId::Help},
    {CommandId::Undo, TextId::Undo},
    {CommandId::Redo, TextId::Redo},
    {CommandId::PrintAndCut, TextId::PrintAndCut},
    {CommandId::LaserCutPreview, TextId::LaserCutPreview},
};

constexpr COLORREF kSurround = RGB(89, 148, 194);

// One step of the start, for the log that the user may have asked for and the splash window.
void Step(const char* name, int splash_text = 0) {
    // Zero leaves the splash window's present text standing, for steps too small to announce.
    if (splash_text) SplashSetStatus(splash_text);
    // The name is passed as an argument and not as the format, so a percent sign in it does no
    // harm.
    LogFileWrite("%s", name);
}

// What can't be made is missing where it is used; the start goes on.
std::string MakeFolder(const std::string& folder, const char* name) {
    // The path is returned even if the folder couldn't be made, so callers can't take it as proof
    // that the folder exists.
    std::string path = PathJoin(folder, name);
    if (!FolderCreate(path)) LogFileWrite("Missing: %s", path.c_str());
    return path;
}

int MemoryMegabytes() {
    // Shifting by 20 divides bytes by 1048576: 8589934592 bytes give 8192.
    return static_cast<int>(GetMemoryState().physical.total >> 20);
}

std::string UserName() {
    const passwd* const user = getpwuid(geteuid());
    // A user without an entry in the password database gives a null pointer, and so an empty name.
    return user ? user->pw_name : "";
}

}  // namespace

bool CRV_VexoWorkspaceDialog::OnInitDialog() {
    workspace.window = window_;
    AcceptFiles();
    // This comes before the libraries and fonts, so that their steps get into the log and a reset
    // of the settings takes effect before folders and favourites are read from them.
    StartLog();
    Step("Init Undo");
    Step("Set Title");
    SetWindowIcon(IconId::Vexora);
    SetBackground(kSurround);
    LoadLibraries();
    LoadFonts();
    CreateControls();
    CreateToolbar();
    CreatePanels();
    InitMenus();
    Step("Ready");
    Step("Recent");
    Step("New");
    started_ = true;
    // Recovery may find nothing and leave the document as it is, so there has to be a blank one by
    // now.
    NewDocument();
    const bool recovered = RecoverLastSession();
    Step("Show Workspace", TextId::ArrangingWindows);
    ArrangePanels(AppSettings.current_workspace);
    // A recovered project brings its own mat, which the remembered one mustn't replace.
    if (!recovered) RestoreLastMat();
    AcceptRequests("vexora");
    workspace.Refresh(WorkspacePart::All);
    return true;
}

void CRV_VexoWorkspaceDialog::ShowFirstTime() {
    Show(true);
    ApplyCurrentLayout();
    // Only now the mat has its size.
    if (AppSettings.auto_scale_mat_to_fit_window) {
        // Fitting wins over the remembered zoom where both settings are on.
        WorkspaceZoomFit(workspace);
    } else if (AppSettings.remember_last_mat_size) {
        WorkspaceSetZoom(workspace, AppSettings.last_mat_zoom, {0, 0});
    }
    mat_.TakeFocus();
    Step("End");
    // The log covers only the start, which is over here.
    LogFileEnd();
}

void CRV_VexoWorkspaceDialog::StartLog() {
    // F7 or L asks for a log, F8 or D for default settings. The two are tested apart, so one start
    // can do both.
    if (Keys::IsHeld(Keys::F7) || Keys::IsHeld('L')) {
        MessageBoxFromResources(window_, MB_ICONINFORMATION, TextId::StartLog,
                                TextId::LogWillBeMade);
        if (LogFileInit(MakeDesktopFilePath("VEXOLog.txt"))) {
            LogFileWrite("VEXO %d;%d", kVersionMajor, kVersionMinor);
            LogFileWrite("System: %s; %d;%d", GetWindowsVersionName().c_str(),
                         GetWindowsMajorVersion(), GetWindowsMinorVersion());
            // The speed is written in gigahertz: 3200 MHz gives 3.2.
            LogFileWrite("HW: %f, %d", GetCpuSpeedMhz() / 1000.0, MemoryMegabytes());
            LogFileWrite("User: %s", UserName().c_str());
            LogFileWrite("---------------------");
        }
    }
    if (!Keys::IsHeld(Keys::F8) && !Keys::IsHeld('D')) return;
    // The second button is the default, so that pressing Enter by habit keeps the settings.
    if (MessageBoxFromResources(window_, MB_YESNO | MB_ICONEXCLAMATION | MB_DEFBUTTON2,
                                TextId::LoadDefaults, TextId::LoadDefaultsQuestion) == IDYES)
        AppSettingsResetDefaults(AppSettings);
}

void CRV_VexoWorkspaceDialog::LoadLibraries() {
    if (FolderExists(DocumentsFolderPath())) MakeFolder(DocumentsFolderPath(), "Tavimor");
    const std::string common =
        MakeFolder(GetSpecialFolder(SpecialFolder::CommonDocuments), "Tavimor");
    Step("Import Manager", TextId::LoadingImporters);
    // Like the libraries below, the registry is filled only if the call returns one; otherwise
    // just this step is left out.
    if (CRV_MediaImporterRegistry* const registry = RegisterMediaImporter())
        RegisterStillImporters(*registry);
    Step("Load Strokes", TextId::LoadingLineStyles);
    if (CRV_VexoLineStyleLibrary* const library = CreateLineStyleLibrary())
        LineStyleLibraryLoadDefaults(*library);
    Step("Load Rhinestones", TextId::LoadingStones);
    if (CRV_VexoSvgShapeLibrary* const library = CreateSvgShapeLibrary())
        SvgShapeLibraryLoadFolder(
            *library, MakeProgramFilePath("Rhinestones"),
            [](const std::string& path) { return CRV_VexoObjectImporterSvg().Import(path); });
    Step("Load Patterns", TextId::LoadingPatterns);
    if (CRV_VexoPatternLibrary* const library = CreatePatternLibrary()) {
        Step("Load Patterns 2");
        // The program's own patterns and those in the shared folder end up in the same library,
        // the program's first.
        ScanPatternFolder(*library, MakeProgramFilePath("Patterns"));
        ScanPatternFolder(*library, MakeFolder(common, "Patterns"));
    }
    Step("Load Pens", TextId::LoadingPens);
    if (CRV_VexoPenLibrary* const library = CreatePenLibrary()) {
        PenLibraryLoadFolder(*library, MakeProgramFilePath("Pens"));
        library->user_folder = MakeFolder(common, "Pens");
        PenLibraryLoadFolder(*library, library->user_folder);
    }
    Step("Load Library", TextId::LoadingShapes);
    (void)FolderCreate(AppSettings.user_library_path);
    WorkspaceLoadLibraries(workspace);
    SetProjectRenderer(RenderProjectFile);
    Step("Init Personal Library", TextId::LoadingArtwork);
    (void)FolderCreate(AppSettings.user_art_path);
    // The callback outlives this method, so it holds its own copy of common. The font folder and
    // the art path are read only when a download asks: LoadFonts sets the first later on, and the
    // user may change the second in the preferences.
    downloads_.queue.folder_of = [this, common](const std::string& kind) {
        if (kind == "vexofont") return workspace.font_folder;
        // Fonts and patterns have folders of their own; whatever else is downloaded goes to the
        // personal artwork.
        return kind == "vexopat" ? PathJoin(common, "Patterns") : AppSettings.user_art_path;
    };
    downloads_.queue.on_finished = [this](const std::string& kind, const std::string& path) {
        TakeDownload(kind, path);
    };
    presets_folder_ = MakeFolder(common, "Presets");
    SplashSetStatus(TextId::LoadingMaterials);
    // What comes back are the files that couldn't be read, and each gets a message of its own.
    for (const std::string& path :
         CutterManagerLoadPresets(*CutterManagerFind(kCutterCatalogue), presets_folder_))
        ErrorBoxFromResources(nullptr, TextId::Materials, TextId::MaterialsNotRead, path.c_str());
}

void CRV_VexoWorkspaceDialog::LoadFonts() {
    constexpr std::size_t kMany = 800;
    Step("Load Fonts", TextId::LoadingFonts);
    // The global points at the workspace's own fonts, so it mustn't be used once the window is
    // gone.
    CurrentFontManager = &workspace.fonts;
    workspace.font_folder = MakeFolder(
        MakeFolder(GetSpecialFolder(SpecialFolder::CommonDocuments), "Tavimor"), "Fonts");
    workspace.fonts.ScanFolder(workspace.font_folder);
    workspace.fonts.AddInstalledFonts();
    // Favourites are looked up after both sources are read, as only a loaded font can be found. A
    // name without a font is passed over but stays in the settings.
    for (const std::string& name : AppSettings.favorite_fonts)
        if (const CRV_VexoFont* const font = workspace.fonts.FindByName(name))
            workspace.fonts.AddFavorite(*font);
    Step("Check Font Count");
    // The limit is inclusive: 800 fonts bring the warning, 799 don't. The dialog is given the very
    // setting that decides whether it is shown.
    if (workspace.fonts.AllFonts().size() >= kMany && AppSettings.warn_too_many_fonts)
        CRV_VexoFontMaxWarningDialog(AppSettings.warn_too_many_fonts).Run(window_);
}

void CRV_VexoWorkspaceDialog::CreateControls() {
    Step("Controls", TextId::PreparingWorkspace);
    Bind(page_bar_, kPageBar);
    Bind(mat_, kMat);
    // Both bars report to the same method, which has to look at each of them.
    Bind(horizontal_bar_, kHorizontalBar, [this] { FollowScrollBars(); });
    Bind(vertical_bar_, kVerticalBar, [this] { FollowScrollBars(); });
    Bind(pages_button_, CommandId::PagesMenu);
    horizontal_bar_.SetLineStep(10);
    vertical_bar_.SetLineStep(10);
    UseSmoothWheel();
    mat_.UseSmoothWheel();
}

void CRV_VexoWorkspaceDialog::CreateToolbar() {
    SplashSetStatus("Init Toolbar");
    if (ToolbarCreate(window_, toolbar_)) {
        ToolbarLoadImages(toolbar_);
        // Only commands use up an image, so the pictures must follow the order of the buttons
        // without gaps. Import stands fifth in the list, after a separator, and gets image 3.
        for (int image = 0; const CommandId::Id command : kToolbar)
            ToolbarAddButton(command ? image++ : 0, toolbar_, command,
                             command ? TBSTYLE_BUTTON : TBSTYLE_SEP);
    }
    for (const ToolTip& tip : kToolTips) SetTip(tip.command, tip.text);
    status_bar_.CreateIn(window_);
    // The controls are moved before they are anchored, so that the anchors start from their final
    // places. The status bar must exist by then, as its position is measured.
    MakeRoomForBars();

    Anchor(mat_, Follow::Width | Follow::Height);
    Anchor(horizontal_bar_, Follow::Bottom | Follow::Width);
    Anchor(vertical_bar_, Follow::Right | Follow::Height);
    Anchor(page_bar_, Follow::Width);
    Anchor(pages_button_, Follow::Right);
}

// Their heights follow the desktop's style.
void CRV_VexoWorkspaceDialog::MakeRoomForBars() {
    // Both overlaps are measured before anything moves. A toolbar that ends at 40 over a page bar
    // at 10 gives 30 above; a horizontal bar that ends at 576 over a status bar at 556 gives 20
    // below.
    const int above = toolbar_.GetY() + toolbar_.GetHeight() - page_bar_.GetY();
    const int below = horizontal_bar_.GetY() + horizontal_bar_.GetHeight() - status_bar_.GetY();
    for (CRV_Control* const control :
         std::initializer_list<CRV_Control*>{&page_bar_, &pages_button_, &mat_, &vertical_bar_})
        control->SetY(control->GetY() + above);
    horizontal_bar_.SetY(horizontal_bar_.GetY() - below);
    // The mat has moved down by the first amount and must end higher by the second, so it loses
    // both: with 30 and 20, a height of 500 becomes 450.
    mat_.SetHeight(mat_.GetHeight() - above - below);
    vertical_bar_.SetHeight(vertical_bar_.GetHeight() - above - below);
    // No empty corner between the two bars.
    horizontal_bar_.SetWidth(vertical_bar_.GetX() + vertical_bar_.GetWidth());
}

void CRV_VexoWorkspaceDialog::CreatePanels() {
    SplashSetStatus("Init Tools");
    // Only a panel that opened is entered in panels_, under its PanelId; one that fails doesn't
    // stop the others.
    if (tools_panel_.Open(window_)) panels_[PanelId::Tools] = &tools_panel_;
    SplashSetStatus("Init Layers");
    if (layers_panel_.Open(window_)) panels_[PanelId::Layers] = &layers_panel_;
    SplashSetStatus("Init Keyboard");
    if (font_table_.Open(window_)) panels_[PanelId::FontTable] = &font_table_;
    SplashSetStatus("Init Shapes");
    if (shapes_panel_.Open(window_)) panels_[PanelId::Shapes] = &shapes_panel_;
    if (properties_panel_.Open(window_)) panels_[PanelId::Properties] = &properties_panel_;
    SplashSetStatus("Personal Library");
    if (personal_library_panel_.Open(window_))
        panels_[PanelId::PersonalLibrary] = &personal_library_panel_;
    if (hints_panel_.Open(window_)) panels_[PanelId::Hints] = &hints_panel_;
    // The layout is captured after the last panel has been opened, so that it takes in all of them
    // as they were made.
    as_made_ = CaptureLayout();
}

void CRV_VexoWorkspaceDialog::RestoreLastMat() {
    if (!AppSettings.remember_last_mat_size) return;
    // Hundredths of an inch become the document's thousandths: the 1169 by 827 of a lying A4 mat
    // give 11690 by 8270.
    DocumentSetMatSize(workspace.document, AppSettings.last_mat_xu * 10,
                       AppSettings.last_mat_yu * 10);
    workspace.document.orientation =
        AppSettings.last_mat_orientation ? MatOrientation::Horizontal : MatOrientation::Vertical;
    workspace.document.units = AppSettings.last_mat_units;
    // The cut area is worked out after the size and orientation are both in place, and before the
    // undo record starts from this document.
    DocumentUpdateCutArea(workspace.document);
    // After a crash the first steps are to come back on this mat.
    workspace.undo.StartRecord(workspace.document);
}
