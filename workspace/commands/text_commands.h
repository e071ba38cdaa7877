#pragma once

#include <span>

#include "workspace/commands/command_table.h"

// The Text menu: font, size, and fonts out of files.
[[nodiscard]] std::span<const WorkspaceCommand> TextCommands();
