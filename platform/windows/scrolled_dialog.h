#pragma once

#include "platform/windows/window_record.h"

// A dialog that is larger than the screen scrolls, and its row of buttons stays in sight. Any other
// gets no smaller than it is. Call it before the dialog shows.
void FitToScreen(Window& dialog);

// Scrolls the dialog around a control, if it is such a one, until the control can be seen.
void ScrollIntoSight(const Window& control);
// What the wheel does where no control wants it.
void ScrollByWheel(const Window& dialog, int delta, bool across);
