#include "toolkit/thread_windows.h"

namespace {

BOOL DisableWindowCallback(HWND window, LPARAM list) {
    if (!IsWindowEnabled(window)) return TRUE;
    EnableWindow(window, FALSE);
    reinterpret_cast<std::vector<HWND>*>(list)->push_back(window);
    return TRUE;
}

}  // namespace

ThreadWindowsDisabler::ThreadWindowsDisabler(HWND owner) {
    if (owner == nullptr) return;
    EnumThreadWindows(GetWindowThreadProcessId(owner, nullptr), DisableWindowCallback,
                      reinterpret_cast<LPARAM>(&disabled_));
}

ThreadWindowsDisabler::~ThreadWindowsDisabler() {
    for (const HWND window : disabled_)
        if (IsWindow(window)) EnableWindow(window, TRUE);
}
