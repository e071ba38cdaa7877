#include "toolkit/desktop/file_dialogs.h"

#include "foundation/files.h"
#include "foundation/paths.h"
#include "platform/desktop/common_dialogs.h"
#include "toolkit/windows/thread_windows.h"

namespace {

std::vector<FileDialogFilter> BuildFilters(const CRV_FileFilterList* list) {
    if (list == nullptr) return {{"All Files(*.*)", {"*.*"}}};
    std::vector<FileDialogFilter> filters;
    for (const FileFilterEntry& entry : list->entries) {
        FileDialogFilter& filter = filters.emplace_back();
        filter.description = entry.description;
        for (const FileFilterPatternGroup& group : entry.groups)
            filter.patterns.insert(filter.patterns.end(), group.patterns.begin(),
                                   group.patterns.end());
    }
    return filters;
}

std::string project_folder;
std::string last_folder;  // where the last file lay that was no project

bool ChooseFolder(HWND owner, const FileDialogRequest& request, FileDialogResult& result) {
    BROWSEINFO browse;
    browse.hwndOwner = owner;
    browse.root = request.initial_folder;
    browse.lpszTitle = request.title;
    browse.ulFlags = BIF_RETURNONLYFSDIRS | BIF_RETURNFSANCESTORS;
    if (!SHBrowseForFolderA(browse)) return false;
    result = {true, 1, 1, browse.path, {}};
    return true;
}

bool ChooseFiles(HWND owner, const FileDialogRequest& request, FileDialogKind kind,
                 FileDialogResult& result) {
    OPENFILENAME dialog;
    dialog.hwndOwner = owner;
    dialog.lpstrTitle = request.title;
    dialog.filters = BuildFilters(request.filters);
    dialog.nFilterIndex = request.filter_index;
    dialog.file = request.initial_name;
    const bool is_beside_last = request.initial_folder.empty();
    dialog.lpstrInitialDir = !is_beside_last       ? request.initial_folder
                             : last_folder.empty() ? project_folder
                                                   : last_folder;
    dialog.lpstrDefExt = request.default_extension;
    dialog.Flags = OFN_HIDEREADONLY | OFN_ENABLESIZING;
    if (request.multiple) dialog.Flags |= OFN_ALLOWMULTISELECT | OFN_EXPLORER;
    dialog.pane = request.pane;
    dialog.on_selection = request.on_selection;
    if (request.on_type) {
        dialog.on_type = [&](int filter_index, const std::string& name) {
            std::string renamed = request.on_type(filter_index, name);
            dialog.lpstrDefExt = PathGetExtension(renamed);
            return renamed;
        };
    }
    const bool save = kind == FileDialogKind::Save;
    dialog.Flags |= save ? OFN_OVERWRITEPROMPT : OFN_PATHMUSTEXIST | OFN_FILEMUSTEXIST;
    if (!(save ? GetSaveFileNameA(dialog) : GetOpenFileNameA(dialog))) return false;
    result.ok = true;
    result.count = static_cast<int>(dialog.chosen.size());
    result.filter_index = dialog.nFilterIndex;
    result.path = dialog.chosen.front();
    if (is_beside_last) last_folder = PathRemoveFileName(result.path);
    result.further_paths.assign(dialog.chosen.begin() + 1, dialog.chosen.end());
    return true;
}

}  // namespace

bool ShowFileDialog(HWND owner, const FileDialogRequest& request, FileDialogKind kind,
                    FileDialogResult& result) {
    result = {};
    const ThreadWindowsDisabler disabler(owner);
    if (kind == FileDialogKind::Folder) return ChooseFolder(owner, request, result);
    return ChooseFiles(owner, request, kind, result);
}

void SetProjectFolder(const std::string& folder) {
    project_folder = folder;
}

bool CreateEmptyFile(const std::string& path, bool replace) {
    if (FileExists(path) && !replace) return false;
    return FileCreateEmpty(path);
}
