#pragma once

#include <span>

#include "workspace/commands/command_table.h"

// The way from the mat to the cutting machine: which one, what it will do, and "Cut with...".
[[nodiscard]] std::span<const WorkspaceCommand> CutCommands();

// Shows on the mat what the machine would cut, until the next change.
void WorkspaceCutPreview(CRV_VexoWorkspaceUI& workspace, bool show_nodes);
// Writes the user's list of machines where the next start finds it.
void StoreCutters();
// Cuts the current page with the user's machine; who has none yet is asked for it first.
void CutWithCurrentCutter(CRV_VexoWorkspaceUI& workspace);
