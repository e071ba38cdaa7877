#pragma once

#include <span>

#include "workspace/commands/command_table.h"

// Trace Image: asks for a picture, or takes the selected one, and places its outlines on the page.
[[nodiscard]] std::span<const WorkspaceCommand> TraceCommands();
