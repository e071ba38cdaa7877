#pragma once

#include "toolkit/control.h"

// A control that draws itself: it keeps its picture and copies it to the window when asked.
class SelfDrawnControl : public CRV_Control {
public:
    virtual void Present() = 0;

protected:
    // What shows until the control has drawn itself.
    [[nodiscard]] static HBRUSH Background();

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
};
