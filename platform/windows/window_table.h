#pragma once

#include <memory>

#include "platform/windows/window_record.h"

// The list of all windows, for the sources that make, move and end them.

Window& AddWindowRecord(std::unique_ptr<Window> window);
void EndWindowRecord(HWND window);
void ListTopLevel(HWND window, bool is_top_level);
