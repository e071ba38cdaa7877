#include "toolkit/controls/scroll_bar.h"

#include <algorithm>
#include <cstdint>

#include "platform/controls/controls.h"

bool CRV_ControlScrollBar::CreateFromResource(HWND dialog, int id, const RECT& rect,
                                              int direction) {
    const bool vertical = (direction & kScrollBarVertical) && !(direction & kScrollBarHorizontal);
    return CreateControlWindow("SCROLLBAR", "", vertical ? SBS_VERT : SBS_HORZ, WS_EX_LEFT, dialog,
                               id, rect);
}

bool CRV_ControlScrollBar::OnAttached() {
    StoreInWindow();
    return true;
}

void CRV_ControlScrollBar::SetRange(int maximum) {
    SCROLLINFO info;
    info.fMask = SIF_RANGE;
    info.nMax = maximum;
    SetScrollInfo(GetHandle(), SB_CTL, &info, TRUE);
}

bool CRV_ControlScrollBar::GetRange(int& minimum, int& maximum) const {
    SCROLLINFO info;
    info.fMask = SIF_RANGE;
    if (!GetScrollInfo(GetHandle(), SB_CTL, &info)) return false;
    minimum = info.nMin;
    maximum = info.nMax;
    return true;
}

bool CRV_ControlScrollBar::SetPositionEx(int position, bool redraw) {
    int minimum = 0;
    int maximum = 0;
    if (!GetRange(minimum, maximum) || position < minimum || position > maximum) return false;
    SCROLLINFO info;
    info.fMask = SIF_POS;
    info.nPos = position;
    SetScrollInfo(GetHandle(), SB_CTL, &info, redraw);
    return true;
}

int CRV_ControlScrollBar::GetPosition() const {
    SCROLLINFO info;
    info.fMask = SIF_POS;
    return GetScrollInfo(GetHandle(), SB_CTL, &info) ? info.nPos : 0;
}

int CRV_ControlScrollBar::ScrollBy(int delta) {
    int minimum = 0;
    int maximum = 0;
    if (!GetRange(minimum, maximum)) return 0;
    const int position = GetPosition();
    const auto target = static_cast<int>(
        std::clamp<std::int64_t>(std::int64_t{position} + delta, minimum, maximum));
    SetPosition(target);
    return target - position;
}

void CRV_ControlScrollBar::SetPageDivisor(int divisor) {
    page_divisor_ = std::max(divisor, 1);
}

int CRV_ControlScrollBar::DeltaOf(int request) const {
    switch (request) {
        case SB_LINEUP:
            return -line_step_;
        case SB_LINEDOWN:
            return line_step_;
        case SB_PAGEUP:
            return -(GetHeight() / page_divisor_);
        case SB_PAGEDOWN:
            return GetHeight() / page_divisor_;
        default: {
            SCROLLINFO info;
            info.fMask = SIF_TRACKPOS;
            return GetScrollInfo(GetHandle(), SB_CTL, &info) ? info.nTrackPos - GetPosition() : 0;
        }
    }
}

bool CRV_ControlScrollBar::HandleScrollRequest(WPARAM request) {
    const int code = LOWORD(request);
    if (code > SB_THUMBTRACK) return false;
    const int delta = DeltaOf(code);
    if (delta != 0 && ScrollBy(delta) != 0) {
        change_event.Fire(GetPosition());
        if (IsAlive(this)) TellListener();
    }
    return true;
}
