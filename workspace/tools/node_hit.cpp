#include "workspace/tools/node_hit.h"

#include "document/page/page.h"
#include "workspace/workspace_ui.h"

CRV_VexoObject* EditedOutlineOf(CRV_VexoObject* object) {
    if (object == nullptr) return nullptr;
    const TextOnPathPair pair = GroupFindTextOnPathPair(*object);
    return pair ? pair.companion : object;
}

namespace {

CRV_VexoObject* FindObject(const CRV_VexoWorkspaceUI& workspace, CRV_Point place) {
    // As far as a node can be picked from.
    const double reach = workspace.mat_view.GetReach();
    return PageHitTestObject(*workspace.GetPage(), place.x, place.y, reach, reach);
}

}  // namespace

CRV_VexoObject* FindEditedObject(const CRV_VexoWorkspaceUI& workspace, CRV_Point place) {
    return EditedOutlineOf(FindObject(workspace, place));
}

CRV_VexoObject* FindObjectByNodes(const CRV_VexoWorkspaceUI& workspace, CRV_Point place) {
    for (CRV_VexoObject* const object : workspace.GetPage()->selection.Objects()) {
        if (HasEditableOutline(*object) &&
            PathFindNodeNear(*EditedOutlineOf(object), NodeSearch::ShownHandlesOnly, place.x,
                             place.y, workspace.mat_view.GetReach()))
            return object;
    }
    return FindObject(workspace, place);
}

void BakeObjectTransform(CRV_VexoObject& object) {
    if (CRV_VexoObject* const top = ObjectTopGroup(object)) top->PushTransformToChildren();
    object.BakeTransform();
}

void DeleteSelectedNodes(CRV_VexoWorkspaceUI& workspace) {
    CRV_VexoPage* const page = workspace.GetPage();
    if (page == nullptr) return;
    std::vector<CRV_VexoObject*> emptied;
    NodeSelectionDeleteNodes(page->selection.nodes, emptied);
    for (CRV_VexoObject* const object : emptied) PageDeleteObject(*page, *object);
    if (emptied.empty()) return;
    SelectionClear(page->selection);
    WorkspaceUpdateForSelection(workspace);
}
