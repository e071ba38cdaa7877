#pragma once

#include <string>
#include <string_view>

#include "platform/windows/window_types.h"

// What a field takes from the keyboard.
enum class EditKind {
    Unfiltered = 0,  // but Tab does nothing
    Anything = 1,    // Tab and Enter work as in the kinds below
    Letters = 2,
    SignedInteger = 3,
    Integer = 4,
    SignedDecimal = 5,
    Decimal = 6,
    Identifier = 7,  // letters, digits and "_", no digit first
};

// Whether the character may be typed into the field at its caret; a refused one beeps.
[[nodiscard]] bool EditBoxCharAllowed(HWND edit, EditKind kind, WPARAM character);
// A comma typed into a decimal field is its point. True when the field has taken it as such.
[[nodiscard]] bool EditBoxTakeComma(HWND edit, EditKind kind, WPARAM character);

// The number in a decimal field. A text that was pasted may have a comma for the point, and either
// of the two between thousands.
[[nodiscard]] double DecimalFromText(std::string text);
// Any other text, and an empty one, would count as 0.
[[nodiscard]] bool IsDecimalText(std::string_view text);
