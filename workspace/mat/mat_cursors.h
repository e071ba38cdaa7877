#pragma once

#include "platform/windows/window_types.h"
#include "workspace/tools/mat_tool.h"

// The cursors of the mat, by the kinds that the tools ask for.

[[nodiscard]] HCURSOR LoadMatCursor(int kind);
// From the place that the window system reports to the one that the picture points at, in pixels.
[[nodiscard]] CRV_Point CursorCorrection(int kind);
[[nodiscard]] int CursorKindOfTool(MatToolId tool);
