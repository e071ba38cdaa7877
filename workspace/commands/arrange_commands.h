#pragma once

#include <span>

#include "workspace/commands/command_table.h"

// What the Object menu does with whole objects: their order, groups, merging and breaking apart,
// hiding and locking.
[[nodiscard]] std::span<const WorkspaceCommand> ArrangeCommands();
