#include "toolkit/self_drawn_control.h"

LRESULT SelfDrawnControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_ERASEBKGND) return 1;
    if (message != WM_PAINT) return CRV_Control::OnMessage(message, wParam, lParam);
    PAINTSTRUCT paint;
    BeginPaint(GetHandle(), &paint);
    Present();
    EndPaint(GetHandle(), &paint);
    return 0;
}
