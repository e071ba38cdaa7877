#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <system_error>

#include "app/import_dialog.h"
#include "app/main_window.h"
#include "app/open_project_dialog.h"
#include "document/page/page.h"
#include "document/page/page_render.h"
#include "document/project/project_file.h"
#include "fileio/svg/svg_exporter.h"
#include "foundation/files.h"
#include "foundation/registry.h"
#include "foundation/special_folders.h"
#include "foundation/string_buffer.h"
#include "objects/pictures/side_picture_store.h"
#include "platform/system/resources.h"
#include "raster/image.h"
#include "toolkit/desktop/file_dialogs.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/drawing/cursor.h"
#include "toolkit/resources/text_ids.h"
#include "workspace/app_settings.h"
#include "workspace/importing/placement.h"
#include "workspace/undo/edit_command.h"

// The commands of the File menu that open, save and close projects.

namespace {

constexpr const char* kUntitledName = "Untitled.vexd3";

// Why the system has refused to write the file, in words that tell what to do.
std::string ReasonOf(int system_error, const std::string& path) {
    switch (system_error) {
        case ENOSPC:
        case EDQUOT:
            return LoadString(TextId::DiskFull);
        case EROFS:
            return LoadString(TextId::DiskWriteProtected);
        case EACCES:
        case EPERM:
            return FileExists(path) && access(path.c_str(), W_OK) != 0
                       ? LoadString(TextId::FileWriteProtected)
                       : LoadString(TextId::FolderWriteProtected);
        default:
            return std::generic_category().message(system_error);
    }
}

}  // namespace

void CRV_VexoWorkspaceDialog::TellMissingPictures(int text_id, int system_error) const {
    const std::string folder = GetAssetsFolder();
    ErrorBoxFromResources(window_, TextId::Error, text_id, ReasonOf(system_error, folder).c_str(),
                          folder.c_str());
}

bool CRV_VexoWorkspaceDialog::AskSaveChanges() {
    workspace.FinishWork();
    if (!workspace.undo.HasUnsavedChanges()) return true;
    RaiseWindow(window_);
    const int answer =
        MessageBoxFromResources(window_, MB_YESNOCANCEL | MB_ICONEXCLAMATION | kYesIsDefault,
                                TextId::SaveChangesTitle, TextId::SaveChangesQuestion);
    if (answer == IDCANCEL) return false;
    return answer != IDYES || SaveProject();
}

void CRV_VexoWorkspaceDialog::NewDocument() {
    (void)CreateAppTempFolder();  // programs that tidy up may have taken it
    DocumentStartPagesAnew(workspace.document);
    DocumentAppendPage(workspace.document, std::make_unique<CRV_VexoPage>());
    workspace.document.notes = {};
    workspace.project_path.clear();
    project_stamp_.reset();
    workspace.undo.Clear();
    workspace.undo.MarkSaved();
    workspace.undo.StartRecord(workspace.document);
    workspace.mat_view.SetScroll(0, 0);
    workspace.DocumentReplaced();
    WorkspaceSelectTool(workspace, MatToolId::Selection);
}

bool CRV_VexoWorkspaceDialog::OpenProject(const std::string& given_path, unsigned flags) {
    if ((flags & OpenProjectFlags::AskFirst) && !AskSaveChanges()) return true;
    // From the command line it may be relative, and the recent list needs it later.
    const std::string path = PathMakeAbsolute(given_path);
    if (path.empty() || !FileExists(path)) {
        ErrorBoxFromResources(window_, TextId::Error, TextId::InvalidProject);
        return false;
    }
    const WaitCursor wait;
    if (flags & OpenProjectFlags::Merge) return MergeProject(path);
    (void)CreateAppTempFolder();
    const FileStamp stamp = FileGetStamp(path);
    CRV_VexoVexd file;
    if (!ReadProjectFile(file, workspace.document, path, 0)) {
        if (!workspace.GetPage()) NewDocument();
        ErrorBoxFromResources(window_, TextId::Error, TextId::ProjectUnreadable);
        return false;
    }
    workspace.project_path = flags & OpenProjectFlags::Untitled ? "" : path;
    project_stamp_ = stamp;
    ShowOpenedProject(!workspace.project_path.empty());
    if (!workspace.project_path.empty()) SetCurrentFile(path);
    if (file.status == ProjectFileStatus::PicturesMissing)
        TellMissingPictures(TextId::PicturesNotStored, file.system_error);
    return true;
}

// The pages of the other project join this one, which undo can take back.
bool CRV_VexoWorkspaceDialog::MergeProject(const std::string& path) {
    workspace.FinishWork();
    auto step = WorkspaceBeginStep(workspace, "Import Project", UndoFlags::WholeDocument);
    CRV_VexoVexd file;
    const bool read = ReadProjectFile(file, workspace.document, path, ProjectReadFlags::Merge);
    if (read) {
        CountDocumentEdit();
        WorkspaceEndStep(workspace, std::move(step));
    } else {
        ErrorBoxFromResources(window_, TextId::Error, TextId::ProjectUnreadable);
    }
    workspace.DocumentReplaced();
    if (file.status == ProjectFileStatus::PicturesMissing)
        TellMissingPictures(TextId::PicturesNotStored, file.system_error);
    return read;
}

void CRV_VexoWorkspaceDialog::ShowOpenedProject(bool saved) {
    // Steps of the project before would bring its pages back.
    workspace.undo.Clear();
    workspace.undo.MarkChanged();
    if (saved) workspace.undo.MarkSaved();
    workspace.undo.KeepForRecovery(workspace.document);
    DocumentSetMaterialSize(
        workspace.document,
        std::min(workspace.document.material_width, workspace.document.mat_width),
        std::min(workspace.document.material_height, workspace.document.mat_height));
    workspace.mat_view.SetScroll(0, 0);
    workspace.DocumentReplaced();
    WorkspaceSelectTool(workspace, MatToolId::Selection);
}

// Where the user will look for projects.
std::string CRV_VexoWorkspaceDialog::GetProjectFolder() const {
    const std::string& last = workspace.project_path.empty() && !recent_.paths.empty()
                                  ? recent_.paths.front()
                                  : workspace.project_path;
    const auto folder = PathGetExistingFolder(last);
    return last.empty() || !folder ? GetSpecialFolder(SpecialFolder::Documents) : *folder;
}

void CRV_VexoWorkspaceDialog::OpenProjectWithDialog() {
    if (!AskSaveChanges()) return;
    std::string path;
    if (ChooseProjectFileToOpen(window_, GetProjectFolder(), path)) OpenProject(path);
}

bool CRV_VexoWorkspaceDialog::SaveProject() {
    workspace.FinishWork();
    if (workspace.project_path.empty() || !FileExists(workspace.project_path))
        return ChoosePathAndSave(false);
    return MayReplaceProject() && SaveProjectFile(workspace.project_path);
}

// Another program, or a second one of ours, may have written the file meanwhile.
bool CRV_VexoWorkspaceDialog::MayReplaceProject() const {
    if (!project_stamp_ || project_stamp_ == FileGetStamp(workspace.project_path)) return true;
    return MessageBoxFromResources(window_, MB_YESNO | MB_ICONEXCLAMATION, TextId::SaveProject,
                                   TextId::ProjectChangedOnDisk,
                                   workspace.project_path.c_str()) == IDYES;
}

bool CRV_VexoWorkspaceDialog::SaveProjectAs() {
    workspace.FinishWork();
    return ChoosePathAndSave(true);
}

bool CRV_VexoWorkspaceDialog::ChoosePathAndSave(bool all_files) {
    CRV_FileFilterList filters;
    FileFilterListAddPattern(filters, PatternsOf(kProjectExtensions).front());
    if (all_files) FileFilterListAddAllFiles(filters);
    FileDialogRequest request;
    request.default_extension = kProjectExtensions.front();
    request.initial_folder = GetProjectFolder();
    request.filters = &filters;
    request.initial_name =
        all_files && !workspace.project_path.empty() && FileExists(workspace.project_path)
            ? PathGetFileName(workspace.project_path)
            : kUntitledName;
    FileDialogResult result;
    return ShowFileDialog(window_, request, FileDialogKind::Save, result) &&
           SaveProjectFile(result.path);
}

bool CRV_VexoWorkspaceDialog::SaveProjectFile(const std::string& path) {
    const WaitCursor wait;
    CRV_VexoVexd file;
    if (!WriteProjectFile(workspace.document, file, path)) {
        if (file.status == ProjectFileStatus::PicturesMissing && file.system_error != EFBIG) {
            ErrorBoxFromResources(window_, TextId::Error, TextId::PicturesGone);
            return false;
        }
        const std::string message = FormatText(LoadString(TextId::ProjectUnwritable).c_str(),
                                               static_cast<int>(file.status));
        ErrorBox(window_, LoadString(TextId::Error),
                 message + "\n\n" + ReasonOf(file.system_error, path) + '\n' + path);
        return false;
    }
    workspace.undo.MarkSaved();
    const bool has_temp_folder = CreateAppTempFolder();  // it may have been tidied away
    const bool has_pictures = SidePicturesRestoreFiles();
    if (workspace.undo.HasLostFiles() && has_temp_folder) {
        workspace.undo.StartAnew(workspace.document);
        workspace.Refresh(WorkspacePart::Commands);
    }
    workspace.project_path = path;
    project_stamp_ = FileGetStamp(path);
    SetCurrentFile(path);
    if (!has_pictures) TellMissingPictures(TextId::PicturesNotRestored, SidePictureWriteError());
    return true;
}

void CRV_VexoWorkspaceDialog::ImportWithDialog() {
    constexpr int kImportHint = 10;
    workspace.hint = kImportHint;
    workspace.Refresh(WorkspacePart::Hint);
    workspace.FinishWork();
    std::string path;
    if (!ChooseFileToImport(window_, workspace.importers, path)) return;
    if (IsProjectFile(path)) {
        OpenProject(path, OpenProjectFlags::Merge);
    } else {
        WorkspaceImportFile(workspace, path);
    }
}

void CRV_VexoWorkspaceDialog::ExportWithDialog() {
    workspace.FinishWork();
    const auto file = ChooseExportFile(window_, GetProjectFolder());
    if (!file) return;
    int problem = 0;
    if (file->type == ExportType::Svg) {
        const WaitCursor wait;
        CRV_VexoObjectExporterSvg exporter;
        const bool written = exporter.Export(workspace.document, *workspace.GetPage(), file->path);
        if (!written) problem = TextId::FileNotWritten;
        if (exporter.LacksPictures()) problem = TextId::PicturesGone;
    } else {
        ExportImageOptions options;
        if (file->type == ExportType::Tiff) options.resolution = 300;
        if (CRV_VexoExportImageOptionsDialog(options).Run(window_) != IDOK) return;
        const WaitCursor wait;
        problem = ExportImage(*file, options);
    }
    if (problem != 0) ErrorBoxFromResources(window_, TextId::Export, problem, file->path.c_str());
}

int CRV_VexoWorkspaceDialog::ExportImage(const ExportFile& file,
                                         const ExportImageOptions& options) const {
    const SizeInches mat = DocumentGetMatExtent(workspace.document);
    const double pixels = mat.width * mat.height * options.resolution * options.resolution;
    // Files of the other types are made from pictures in memory.
    if (file.type != ExportType::Png && pixels > kMaxImagePixels) return TextId::ExportTooLarge;
    PageRenderOptions rendering;
    rendering.horizontal_resolution = rendering.vertical_resolution = options.resolution;
    rendering.show_registration_marks = options.registration_marks;
    rendering.as_on_mat = true;
    PageRenderTarget target;
    if (!RenderPageImage(target, workspace.document, workspace.GetPage(), rendering))
        return TextId::ExportTooLarge;
    if (!target.has_all_pictures) return TextId::PicturesGone;
    bool written = false;
    switch (file.type) {
        case ExportType::Bmp:
            written = ExportPageBmp(target, file.path);
            break;
        case ExportType::Jpeg:
            written = ExportPageJpg(target, file.path);
            break;
        case ExportType::Png:
            written = DrawSurfaceWritePng(target.surface, file.path);
            break;
        case ExportType::Tiff:
            written = ExportPageTif(target, file.path);
            break;
        case ExportType::Svg:
            break;
    }
    return written ? 0 : TextId::FileNotWritten;
}

void CRV_VexoWorkspaceDialog::SetCurrentFile(const std::string& path) {
    CRV_RegistryKey key;
    const bool stores = key.Open(RegistryAccess::Write);
    if (stores) {
        // Other windows open projects, too.
        AppSettings.recent_projects.paths.clear();
        RecentProjectsReadRegistry(key, AppSettings.recent_projects);
        RecentProjectsCopy(AppSettings.recent_projects, recent_);
    }
    if (!RecentProjectsAdd(recent_, path)) return;
    RecentProjectsCopy(recent_, AppSettings.recent_projects);
    // The next start knows the project, however this run ends.
    if (stores) RecentProjectsWriteRegistry(AppSettings.recent_projects, key);
    BuildRecentMenu();
    workspace.Refresh(WorkspacePart::Title | WorkspacePart::Commands);
}

void CRV_VexoWorkspaceDialog::ShowTitle() {
    std::string name = "Untitled";
    if (!workspace.project_path.empty())
        name = AppSettings.display_full_settings_path ? workspace.project_path
                                                      : PathGetFileName(workspace.project_path);
    SetTitle(LoadString(TextId::TitleOfMainWindow) + name);
    SessionSetProject(workspace.undo.GetFolder(), workspace.project_path);
    SetProjectFolder(GetProjectFolder());
}
