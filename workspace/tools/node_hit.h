#pragma once

#include "document/outline/path_editing.h"

class CRV_VexoWorkspaceUI;

// What of an outline lies under the mouse, for the tools that work on nodes. Places are inches.

// The object whose outline is edited there: for a text on a path it is the path. None when nothing
// is near.
[[nodiscard]] CRV_VexoObject* FindEditedObject(const CRV_VexoWorkspaceUI& workspace,
                                               CRV_Point place);
[[nodiscard]] CRV_VexoObject* EditedOutlineOf(CRV_VexoObject* object);
// The selected object that has a node there or a handle that shows, which may stand far outside its
// outline; else the object that lies there.
[[nodiscard]] CRV_VexoObject* FindObjectByNodes(const CRV_VexoWorkspaceUI& workspace,
                                                CRV_Point place);

// The transforms of the object and its groups become part of its outline, so that new nodes can be
// put down where the mouse is.
void BakeObjectTransform(CRV_VexoObject& object);

// Deletes the selected nodes, and objects that lose all of their outline. Makes no undo step.
void DeleteSelectedNodes(CRV_VexoWorkspaceUI& workspace);
