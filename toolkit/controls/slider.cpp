#include "toolkit/controls/slider.h"

#include "platform/controls/controls.h"

bool CRV_ControlSlider::Create(HWND dialog, int id, const RECT& rect, const std::string& caption) {
    return CreateControlWindow("msctls_trackbar32", caption, TBS_NOTICKS | WS_TABSTOP, WS_EX_LEFT,
                               dialog, id, rect);
}

void CRV_ControlSlider::SetRange(int minimum, int maximum) {
    SendMessageA(GetHandle(), TBM_SETRANGEMIN, FALSE, minimum);
    SendMessageA(GetHandle(), TBM_SETRANGEMAX, TRUE, maximum);
}

void CRV_ControlSlider::SetValue(int value) {
    SendMessageA(GetHandle(), TBM_SETPOS, TRUE, value);
    told_value_ = GetValue();
}

int CRV_ControlSlider::GetValue() const {
    return static_cast<int>(SendMessageA(GetHandle(), TBM_GETPOS, 0, 0));
}

void CRV_ControlSlider::HandleNotice(const ControlNotice& notice) {
    if (notice.message != WM_HSCROLL && notice.message != WM_VSCROLL) return;
    if (GetValue() == told_value_) return;
    told_value_ = GetValue();
    TellListener();
}

bool CRV_ControlProgressBar::Create(HWND dialog, int id, const RECT& rect,
                                    const std::string& caption) {
    return CreateControlWindow("msctls_progress32", caption, 0, WS_EX_LEFT, dialog, id, rect);
}

void CRV_ControlProgressBar::SetRange(int minimum, int maximum) {
    SendMessageA(GetHandle(), PBM_SETRANGE32, static_cast<WPARAM>(minimum), maximum);
}

void CRV_ControlProgressBar::SetValue(int value) {
    SendMessageA(GetHandle(), PBM_SETPOS, static_cast<WPARAM>(value), 0);
}
