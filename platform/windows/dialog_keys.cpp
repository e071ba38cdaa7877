#include <QString>
#include <algorithm>

#include "platform/controls/controls.h"
#include "platform/windows/dialogs.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/window_record.h"

namespace {

bool IsUsable(const Window& window) {
    return (window.style & WS_VISIBLE) && window.enabled;
}

LRESULT CodeOf(HWND control) {
    return SendMessageA(control, WM_GETDLGCODE, 0, 0);
}

bool IsRadio(const Window& window) {
    return (CodeOf(window.handle) & DLGC_RADIOBUTTON) != 0;
}

bool IsChecked(HWND button) {
    return SendMessageA(button, BM_GETCHECK, 0, 0) == BST_CHECKED;
}

// The controls from the last one that starts a group to before the next one.
std::vector<HWND> GroupOf(const Window& control) {
    const Window* parent = FindWindowRecord(control.parent);
    if (!parent) return {};
    std::vector<HWND> group;
    bool found = false;
    for (const HWND sibling : parent->children) {
        const Window* window = FindWindowRecord(sibling);
        if (!window) continue;
        if (window->style & WS_GROUP) {
            if (found) break;
            group.clear();
        }
        group.push_back(sibling);
        found = found || sibling == control.handle;
    }
    return group;
}

// Of several options only the chosen one is stopped at.
bool IsPassedOver(const Window& window) {
    if (!IsRadio(window) || IsChecked(window.handle)) return false;
    const auto group = GroupOf(window);
    return std::any_of(group.begin(), group.end(), [](HWND other) {
        const Window* record = FindWindowRecord(other);
        return record && IsRadio(*record) && IsChecked(other);
    });
}

struct TabPlace {
    HWND window = nullptr;
    bool stop = false;
};

// All controls in the order of Tab, those inside of sections among them.
void CollectPlaces(const Window& parent, bool usable, std::vector<TabPlace>& places) {
    for (const HWND child : parent.children) {
        const Window* window = FindWindowRecord(child);
        if (!window) continue;
        const bool child_usable = usable && IsUsable(*window);
        const bool is_section = window->dialog || (window->extended_style & WS_EX_CONTROLPARENT);
        const bool stop =
            child_usable && !is_section && (window->style & WS_TABSTOP) && !IsPassedOver(*window);
        places.push_back({child, stop});
        CollectPlaces(*window, child_usable, places);
    }
}

void MoveToNext(HWND dialog, bool previous) {
    if (const HWND next = GetNextDlgTabItem(dialog, GetFocus(), previous)) FocusByKey(next);
}

// Gives the button the focus first, so that the field left behind is read before the button acts.
// When that raised a question to the user, the button doesn't act.
void PressButton(HWND dialog, HWND button, int id) {
    if (!button) {
        SendMessageA(dialog, WM_COMMAND, MAKEWPARAM(id, BN_CLICKED), 0);
        return;
    }
    if (!IsWindowEnabled(button)) return;
    const unsigned loops = LoopCount();
    SetFocus(button);
    if (!IsWindow(button) || LoopCount() != loops) return;
    SendMessageA(button, BM_CLICK, 0, 0);
}

void PressDefault(HWND dialog, HWND focus, LRESULT code) {
    const bool on_push_button = (code & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON)) != 0;
    if (on_push_button) {
        PressButton(dialog, focus, GetDlgCtrlID(focus));
        return;
    }
    const Window* window = FindWindowRecord(dialog);
    const int chosen = window && window->dialog ? window->dialog->default_button : 0;
    const int id = chosen ? chosen : IDOK;
    PressButton(dialog, GetDlgItem(dialog, id), id);
}

void Cancel(HWND dialog) {
    const HWND button = GetDlgItem(dialog, IDCANCEL);
    if (button && !IsWindowEnabled(button)) return;
    SendMessageA(dialog, WM_COMMAND, MAKEWPARAM(IDCANCEL, BN_CLICKED),
                 reinterpret_cast<LPARAM>(button));
}

void MoveInGroup(HWND dialog, HWND focus, bool previous) {
    const HWND next = GetNextDlgGroupItem(dialog, focus, previous);
    if (!next || next == focus) return;
    FocusByKey(next);
    const Window* window = FindWindowRecord(next);
    if (window && IsRadio(*window)) SendMessageA(next, BM_CLICK, 0, 0);
}

bool HandleKey(HWND dialog, const MSG& message) {
    const HWND focus = message.hwnd;
    const auto key = static_cast<int>(message.wParam);
    const LRESULT code =
        SendMessageA(focus, WM_GETDLGCODE, message.wParam, reinterpret_cast<LPARAM>(&message));
    if (code & DLGC_WANTALLKEYS) return false;
    // A panel without a focused control may have a use for its keys itself.
    const Window* const window = FindWindowRecord(dialog);
    const bool is_panel = window && window->dialog && !window->dialog->modal;
    if (is_panel && focus == dialog && key != VK_TAB) return false;
    switch (key) {
        case VK_TAB:
            if ((code & DLGC_WANTTAB) || GetKeyState(VK_CONTROL) < 0) return false;
            MoveToNext(dialog, GetKeyState(VK_SHIFT) < 0);
            return true;
        case VK_LEFT:
        case VK_UP:
        case VK_RIGHT:
        case VK_DOWN:
            if (code & DLGC_WANTARROWS) return false;
            MoveInGroup(dialog, focus, key == VK_LEFT || key == VK_UP);
            return true;
        case VK_RETURN: {
            // Held down, it doesn't answer the next question, too.
            if ((message.lParam & KEY_WAS_DOWN) == 0) PressDefault(dialog, focus, code);
            return true;
        }
        case VK_ESCAPE:
            Cancel(dialog);
            return true;
        default:
            return false;
    }
}

// The letter behind a single "&"; 0 when there is none.
char32_t ShortcutOf(const Window& window) {
    const auto text = QString::fromUtf8(window.text).toUcs4();
    for (qsizetype index = 0; index + 1 < text.size(); ++index) {
        if (text[index] != U'&') continue;
        if (text[index + 1] != U'&') return QChar::toCaseFolded(text[index + 1]);
        ++index;
    }
    return 0;
}

HWND FindByShortcut(HWND dialog, char32_t letter) {
    const Window* window = FindWindowRecord(dialog);
    if (!window) return nullptr;
    std::vector<TabPlace> places;
    CollectPlaces(*window, true, places);
    const auto focus = std::find_if(places.begin(), places.end(), [](const TabPlace& place) {
        return place.window == GetFocus();
    });
    if (focus != places.end()) std::rotate(places.begin(), focus + 1, places.end());
    for (const TabPlace& place : places) {
        const Window* control = FindWindowRecord(place.window);
        const bool has_label = (CodeOf(place.window) & (DLGC_BUTTON | DLGC_STATIC)) != 0;
        if (control && has_label && IsWindowVisible(place.window) && !IsBlocked(place.window) &&
            ShortcutOf(*control) == letter) {
            return place.window;
        }
    }
    return nullptr;
}

bool HandleShortcut(HWND dialog, const MSG& message) {
    if (message.message == WM_CHAR &&
        (CodeOf(message.hwnd) & (DLGC_WANTCHARS | DLGC_WANTALLKEYS))) {
        return false;
    }
    if (message.wParam <= VK_SPACE) return false;
    const HWND control =
        FindByShortcut(dialog, QChar::toCaseFolded(static_cast<char32_t>(message.wParam)));
    if (!control) return false;
    const LRESULT code = CodeOf(control);
    if (code & DLGC_BUTTON) {
        PressButton(GetParent(control), control, GetDlgCtrlID(control));
    } else if (const HWND next = GetNextDlgTabItem(dialog, control, FALSE)) {
        FocusByKey(next);
    }
    return true;
}

}  // namespace

HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous) {
    const Window* window = FindWindowRecord(dialog);
    if (!window) return nullptr;
    std::vector<TabPlace> places;
    CollectPlaces(*window, true, places);
    if (previous) std::reverse(places.begin(), places.end());
    // The edit part of a combo box stands for the box.
    const auto here = std::find_if(places.begin(), places.end(),
                                   [&](const TabPlace& place) { return place.window == control; });
    if (here != places.end()) std::rotate(places.begin(), here + 1, places.end());
    const HWND around = GetParent(control);
    for (const TabPlace& place : places) {
        if (place.stop && place.window != control && place.window != around) return place.window;
    }
    return control;
}

HWND GetNextDlgGroupItem(HWND, HWND control, BOOL previous) {
    const Window* window = FindWindowRecord(control);
    if (!window) return nullptr;
    auto group = GroupOf(*window);
    if (previous) std::reverse(group.begin(), group.end());
    const auto here = std::find(group.begin(), group.end(), control);
    if (here == group.end()) return control;
    std::rotate(group.begin(), here + 1, group.end());
    const LRESULT kind = CodeOf(control) & (DLGC_BUTTON | DLGC_RADIOBUTTON);
    for (const HWND candidate : group) {
        const Window* record = FindWindowRecord(candidate);
        if (!record || !IsUsable(*record) || kind == 0) continue;
        if ((CodeOf(candidate) & (DLGC_BUTTON | DLGC_RADIOBUTTON | DLGC_STATIC)) == kind) {
            return candidate;
        }
    }
    return control;
}

BOOL IsDialogMessageA(HWND dialog, MSG* message) {
    if (!IsWindow(dialog) || !message->hwnd) return FALSE;
    if (message->hwnd != dialog && !IsChild(dialog, message->hwnd)) return FALSE;
    if (message->message == WM_KEYDOWN && HandleKey(dialog, *message)) return TRUE;
    const bool is_character = message->message == WM_CHAR || message->message == WM_SYSCHAR;
    if (is_character && HandleShortcut(dialog, *message)) return TRUE;
    TranslateMessage(message);
    DispatchMessageA(message);
    return TRUE;
}
