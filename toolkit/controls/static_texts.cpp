#include "toolkit/controls/static_texts.h"

#include "foundation/number_text.h"
#include "platform/controls/controls.h"
#include "platform/desktop/shell.h"
#include "platform/drawing/device_context.h"
#include "platform/drawing/font.h"
#include "platform/system/resources.h"
#include "toolkit/resources/picture_ids.h"

namespace {

// Blue, lighter on a dark desktop.
COLORREF LinkColor() {
    const COLORREF face = GetSysColor(COLOR_BTNFACE);
    const int brightness =
        static_cast<int>((face & 0xff) + ((face >> 8) & 0xff) * 2 + ((face >> 16) & 0xff)) / 4;
    return brightness < 128 ? RGB(120, 170, 255) : RGB(0, 0, 255);
}

HFONT UnderlinedFont() {
    LOGFONT description;
    if (!GetObjectA(static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT)), description)) {
        return nullptr;
    }
    description.lfUnderline = true;
    return CreateFontIndirectA(description);
}

}  // namespace

bool CRV_ControlStaticText::CreateFromResource(HWND dialog, int id, const RECT& rect, int text_id) {
    return Create(dialog, id, rect, LoadString(text_id));
}

bool CRV_ControlStaticText::Create(HWND dialog, int id, const RECT& rect, const std::string& text) {
    return CreateControlWindow("STATIC", text, SS_LEFT, WS_EX_LEFT, dialog, id, rect);
}

int CRV_ControlStaticText::GetIntValue() const {
    return TextToInt(GetText());
}

CRV_ControlStaticLink::CRV_ControlStaticLink() : hand_(LoadCursorA(nullptr, CursorId::Link)) {}

bool CRV_ControlStaticLink::OnAttached() {
    SubclassWindow();
    return true;
}

LRESULT CRV_ControlStaticLink::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_PAINT: {
            if (wParam) {
                Paint(reinterpret_cast<HDC>(wParam));
                break;
            }
            PAINTSTRUCT paint;
            Paint(BeginPaint(GetHandle(), &paint));
            EndPaint(GetHandle(), &paint);
            break;
        }
        case WM_SETCURSOR:
            SetCursor(hand_);
            return TRUE;
        case WM_NCHITTEST:
            return HTCLIENT;
        case WM_LBUTTONDOWN:
            Click();
            return 0;
        default:
            break;
    }
    return CRV_Control::OnMessage(message, wParam, lParam);
}

void CRV_ControlStaticLink::Paint(HDC dc) const {
    RECT rect;
    GetClientRect(rect);
    FillRect(dc, rect, GetSysColorBrush(COLOR_BTNFACE));
    if (GetFocus() == GetHandle()) {
        DrawFocusRect(dc, rect);
        rect = {rect.left + 1, rect.top + 1, rect.right - 1, rect.bottom - 1};
    }
    const HFONT font = UnderlinedFont();
    const HGDIOBJ previous_font = SelectObject(dc, font);
    const COLORREF previous_color = SetTextColor(dc, LinkColor());
    const int previous_mode = SetBkMode(dc, TRANSPARENT);
    DrawTextA(dc, GetText(), rect, DT_NOPREFIX | DT_SINGLELINE);
    SetBkMode(dc, previous_mode);
    SetTextColor(dc, previous_color);
    SelectObject(dc, previous_font);
    DeleteObject(font);
}

void CRV_ControlStaticLink::Click() {
    if (target_.empty()) {
        click_event.Fire(this);
        if (IsAlive(this)) TellListener();
    } else {
        ShellOpen(target_);
    }
}

bool CRV_ControlTextViewBox::OnAttached() {
    StoreInWindow();
    return true;
}
