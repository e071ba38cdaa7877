#include "toolkit/controls/status_bar.h"

#include <array>

#include "platform/controls/controls.h"

namespace {

constexpr int kId = 12340;

}  // namespace

bool CRV_VexoControlStatusBar::CreateIn(HWND main_window) {
    if (GetHandle()) return false;
    window_ = CreateWindowExA(0, "msctls_statusbar32", "", WS_CHILD | WS_VISIBLE | SBARS_SIZEGRIP,
                              -100, -100, 10, 10, main_window, ChildId(kId), nullptr, nullptr);
    if (!window_) return false;
    parent_window_ = main_window;
    id_ = kId;
    const std::array edges{200, 400, 600, -1};
    SendMessageA(window_, SB_SETPARTS, edges.size(), reinterpret_cast<LPARAM>(edges.data()));
    return true;
}

void CRV_VexoControlStatusBar::FollowWindow() {
    SendMessageA(window_, WM_SIZE, SIZE_RESTORED, 0);
}

void CRV_VexoControlStatusBar::SetPartText(int part, const std::string& text) {
    SendMessageA(window_, SB_SETTEXTA, static_cast<WPARAM>(part),
                 reinterpret_cast<LPARAM>(text.c_str()));
}
