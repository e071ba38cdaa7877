#pragma once

#include <string>

#include "toolkit/controls/button_swatch.h"
#include "toolkit/controls/control.h"

// Shows a colour and lets the user choose another. The owner then gets the button's WM_COMMAND.
class CRV_ControlColorButton : public CRV_Control {
public:
    bool Create(HWND dialog, int id, const RECT& rect, const std::string& caption) override;

    [[nodiscard]] COLORREF GetColor() const { return color_; }
    void SetColor(COLORREF color, bool redraw = true);

protected:
    bool OnAttached() override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    // The button was pressed.
    virtual void OnClick();
    virtual void PaintSwatch();
    // Asks for a colour and tells the owner, even when the user keeps the old one.
    void ChooseColor();
    virtual void TakeChosen(COLORREF color) { SetColor(color); }

    COLORREF color_ = 0;
    ButtonSwatch swatch_;
};
