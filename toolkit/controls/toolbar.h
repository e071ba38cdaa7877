#pragma once

#include <vector>

#include "platform/controls/controls.h"
#include "toolkit/controls/control.h"

// The row of buttons below the main window's menu.
class CRV_ControlToolbar : public CRV_Control {
public:
    void SetButtonSize(int width, int height);
    // Those of its buttons, in their order.
    [[nodiscard]] const std::vector<int>& GetCommands() const { return commands_; }
    void EnableButton(int command, bool enable);
    // The window has another size.
    void FollowWindow();

    friend bool ToolbarCreate(HWND parent, CRV_ControlToolbar& toolbar);
    friend bool ToolbarAddButton(int image, CRV_ControlToolbar& toolbar, int command, BYTE style);

private:
    std::vector<int> commands_;
    int button_width_ = 0;  // 0 for the usual size
    int button_height_ = 0;
};

[[nodiscard]] bool ToolbarCreate(HWND parent, CRV_ControlToolbar& toolbar);
// Gives it the program's own pictures.
void ToolbarLoadImages(CRV_ControlToolbar& toolbar);
// A button (TBSTYLE_BUTTON) that sends the command, or a gap (TBSTYLE_SEP).
bool ToolbarAddButton(int image, CRV_ControlToolbar& toolbar, int command, BYTE style);
