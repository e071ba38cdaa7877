#include "toolkit/controls/edit_kind.h"

#include <algorithm>
#include <cwctype>
#include <string>

#include "foundation/number_text.h"
#include "platform/controls/controls.h"
#include "platform/system/text_encoding.h"

namespace {

bool IsDigit(WPARAM character) {
    return character >= '0' && character <= '9';
}
bool IsLetter(WPARAM character) {
    return std::iswalpha(static_cast<std::wint_t>(character)) != 0;
}
bool IsPoint(char byte) {
    return byte == '.' || byte == ',';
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
        if (IsPoint(byte) && !is_marked) return true;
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

bool EditBoxTakeComma(HWND edit, EditKind kind, WPARAM character) {
    if (character != ',' || (kind != EditKind::Decimal && kind != EditKind::SignedDecimal))
        return false;
    if (EditBoxCharAllowed(edit, kind, '.'))
        SendMessageA(edit, EM_REPLACESEL, TRUE, reinterpret_cast<LPARAM>("."));
    return true;
}

double DecimalFromText(std::string text) {
    const std::size_t last = text.find_last_of(".,");
    if (last == std::string::npos || text.find(',') == std::string::npos) return TextToDouble(text);
    // What stands more than once parts thousands, and so does what stands before the other.
    const bool is_point = text.find(text[last]) == last;
    if (is_point) text[last] = '\n';
    std::erase_if(text, IsPoint);
    std::ranges::replace(text, '\n', '.');
    return TextToDouble(text);
}

bool IsDecimalText(std::string_view text) {
    if (text.starts_with('-')) text.remove_prefix(1);
    return text.find_first_of("0123456789") != std::string_view::npos &&
           text.find_first_not_of("0123456789., ") == std::string_view::npos;
}
