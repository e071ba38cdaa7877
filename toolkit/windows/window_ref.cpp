#include "toolkit/windows/window_ref.h"

#include "platform/drawing/device_context.h"

namespace {

CRV_IntRect WorkAreaOf(HMONITOR monitor) {
    MONITORINFO info;
    info.cbSize = sizeof info;
    GetMonitorInfoA(monitor, &info);
    return info.rcWork;
}

}  // namespace

WindowFrame GetWindowFrame(WindowRef window) {
    RECT rect;
    if (window == nullptr || !GetWindowRect(window, &rect)) return {};
    return {rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top,
            IsWindowVisible(window) != FALSE};
}

void MoveWindowTo(WindowRef window, const WindowFrame& frame) {
    const bool keeps_size = frame.width <= 0 || frame.height <= 0;
    SetWindowPos(window, nullptr, frame.x, frame.y, frame.width, frame.height,
                 SWP_NOZORDER | SWP_NOACTIVATE | (keeps_size ? SWP_NOSIZE : 0));
}

CRV_IntRect GetWorkArea(WindowRef window) {
    return WorkAreaOf(MonitorFromWindow(window, MONITOR_DEFAULTTONEAREST));
}

std::vector<CRV_IntRect> GetWorkAreas() {
    std::vector<CRV_IntRect> areas;
    EnumDisplayMonitors(
        nullptr, nullptr,
        [](HMONITOR monitor, HDC, RECT*, LPARAM list) -> BOOL {
            reinterpret_cast<std::vector<CRV_IntRect>*>(list)->push_back(WorkAreaOf(monitor));
            return TRUE;
        },
        reinterpret_cast<LPARAM>(&areas));
    return areas;
}

ScreenState GetScreenState() {
    const HDC screen = GetDC(nullptr);
    const ScreenState state{
        GetSystemMetrics(SM_CMONITORS),       GetSystemMetrics(SM_CXVIRTUALSCREEN),
        GetSystemMetrics(SM_CYVIRTUALSCREEN), GetDeviceCaps(screen, BITSPIXEL),
        GetDeviceCaps(screen, LOGPIXELSX),    GetDeviceCaps(screen, LOGPIXELSY)};
    ReleaseDC(nullptr, screen);
    return state;
}

std::vector<WindowRef> GetShownWindows() {
    std::vector<WindowRef> windows;
    EnumThreadWindows(
        GetCurrentThreadId(),
        [](HWND window, LPARAM list) -> BOOL {
            if (IsWindowVisible(window))
                reinterpret_cast<std::vector<WindowRef>*>(list)->push_back(window);
            return TRUE;
        },
        reinterpret_cast<LPARAM>(&windows));
    return windows;
}

void ShowWindowRef(WindowRef window, bool show) {
    if (IsWindow(window)) ShowWindow(window, show ? SW_SHOWNOACTIVATE : SW_HIDE);
}

void RaiseWindow(WindowRef window) {
    BringWindowToTop(window);
}

void ActivateWindow(WindowRef window) {
    SetActiveWindow(window);
    // None of its controls had the keys last.
    if (GetFocus() == window) SendMessageA(window, WM_NEXTDLGCTL, 0, 0);
}

WindowRef GetActiveWindowRef() {
    return GetActiveWindow();
}
