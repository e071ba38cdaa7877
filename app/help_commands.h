#pragma once

#include <span>

#include "workspace/commands/command_table.h"

// The Help menu: the help itself, pages on the web, updates, and the report for the support.
[[nodiscard]] std::span<const WorkspaceCommand> HelpCommands();
