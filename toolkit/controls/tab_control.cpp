#include "toolkit/controls/tab_control.h"

#include "platform/controls/controls.h"

CRV_ControlTab::CRV_ControlTab() {
    InitCommonControlsEx(ICC_TAB_CLASSES);
}

int CRV_ControlTab::AddPage(HWND page, const std::string& title) {
    TCITEMA item;
    item.mask = TCIF_TEXT | TCIF_PARAM;
    item.pszText = const_cast<char*>(title.c_str());
    item.lParam = reinterpret_cast<LPARAM>(page);
    const auto index = static_cast<int>(SendMessageA(GetHandle(), TCM_INSERTITEMA,
                                                     static_cast<WPARAM>(GetPageCount()),
                                                     reinterpret_cast<LPARAM>(&item)));
    if (index < 0) return -1;
    SetParent(page, GetHandle());
    RECT tab;
    SendMessageA(GetHandle(), TCM_GETITEMRECT, 0, reinterpret_cast<LPARAM>(&tab));
    SetWindowPos(page, nullptr, tab.left, tab.bottom + 1, 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    SelectPage(0);
    return index;
}

bool CRV_ControlTab::SelectPage(int index) {
    for (int each = 0; each < GetPageCount(); ++each) {
        if (each != index) ShowWindow(GetPage(each), SW_HIDE);
    }
    ShowWindow(GetPage(index), SW_SHOW);
    if (GetSelectedPage() != index) {
        SendMessageA(GetHandle(), TCM_SETCURSEL, static_cast<WPARAM>(index), 0);
    }
    selection_event.Fire(*this);
    return true;
}

void CRV_ControlTab::HandleNotice(const ControlNotice& notice) {
    if (notice.message != WM_NOTIFY || notice.code != static_cast<int>(TCN_SELCHANGE)) return;
    SelectPage(GetSelectedPage());
    if (IsAlive(this)) TellListener();
}

int CRV_ControlTab::GetSelectedPage() const {
    return static_cast<int>(SendMessageA(GetHandle(), TCM_GETCURSEL, 0, 0));
}

int CRV_ControlTab::GetPageCount() const {
    return static_cast<int>(SendMessageA(GetHandle(), TCM_GETITEMCOUNT, 0, 0));
}

HWND CRV_ControlTab::GetPage(int index) const {
    TCITEMA item;
    item.mask = TCIF_PARAM;
    SendMessageA(GetHandle(), TCM_GETITEMA, static_cast<WPARAM>(index),
                 reinterpret_cast<LPARAM>(&item));
    return reinterpret_cast<HWND>(item.lParam);
}
