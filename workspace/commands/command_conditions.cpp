#include "workspace/commands/command_conditions.h"

#include "document/page/page.h"
#include "workspace/workspace_ui.h"

namespace {

std::size_t CountSelected(const CRV_VexoWorkspaceUI& workspace) {
    const CRV_VexoPage* page = workspace.GetPage();
    return page ? page->selection.Objects().size() : 0;
}

}  // namespace

namespace When {

bool PageIsOpen(const CRV_VexoWorkspaceUI& workspace, int) {
    return workspace.GetPage() != nullptr;
}

bool LayerIsCurrent(const CRV_VexoWorkspaceUI& workspace, int) {
    return workspace.GetPage() && workspace.GetPage()->current_layer;
}

bool LayerCanLeavePage(const CRV_VexoWorkspaceUI& workspace, int id) {
    return LayerIsCurrent(workspace, id) && workspace.document.pages.size() > 1;
}

bool ObjectIsSelected(const CRV_VexoWorkspaceUI& workspace, int) {
    return CountSelected(workspace) > 0;
}

bool NodesArePicked(const CRV_VexoWorkspaceUI& workspace, int) {
    return workspace.GetPage() && !workspace.GetPage()->selection.nodes.empty();
}

bool SeveralAreSelected(const CRV_VexoWorkspaceUI& workspace, int) {
    return CountSelected(workspace) > 1;
}

bool TwoAreSelected(const CRV_VexoWorkspaceUI& workspace, int) {
    return CountSelected(workspace) == 2;
}

bool GroupIsSelected(const CRV_VexoWorkspaceUI& workspace, int) {
    return workspace.GetPage() && SelectionIsSingleEditableGroup(workspace.GetPage()->selection);
}

bool SelectionCanBeUnited(const CRV_VexoWorkspaceUI& workspace, int) {
    return workspace.GetPage() && SelectionCanUnion(workspace.GetPage()->selection);
}

bool TextsAreSelected(const CRV_VexoWorkspaceUI& workspace, int id) {
    return ObjectIsSelected(workspace, id) && SelectionIsAllText(workspace.GetPage()->selection);
}

bool ClipboardIsFilled(const CRV_VexoWorkspaceUI& workspace, int) {
    return !workspace.clipboard.objects.empty();
}

}  // namespace When
