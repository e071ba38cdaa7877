#pragma once

#include <cstdint>
#include <functional>
#include <span>

#include "workspace/commands/command_table.h"

class CRV_VexoLayer;
class CRV_VexoPage;

// What the user does with the layers of a page. Showing, hiding and locking make no undo
// step, everything else does.
[[nodiscard]] std::span<const WorkspaceCommand> LayerCommands();

// Runs a change of what is hidden or locked: it counts as unsaved, but can't be taken back.
void WorkspaceChangeStates(CRV_VexoWorkspaceUI& workspace,
                           const std::function<void(CRV_VexoPage& page)>& change);
void WorkspaceSetLayerVisible(CRV_VexoWorkspaceUI& workspace, CRV_VexoLayer& layer, bool visible);
void WorkspaceSetLayerLocked(CRV_VexoWorkspaceUI& workspace, CRV_VexoLayer& layer, bool locked);
void WorkspaceSetLayerColor(CRV_VexoWorkspaceUI& workspace, CRV_VexoLayer& layer,
                            std::uint32_t color);

// Asks for the properties of the page's current layer.
void WorkspaceEditLayerProperties(CRV_VexoWorkspaceUI& workspace);
