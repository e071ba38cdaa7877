#include <QKeyEvent>
#include <vector>

#include "platform/controls/menu.h"
#include "platform/windows/handle_table.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/window_record.h"

namespace {

HandleTable<HACCEL, std::vector<ACCEL>>& Tables() {
    static HandleTable<HACCEL, std::vector<ACCEL>> tables;
    return tables;
}

bool IsDown(int key) {
    return GetKeyState(key) < 0;
}

BYTE HeldModifiers() {
    int held = 0;
    if (IsDown(VK_SHIFT)) held |= FSHIFT;
    if (IsDown(VK_CONTROL)) held |= FCONTROL;
    if (IsDown(VK_MENU)) held |= FALT;
    return static_cast<BYTE>(held);
}

bool Stands(const ACCEL& entry, const MSG& message) {
    if (!(entry.fVirt & FVIRTKEY)) {
        const bool character = message.message == WM_CHAR || message.message == WM_SYSCHAR;
        return character && message.wParam == entry.key;
    }
    const bool key_down = message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN;
    return key_down && message.wParam == entry.key &&
           (entry.fVirt & (FSHIFT | FCONTROL | FALT)) == HeldModifiers();
}

bool IsGrayed(HWND window, UINT command) {
    const HMENU menu = GetMenu(window);
    MENUITEMINFO item;
    item.fMask = MIIM_STATE;
    return menu && GetMenuItemInfo(menu, command, false, item) && (item.fState & MFS_GRAYED);
}

}  // namespace

HACCEL CreateAcceleratorTableA(const ACCEL* entries, int count) {
    if (!entries || count <= 0) return nullptr;
    return Tables().Add({entries, entries + count});
}

BOOL DestroyAcceleratorTable(HACCEL table) {
    return Tables().Remove(table);
}

BOOL TranslateAcceleratorA(HWND window, HACCEL table, MSG* message) {
    const std::vector<ACCEL>* entries = Tables().Find(table);
    if (!entries || !IsWindowEnabled(window) || !message) return FALSE;
    for (const ACCEL& entry : *entries) {
        if (!Stands(entry, *message)) continue;
        const bool is_held = (message->lParam & KEY_WAS_DOWN) != 0;
        if ((entry.repeats || !is_held) && !IsGrayed(window, entry.cmd)) {
            SendMessageA(window, WM_COMMAND, MAKEWPARAM(entry.cmd, 1), 0);
        }
        return TRUE;
    }
    return FALSE;
}
