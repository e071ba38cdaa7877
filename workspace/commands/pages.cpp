#include "workspace/commands/pages.h"

#include "dialogs/page_dialog.h"
#include "dialogs/send_layer_dialog.h"
#include "document/page/page.h"
#include "document/page/page_commands.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/text_ids.h"
#include "workspace/commands/command_conditions.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

namespace {

using Workspace = CRV_VexoWorkspaceUI;

constexpr WorkspaceCommand kCommands[] = {
    {CommandId::AddPage, When::PageIsOpen, WorkspaceAddPage},
    {CommandId::DeletePage, When::PageIsOpen, WorkspaceDeletePage},
    {CommandId::DeletePageOfPanel, When::PageIsOpen, WorkspaceDeletePage},
    {CommandId::PageProperties, When::PageIsOpen, WorkspacePageProperties},
    {CommandId::SendLayerToPage, When::LayerCanLeavePage, WorkspaceSendLayerToPage},
};

}  // namespace

std::span<const WorkspaceCommand> PageCommands() {
    return kCommands;
}

void WorkspaceAddPage(Workspace& workspace) {
    CRV_VexoPageDialog dialog(PageDefaultName(workspace.document),
                              PageDefaultColor(workspace.document));
    if (!dialog.Ask(workspace.window)) return;
    WorkspaceCommandStep(
        workspace, "Add page",
        [&](CRV_VexoPage&) {
            auto page = std::make_unique<CRV_VexoPage>();
            DocumentStartPage(workspace.document, *page);
            PageSetName(*page, dialog.GetName());
            PageSetColor(*page, dialog.GetColor());
            DocumentAppendPage(workspace.document, std::move(page));
        },
        UndoFlags::WholeDocument);
    WorkspaceUpdateForSelection(workspace);
}

void WorkspaceDeletePage(Workspace& workspace) {
    const CRV_VexoPage* page = workspace.GetPage();
    if (!page) return;
    const int answer =
        MessageBoxFromResources(workspace.window, MB_YESNOCANCEL | MB_ICONEXCLAMATION,
                                TextId::DeletePage, TextId::DeletePageQuestion, page->name.c_str());
    if (answer != IDYES) return;
    WorkspaceCommandStep(
        workspace, "Delete page",
        [&](CRV_VexoPage& current) { DocumentDeletePage(workspace.document, &current); },
        UndoFlags::WholeDocument);
    WorkspaceUpdateForSelection(workspace);
}

void WorkspaceSelectPage(Workspace& workspace, int index) {
    CRV_VexoPage* page = DocumentPageAt(workspace.document, index);
    if (page && page != workspace.GetPage()) {
        workspace.FinishWork();
        workspace.document.current_page = page;
    }
    WorkspaceUpdateForSelection(workspace);
    workspace.Refresh(WorkspacePart::Page | WorkspacePart::Pages);
}

void WorkspaceMovePage(Workspace& workspace, int from, int to) {
    if (to == from || to == from + 1) return;
    WorkspaceCommandStep(
        workspace, "Move page",
        [&](CRV_VexoPage&) { DocumentMovePage(workspace.document, from, to); },
        UndoFlags::WholeDocument);
}

void WorkspacePageProperties(Workspace& workspace) {
    const CRV_VexoPage* page = workspace.GetPage();
    if (!page) return;
    CRV_VexoPageDialog dialog(page->name, page->color);
    if (!dialog.Ask(workspace.window)) return;
    WorkspaceCommandStep(workspace, "Page properties", [&](CRV_VexoPage& current) {
        PageSetName(current, dialog.GetName());
        PageSetColor(current, dialog.GetColor());
    });
    workspace.Refresh(WorkspacePart::Pages);
}

void WorkspaceSendLayerToPage(Workspace& workspace) {
    if (!When::LayerCanLeavePage(workspace, 0)) return;
    workspace.FinishWork();
    CRV_VexoSendLayerDialog dialog(workspace.document);
    CRV_VexoPage* const target = dialog.Ask(workspace.window) ? dialog.GetPage() : nullptr;
    if (!target) return;
    // Both pages change, and both must be taken back.
    WorkspaceCommandStep(
        workspace, "Send layer to page",
        [&](CRV_VexoPage& page) { PageSendLayersTo(page, *target); }, UndoFlags::WholeDocument);
    WorkspaceUpdateForSelection(workspace);
}
