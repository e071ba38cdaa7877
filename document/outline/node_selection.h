#pragma once

#include <vector>

#include "document/outline/sub_path.h"

class CRV_VexoObject;

// A path node that the user has picked, or one of its handles.
struct CRV_VexoNodeSelectionEntry {
    CRV_VexoObject* object = nullptr;
    CRV_VexoNodeRef node;    // on the outline
    CRV_VexoNodeRef handle;  // the control node picked, if it was one
};

// In the order of picking.
using NodeSelection = std::vector<CRV_VexoNodeSelectionEntry>;

[[nodiscard]] CRV_VexoNodeSelectionEntry NodeSelectionEntryInit(CRV_VexoNodeRef node,
                                                                CRV_VexoObject* object);
// Picks the node; with `toggle` a node picked before is let go.
void NodeSelectionToggle(NodeSelection& nodes, CRV_VexoObject* object, CRV_VexoNodeRef node,
                         bool toggle);
void NodeSelectionClear(NodeSelection& nodes);
void NodeSelectionDropHandles(NodeSelection& nodes);
[[nodiscard]] bool NodeSelectionIsSingleCurveNode(const NodeSelection& nodes);

// Moves what is picked by inches; handles follow their node, and opposite handles stay aligned.
void NodeSelectionMove(NodeSelection& nodes, double dx, double dy);
// Deletes the nodes, and sub-paths that keep less than two. Deleting the objects that end up
// without any outline is the caller's.
void NodeSelectionDeleteNodes(NodeSelection& nodes, std::vector<CRV_VexoObject*>& emptied);
int NodeSelectionConvertNodes(NodeSelection& nodes, NodeSmoothness smoothness);
// Makes the outlines of the objects ready for these changes: see ObjectSettleOutline.
void NodeSelectionRefreshObjects(NodeSelection& nodes);

void AddUniqueObject(std::vector<CRV_VexoObject*>& list, CRV_VexoObject* object);
