#pragma once

#include <string>
#include <string_view>

#include "platform/windows/window_types.h"

inline constexpr int FW_NORMAL = 400;
inline constexpr int FW_BOLD = 700;

// What a font should look like.
struct LOGFONT {
    LONG lfHeight = 0;  // negative: height of the characters in pixels; positive: of the line
    LONG lfWeight = FW_NORMAL;
    bool lfItalic = false;
    bool lfUnderline = false;
    std::string lfFaceName;
};

[[nodiscard]] HFONT CreateFontIndirectA(const LOGFONT& description);
[[nodiscard]] bool GetObjectA(HFONT font, LOGFONT& out);

// Makes the fonts of a file usable by this program alone; the number of faces, 0 on failure.
int AddFontResourceEx(const std::string& path);

struct TEXTMETRIC {
    LONG tmHeight = 0;
    LONG tmAscent = 0;
    LONG tmDescent = 0;
    LONG tmInternalLeading = 0;
    LONG tmAveCharWidth = 0;
};
[[nodiscard]] bool GetTextMetricsA(HDC dc, TEXTMETRIC& out);
[[nodiscard]] bool GetTextExtentPoint32A(HDC dc, std::string_view text, SIZE& out);

// The text's top left corner comes to (x, y).
bool TextOutA(HDC dc, int x, int y, std::string_view text);
inline constexpr UINT ETO_OPAQUE = 2;
inline constexpr UINT ETO_CLIPPED = 4;
// ETO_OPAQUE fills the rectangle with the background colour first.
bool ExtTextOutA(HDC dc, int x, int y, UINT options, const RECT* rect, std::string_view text);

inline constexpr UINT DT_CENTER = 0x1;
inline constexpr UINT DT_RIGHT = 0x2;
inline constexpr UINT DT_VCENTER = 0x4;
inline constexpr UINT DT_BOTTOM = 0x8;
inline constexpr UINT DT_WORDBREAK = 0x10;
inline constexpr UINT DT_SINGLELINE = 0x20;
inline constexpr UINT DT_CALCRECT = 0x400;
inline constexpr UINT DT_NOPREFIX = 0x800;
inline constexpr UINT DT_END_ELLIPSIS = 0x8000;
// Answers the height of the text. DT_CALCRECT draws nothing and fits the rectangle to the text.
int DrawTextA(HDC dc, std::string_view text, RECT& rect, UINT format);
