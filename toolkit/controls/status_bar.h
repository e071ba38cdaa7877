#pragma once

#include <string>

#include "toolkit/controls/control.h"

// The line at the bottom of the main window: zoom and place of the mouse, then what the tool says.
class CRV_VexoControlStatusBar : public CRV_Control {
public:
    // At the bottom of the window.
    bool CreateIn(HWND main_window);
    // The window has another size.
    void FollowWindow();
    void SetPartText(int part, const std::string& text);
};
