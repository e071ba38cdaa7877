#pragma once

#include "workspace/tools/mat_tool.h"

// Its number in the resources or the system.
[[nodiscard]] int CursorIdOf(MatCursor cursor);
