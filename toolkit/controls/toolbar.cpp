#include "toolkit/controls/toolbar.h"

#include "platform/drawing/icon.h"

namespace {

constexpr int kToolbarId = 226;
constexpr int kPictures = 258;
constexpr int kPictureSize = 32;

}  // namespace

void CRV_ControlToolbar::SetButtonSize(int width, int height) {
    button_width_ = width;
    button_height_ = height;
}

void CRV_ControlToolbar::FollowWindow() {
    SendMessageA(GetHandle(), WM_SIZE, SIZE_RESTORED, 0);
}

void CRV_ControlToolbar::EnableButton(int command, bool enable) {
    SendMessageA(GetHandle(), TB_ENABLEBUTTON, static_cast<WPARAM>(command), enable);
}

bool ToolbarCreate(HWND parent, CRV_ControlToolbar& toolbar) {
    toolbar.SetButtonSize(0, 0);
    if (!toolbar.CreateControlWindow("ToolbarWindow32", "",
                                     TBSTYLE_FLAT | TBSTYLE_TOOLTIPS | CCS_ADJUSTABLE, WS_EX_LEFT,
                                     parent, kToolbarId, {})) {
        return false;
    }
    SendMessageA(toolbar.GetHandle(), TB_BUTTONSTRUCTSIZE, sizeof(TBBUTTON), 0);
    SendMessageA(toolbar.GetHandle(), TB_SETBITMAPSIZE, 0, MAKELPARAM(kPictureSize, kPictureSize));
    return true;
}

void ToolbarLoadImages(CRV_ControlToolbar& toolbar) {
    SendMessageA(toolbar.GetHandle(), TB_SETIMAGELIST, 0,
                 reinterpret_cast<LPARAM>(ImageList_LoadImage(kPictures, kPictureSize)));
}

bool ToolbarAddButton(int image, CRV_ControlToolbar& toolbar, int command, BYTE style) {
    const TBBUTTON button{image, command, TBSTATE_ENABLED, style, 0, nullptr};
    const HWND window = toolbar.GetHandle();
    const bool added =
        SendMessageA(window, TB_ADDBUTTONSA, 1, reinterpret_cast<LPARAM>(&button)) != FALSE;
    if (style != TBSTYLE_SEP) toolbar.commands_.push_back(command);
    if (toolbar.button_width_ != 0 && toolbar.button_height_ != 0) {
        SendMessageA(window, TB_SETBUTTONSIZE, 0,
                     MAKELPARAM(toolbar.button_width_, toolbar.button_height_));
    }
    SendMessageA(window, TB_AUTOSIZE, 0, 0);
    toolbar.Show(true);
    return added;
}
