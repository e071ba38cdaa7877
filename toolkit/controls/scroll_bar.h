#pragma once

#include "toolkit/controls/control.h"
#include "toolkit/controls/event.h"

// Which way a scroll bar lies.
inline constexpr int kScrollBarHorizontal = 1;
inline constexpr int kScrollBarVertical = 2;

// A scroll bar that moves its own thumb and tells its owner where it stands.
class CRV_ControlScrollBar : public CRV_Control {
public:
    // The argument is kScrollBarHorizontal or kScrollBarVertical.
    bool CreateFromResource(HWND dialog, int id, const RECT& rect, int direction) override;

    // From 0 to the maximum.
    void SetRange(int maximum);
    bool GetRange(int& minimum, int& maximum) const;
    // False, and no change, outside the range.
    bool SetPosition(int position) { return SetPositionEx(position, true); }
    bool SetPositionEx(int position, bool redraw);
    [[nodiscard]] int GetPosition() const;
    // Answers how far the thumb has moved.
    int ScrollBy(int delta);
    bool HandleScrollRequest(WPARAM request) override;

    void SetLineStep(int step) { line_step_ = step; }
    // A page is the control's height divided by this.
    void SetPageDivisor(int divisor);

    TRV_Event<long> change_event;  // the new position

    using CRV_Control::GetPosition;

protected:
    bool OnAttached() override;

private:
    [[nodiscard]] int DeltaOf(int request) const;

    int line_step_ = 1;
    int page_divisor_ = 1;
};
