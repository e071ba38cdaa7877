#include "toolkit/windows/thread_windows.h"

namespace {

BOOL CollectEnabledWindow(HWND window, LPARAM list) {
    if (IsWindowEnabled(window)) reinterpret_cast<std::vector<HWND>*>(list)->push_back(window);
    return TRUE;
}

}  // namespace

ThreadWindowsDisabler::ThreadWindowsDisabler(HWND owner, Windows which) {
    if (owner == nullptr) return;
    EnumThreadWindows(GetWindowThreadProcessId(owner, nullptr), CollectEnabledWindow,
                      reinterpret_cast<LPARAM>(&disabled_));
    if (which == Windows::OwnedByOwner) {
        std::erase_if(disabled_, [owner](HWND window) { return GetParent(window) != owner; });
    }
    for (const HWND window : disabled_) EnableWindow(window, FALSE);
}

ThreadWindowsDisabler::~ThreadWindowsDisabler() {
    for (const HWND window : disabled_)
        if (IsWindow(window)) EnableWindow(window, TRUE);
}
