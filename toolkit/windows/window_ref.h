#pragma once

#include <functional>
#include <vector>

#include "foundation/point.h"
#include "platform/windows/windows.h"

// A window as the rooms above hand it around, such as the owner of a dialog or of a message. Null
// stands for none.
using WindowRef = HWND;

// Where a window stands on the screen, with its frame.
struct WindowFrame {
    int x = 0, y = 0, width = 0, height = 0;
    bool shown = false;
};
// Empty without a window.
[[nodiscard]] WindowFrame GetWindowFrame(WindowRef window);
// Neither shows nor hides it; without a width or height it keeps its size.
void MoveWindowTo(WindowRef window, const WindowFrame& frame);
// The part of its screen that the desktop leaves to windows.
[[nodiscard]] CRV_IntRect GetWorkArea(WindowRef window);
// That of every screen.
[[nodiscard]] std::vector<CRV_IntRect> GetWorkAreas();

// All screens together.
struct ScreenState {
    int count = 0, width = 0, height = 0;
    int bits_per_pixel = 0;
    int dots_per_inch_x = 0, dots_per_inch_y = 0;
};
[[nodiscard]] ScreenState GetScreenState();

// Those of the program that show, without their children.
[[nodiscard]] std::vector<WindowRef> GetShownWindows();
// Nothing happens when the window has ended. A window that appears doesn't become the active one.
void ShowWindowRef(WindowRef window, bool show);
void RaiseWindow(WindowRef window);
void ActivateWindow(WindowRef window);
[[nodiscard]] WindowRef GetActiveWindowRef();

// Runs the function soon, from the loop of the user interface, unless the form's window has ended
// until then. May be called from any thread.
void RunInWindow(WindowRef form, std::function<void()> action);
