#pragma once

#include <span>

#include "workspace/commands/command_table.h"

// What the Object menu puts along, inside and around the selected objects: stones and weeding
// lines; and placing photos.
[[nodiscard]] std::span<const WorkspaceCommand> FillingCommands();

// Asks for the picture that fills the selected objects.
void WorkspaceChoosePattern(CRV_VexoWorkspaceUI& workspace);
