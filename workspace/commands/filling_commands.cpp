#include "workspace/commands/filling_commands.h"

#include "dialogs/pattern_fill_dialog.h"
#include "dialogs/rhinestone_dialog.h"
#include "dialogs/weed_dialog.h"
#include "document/page/page.h"
#include "document/page/selection_style.h"
#include "objects/pictures/image_object.h"
#include "toolkit/cursor.h"
#include "toolkit/file_dialogs.h"
#include "toolkit/message_boxes.h"
#include "toolkit/text_ids.h"
#include "workspace/commands/command_conditions.h"
#include "workspace/importing/placement.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

using Workspace = CRV_VexoWorkspaceUI;

void Rhinestones(Workspace& workspace) {
    WorkspaceTryStep(workspace, "Rhinestones", [&](CRV_VexoPage& page) {
        CRV_VexoRhinestoneSettings settings;
        bool differs = false;
        SelectionGetRhinestone(page.selection, settings, differs);
        return CRV_VexoRhinestoneDialog(settings,
                                        [&](const CRV_VexoRhinestoneSettings& shown) {
                                            SelectionSetRhinestone(page.selection, &shown);
                                            workspace.Refresh(WorkspacePart::Mat);
                                        })
            .Ask(workspace.window);
    });
}

void Weeding(Workspace& workspace) {
    workspace.FinishWork();
    if (!workspace.GetPage()) return;
    CRV_VexoWeedDialog dialog(workspace.GetPage()->selection.Objects());
    if (!dialog.Ask(workspace.window)) return;
    WorkspaceCommandStep(workspace, "Weeding", [&](CRV_VexoPage&) {
        WorkspacePlaceObject(workspace, dialog.MakeResult(),
                             PlaceFlags::InStep | PlaceFlags::NoRefresh);
    });
    WorkspaceUpdateForSelection(workspace);
}

void PlaceImage(Workspace& workspace) {
    const CRV_FileFilterList filters = ImageFileFilters();
    FileDialogRequest request;
    request.title = "Choose an image";
    request.filters = &filters;
    FileDialogResult result;
    if (ShowFileDialog(workspace.window, request, FileDialogKind::Open, result))
        WorkspacePlaceImageFile(workspace, result.path);
}

constexpr WorkspaceCommand kCommands[] = {
    {CommandId::PlaceImage, When::PageIsOpen, PlaceImage},
    {CommandId::Rhinestones, When::ObjectIsSelected, Rhinestones},
    {CommandId::Weeding, When::ObjectIsSelected, Weeding},
};

}  // namespace

std::span<const WorkspaceCommand> FillingCommands() {
    return kCommands;
}

void WorkspaceChoosePattern(Workspace& workspace) {
    WorkspaceTryStep(workspace, "Pattern Fill", [&](CRV_VexoPage& page) {
        CRV_VexoPatternFill fill;
        bool differs = false;
        SelectionGetPatternFill(page.selection, fill, differs);
        return CRV_VexoPatternFillDialog(fill,
                                         [&](const CRV_VexoPatternFill& shown) {
                                             SelectionSetFillType(page.selection,
                                                                  FillType::Pattern);
                                             SelectionSetPatternFill(page.selection, &shown);
                                             workspace.Refresh(WorkspacePart::Mat);
                                         })
            .Ask(workspace.window);
    });
}

bool WorkspacePlaceImageFile(Workspace& workspace, const std::string& path) {
    auto image = std::make_unique<CRV_VexoObjectImage>();
    bool loaded = false;
    {
        const WaitCursor wait;
        loaded = image->LoadFromFile(path);
    }
    if (!loaded) {
        ErrorBoxFromResources(workspace.window, TextId::Error, TextId::ImageNotLoaded);
        return false;
    }
    return WorkspacePlaceObject(workspace, std::move(image),
                                PlaceFlags::AtInsertionPoint | PlaceFlags::IntoFolder);
}
