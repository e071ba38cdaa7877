#include "workspace/commands/command_conditions.h"

#include <algorithm>

#include "document/object/object.h"
#include "document/page/page.h"
#include "workspace/text/typing.h"
#include "workspace/workspace_ui.h"

namespace {

std::size_t CountSelected(const CRV_VexoWorkspaceUI& workspace) {
    const CRV_VexoPage* page = workspace.GetPage();
    return page ? page->selection.Objects().size() : 0;
}

// Ctrl+U and Ctrl+Shift+V are meant for letters then, as in other programs. Beside a text on a
// path, the line under it may be pasted in its place.
bool Writes(const CRV_VexoWorkspaceUI& workspace) {
    const bool has_tool =
        workspace.tool == MatToolId::Type || workspace.tool == MatToolId::VerticalType;
    return has_tool && (workspace.text_caret.on_mat || GetEditedText(workspace));
}

bool HasPicture(const CRV_VexoSelection& selection) {
    return std::ranges::any_of(selection.Objects(), [](const CRV_VexoObject* object) {
        return ObjectHasPicture(*object);
    });
}

// A single line has nothing to enclose.
bool HasOpenPath(const CRV_VexoObject& object) {
    return std::ranges::any_of(object.sub_paths,
                               [](const auto& sub_path) {
                                   return !sub_path->closed && !SubPathIsStraight(*sub_path);
                               }) ||
           std::ranges::any_of(object.children,
                               [](const CRV_VexoObject* member) { return HasOpenPath(*member); });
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
    return (ObjectIsSelected(workspace, id) || LayerIsCurrent(workspace, id)) &&
           workspace.document.pages.size() > 1;
}

bool ObjectIsSelected(const CRV_VexoWorkspaceUI& workspace, int) {
    return CountSelected(workspace) > 0;
}

bool OpenPathIsSelected(const CRV_VexoWorkspaceUI& workspace, int) {
    const CRV_VexoPage* const page = workspace.GetPage();
    return page && std::ranges::any_of(page->selection.Objects(), [](const CRV_VexoObject* object) {
               return HasOpenPath(*object);
           });
}

bool NodesArePicked(const CRV_VexoWorkspaceUI& workspace, int) {
    return workspace.GetPage() && !workspace.GetPage()->selection.nodes.empty();
}

bool SeveralAreSelected(const CRV_VexoWorkspaceUI& workspace, int) {
    return CountSelected(workspace) > 1;
}

bool ShapesAreSelected(const CRV_VexoWorkspaceUI& workspace, int) {
    return CountSelected(workspace) > 1 && !HasPicture(workspace.GetPage()->selection);
}

bool TwoAreSelected(const CRV_VexoWorkspaceUI& workspace, int) {
    return CountSelected(workspace) == 2 && !HasPicture(workspace.GetPage()->selection);
}

bool GroupIsSelected(const CRV_VexoWorkspaceUI& workspace, int) {
    return workspace.GetPage() && !Writes(workspace) &&
           SelectionCanUngroup(workspace.GetPage()->selection);
}

bool SelectionCanBeUnited(const CRV_VexoWorkspaceUI& workspace, int) {
    return workspace.GetPage() && SelectionCanUnion(workspace.GetPage()->selection) &&
           !HasPicture(workspace.GetPage()->selection);
}

bool TextsAreSelected(const CRV_VexoWorkspaceUI& workspace, int id) {
    return ObjectIsSelected(workspace, id) && SelectionIsAllText(workspace.GetPage()->selection);
}

bool ClipboardIsFilled(const CRV_VexoWorkspaceUI& workspace, int) {
    return !workspace.clipboard.objects.empty();
}

bool CanPasteInPlace(const CRV_VexoWorkspaceUI& workspace, int id) {
    return ClipboardIsFilled(workspace, id) && !Writes(workspace);
}

}  // namespace When
