#include "toolkit/controls/number_box.h"

#include <algorithm>
#include <cstdarg>
#include <cstdint>
#include <utility>

#include "foundation/number_text.h"
#include "foundation/string_buffer.h"
#include "platform/controls/controls.h"
#include "platform/windows/dialogs.h"

namespace {

constexpr int kArrowWidth = 16;

bool IsControlDown() {
    return GetKeyState(VK_LCONTROL) < 0 || GetKeyState(VK_RCONTROL) < 0;
}

// The next one that is typed into, or this one when there is no other. A button would be pressed by
// the next key, and a list would choose something else.
HWND NextTextField(HWND field) {
    const HWND dialog = GetAncestor(field, GA_ROOT);
    const HWND first = GetNextDlgTabItem(dialog, field, FALSE);
    HWND next = first;
    while ((SendMessageA(next, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL) == 0) {
        next = GetNextDlgTabItem(dialog, next, FALSE);
        if (next == first) return field;
    }
    return next;
}

}  // namespace

bool CRV_ControlLittleArrows::CreateArrows(const CRV_ControlEditBox& box) {
    if (!CreateControlWindow("msctls_updown32", "", UDS_ALIGNRIGHT, WS_EX_LEFT, box.GetHandle(), 0,
                             {0, 0, kArrowWidth, box.GetHeight()})) {
        return false;
    }
    Place(box);
    SendMessageA(GetHandle(), UDM_SETRANGE, 0, MAKELPARAM(32000, 0));
    return true;
}

void CRV_ControlLittleArrows::Place(const CRV_ControlEditBox& box) {
    Move(box.GetWidth() - kArrowWidth, 0);
    Resize(kArrowWidth, box.GetHeight());
}

CRV_ControlEditBox::~CRV_ControlEditBox() = default;

bool CRV_ControlEditBox::Create(HWND dialog, int id, const RECT& rect, const std::string& text) {
    return CreateWithStyle(dialog, id, rect, 0) && SetText(text);
}

bool CRV_ControlEditBox::CreateWithStyle(HWND dialog, int id, const RECT& rect, DWORD style) {
    return CreateControlWindow("EDIT", "", style | WS_BORDER | WS_TABSTOP, WS_EX_CLIENTEDGE, dialog,
                               id, rect);
}

bool CRV_ControlEditBox::DestroyWindow() {
    arrows_.reset();
    return CRV_Control::DestroyWindow();
}

bool CRV_ControlEditBox::OnAttached() {
    StoreInWindow();
    return true;
}

void CRV_ControlEditBox::SetKind(EditKind kind) {
    kind_ = kind;
    SubclassWindow();
}

void CRV_ControlEditBox::SetLengthLimit(int characters) {
    SendMessageA(GetHandle(), EM_SETLIMITTEXT, static_cast<WPARAM>(characters), 0);
}

void CRV_ControlEditBox::SelectAll() {
    SendMessageA(GetHandle(), EM_SETSEL, 0, -1);
}

bool CRV_ControlEditBox::SetSpinRange(double minimum, double maximum, double step) {
    minimum_ = minimum;
    maximum_ = maximum;
    step_ = step;
    arrows_ = std::make_unique<CRV_ControlLittleArrows>();
    return arrows_->CreateArrows(*this);
}

bool CRV_ControlEditBox::HasFocus() const {
    return GetHandle() != nullptr && GetFocus() == GetHandle();
}

void CRV_ControlEditBox::StepValue(int direction) {
    // Without the keys, what the listener knows of may be long gone.
    if (!HasFocus()) told_text_ = GetText();
    switch (kind_) {
        case EditKind::SignedInteger:
        case EditKind::Integer: {
            int value = 0;
            if (!ReadInt(value)) break;
            const std::int64_t next =
                std::int64_t{value} + std::int64_t{direction} * static_cast<int>(step_);
            SetTextInt(static_cast<int>(
                direction > 0 ? std::min<std::int64_t>(next, static_cast<int>(maximum_))
                              : std::max<std::int64_t>(next, static_cast<int>(minimum_))));
            break;
        }
        case EditKind::SignedDecimal:
        case EditKind::Decimal: {
            const double next = GetDoubleValue() + direction * step_;
            SetDoubleText(decimals_,
                          direction > 0 ? std::min(next, maximum_) : std::max(next, minimum_));
            break;
        }
        default:
            break;
    }
    const HWND window = GetHandle();
    change_event.Fire(direction);
    if (FromWindow(window) == this) TellIfTyped();
}

void CRV_ControlEditBox::EndSteps() {
    if (std::exchange(arrow_held_, false)) arrow_let_go_event.Fire(this);
}

void CRV_ControlEditBox::ShowText(const std::string& text) {
    const bool focused = HasFocus();
    const std::string shown = GetText();
    if (focused && shown != told_text_) return;
    told_text_ = text;
    if (shown == text) return;
    SetText(text);
    if (focused) SelectAll();
}

void CRV_ControlEditBox::DropTyped() {
    SetText(told_text_);
}

void CRV_ControlEditBox::HandleNotice(const ControlNotice& notice) {
    if (notice.message != WM_COMMAND) return;
    if (notice.code == EN_SETFOCUS) told_text_ = GetText();
    if (notice.code == EN_KILLFOCUS) TellIfTyped();
}

void CRV_ControlEditBox::TellIfTyped() {
    const HWND window = GetHandle();
    if (GetText() == told_text_) return;
    told_text_ = GetText();
    TellListener();
    // The listener may have written the text in its own way.
    if (FromWindow(window) == this) told_text_ = GetText();
}

bool CRV_ControlEditBox::ReadInt(int& value) const {
    const std::string text = GetText();
    if (text.empty()) return false;
    value = TextToInt(text);
    return true;
}

bool CRV_ControlEditBox::ReadDouble(double& value) const {
    const std::string text = GetText();
    if (!text.empty()) value = DecimalFromText(text);
    return true;
}

int CRV_ControlEditBox::GetIntValue() const {
    int value = 0;
    ReadInt(value);
    return value;
}

double CRV_ControlEditBox::GetDoubleValue() const {
    double value = 0.0;
    ReadDouble(value);
    return value;
}

bool CRV_ControlEditBox::SetTextFormat(bool redraw, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const std::string text = FormatTextArguments(format, arguments);
    va_end(arguments);
    if (!SetWindowTextA(GetHandle(), text.c_str())) return false;
    if (redraw) Update();
    return true;
}

bool CRV_ControlEditBox::SetDoubleText(int decimals, double value) {
    constexpr int kUsualDecimals = 6;
    return SetText(FixedToText(value, decimals == 0 ? kUsualDecimals : decimals));
}

LRESULT CRV_ControlEditBox::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const HWND window = GetHandle();
    if (message == WM_KILLFOCUS || message == WM_LBUTTONDOWN || message == WM_CHAR ||
        (message == WM_KEYDOWN && wParam != VK_CONTROL && wParam != VK_SHIFT))
        untouched_ = false;
    switch (message) {
        case WM_NOTIFY: {
            const auto& notice = *reinterpret_cast<const NMUPDOWN*>(lParam);
            if (notice.hdr.code != UDN_DELTAPOS) break;
            arrow_held_ = true;
            // What is typed next is meant for this field.
            if (!HasFocus()) SetFocus(window);
            if (FromWindow(window) != this) return 0;
            StepValue(notice.iDelta < 1 ? -1 : 1);
            if (FromWindow(window) != this) return 0;
            SelectAll();
            break;
        }
        case WM_GETDLGCODE: {
            // Escape stays with the dialog, and Enter when the field has no use for it.
            const LRESULT code = CRV_Control::OnMessage(message, wParam, lParam);
            const bool is_dialogs =
                wParam == VK_ESCAPE || (wParam == VK_RETURN && !commit_on_enter_);
            return is_dialogs ? code : code | DLGC_WANTALLKEYS;
        }
        case WM_VSCROLL:
            if (LOWORD(wParam) != SB_ENDSCROLL) break;
            EndSteps();
            return 0;
        case WM_KEYDOWN:
            if (!IsLeftBy(wParam)) break;
            if (wParam == VK_RETURN) {
                enter_event.Fire(this);
                if (FromWindow(window) == this && HasFocus()) GoToNextText();
                return 0;
            }
            // At once: the next key may wait already, and is meant for the next field.
            SendMessageA(GetParentWindow(), WM_NEXTDLGCTL,
                         wParam == VK_TAB && GetKeyState(VK_SHIFT) < 0 ? 1 : 0, 0);
            return 0;
        case WM_CHAR:
            if (wParam == VK_TAB || SwallowsCharacter(wParam)) return 0;
            break;
        case WM_SIZE:
            if (arrows_) arrows_->Place(*this);
            break;
        default:
            break;
    }
    return CRV_Control::OnMessage(message, wParam, lParam);
}

void CRV_ControlEditBox::GoToNextText() {
    const HWND window = GetHandle();
    const HWND next = NextTextField(window);
    if (next != window) {
        SendMessageA(GetParentWindow(), WM_NEXTDLGCTL, reinterpret_cast<WPARAM>(next), TRUE);
        if (auto* field = dynamic_cast<CRV_ControlEditBox*>(FromWindow(next)))
            field->untouched_ = true;
        return;
    }
    TellIfTyped();
    if (FromWindow(window) == this) SelectAll();
}

bool CRV_ControlEditBox::IsLeftBy(WPARAM key) const {
    return key == VK_TAB ? kind_ != EditKind::Unfiltered : key == VK_RETURN && commit_on_enter_;
}

bool CRV_ControlEditBox::SwallowsCharacter(WPARAM character) const {
    if (character == '\r') return true;
    if (kind_ == EditKind::Unfiltered || IsControlDown()) return false;
    if (character == VK_BACK || character == '\r' || character == '\n') return false;
    return EditBoxTakeComma(GetHandle(), kind_, character) ||
           !EditBoxCharAllowed(GetHandle(), kind_, character);
}
