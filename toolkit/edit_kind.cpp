#include "toolkit/edit_kind.h"

#include <cwctype>
#include <string>

#include "platform/controls.h"

namespace {

bool IsDigit(WPARAM character) {
    return character >= '0' && character <= '9';
}
bool IsLetter(WPARAM character) {
    return std::iswalpha(static_cast<std::wint_t>(character)) != 0;
}

struct Selection {
    DWORD start = 0;
    DWORD end = 0;
};

Selection SelectionOf(HWND edit) {
    Selection selection;
    SendMessageA(edit, EM_GETSEL, reinterpret_cast<WPARAM>(&selection.start),
                 reinterpret_cast<LPARAM>(&selection.end));
    return selection;
}

std::string TextOf(HWND edit) {
    std::string text(static_cast<std::size_t>(GetWindowTextLengthA(edit)) + 1, '\0');
    text.resize(
        static_cast<std::size_t>(GetWindowTextA(edit, text.data(), static_cast<int>(text.size()))));
    return text;
}

// A point that is marked will be replaced.
bool HasPointOutsideSelection(HWND edit) {
    const Selection selection = SelectionOf(edit);
    DWORD place = 0;
    for (const char byte : TextOf(edit)) {
        const bool is_marked = place >= selection.start && place < selection.end;
        if (byte == '.' && !is_marked) return true;
        const bool begins_character = (static_cast<unsigned char>(byte) & 0xC0) != 0x80;
        place += begins_character;
    }
    return false;
}

bool IsAllowed(HWND edit, EditKind kind, WPARAM character) {
    switch (kind) {
        case EditKind::Letters:
            return IsLetter(character);
        case EditKind::SignedInteger:
            return IsDigit(character) ||
                   (character == '-' && TextOf(edit).find('-') == std::string::npos);
        case EditKind::Integer:
            return IsDigit(character);
        case EditKind::SignedDecimal:
            if (character == '-') return true;
            [[fallthrough]];
        case EditKind::Decimal:
            return IsDigit(character) || (character == '.' && !HasPointOutsideSelection(edit));
        case EditKind::Identifier:
            if (IsDigit(character)) return SelectionOf(edit).start != 0;
            return IsLetter(character) || character == '_';
        default:
            return true;
    }
}

}  // namespace

bool EditBoxCharAllowed(HWND edit, EditKind kind, WPARAM character) {
    if (IsAllowed(edit, kind, character)) return true;
    MessageBeep(static_cast<UINT>(-1));
    return false;
}
