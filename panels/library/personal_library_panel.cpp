#include "panels/library/personal_library_panel.h"

#include "dialogs/file_name_dialog.h"
#include "dialogs/tags_dialog.h"
#include "document/project/project_file.h"
#include "foundation/files.h"
#include "toolkit/controls/menu.h"
#include "toolkit/desktop/desktop.h"
#include "toolkit/desktop/file_dialogs.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/command_ids.h"
#include "toolkit/resources/text_ids.h"
#include "workspace/app_settings.h"
#include "workspace/importing/placement.h"
#include "workspace/mat/mat_canvas.h"
#include "workspace/workspace_ui.h"

namespace {

constexpr int kTree = 3221, kGrid = 3222, kScrollBar = 3223, kName = 3224, kZoom = 3225;
constexpr int kSmallest = 4, kLargest = 9, kFirstSize = 8, kPixelsPerStep = 10;

}  // namespace

CRV_VexoSvgDialog::CRV_VexoSvgDialog(CRV_VexoWorkspaceUI& workspace,
                                     std::function<bool(const std::string&)> merge_project)
    : ClosablePanel(kTemplate, CommandId::PersonalLibrary, workspace),
      merge_project_(std::move(merge_project)) {}

bool CRV_VexoSvgDialog::OnInitDialog() {
    Bind(tree_, kTree, [this] { ShowChosenFolder(); });
    Bind(grid_, kGrid);
    Bind(scroll_bar_, kScrollBar, [this] { grid_.SetScrollOffset(scroll_bar_.GetPosition()); });
    scroll_bar_.SetLineStep(kSmallest * kPixelsPerStep);
    Bind(name_, kName);
    Bind(zoom_, kZoom, [this] { grid_.SetCellSize(zoom_.GetValue() * kPixelsPerStep); });
    zoom_.SetRange(kSmallest, kLargest);
    zoom_.SetValue(kFirstSize);
    Anchor(tree_, Follow::Height);
    Anchor(grid_, Follow::Width | Follow::Height);
    Anchor(scroll_bar_, Follow::Right | Follow::Height);
    Anchor(name_, Follow::Bottom | Follow::Width);
    Anchor(zoom_, Follow::Right | Follow::Bottom);

    tree_.on_menu = [this](const std::string& folder) { ShowFolderMenu(folder); };
    grid_.on_layout = [this] { ShowScrollBar(); };
    grid_.on_hover = [this](const CRV_VexoFileEntry* entry) {
        name_.SetText(entry ? entry->Name() : "");
    };
    grid_.on_click = [this](const CRV_VexoFileEntry& entry) {
        PlaceFile(std::string(entry.Path()), entry.IsProject());
    };
    grid_.on_drop = [this](const CRV_VexoFileEntry& entry, const POINT& screen) {
        if (!Covers(screen)) DropFile(std::string(entry.Path()), entry.IsProject(), screen);
    };
    grid_.on_menu = [this](const CRV_VexoFileEntry& entry) {
        ShowFileMenu(std::string(entry.Path()), !entry.IsProject());
    };
    return true;
}

void CRV_VexoSvgDialog::Reload() {
    if (GetHandle() == nullptr) return;
    tree_.ShowFolders(AppSettings.user_art_path);
    ShowChosenFolder();
}

void CRV_VexoSvgDialog::ShowChosenFolder() {
    grid_.ShowFolder(tree_.GetChosenFolder());
}

void CRV_VexoSvgDialog::ShowScrollBar() {
    scroll_bar_.SetRange(grid_.GetScrollRange());
    scroll_bar_.SetPosition(grid_.GetScrollOffset());
}

// ---- folders

void CRV_VexoSvgDialog::ShowFolderMenu(const std::string& folder) {
    PopupMenu menu(MenuId::LibraryFolder);
    // The library itself is chosen in the preferences.
    const bool is_top = folder == tree_.GetTop();
    menu.EnableItem(CommandId::RenameLibraryFolder, !is_top);
    menu.EnableItem(CommandId::DeleteLibraryFolder, !is_top);
    switch (menu.ShowAtMouse(GetHandle())) {
        case CommandId::AddLibraryFolder:
            return AddFolder(folder);
        case CommandId::RenameLibraryFolder:
            return RenameFolder(folder);
        case CommandId::DeleteLibraryFolder:
            return DeleteFolder(folder);
        case CommandId::AddLibraryFile:
            return AddFiles(folder);
        default:
            return;
    }
}

void CRV_VexoSvgDialog::AddFolder(const std::string& parent) {
    FolderNameDialog dialog("");
    if (!dialog.Ask(GetHandle())) return;
    const std::string folder = PathJoin(parent, dialog.GetName());
    if (FileExists(folder) || !FolderCreate(folder)) {
        ErrorBoxFromResources(GetHandle(), TextId::AddFolder, TextId::FolderNotMade,
                              dialog.GetName().c_str());
        return;
    }
    tree_.Reload(folder);
}

void CRV_VexoSvgDialog::RenameFolder(const std::string& folder) {
    FolderNameDialog dialog(PathGetFileName(folder));
    if (!dialog.Ask(GetHandle()) || dialog.GetName() == PathGetFileName(folder)) return;
    std::string path = folder;
    if (!FileRename(path, dialog.GetName()))
        ErrorBoxFromResources(GetHandle(), TextId::RenameFolder, TextId::FolderNotRenamed,
                              dialog.GetName().c_str());
    tree_.Reload(path);
}

void CRV_VexoSvgDialog::DeleteFolder(const std::string& folder) {
    const int answer =
        MessageBoxFromResources(GetHandle(), MB_YESNO | MB_ICONQUESTION, TextId::DeleteFolder,
                                TextId::DeleteFolderQuestion, PathGetFileName(folder).c_str());
    if (answer != IDYES) return;
    if (!ShellMoveToBin(folder))
        ErrorBoxFromResources(GetHandle(), TextId::DeleteFolder, TextId::FolderNotDeleted);
    tree_.Reload(PathRemoveFileName(folder));
}

void CRV_VexoSvgDialog::AddFiles(const std::string& folder) {
    std::vector<std::string> patterns = PatternsOf(kProjectExtensions);
    patterns.insert(patterns.begin(), {"*.svg", "*.svgz"});
    CRV_FileFilterList filters;
    FileFilterListAddGroup(filters, "Drawings and Projects", patterns);
    FileDialogRequest request;
    request.title = "Add File";
    request.filters = &filters;
    request.multiple = true;
    FileDialogResult chosen;
    if (!ShowFileDialog(GetHandle(), request, FileDialogKind::Open, chosen)) return;
    chosen.further_paths.insert(chosen.further_paths.begin(), chosen.path);
    for (const std::string& path : chosen.further_paths) {
        if (FileCopyToFolder(path, folder, FileFreeName(folder, PathGetFileName(path)))) continue;
        ErrorBoxFromResources(GetHandle(), TextId::AddFile, TextId::FileNotCopied, path.c_str());
        break;
    }
    tree_.Reload(folder);
    ShowChosenFolder();
}

// ---- files

void CRV_VexoSvgDialog::PlaceFile(const std::string& path, bool is_project,
                                  const CRV_Point* place) {
    workspace_.FinishWork();
    is_project ? merge_project_(path) : WorkspaceImportFile(workspace_, path, place);
}

void CRV_VexoSvgDialog::DropFile(const std::string& path, bool is_project, const POINT& screen) {
    CRV_Point place;
    if (workspace_.canvas && workspace_.canvas->ScreenToMat(screen, place))
        PlaceFile(path, is_project, &place);
    else
        ErrorBoxFromResources(workspace_.window, TextId::InvalidPosition, TextId::DropOnMat);
}

void CRV_VexoSvgDialog::ShowFileMenu(const std::string& path, bool is_drawing) {
    PopupMenu menu(MenuId::LibraryFile);
    menu.EnableItem(CommandId::EditTags, is_drawing);
    switch (menu.ShowAtMouse(GetHandle())) {
        case CommandId::DeleteLibraryFile:
            return DeleteFile(path);
        case CommandId::RenameLibraryFile:
            if (CRV_VexoSvgRenameFileDialog(path).Ask(GetHandle())) ShowChosenFolder();
            return;
        case CommandId::RevealLibraryFile:
            ShellRevealFile(path);
            return;
        case CommandId::EditTags:
            return EditTags(path);
        default:
            return;
    }
}

void CRV_VexoSvgDialog::DeleteFile(const std::string& path) {
    const int answer =
        MessageBoxFromResources(GetHandle(), MB_YESNO | MB_ICONQUESTION, TextId::DeleteFile,
                                TextId::DeleteFileQuestion, PathGetFileName(path).c_str());
    if (answer != IDYES) return;
    if (!ShellMoveToBin(path))
        ErrorBoxFromResources(GetHandle(), TextId::Error, TextId::FileNotDeleted, 0);
    ShowChosenFolder();
}

void CRV_VexoSvgDialog::EditTags(const std::string& path) {
    DrawingTags tags;
    tags.title = PathGetFileName(path, true);
    if (!ReadDrawingTags(path, tags)) {
        ErrorBoxFromResources(GetHandle(), TextId::Error, TextId::DrawingNotLoaded);
        return;
    }
    TagsDialog dialog(tags);
    if (!dialog.Ask(GetHandle()) || dialog.GetTags() == tags) return;
    if (!WriteDrawingTags(path, dialog.GetTags(), path))
        ErrorBoxFromResources(GetHandle(), TextId::EditTags, TextId::FileNotWritten, path.c_str());
}
