#pragma once

#include <string>

#include "toolkit/controls/control.h"
#include "toolkit/controls/event.h"

// A text beside other controls.
class CRV_ControlStaticText : public CRV_Control {
public:
    // The argument is the number of the text.
    bool CreateFromResource(HWND dialog, int id, const RECT& rect, int text_id) override;
    bool Create(HWND dialog, int id, const RECT& rect, const std::string& text) override;
    [[nodiscard]] int GetDefaultHeight() const override { return 20; }

    // The number that the text begins with.
    [[nodiscard]] int GetIntValue() const;
};

// A text that opens a web page, a letter or a file, or tells its owner of the click when it has no
// target.
class CRV_ControlStaticLink : public CRV_ControlStaticText {
public:
    CRV_ControlStaticLink();

    void SetTarget(const std::string& target) { target_ = target; }

    TRV_Event<CRV_ControlStaticLink*> click_event;

protected:
    bool OnAttached() override;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void Paint(HDC dc) const;
    void Click();

    std::string target_;
    HCURSOR hand_;
};

// A longer text of several lines.
class CRV_ControlTextViewBox : public CRV_Control {
protected:
    bool OnAttached() override;
};
