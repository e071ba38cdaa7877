#pragma once

#include <span>
#include <string>

#include "workspace/commands/command_table.h"

// What only the main window can do: projects, its panels, the menus that it fills itself.
[[nodiscard]] std::span<const WorkspaceCommand> MainWindowCommands();

// The menu item tells the mat's size, height first like the others, where it is none of theirs.
[[nodiscard]] std::string CustomMatLabel(const CRV_VexoWorkspaceUI& workspace);
