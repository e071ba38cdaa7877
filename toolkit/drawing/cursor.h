#pragma once

#include "platform/windows/windows.h"

// Cursors of the system; those of the resources have numbers of their own.
namespace Cursors {
inline constexpr int Arrow = IDC_ARROW;
inline constexpr int Text = IDC_IBEAM;
inline constexpr int Cross = IDC_CROSS;
inline constexpr int SizeAll = IDC_SIZEALL;
inline constexpr int SizeDown = IDC_SIZENS;
inline constexpr int SizeAcross = IDC_SIZEWE;
inline constexpr int SizeFalling = IDC_SIZENWSE;
inline constexpr int SizeRising = IDC_SIZENESW;
}  // namespace Cursors

// Loaded once; null when there is none of that number.
[[nodiscard]] HCURSOR FindCursor(int id);

// The cursor of a program that can't answer for a moment.
class WaitCursor {
public:
    WaitCursor();
    ~WaitCursor();
    WaitCursor(const WaitCursor&) = delete;
    WaitCursor& operator=(const WaitCursor&) = delete;
};
