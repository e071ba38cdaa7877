#include "workspace/commands/filling_commands.h"

#include "dialogs/choose_image.h"
#include "dialogs/pattern_fill_dialog.h"
#include "dialogs/rhinestone_dialog.h"
#include "dialogs/weed_dialog.h"
#include "document/page/page.h"
#include "document/page/selection_style.h"
#include "toolkit/drawing/cursor.h"
#include "workspace/commands/command_conditions.h"
#include "workspace/importing/placement.h"
#include "workspace/mat/live_preview.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

using Workspace = CRV_VexoWorkspaceUI;

// The mat shows what the dialog asks for while it is open; after Cancel everything is as before.
void AskOnMat(Workspace& workspace, const char* label, PreviewedDialog& dialog,
              const std::function<void(CRV_VexoSelection& selection)>& apply) {
    WorkspaceTryStep(workspace, label, [&](CRV_VexoPage& page) {
        dialog.SetPreview(LivePreview(workspace).GetPlace(), [&](bool possible) {
            if (!possible) return;
            apply(page.selection);
            workspace.Refresh(WorkspacePart::Mat);
        });
        const bool confirmed = dialog.Ask(workspace.window);
        const WaitCursor wait;
        if (confirmed) apply(page.selection);
        return confirmed;
    });
}

void Rhinestones(Workspace& workspace) {
    constexpr int kHint = 12;
    CRV_VexoRhinestoneSettings settings;
    bool differs = false;
    workspace.FinishWork();
    if (!workspace.GetPage()) return;
    workspace.hint = kHint;
    workspace.Refresh(WorkspacePart::Hint);
    SelectionGetRhinestone(workspace.GetPage()->selection, settings, differs);
    CRV_VexoRhinestoneDialog dialog(settings);
    AskOnMat(workspace, "Rhinestones", dialog, [&](CRV_VexoSelection& selection) {
        SelectionSetRhinestone(selection, &dialog.GetSettings());
    });
}

void Weeding(Workspace& workspace) {
    workspace.FinishWork();
    if (!workspace.GetPage()) return;
    CRV_VexoWeedDialog dialog(workspace.GetPage()->selection.Objects(), workspace.document.units);
    if (!dialog.Ask(workspace.window)) return;
    WorkspaceCommandStep(workspace, "Weeding", [&](CRV_VexoPage&) {
        WorkspacePlaceObject(workspace, dialog.MakeResult(),
                             PlaceFlags::InStep | PlaceFlags::NoRefresh);
    });
    WorkspaceUpdateForSelection(workspace);
}

void PlaceImage(Workspace& workspace) {
    const std::string path = ChooseImageFile(workspace.window);
    if (!path.empty()) WorkspacePlaceImageFile(workspace, path);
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
    CRV_VexoPatternFill fill;
    bool differs = false;
    workspace.FinishWork();
    if (!workspace.GetPage()) return;
    SelectionGetPatternFill(workspace.GetPage()->selection, fill, differs);
    CRV_VexoPatternFillDialog dialog(fill, workspace.document.units);
    AskOnMat(workspace, "Pattern Fill", dialog, [&](CRV_VexoSelection& selection) {
        const CRV_VexoPatternFill chosen = dialog.GetFill();
        SelectionSetFillType(selection, FillType::Pattern);
        SelectionSetPatternFill(selection, &chosen);
    });
}
