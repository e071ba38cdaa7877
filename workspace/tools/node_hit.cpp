#include "workspace/tools/node_hit.h"

#include "document/page/page.h"
#include "workspace/workspace_ui.h"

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

CRV_VexoObject* FindSelectedByNodes(const CRV_VexoWorkspaceUI& workspace, CRV_Point place) {
    const double near = workspace.mat_view.GetReach(kSegmentReach);
    CRV_VexoObject* by_segment = nullptr;
    for (CRV_VexoObject* const object : workspace.GetPage()->selection.Objects()) {
        if (!HasEditableOutline(*object)) continue;
        CRV_VexoObject& edited = *EditedOutlineOf(object);
        if (PathFindNodeNear(edited, NodeSearch::ShownHandlesOnly, place.x, place.y,
                             workspace.mat_view.GetReach()))
            return object;
        PathSegment segment;
        if (by_segment == nullptr && object->HitTestBounds(place.x, place.y, near, near) &&
            ObjectFindSegmentNear(edited, segment, place.x, place.y, near))
            by_segment = object;
    }
    return by_segment;
}

CRV_VexoObject* FindObjectByNodes(const CRV_VexoWorkspaceUI& workspace, CRV_Point place) {
    CRV_VexoObject* const selected = FindSelectedByNodes(workspace, place);
    return selected ? selected : FindObject(workspace, place);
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
