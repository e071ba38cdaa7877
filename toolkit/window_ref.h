#pragma once

#include <functional>

#include "platform/windows/windows.h"

// A window as the rooms above hand it around, such as the owner of a dialog or of a message. Null
// stands for none.
using WindowRef = HWND;

// Runs the function soon, from the loop of the user interface, unless the form's window has ended
// until then. May be called from any thread.
void RunInWindow(WindowRef form, std::function<void()> action);
