#include "toolkit/self_drawn_control.h"

#include "platform/drawing/device_context.h"

HBRUSH SelfDrawnControl::Background() {
    static const HBRUSH background = CreateSolidBrush(0x97D5B3);
    return background;
}

LRESULT SelfDrawnControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_ERASEBKGND) return 1;
    if (message != WM_PAINT) return CRV_Control::OnMessage(message, wParam, lParam);
    PAINTSTRUCT paint;
    BeginPaint(GetHandle(), &paint);
    Present();
    EndPaint(GetHandle(), &paint);
    return 0;
}
