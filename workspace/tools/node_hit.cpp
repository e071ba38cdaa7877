#include "workspace/tools/node_hit.h"

#include "document/page/page.h"
#include "workspace/workspace_ui.h"

namespace {

CRV_VexoObject* FindObject(const CRV_VexoWorkspaceUI& workspace, CRV_Point place) {
    return PageFindOutline(*workspace.GetPage(), place.x, place.y,
                           workspace.mat_view.GetReach(kNodeReach));
}

}  // namespace

CRV_VexoObject* FindSelectedByNodes(const CRV_VexoWorkspaceUI& workspace, CRV_Point place,
                                    int flags) {
    const CRV_Point point = place * InternalUnitsPerInch;
    const double reach = workspace.mat_view.GetReach(kNodeReach);
    double to_node = 0, to_segment = workspace.mat_view.GetReach(kSegmentReach);
    CRV_VexoObject *by_node = nullptr, *by_segment = nullptr;
    for (CRV_VexoObject* const object : workspace.GetPage()->selection.Objects()) {
        if (!HasEditableOutline(*object)) continue;
        // Only handles stand outside of their outline.
        if ((flags & NodeSearch::SkipHandles) &&
            !object->HitTestBounds(place.x, place.y, reach, reach))
            continue;
        CRV_VexoObject& edited = *EditedOutlineOf(object);
        if (const CRV_VexoNodeRef node = PathFindNodeNear(edited, flags, place.x, place.y, reach)) {
            const double distance = VectorLength(node->Position() - point);
            if (by_node && distance >= to_node) continue;
            by_node = object;
            to_node = distance;
        }
        if (by_node || !object->HitTestBounds(place.x, place.y, to_segment, to_segment)) continue;
        const double distance = ObjectOutlineDistance(edited, place.x, place.y, to_segment);
        if (distance < to_segment) by_segment = object;
        to_segment = distance;
    }
    return by_node ? by_node : by_segment;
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
