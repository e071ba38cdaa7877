#pragma once

#include <span>

#include "workspace/commands/command_table.h"

// What only the main window can do: projects, its panels, the menus that it fills itself.
[[nodiscard]] std::span<const WorkspaceCommand> MainWindowCommands();
