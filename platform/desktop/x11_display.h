#pragma once

#include <vector>

struct _XDisplay;

// The connection that Qt shows the windows by; null where they aren't X11's.
[[nodiscard]] _XDisplay* GetX11Display();

// Numbers that are noted on a window under a name; none when they aren't there.
[[nodiscard]] std::vector<long> ReadX11Numbers(unsigned long window, const char* name);
