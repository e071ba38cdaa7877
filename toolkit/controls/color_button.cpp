/*
 * Keeps a colour and has the swatch show it, again after each change of colour or size. A press
 * goes from OnMessage through OnClick to ChooseColor, which hands a chosen colour to TakeChosen
 * and then posts a click to the parent.
 */
#include "toolkit/controls/color_button.h"

#include "platform/controls/controls.h"
#include "toolkit/controls/buttons.h"
#include "toolkit/controls/color_choice.h"

bool CRV_ControlColorButton::Create(HWND dialog, int id, const RECT& rect,
                                    const std::string& caption) {
    return CreateControlWindow("BUTTON", caption, BS_BITMAP | WS_TABSTOP, WS_EX_LEFT, dialog, id,
                               rect);
}

bool CRV_ControlColorButton::OnAttached() {
    // The swatch must know its button before the first painting.
    swatch_.SetButton(GetHandle());
    SubclassWindow();
    PaintSwatch();
    return true;
}

void CRV_ControlColorButton::SetColor(COLORREF color, bool redraw) {
    color_ = color;
    PaintSwatch();
    if (redraw) Update();
}

void CRV_ControlColorButton::PaintSwatch() {
    swatch_.ShowColor(color_);
}

LRESULT CRV_ControlColorButton::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (!IsButtonPress(message, wParam)) {
        const LRESULT result = CRV_Control::OnMessage(message, wParam, lParam);
        if (message == WM_SIZE) PaintSwatch();
        return result;
    }
    const HWND window = GetHandle();
    SetFocus(window);
    // After a mouse press the keys may go elsewhere; after a keyboard press they stay here. Each
    // step can run foreign code, hence the repeated question whether the object still lives.
    if (FromWindow(window) == this && message == WM_LBUTTONDOWN) LetKeysGo();
    if (FromWindow(window) == this) OnClick();
    return 0;
}

void CRV_ControlColorButton::OnClick() {
    ChooseColor();
}

void CRV_ControlColorButton::ChooseColor() {
    const HWND window = GetHandle();
    // The dialog works on a copy, so cancelling leaves color_ alone.
    COLORREF color = color_;
    const bool chosen = ChooseColorWithCustomColors(color, window);
    if (FromWindow(window) != this) return;
    if (chosen) TakeChosen(color);
    // Posted, not sent: the owner acts after this method has returned.
    PostMessageA(GetParentWindow(), WM_COMMAND, MAKEWPARAM(GetId(), BN_CLICKED),
                 reinterpret_cast<LPARAM>(window));
}
