#pragma once

#include <span>

#include "platform/window_types.h"
#include "workspace/command_table.h"

class CRV_VexoLayer;

// What the user does with the rows of the layers panel. Showing, hiding and locking make no undo
// step, everything else does.
[[nodiscard]] std::span<const WorkspaceCommand> LayerCommands();

void WorkspaceSetLayerVisible(CRV_VexoWorkspaceUI& workspace, CRV_VexoLayer& node, bool visible);
void WorkspaceSetLayerLocked(CRV_VexoWorkspaceUI& workspace, CRV_VexoLayer& node, bool locked);
void WorkspaceSetLayerColor(CRV_VexoWorkspaceUI& workspace, CRV_VexoLayer& node, COLORREF color);

// The rest works on the page's current row.
void WorkspaceEditLayerProperties(CRV_VexoWorkspaceUI& workspace);
void WorkspaceAddLayer(CRV_VexoWorkspaceUI& workspace);
void WorkspaceAddLayerFolder(CRV_VexoWorkspaceUI& workspace);
void WorkspaceDuplicateLayer(CRV_VexoWorkspaceUI& workspace);
// Asks first.
void WorkspaceDeleteLayer(CRV_VexoWorkspaceUI& workspace);
