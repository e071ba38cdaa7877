#pragma once

#include <string>

#include "toolkit/control.h"

// Shows a colour and lets the user choose another. The owner then gets the button's WM_COMMAND.
class CRV_ControlColorButton : public CRV_Control {
public:
    ~CRV_ControlColorButton() override;

    bool Create(HWND dialog, int id, const RECT& rect, const std::string& caption) override;

    [[nodiscard]] COLORREF GetColor() const { return color_; }
    void SetColor(COLORREF color, bool redraw = true);

protected:
    bool OnAttached() override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void FreeSwatch();
    void ChooseColor();

    COLORREF color_ = 0;
    HBITMAP swatch_ = nullptr;
    LPARAM previous_image_ = 0;  // what the button showed before
};
