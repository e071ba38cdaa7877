#pragma once

#include <cstdint>

// The words, handles and records that windows, drawing and menus have in common.

using BOOL = int;
using BYTE = std::uint8_t;
using WORD = std::uint16_t;
using DWORD = std::uint32_t;
using UINT = std::uint32_t;
using LONG = std::int32_t;
using WPARAM = std::uintptr_t;
using LPARAM = std::intptr_t;
using LRESULT = std::intptr_t;
using COLORREF = std::uint32_t;  // red in the low byte

inline constexpr BOOL FALSE = 0;
inline constexpr BOOL TRUE = 1;

// Handles are distinct pointers that only the layer looks into; null stands for none.
using HWND = struct WindowHandle*;
using HMENU = struct MenuHandle*;
using HACCEL = struct AcceleratorHandle*;
using HICON = struct IconHandle*;
using HCURSOR = struct CursorHandle*;
using HINSTANCE = struct ModuleHandle*;
using HMODULE = HINSTANCE;
using HDC = struct DeviceContextHandle*;
using HBITMAP = struct BitmapHandle*;
using HPEN = struct PenHandle*;
using HBRUSH = struct BrushHandle*;
using HFONT = struct FontHandle*;
using HRGN = struct RegionHandle*;
using HGDIOBJ = void*;  // any of bitmap, pen, brush, font, region
using HIMAGELIST = struct ImageListHandle*;
using HHOOK = struct HookHandle*;
using HDROP = struct DropHandle*;
using HMONITOR = struct MonitorHandle*;

struct POINT {
    LONG x = 0;
    LONG y = 0;
    friend bool operator==(const POINT&, const POINT&) = default;
};

struct SIZE {
    LONG cx = 0;
    LONG cy = 0;
    friend bool operator==(const SIZE&, const SIZE&) = default;
};

// Right and bottom lie just outside.
struct RECT {
    LONG left = 0;
    LONG top = 0;
    LONG right = 0;
    LONG bottom = 0;
    friend bool operator==(const RECT&, const RECT&) = default;
};

using WNDPROC = LRESULT (*)(HWND, UINT, WPARAM, LPARAM);
using DLGPROC = LRESULT (*)(HWND, UINT, WPARAM, LPARAM);

[[nodiscard]] constexpr WORD LOWORD(std::uintptr_t value) {
    return static_cast<WORD>(value & 0xffff);
}
[[nodiscard]] constexpr WORD HIWORD(std::uintptr_t value) {
    return static_cast<WORD>((value >> 16) & 0xffff);
}
// The signed words of a mouse message's lParam.
[[nodiscard]] constexpr int GET_X_LPARAM(LPARAM value) {
    return static_cast<std::int16_t>(LOWORD(static_cast<std::uintptr_t>(value)));
}
[[nodiscard]] constexpr int GET_Y_LPARAM(LPARAM value) {
    return static_cast<std::int16_t>(HIWORD(static_cast<std::uintptr_t>(value)));
}
[[nodiscard]] constexpr WPARAM MAKEWPARAM(int low, int high) {
    return (static_cast<WPARAM>(low) & 0xffff) | ((static_cast<WPARAM>(high) & 0xffff) << 16);
}
[[nodiscard]] constexpr LPARAM MAKELPARAM(int low, int high) {
    return static_cast<LPARAM>(MAKEWPARAM(low, high));
}
[[nodiscard]] constexpr COLORREF RGB(int red, int green, int blue) {
    return static_cast<COLORREF>((red & 0xff) | ((green & 0xff) << 8) | ((blue & 0xff) << 16));
}

// Owner-drawn menu items and buttons.
inline constexpr UINT ODT_MENU = 1;
inline constexpr UINT ODT_BUTTON = 4;
inline constexpr UINT ODS_SELECTED = 0x1;
inline constexpr UINT ODS_GRAYED = 0x2;
inline constexpr UINT ODS_DISABLED = 0x4;
inline constexpr UINT ODS_CHECKED = 0x8;
inline constexpr UINT ODS_FOCUS = 0x10;

// Asks the owner how large an item is: it fills in itemWidth and itemHeight.
struct MEASUREITEMSTRUCT {
    UINT CtlType = 0;
    UINT CtlID = 0;
    UINT itemID = 0;
    UINT itemWidth = 0;
    UINT itemHeight = 0;
    std::uintptr_t itemData = 0;
};

// Asks the owner to draw an item into the rectangle of the device context.
struct DRAWITEMSTRUCT {
    UINT CtlType = 0;
    UINT CtlID = 0;
    UINT itemID = 0;
    UINT itemAction = 0;
    UINT itemState = 0;
    HWND hwndItem = nullptr;  // the button; null for a menu item
    HDC hDC = nullptr;
    RECT rcItem;
    std::uintptr_t itemData = 0;
};
