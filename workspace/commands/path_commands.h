#pragma once

#include <span>

#include "workspace/commands/command_table.h"

// The Path menu: combining areas, splitting, turning and closing outlines, kinds of nodes.
[[nodiscard]] std::span<const WorkspaceCommand> PathCommands();
