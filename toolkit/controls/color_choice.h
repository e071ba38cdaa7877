#pragma once

#include <array>

#include "platform/windows/window_types.h"

// The colours that a user has put aside for later use.
using CustomColors = std::array<COLORREF, 16>;

// Where all colour buttons keep them; they stay whites for null. The array must live as long as
// it is set.
void SetCustomColors(CustomColors* colors);

// Asks the user for a colour, beginning with the one given; false, and no change, when cancelled.
[[nodiscard]] bool ChooseColorWithCustomColors(COLORREF& color, HWND owner);
// The same without the colours put aside.
[[nodiscard]] bool ChooseColorSimple(COLORREF initial, COLORREF& chosen, HWND owner);
