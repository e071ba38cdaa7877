#pragma once

#include <QDropEvent>

#include "platform/windows/window_types.h"

// Takes or answers a drag of files over a widget of the window; false when it isn't one.
bool HandleFileDrag(HWND window, QDropEvent& event);
