#pragma once

#include "document/outline/path_editing.h"

class CRV_VexoWorkspaceUI;

// What of an outline lies under the mouse, for the tools that work on nodes. Places are inches.

// Pixels around a node, as far as its mark reaches, and beside a line.
constexpr double kNodeReach = 7;
constexpr double kSegmentReach = 4;

// The selected object that has a node there, a handle that shows, which may stand far outside its
// outline, or a segment. Members of groups are found only so.
[[nodiscard]] CRV_VexoObject* FindSelectedByNodes(const CRV_VexoWorkspaceUI& workspace,
                                                  CRV_Point place,
                                                  int flags = NodeSearch::ShownHandlesOnly);
// The same, else the object that lies there.
[[nodiscard]] CRV_VexoObject* FindObjectByNodes(const CRV_VexoWorkspaceUI& workspace,
                                                CRV_Point place);

// Deletes the selected nodes, and objects that lose all of their outline. Makes no undo step.
void DeleteSelectedNodes(CRV_VexoWorkspaceUI& workspace);
