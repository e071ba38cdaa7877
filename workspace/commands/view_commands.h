#pragma once

#include <span>

#include "workspace/commands/command_table.h"

// The View menu: zoom, what is shown besides the objects, the unit of the rulers.
[[nodiscard]] std::span<const WorkspaceCommand> ViewCommands();

void WorkspaceZoomIn(CRV_VexoWorkspaceUI& workspace);
void WorkspaceZoomOut(CRV_VexoWorkspaceUI& workspace);
void WorkspaceZoomActualSize(CRV_VexoWorkspaceUI& workspace);
// The whole mat.
void WorkspaceZoomFit(CRV_VexoWorkspaceUI& workspace);
