#pragma once

#include <span>

#include "workspace/commands/command_table.h"

// What the Object menu makes of the selected objects: moved, turned, scaled and mirrored ones,
// copies in rows and columns, shadows, lattices.
[[nodiscard]] std::span<const WorkspaceCommand> TransformCommands();

// Stretches the selection over the part of the material that the cutter reaches.
void WorkspaceAutoFit(CRV_VexoWorkspaceUI& workspace);
