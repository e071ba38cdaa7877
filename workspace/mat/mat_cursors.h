#pragma once

#include "workspace/tools/mat_tool.h"

// The cursors of the mat, by the kinds that the tools ask for.

// Its number in the resources or the system.
[[nodiscard]] int CursorIdOf(int kind);
// From the place that the window system reports to the one that the picture points at, in pixels.
[[nodiscard]] CRV_Point CursorCorrection(int kind);
[[nodiscard]] int CursorKindOfTool(MatToolId tool);
