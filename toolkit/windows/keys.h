#pragma once

#include "platform/windows/held_keys.h"
#include "platform/windows/messages.h"

// The keys that controls and tools ask for. Letters and digits have the number of their capital
// ASCII character.
namespace Keys {
inline constexpr int Backspace = VK_BACK;
inline constexpr int Tab = VK_TAB;
inline constexpr int Enter = VK_RETURN;
inline constexpr int Shift = VK_SHIFT;
inline constexpr int Control = VK_CONTROL;
inline constexpr int Alt = VK_MENU;
inline constexpr int Escape = VK_ESCAPE;
inline constexpr int Space = VK_SPACE;
inline constexpr int PageUp = VK_PRIOR;
inline constexpr int PageDown = VK_NEXT;
inline constexpr int End = VK_END;
inline constexpr int Home = VK_HOME;
inline constexpr int Left = VK_LEFT;
inline constexpr int Up = VK_UP;
inline constexpr int Right = VK_RIGHT;
inline constexpr int Down = VK_DOWN;
inline constexpr int Delete = VK_DELETE;
inline constexpr int F7 = VK_F7;
inline constexpr int F8 = VK_F8;

// Whether the key was held when the event being handled came.
[[nodiscard]] inline bool IsDown(int key) {
    return GetKeyState(key) < 0;
}
// Whether any button of the mouse is held right now.
[[nodiscard]] inline bool IsMouseDown() {
    return GetAsyncKeyState(VK_LBUTTON) < 0 || GetAsyncKeyState(VK_RBUTTON) < 0 ||
           GetAsyncKeyState(VK_MBUTTON) < 0;
}
// Whether the mouse was pressed there right after another press, as in a double click.
[[nodiscard]] inline bool IsQuickClick() {
    return ::IsQuickClick();
}
// Whether it is held right now, also before the program has a window; false where nobody knows.
[[nodiscard]] inline bool IsHeld(int key) {
    return IsKeyHeld(key).value_or(false);
}
}  // namespace Keys
