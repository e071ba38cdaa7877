#include "workspace/commands/clipboard_commands.h"

#include <algorithm>

#include "document/page/page.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/text_ids.h"
#include "workspace/commands/command_conditions.h"
#include "workspace/mat/mat_canvas.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

constexpr double kAutoFillGap = 0.2;  // inches

using Workspace = CRV_VexoWorkspaceUI;

// With the node tool it is the picked nodes that go.
void DeletePicked(Workspace& workspace) {
    if (workspace.canvas) workspace.canvas->DeleteSelection();
}

constexpr WorkspaceCommand kCommands[] = {
    {CommandId::Copy, When::ObjectIsSelected, WorkspaceCopy},
    {CommandId::Cut, When::ObjectIsSelected, WorkspaceCut},
    {CommandId::Paste, When::ClipboardIsFilled, WorkspacePaste},
    {CommandId::PasteInPlace, When::CanPasteInPlace, WorkspacePasteInPlace},
    {CommandId::PasteAutoFill, When::ClipboardIsFilled, WorkspacePasteAutoFill},
    {CommandId::Delete, When::ObjectIsSelected, DeletePicked},
    {CommandId::SelectAll, When::PageIsOpen, WorkspaceSelectAll},
    {CommandId::DeselectAll, When::PageIsOpen, WorkspaceDeselectAll},
};

// What is pasted is selected, and the commands and panels follow that.
void PasteStep(Workspace& workspace, const char* label,
               bool (*paste)(CRV_VexoClipboard& clipboard, CRV_VexoPage* page)) {
    const bool changed = WorkspaceCommandStep(
        workspace, label, [&](CRV_VexoPage& page) { paste(workspace.clipboard, &page); });
    if (changed) WorkspaceUpdateForSelection(workspace);
}

// What the machine reaches of the material.
AutoFillArea GetReachableArea(const CRV_VexoDocument& document) {
    const CutArea reach = DocumentGetCutAreaOriented(document);
    const CRV_Bounds material = DocumentGetMaterialPlace(document);
    return {.left = std::max(reach.left, material.min_x),
            .right = std::min(reach.right, material.max_x),
            .top = std::max(reach.top, material.min_y),
            .bottom = std::min(reach.bottom, material.max_y),
            .spacing = kAutoFillGap,
            .second_spacing = kAutoFillGap};
}

void ChangeSelection(Workspace& workspace, void (*change)(CRV_VexoPage& page)) {
    if (!workspace.GetPage()) return;
    workspace.FinishWork();
    change(*workspace.GetPage());
    workspace.NoteChoice();
    WorkspaceUpdateForSelection(workspace);
    workspace.Refresh(WorkspacePart::Canvas);
}

}  // namespace

std::span<const WorkspaceCommand> ClipboardCommands() {
    return kCommands;
}

void WorkspaceCopy(Workspace& workspace) {
    if (!workspace.GetPage()) return;
    ClipboardCopy(workspace.clipboard, &workspace.GetPage()->selection);
    workspace.Refresh(WorkspacePart::Commands);
}

void WorkspaceCut(Workspace& workspace) {
    const bool changed = WorkspaceCommandStep(workspace, "Cut", [&](CRV_VexoPage& page) {
        if (page.selection.Objects().empty()) return;
        ClipboardCopy(workspace.clipboard, &page.selection);
        PageDeleteSelection(page);
    });
    if (changed) WorkspaceUpdateForSelection(workspace);
}

void WorkspacePaste(Workspace& workspace) {
    PasteStep(workspace, "Paste", ClipboardPaste);
}

void WorkspacePasteInPlace(Workspace& workspace) {
    PasteStep(workspace, "Paste in Place", ClipboardPasteInPlace);
}

void WorkspacePasteAutoFill(Workspace& workspace) {
    if (!workspace.GetPage() || workspace.clipboard.objects.empty()) return;
    AutoFillArea area = GetReachableArea(workspace.document);
    ClipboardGetSize(workspace.clipboard, area.object_width, area.object_height);
    const bool changed = WorkspaceCommandStep(workspace, "Auto Fill", [&](CRV_VexoPage& page) {
        AutoFillIntoNewLayer(workspace.clipboard, &page, area);
    });
    if (!changed) ErrorBoxFromResources(workspace.window, TextId::Error, TextId::NoRoomForCopies);
}

void WorkspaceSelectAll(Workspace& workspace) {
    ChangeSelection(workspace, [](CRV_VexoPage& page) { PageSelectAll(page, true); });
}

void WorkspaceDeselectAll(Workspace& workspace) {
    ChangeSelection(workspace, [](CRV_VexoPage& page) { SelectionClear(page.selection); });
}

bool WorkspaceDeleteSelection(Workspace& workspace) {
    if (!workspace.GetPage()) return false;
    const bool changed = WorkspaceCommandStep(
        workspace, "Delete shape", [](CRV_VexoPage& page) { PageDeleteSelection(page); });
    if (changed) WorkspaceUpdateForSelection(workspace);
    return true;
}
