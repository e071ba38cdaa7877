#pragma once

#include <string>

#include "platform/windows/messages.h"
#include "platform/windows/window_types.h"

// Windows: their classes, places, states, and what is painted into them.

inline constexpr DWORD WS_OVERLAPPED = 0x00000000;
inline constexpr DWORD WS_POPUP = 0x80000000;
inline constexpr DWORD WS_CHILD = 0x40000000;
inline constexpr DWORD WS_VISIBLE = 0x10000000;
inline constexpr DWORD WS_DISABLED = 0x08000000;
inline constexpr DWORD WS_CLIPCHILDREN = 0x02000000;
inline constexpr DWORD WS_CAPTION = 0x00C00000;
inline constexpr DWORD WS_BORDER = 0x00800000;
inline constexpr DWORD WS_VSCROLL = 0x00200000;
inline constexpr DWORD WS_SYSMENU = 0x00080000;
inline constexpr DWORD WS_THICKFRAME = 0x00040000;
inline constexpr DWORD WS_GROUP = 0x00020000;
inline constexpr DWORD WS_TABSTOP = 0x00010000;
inline constexpr DWORD WS_MINIMIZEBOX = 0x00020000;
inline constexpr DWORD WS_MAXIMIZEBOX = 0x00010000;
inline constexpr DWORD WS_OVERLAPPEDWINDOW =
    WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_MINIMIZEBOX | WS_MAXIMIZEBOX;
inline constexpr DWORD WS_EX_LEFT = 0x00000000;
inline constexpr DWORD WS_EX_TOPMOST = 0x00000008;
inline constexpr DWORD WS_EX_TOOLWINDOW = 0x00000080;
inline constexpr DWORD WS_EX_CLIENTEDGE = 0x00000200;
inline constexpr DWORD WS_EX_CONTROLPARENT = 0x00010000;
inline constexpr DWORD WS_EX_STATICEDGE = 0x00020000;

inline constexpr UINT CS_VREDRAW = 0x0001;
inline constexpr UINT CS_HREDRAW = 0x0002;
inline constexpr UINT CS_DBLCLKS = 0x0008;

inline constexpr int CW_USEDEFAULT = static_cast<int>(0x80000000);

struct WNDCLASSA {
    UINT style = 0;
    WNDPROC lpfnWndProc = nullptr;
    int cbClsExtra = 0;
    int cbWndExtra = 0;
    HINSTANCE hInstance = nullptr;
    HICON hIcon = nullptr;
    HCURSOR hCursor = nullptr;
    HBRUSH hbrBackground = nullptr;
    const char* lpszMenuName = nullptr;
    const char* lpszClassName = nullptr;
};

// What WM_CREATE carries in lParam.
struct CREATESTRUCTA {
    void* lpCreateParams = nullptr;
    HINSTANCE hInstance = nullptr;
    HMENU hMenu = nullptr;
    HWND hwndParent = nullptr;
    int cy = 0;
    int cx = 0;
    int y = 0;
    int x = 0;
    LONG style = 0;
    const char* lpszName = nullptr;
    const char* lpszClass = nullptr;
    DWORD dwExStyle = 0;
};

WORD RegisterClassA(const WNDCLASSA* window_class);
// The menu argument of a child window is its identifier (see ChildId).
HWND CreateWindowExA(DWORD extended_style, const char* window_class, const char* text, DWORD style,
                     int x, int y, int width, int height, HWND parent, HMENU menu,
                     HINSTANCE instance, void* parameter);
// A child's identifier in the place of the menu.
[[nodiscard]] inline HMENU ChildId(int id) {
    return reinterpret_cast<HMENU>(static_cast<std::intptr_t>(id));
}
BOOL DestroyWindow(HWND window);
BOOL IsWindow(HWND window);

LRESULT DefWindowProcA(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT CallWindowProcA(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam);

// Words of a window and of its class. Each sets the value and returns the previous one.
inline constexpr int GWL_WNDPROC = -4;
inline constexpr int GWL_HWNDPARENT = -8;
inline constexpr int GWL_ID = -12;
inline constexpr int GWL_STYLE = -16;
inline constexpr int GWL_EXSTYLE = -20;
inline constexpr int GWL_USERDATA = -21;
inline constexpr int DWL_MSGRESULT = 0;
inline constexpr int GCL_HBRBACKGROUND = -10;
inline constexpr int GCL_HCURSOR = -12;
inline constexpr int GCL_HICON = -14;
inline constexpr int GCL_STYLE = -26;
std::intptr_t GetWindowLongPtrA(HWND window, int index);
std::intptr_t SetWindowLongPtrA(HWND window, int index, std::intptr_t value);
std::uintptr_t GetClassLongPtrA(HWND window, int index);
std::uintptr_t SetClassLongPtrA(HWND window, int index, std::uintptr_t value);
int GetClassNameA(HWND window, char* name, int size);

// The object that a window's user data points to.
template <typename T>
[[nodiscard]] T* WindowObject(HWND window) {
    return reinterpret_cast<T*>(GetWindowLongPtrA(window, GWL_USERDATA));
}
// Replaces the window's procedure and returns the previous one.
inline WNDPROC SetWindowProc(HWND window, WNDPROC procedure) {
    return reinterpret_cast<WNDPROC>(
        SetWindowLongPtrA(window, GWL_WNDPROC, reinterpret_cast<std::intptr_t>(procedure)));
}
[[nodiscard]] inline WNDPROC GetWindowProc(HWND window) {
    return reinterpret_cast<WNDPROC>(GetWindowLongPtrA(window, GWL_WNDPROC));
}

BOOL SetWindowTextA(HWND window, const char* text);
// Copies at most size - 1 bytes, never a part of a character; returns how many.
int GetWindowTextA(HWND window, char* text, int size);
int GetWindowTextLengthA(HWND window);
// All of it.
[[nodiscard]] std::string WindowText(HWND window);

inline constexpr UINT SWP_NOSIZE = 0x0001;
inline constexpr UINT SWP_NOMOVE = 0x0002;
inline constexpr UINT SWP_NOZORDER = 0x0004;
inline constexpr UINT SWP_NOREDRAW = 0x0008;
inline constexpr UINT SWP_NOACTIVATE = 0x0010;
inline constexpr UINT SWP_SHOWWINDOW = 0x0040;
inline constexpr UINT SWP_HIDEWINDOW = 0x0080;
inline const HWND HWND_TOP = nullptr;
inline const HWND HWND_BOTTOM = reinterpret_cast<HWND>(std::intptr_t{1});
BOOL SetWindowPos(HWND window, HWND after, int x, int y, int width, int height, UINT flags);
BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL repaint);
BOOL BringWindowToTop(HWND window);

inline constexpr UINT SW_HIDE = 0;
inline constexpr UINT SW_SHOWNORMAL = 1;
inline constexpr UINT SW_SHOWMINIMIZED = 2;
inline constexpr UINT SW_SHOWMAXIMIZED = 3;
inline constexpr UINT SW_SHOWNOACTIVATE = 4;
inline constexpr UINT SW_SHOW = 5;
inline constexpr UINT SW_MINIMIZE = 6;
inline constexpr UINT SW_RESTORE = 9;
// Returns whether the window was visible before.
BOOL ShowWindow(HWND window, int command);
BOOL IsWindowVisible(HWND window);

// Returns whether the window was disabled before.
BOOL EnableWindow(HWND window, BOOL enable);
BOOL IsWindowEnabled(HWND window);

struct WINDOWPLACEMENT {
    UINT length = 0;
    UINT flags = 0;
    UINT showCmd = 0;
    POINT ptMinPosition;
    POINT ptMaxPosition;
    RECT rcNormalPosition;  // of a child: in its parent's client area
};
BOOL GetWindowPlacement(HWND window, WINDOWPLACEMENT* placement);
BOOL GetWindowRect(HWND window, RECT* rectangle);
BOOL GetClientRect(HWND window, RECT* rectangle);
BOOL ScreenToClient(HWND window, POINT* point);
BOOL ClientToScreen(HWND window, POINT* point);

HWND GetParent(HWND window);
HWND SetParent(HWND window, HWND parent);
BOOL IsChild(HWND parent, HWND window);
HWND GetDesktopWindow();
inline constexpr UINT GA_PARENT = 1;
inline constexpr UINT GA_ROOT = 2;
HWND GetAncestor(HWND window, UINT relation);

using WNDENUMPROC = BOOL (*)(HWND, LPARAM);
DWORD GetCurrentThreadId();
DWORD GetWindowThreadProcessId(HWND window, DWORD* process);
// Top-level windows only.
BOOL EnumThreadWindows(DWORD thread, WNDENUMPROC procedure, LPARAM parameter);
// All descendants.
BOOL EnumChildWindows(HWND window, WNDENUMPROC procedure, LPARAM parameter);
HWND WindowFromPoint(POINT point);

HWND SetFocus(HWND window);
HWND GetFocus();
HWND SetActiveWindow(HWND window);
HWND GetActiveWindow();
BOOL SetForegroundWindow(HWND window);
HWND SetCapture(HWND window);
HWND GetCapture();
BOOL ReleaseCapture();

// Painting. The device context draws into the window's own image.
struct PAINTSTRUCT {
    HDC hdc = nullptr;
    BOOL fErase = FALSE;
    RECT rcPaint;
};
BOOL InvalidateRect(HWND window, const RECT* rectangle, BOOL erase);
// Paints at once what is invalid.
BOOL UpdateWindow(HWND window);
HDC BeginPaint(HWND window, PAINTSTRUCT* paint);
BOOL EndPaint(HWND window, const PAINTSTRUCT* paint);
// What is drawn here shows when the context is released; null means the screen.
HDC GetDC(HWND window);
int ReleaseDC(HWND window, HDC context);

// The cursor: its place is that of the last mouse event.
inline constexpr int IDC_ARROW = 32512;
inline constexpr int IDC_IBEAM = 32513;
inline constexpr int IDC_WAIT = 32514;
inline constexpr int IDC_CROSS = 32515;
inline constexpr int IDC_SIZENWSE = 32642;
inline constexpr int IDC_SIZENESW = 32643;
inline constexpr int IDC_SIZEWE = 32644;
inline constexpr int IDC_SIZENS = 32645;
inline constexpr int IDC_SIZEALL = 32646;
inline constexpr int IDC_NO = 32648;
inline constexpr int IDC_HAND = 32649;
// A cursor of the system (IDC_...) or of the program's resources; null when there is none.
HCURSOR LoadCursorA(HINSTANCE instance, int id);
HCURSOR SetCursor(HCURSOR cursor);
// Over all windows at once, until it is called with false as often. Closed ones leave the screen.
void ShowWaitCursor(BOOL show);
BOOL GetCursorPos(POINT* point);

inline constexpr int SM_CXSCREEN = 0;
inline constexpr int SM_CYSCREEN = 1;
inline constexpr int SM_CYHSCROLL = 3;
inline constexpr int SM_CYCAPTION = 4;
inline constexpr int SM_CXDRAG = 68;
inline constexpr int SM_CYDRAG = 69;
inline constexpr int SM_XVIRTUALSCREEN = 76;
inline constexpr int SM_YVIRTUALSCREEN = 77;
inline constexpr int SM_CXVIRTUALSCREEN = 78;
inline constexpr int SM_CYVIRTUALSCREEN = 79;
inline constexpr int SM_CMONITORS = 80;
int GetSystemMetrics(int index);
// Lines of text that one step of the wheel is to scroll.
[[nodiscard]] int GetWheelScrollLines();
// A window of our own hears of whole steps (WHEEL_DELTA) of the wheel, this one of every part.
void SetSmoothWheel(HWND window);

inline constexpr DWORD MONITOR_DEFAULTTONEAREST = 2;
struct MONITORINFO {
    DWORD cbSize = 0;
    RECT rcMonitor;
    RECT rcWork;  // without panels and docks
    DWORD dwFlags = 0;
};
HMONITOR MonitorFromWindow(HWND window, DWORD flags);
BOOL GetMonitorInfoA(HMONITOR monitor, MONITORINFO* info);
using MONITORENUMPROC = BOOL (*)(HMONITOR, HDC, RECT*, LPARAM);
// Always all screens.
BOOL EnumDisplayMonitors(HDC, const RECT* clip, MONITORENUMPROC visit, LPARAM parameter);

// The simple beep.
BOOL MessageBeep(UINT kind);
HMODULE GetModuleHandleA(const char* name);
DWORD GetLastError();
void SetLastError(DWORD error);

// Files dropped on a window that accepts them arrive as WM_DROPFILES.
void DragAcceptFiles(HWND window, BOOL accept);
// The drop's place in client coordinates.
BOOL DragQueryPoint(HDROP drop, POINT* point);
// Number of files for index 0xFFFFFFFF; else copies the path (or, without a buffer, its length).
UINT DragQueryFileA(HDROP drop, UINT index, char* path, UINT size);
void DragFinish(HDROP drop);

// Prepares the window system; call it once, before anything else of this layer.
void StartWindowSystem(int argc, char** argv);
// Deletes what ended windows have left: after each outermost message, and before `main` ends and Qt
// with it.
void ForgetEndedWindows();
// Whether it has been prepared.
bool HasWindowSystem();
