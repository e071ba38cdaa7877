#pragma once

#include <functional>
#include <span>

#include "workspace/commands/command_table.h"

class CRV_VexoSelection;

// What the Object menu makes of the selected objects: moved, turned, scaled and mirrored ones,
// copies in rows and columns, shadows, lattices.
[[nodiscard]] std::span<const WorkspaceCommand> TransformCommands();

// Moves, turns or scales the selected objects alone: groups around them keep out of it. False, and
// nothing changed, when they would leave every mat so far behind that numbers soon end.
[[nodiscard]] bool TransformSelection(
    CRV_VexoPage& page, const std::function<void(CRV_VexoSelection& selection)>& transform);

// Stretches the selection over the part of the material that the cutter reaches.
void WorkspaceAutoFit(CRV_VexoWorkspaceUI& workspace);
