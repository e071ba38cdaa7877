/*
 * Makes the button kinds out of the system's BUTTON class; style bits tell most of them apart.
 * Plain buttons and check boxes leave their messages to the system and hear of clicks through the
 * notices of the dialog. StepButton and the menu button subclass their window once attached, so
 * they see each message first and can swallow it. A press of the menu button runs from OnMessage
 * to DropMenu, then to its two events and the listener.
 */
#include "toolkit/controls/buttons.h"

#include <utility>

#include "platform/controls/controls.h"
#include "platform/drawing/device_context.h"
#include "platform/system/resources.h"

// The number is kept even when loading fails, but the null icon makes the next call with it try
// again. The button gets the new icon, or null, before the old one is destroyed, so it never holds
// a dead handle.
bool ButtonIcon::Show(HWND button, int icon_id) {
    if (icon_ && icon_id == icon_id_) return true;
    icon_id_ = icon_id;
    const HICON previous = std::exchange(icon_, LoadIcon(icon_id));
    SendMessageA(button, BM_SETIMAGE, IMAGE_ICON, reinterpret_cast<LPARAM>(icon_));
    DestroyIcon(previous);
    return icon_ != nullptr;
}

bool CRV_ControlButton::CreateFromResource(HWND dialog, int id, const RECT& rect, int caption_id) {
    return Create(dialog, id, rect, LoadString(caption_id));
}

bool CRV_ControlButton::Create(HWND dialog, int id, const RECT& rect, const std::string& caption) {
    return CreateControlWindow("BUTTON", caption, WS_TABSTOP, WS_EX_LEFT, dialog, id, rect);
}

bool IconButton::DrawOwn(const DRAWITEMSTRUCT& item) {
    constexpr int kIconSize = 16;
    // Loaded at the first drawing; after a failure each later drawing tries again.
    if (icon_ == nullptr) icon_ = LoadIcon(icon_id_);
    const bool pressed = (item.itemState & ODS_SELECTED) != 0;
    FillRect(item.hDC, item.rcItem, GetSysColorBrush(pressed ? COLOR_BTNSHADOW : COLOR_BTNFACE));
    // Centres the icon: in a button from 0 to 24, (0 + 24 - 16) / 2 puts it at 4.
    DrawIconEx(item.hDC, (item.rcItem.left + item.rcItem.right - kIconSize) / 2,
               (item.rcItem.top + item.rcItem.bottom - kIconSize) / 2, icon_, kIconSize, kIconSize);
    return true;
}

bool CRV_ControlCheckBox::CreateFromResource(HWND dialog, int id, const RECT& rect,
                                             int caption_id) {
    return Create(dialog, id, rect, LoadString(caption_id));
}

bool CRV_ControlCheckBox::Create(HWND dialog, int id, const RECT& rect,
                                 const std::string& caption) {
    return CreateControlWindow("BUTTON", caption, BS_AUTOCHECKBOX | WS_TABSTOP, WS_EX_LEFT, dialog,
                               id, rect);
}

bool CRV_ControlCheckBox::IsChecked() const {
    // The third state counts as not checked.
    return SendMessageA(GetHandle(), BM_GETCHECK, 0, 0) == BST_CHECKED;
}

void CRV_ControlCheckBox::SetChecked(bool checked) {
    SendMessageA(GetHandle(), BM_SETCHECK, checked ? BST_CHECKED : BST_UNCHECKED, 0);
}

void CRV_ControlCheckBox::SetMixed() {
    SendMessageA(GetHandle(), BM_SETCHECK, BST_INDETERMINATE, 0);
}

bool CRV_ControlGroupBox::Create(HWND dialog, int id, const RECT& rect,
                                 const std::string& caption) {
    return CreateControlWindow("BUTTON", caption, BS_GROUPBOX, WS_EX_LEFT, dialog, id, rect);
}

bool StepButton::OnAttached() {
    SubclassWindow();
    return true;
}

LRESULT StepButton::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // The second press of a double click comes as this message. Swallowed, it can't push the
    // button down again, so no second click follows.
    if (message == WM_LBUTTONDBLCLK) return 0;
    return CRV_ControlButton::OnMessage(message, wParam, lParam);
}

bool CRV_ControlButtonMenu::Create(HWND dialog, int id, const RECT& rect,
                                   const std::string& caption) {
    return CreateControlWindow("BUTTON", caption, WS_TABSTOP, WS_EX_LEFT, dialog, id, rect);
}

void CRV_ControlButtonMenu::SetMenu(HMENU menu, bool use_first_submenu) {
    menu_ = menu;
    use_first_submenu_ = use_first_submenu;
}

bool CRV_ControlButtonMenu::OnAttached() {
    SubclassWindow();
    return true;
}

LRESULT CRV_ControlButtonMenu::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // A press doesn't go on to the system's procedure, which would start a click of its own.
    if (!IsButtonPress(message, wParam)) return CRV_Control::OnMessage(message, wParam, lParam);
    const HWND window = GetHandle();
    SetFocus(window);
    // Moving the focus runs the code of other controls, which may end this object; the window is
    // therefore asked again before a member is touched.
    if (FromWindow(window) == this) DropMenu();
    return 0;
}

void CRV_ControlButtonMenu::DropMenu() {
    const HWND window = GetHandle();
    before_menu_event.Fire(this);
    if (FromWindow(window) != this) return;
    RECT place;
    GetScreenRect(place);
    // Read after the event, so its handler can still set another menu.
    const HMENU menu = use_first_submenu_ ? GetSubMenu(menu_, 0) : menu_;
    // The command comes back as the result instead of as a WM_COMMAND; 0 means that nothing was
    // chosen. The event hears of 0 too, the listener doesn't.
    const int command = TrackPopupMenu(menu, TPM_RETURNCMD, place.left, place.bottom, window);
    if (FromWindow(window) != this) return;
    command_event.Fire(static_cast<unsigned long>(command));
    if (FromWindow(window) == this && command != 0) TellListener();
}

bool IsButtonPress(UINT message, WPARAM wParam) {
    return message == WM_LBUTTONDOWN || message == BM_CLICK ||
           (message == WM_CHAR && wParam == VK_SPACE);
}
