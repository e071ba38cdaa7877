#pragma once

#include "toolkit/windows/window_ref.h"

// Prepares the window system; before anything else of this room.
void StartToolkit(int argc, char** argv);
// After all windows, and before `main` ends.
void EndToolkit();

// Lets the user work until the program is to end. The keys of that number in the resources become
// commands of the main window, which the function names. `after_each` runs when a message is done.
void RunMessages(int keys_id, WindowRef (*main_window)(), void (*after_each)());
