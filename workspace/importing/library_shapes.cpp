#include "workspace/importing/library_shapes.h"

#include "document/page/page.h"
#include "document/project/document.h"
#include "foundation/files.h"
#include "foundation/log_file.h"
#include "foundation/special_folders.h"
#include "toolkit/desktop/file_dialogs.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/text_ids.h"
#include "workspace/app_settings.h"
#include "workspace/importing/placement.h"
#include "workspace/workspace_ui.h"

namespace {

void CollectLibraries(const CRV_VexoObject& object, std::set<std::string>& names) {
    if (!object.library.empty()) names.insert(object.library);
    for (const CRV_VexoObject* const member : object.children) CollectLibraries(*member, names);
}

}  // namespace

void WorkspaceLoadLibraries(CRV_VexoWorkspaceUI& workspace) {
    workspace.shape_libraries.clear();
    ScanShapeLibraryFolder(workspace.shape_libraries, MakeProgramFilePath("Library"));
    LogFileWrite("Load User Library");
    if (FolderExists(AppSettings.user_library_path))
        ScanShapeLibraryFolder(workspace.shape_libraries, AppSettings.user_library_path);
    workspace.Refresh(WorkspacePart::Libraries);
}

bool WorkspaceAddLibrary(CRV_VexoWorkspaceUI& workspace) {
    static const std::vector<std::string> kPatterns{"*.vexl2"};
    CRV_FileFilterList filters;
    FileFilterListAddGroup(filters, "VEXO Library (*.vexl2)", kPatterns);
    FileFilterListAddAllFiles(filters);
    FileDialogRequest request;
    request.filters = &filters;
    FileDialogResult chosen;
    if (!ShowFileDialog(workspace.window, request, FileDialogKind::Open, chosen)) return false;
    CRV_VexoShapeLibrary library;
    const std::string& folder = AppSettings.user_library_path;
    if (!ReadShapeLibraryFile(library, chosen.path) || !FolderCreate(folder) ||
        !FileCopyToFolder(chosen.path, folder,
                          FileFreeName(folder, PathGetFileName(chosen.path)))) {
        ErrorBoxFromResources(workspace.window, TextId::Error, TextId::FileNotAddedToLibrary);
        return false;
    }
    WorkspaceLoadLibraries(workspace);
    return true;
}

bool WorkspacePlaceLibraryShape(CRV_VexoWorkspaceUI& workspace, const CRV_VexoObject& shape,
                                const CRV_Point* place) {
    if (!place) {
        ErrorBoxFromResources(workspace.window, TextId::InvalidPosition, TextId::DropOnMat);
        return false;
    }
    std::unique_ptr<CRV_VexoObject> copy;
    {
        const UncountedEdits making;
        copy = shape.Clone(true);
        copy->SetPosition(place->x, place->y);
    }
    copy->name = shape.name;
    copy->library = shape.library;
    copy->keep_aspect_ratio = AppSettings.keep_proportions_by_default;
    return WorkspacePlaceObject(workspace, std::move(copy), PlaceFlags::RowColors);
}

std::set<std::string> ListUsedLibraries(const CRV_VexoDocument& document) {
    std::set<std::string> names;
    std::vector<CRV_VexoObject*> objects;
    for (const auto& page : document.pages) PageCollectObjects(*page, objects);
    for (const CRV_VexoObject* const object : objects) CollectLibraries(*object, names);
    return names;
}
