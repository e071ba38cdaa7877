#pragma once

#include "platform/windows/window_types.h"

struct _cairo_surface;

// Device contexts: what drawing goes through, onto a window's picture, a bitmap in memory, the
// pixels of a cairo surface or a printer's page. Coordinates are logical pixels.

// How many real pixels a logical pixel of the screen has on each side; 1 without a screen.
[[nodiscard]] double GetScreenScale();

// A context in memory, compatible with another one or, without one, with the screen. Nothing shows
// until a bitmap is selected into it.
[[nodiscard]] HDC CreateCompatibleDC(HDC dc);
// Draws into the pixels of an image surface; what cairo draws and what the context draws meet
// there. The surface must outlive the context.
[[nodiscard]] HDC CreateSurfaceDC(_cairo_surface* surface);
bool DeleteDC(HDC dc);

inline constexpr int HORZRES = 8;
inline constexpr int VERTRES = 10;
inline constexpr int BITSPIXEL = 12;
inline constexpr int LOGPIXELSX = 88;
inline constexpr int LOGPIXELSY = 90;
inline constexpr int PHYSICALWIDTH = 110;
inline constexpr int PHYSICALHEIGHT = 111;
inline constexpr int PHYSICALOFFSETX = 112;
inline constexpr int PHYSICALOFFSETY = 113;
// What the device can do; without a context the screen answers.
[[nodiscard]] int GetDeviceCaps(HDC dc, int index);

// Puts a bitmap, pen, brush or font into use and answers the one used before; null on failure.
HGDIOBJ SelectObject(HDC dc, HGDIOBJ object);
inline constexpr UINT OBJ_PEN = 1;
inline constexpr UINT OBJ_BRUSH = 2;
inline constexpr UINT OBJ_FONT = 6;
inline constexpr UINT OBJ_BITMAP = 7;
[[nodiscard]] HGDIOBJ GetCurrentObject(HDC dc, UINT type);
// Stock objects and system brushes stay; true all the same.
bool DeleteObject(HGDIOBJ object);

inline constexpr int PS_SOLID = 0;
inline constexpr int PS_DOT = 2;
inline constexpr int PS_NULL = 5;
[[nodiscard]] HPEN CreatePen(int style, int width, COLORREF color);
[[nodiscard]] HBRUSH CreateSolidBrush(COLORREF color);

inline constexpr int WHITE_BRUSH = 0;
inline constexpr int GRAY_BRUSH = 2;
inline constexpr int BLACK_BRUSH = 4;
inline constexpr int NULL_BRUSH = 5;
inline constexpr int WHITE_PEN = 6;
inline constexpr int BLACK_PEN = 7;
inline constexpr int NULL_PEN = 8;
inline constexpr int DEFAULT_GUI_FONT = 17;
[[nodiscard]] HGDIOBJ GetStockObject(int index);

inline constexpr int COLOR_MENU = 4;
inline constexpr int COLOR_WINDOW = 5;
inline constexpr int COLOR_MENUTEXT = 7;
inline constexpr int COLOR_WINDOWTEXT = 8;
inline constexpr int COLOR_HIGHLIGHT = 13;
inline constexpr int COLOR_HIGHLIGHTTEXT = 14;
inline constexpr int COLOR_BTNFACE = 15;
inline constexpr int COLOR_BTNSHADOW = 16;
inline constexpr int COLOR_GRAYTEXT = 17;
inline constexpr int COLOR_BTNTEXT = 18;
// The desktop's own colours, light or dark.
[[nodiscard]] COLORREF GetSysColor(int index);
[[nodiscard]] HBRUSH GetSysColorBrush(int index);

COLORREF SetTextColor(HDC dc, COLORREF color);
COLORREF SetBkColor(HDC dc, COLORREF color);
inline constexpr int TRANSPARENT = 1;
inline constexpr int OPAQUE = 2;
int SetBkMode(HDC dc, int mode);
inline constexpr int R2_NOT = 6;
inline constexpr int R2_NOTXORPEN = 10;
inline constexpr int R2_COPYPEN = 13;
int SetROP2(HDC dc, int mode);

bool MoveToEx(HDC dc, int x, int y, POINT* previous = nullptr);
// The end pixel is left out.
bool LineTo(HDC dc, int x, int y);
// Outline with the pen, inside with the brush.
bool Rectangle(HDC dc, int left, int top, int right, int bottom);
bool FillRect(HDC dc, const RECT& rect, HBRUSH brush);
// One pixel wide.
bool FrameRect(HDC dc, const RECT& rect, HBRUSH brush);
// Drawn twice, the dots are gone again.
bool DrawFocusRect(HDC dc, const RECT& rect);

inline constexpr DWORD SRCCOPY = 0x00CC0020;
bool BitBlt(HDC target, int x, int y, int width, int height, HDC source, int source_x, int source_y,
            DWORD operation);
inline constexpr int HALFTONE = 4;
int SetStretchBltMode(HDC dc, int mode);
bool SetBrushOrgEx(HDC dc, int x, int y, POINT* previous = nullptr);
// In HALFTONE mode a shrunken picture averages the pixels that it covers.
bool StretchBlt(HDC target, int x, int y, int width, int height, HDC source, int source_x,
                int source_y, int source_width, int source_height, DWORD operation);
