/*
 * Runs the system's colour dialog with sixteen custom colours, which it reads and changes in
 * place. Shared colours thus last from one call to the next, while a local array of whites is
 * forgotten on return.
 */
#include "toolkit/controls/color_choice.h"

#include "platform/desktop/common_dialogs.h"

namespace {

CustomColors* shared_colors = nullptr;

CustomColors Whites() {
    CustomColors colors;
    colors.fill(RGB(255, 255, 255));
    return colors;
}

bool Choose(COLORREF& color, HWND owner, CustomColors& custom) {
    CHOOSECOLOR request;
    request.hwndOwner = owner;
    request.rgbResult = color;
    request.lpCustColors = &custom;
    request.Flags = CC_FULLOPEN | CC_RGBINIT;
    // The caller's colour is written after this test, so a cancelled dialog leaves it as it was.
    if (!ChooseColorA(request)) return false;
    color = request.rgbResult;
    return true;
}

}  // namespace

void SetCustomColors(CustomColors* colors) {
    shared_colors = colors;
}

bool ChooseColorWithCustomColors(COLORREF& color, HWND owner) {
    CustomColors whites = Whites();
    return Choose(color, owner, shared_colors ? *shared_colors : whites);
}

bool ChooseColorSimple(COLORREF initial, COLORREF& chosen, HWND owner) {
    CustomColors whites = Whites();
    if (!Choose(initial, owner, whites)) return false;
    chosen = initial;
    return true;
}
