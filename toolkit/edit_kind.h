#pragma once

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
