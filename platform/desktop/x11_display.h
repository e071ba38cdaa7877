#pragma once

struct _XDisplay;

// The connection that Qt shows the windows by; null where they aren't X11's.
[[nodiscard]] _XDisplay* GetX11Display();
