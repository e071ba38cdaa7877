#pragma once

#include <span>

#include "workspace/commands/command_table.h"

// 3D Extrude: adds the silhouettes of solids behind the selected shapes.
[[nodiscard]] std::span<const WorkspaceCommand> ExtrudeCommands();
