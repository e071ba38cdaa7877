#pragma once

#include <span>

#include "workspace/commands/command_table.h"

// Cut, Copy, the three kinds of Paste, and selecting all or nothing.
[[nodiscard]] std::span<const WorkspaceCommand> ClipboardCommands();

void WorkspaceCopy(CRV_VexoWorkspaceUI& workspace);
void WorkspaceCut(CRV_VexoWorkspaceUI& workspace);
void WorkspacePaste(CRV_VexoWorkspaceUI& workspace);
void WorkspacePasteInPlace(CRV_VexoWorkspaceUI& workspace);
// Covers the part of the mat that the cutter reaches with copies.
void WorkspacePasteAutoFill(CRV_VexoWorkspaceUI& workspace);

void WorkspaceSelectAll(CRV_VexoWorkspaceUI& workspace);
void WorkspaceDeselectAll(CRV_VexoWorkspaceUI& workspace);
// Removes what is selected. False without a page.
bool WorkspaceDeleteSelection(CRV_VexoWorkspaceUI& workspace);
