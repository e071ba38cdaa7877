#pragma once

#include "workspace/tools/mat_tool.h"

// Its number in the resources or the system.
[[nodiscard]] int CursorIdOf(MatCursor cursor);
// From the place that the window system reports to the one that the picture points at, in pixels.
[[nodiscard]] CRV_Point CursorCorrection(MatCursor cursor);
