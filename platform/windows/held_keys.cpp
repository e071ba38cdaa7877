#include "platform/windows/held_keys.h"

#include "platform/desktop/x11_display.h"
#include "platform/windows/messages.h"

// This header spoils many names, so it comes last.
#include <X11/Xlib.h>
#include <X11/keysym.h>

namespace {

KeySym SymbolOf(int key) {
    if (key >= 'A' && key <= 'Z') return static_cast<KeySym>(XK_a + key - 'A');
    if (key >= '0' && key <= '9') return static_cast<KeySym>(XK_0 + key - '0');
    if (key >= VK_F1 && key <= VK_F12) return static_cast<KeySym>(XK_F1 + key - VK_F1);
    switch (key) {
        case VK_SHIFT:
        case VK_LSHIFT:
            return XK_Shift_L;
        case VK_RSHIFT:
            return XK_Shift_R;
        case VK_CONTROL:
        case VK_LCONTROL:
            return XK_Control_L;
        case VK_RCONTROL:
            return XK_Control_R;
        default:
            return NoSymbol;
    }
}

}  // namespace

std::optional<bool> IsKeyHeld(int virtual_key) {
    Display* const screen = GetX11Display();
    const KeySym symbol = SymbolOf(virtual_key);
    if (!screen || symbol == NoSymbol) return std::nullopt;
    return IsScanCodeHeld(XKeysymToKeycode(screen, symbol));
}

std::optional<bool> IsScanCodeHeld(std::uint32_t scan_code) {
    char keys[32] = {};
    Display* const screen = GetX11Display();
    if (!screen || scan_code == 0 || scan_code >= 8 * sizeof keys) return std::nullopt;
    XQueryKeymap(screen, keys);
    return ((keys[scan_code / 8] >> (scan_code % 8)) & 1) != 0;
}
