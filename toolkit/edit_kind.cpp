#include "toolkit/edit_kind.h"

#include <cwctype>
#include <string>

#include "platform/controls/controls.h"
#include "platform/system/text_encoding.h"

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

// A point that is marked will be replaced.
bool HasPointOutsideSelection(HWND edit) {
    const Selection selection = SelectionOf(edit);
    DWORD place = 0;
    for (const char byte : WindowText(edit)) {
        const bool is_marked = place >= selection.start && place < selection.end;
        if (byte == '.' && !is_marked) return true;
        if (!ContinuesCharacter(byte)) ++place;
    }
    return false;
}

bool IsAllowed(HWND edit, EditKind kind, WPARAM character) {
    switch (kind) {
        case EditKind::Letters:
            return IsLetter(character);
        case EditKind::SignedInteger:
            return IsDigit(character) ||
                   (character == '-' && WindowText(edit).find('-') == std::string::npos);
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
