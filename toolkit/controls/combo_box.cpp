/*
 * Turns the calls on drop lists, list boxes and combo boxes into window messages, and their
 * notices into calls of the listener. The combo box also watches the edit field inside it: Enter
 * or Tab there runs HandleKey, Commit and the callback, then TellIfTyped of the owner. That method
 * compares the text with told_text_, so the listener hears of each new text once, whichever way it
 * was committed.
 */
#include "toolkit/controls/combo_box.h"

#include <utility>

#include "platform/controls/controls.h"
#include "platform/system/resources.h"
#include "platform/windows/dialogs.h"
#include "toolkit/drawing/gdi_canvas.h"

int CRV_ControlDropList::AddItem(const std::string& text) {
    last_result_ = static_cast<int>(
        SendMessageA(GetHandle(), CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text.c_str())));
    // Both errors become -1, while last_result_ keeps the control's own answer.
    return last_result_ == CB_ERR || last_result_ == CB_ERRSPACE ? -1 : last_result_;
}

int CRV_ControlDropList::AddItemFromResource(int text_id) {
    return AddItem(LoadString(text_id));
}

void CRV_ControlDropList::SetItemPicture(int index, const CRV_GdiCanvas& picture) {
    SendMessageA(GetHandle(), CB_SETITEMBITMAP, static_cast<WPARAM>(index),
                 reinterpret_cast<LPARAM>(picture.GetBitmap()));
}

void CRV_ControlDropList::DeleteItem(int index) {
    last_result_ =
        static_cast<int>(SendMessageA(GetHandle(), CB_DELETESTRING, static_cast<WPARAM>(index), 0));
}

bool CRV_ControlDropList::RemoveLastItem() {
    const int count = GetItemCount();
    // Covers an error answer of -1 as well as an empty list. With three entries, the one at index
    // 2 goes.
    if (count <= 0) return false;
    DeleteItem(count - 1);
    return true;
}

void CRV_ControlDropList::ClearItems() {
    SendMessageA(GetHandle(), CB_RESETCONTENT, 0, 0);
}

int CRV_ControlDropList::GetItemCount() const {
    return static_cast<int>(SendMessageA(GetHandle(), CB_GETCOUNT, 0, 0));
}

int CRV_ControlDropList::GetSelectedItem() const {
    return static_cast<int>(SendMessageA(GetHandle(), CB_GETCURSEL, 0, 0));
}

void CRV_ControlDropList::SelectItem(int index) {
    SendMessageA(GetHandle(), CB_SETCURSEL, static_cast<WPARAM>(index), 0);
}

void CRV_ControlDropList::HandleNotice(const ControlNotice& notice) {
    if (notice.message != WM_COMMAND) return;
    if (notice.code == CBN_CLOSEUP) LetKeysGo();
    if (notice.code == CBN_SELCHANGE) TellListener();
}

void ListBox::AddItem(const std::string& text) {
    SendMessageA(GetHandle(), LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text.c_str()));
}

void ListBox::ClearItems() {
    SendMessageA(GetHandle(), LB_RESETCONTENT, 0, 0);
}

int ListBox::GetSelectedItem() const {
    return static_cast<int>(SendMessageA(GetHandle(), LB_GETCURSEL, 0, 0));
}

void ListBox::SelectItem(int index) {
    SendMessageA(GetHandle(), LB_SETCURSEL, static_cast<WPARAM>(index), 0);
}

void ListBox::HandleNotice(const ControlNotice& notice) {
    if (notice.message == WM_COMMAND && notice.code == LBN_SELCHANGE) TellListener();
}

bool CRV_ControlComboBox::Create(HWND dialog, int id, const RECT& rect,
                                 const std::string& caption) {
    return CreateControlWindow("COMBOBOX", caption, WS_VSCROLL | CBS_DROPDOWN | WS_TABSTOP,
                               WS_EX_LEFT, dialog, id, rect);
}

bool CRV_ControlComboBox::OnAttached() {
    // The combo box itself isn't subclassed; its messages stay with the system. Storing the object
    // is enough for FromWindow.
    StoreInWindow();
    COMBOBOXINFO info;
    // A combo box without an edit field counts as attached, too.
    if (!GetComboBoxInfo(GetHandle(), &info) || !info.hwndItem) return true;
    // The field's parent window is the combo box, so the dialog, which moves the focus on Tab, is
    // kept apart.
    edit_part_.dialog = GetParentWindow();
    edit_part_.owner = this;
    return edit_part_.Attach(GetDlgCtrlID(info.hwndItem), GetHandle());
}

void CRV_ControlComboBox::SubclassEditPart(EditKind kind) {
    // Until this call the field's messages don't come to EditPart, and neither the filter nor the
    // commit keys work.
    edit_part_.kind = kind;
    edit_part_.Subclass();
}

void CRV_ControlComboBox::SetCommitCallback(std::function<void(HWND)> callback) {
    edit_part_.commit = std::move(callback);
}

void CRV_ControlComboBox::HandleNotice(const ControlNotice& notice) {
    if (notice.message != WM_COMMAND) return;
    // The text at the start is what the listener is taken to know; leaving the field unchanged
    // tells nothing.
    if (notice.code == CBN_SETFOCUS) told_text_ = GetText();
    if (notice.code == CBN_SELCHANGE || notice.code == CBN_KILLFOCUS) TellIfTyped();
}

void CRV_ControlComboBox::TellIfTyped() {
    const std::string text = GetText();
    if (text == told_text_) return;
    // Noted before the call, as the listener may end the object. If "5" becomes "7" and Enter
    // commits it, the later loss of focus finds "7" in both places and stays silent.
    told_text_ = text;
    TellListener();
}

LRESULT CRV_ControlComboBox::EditPart::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_GETDLGCODE: {
            // Escape stays with the dialog.
            const LRESULT code = CRV_Control::OnMessage(message, wParam, lParam);
            // Without this flag the dialog would take Enter and Tab for itself, and HandleKey
            // would never see them.
            return wParam == VK_ESCAPE ? code : code | DLGC_WANTALLKEYS;
        }
        case WM_KEYDOWN:
            // After false the object is gone, so the base must not be called.
            if (kind != EditKind::Unfiltered && !HandleKey(wParam)) return 0;
            break;
        case WM_CHAR:
            if (SwallowsCharacter(wParam)) return 0;
            break;
        default:
            break;
    }
    return CRV_Control::OnMessage(message, wParam, lParam);
}

// False when the object has ended meanwhile.
bool CRV_ControlComboBox::EditPart::HandleKey(WPARAM key) {
    if (key != VK_RETURN && key != VK_TAB) return true;
    const HWND window = GetHandle();
    // Taken before Commit, whose callback may end the object and its members with it.
    const HWND to_leave = key == VK_TAB ? dialog : nullptr;
    Commit();
    // At once: the next key may wait already, and is meant for the next field.
    if (to_leave) SendMessageA(to_leave, WM_NEXTDLGCTL, GetKeyState(VK_SHIFT) < 0 ? 1 : 0, 0);
    return FromWindow(window) == this;
}

bool CRV_ControlComboBox::EditPart::SwallowsCharacter(WPARAM character) const {
    // Enter and Tab also come as characters; they are dropped here for every kind, so that they
    // don't reach the field.
    if (character == VK_TAB || character == '\r') return true;
    // Backspace is a character as well and must pass the filter, or nothing could be deleted with
    // it.
    if (kind == EditKind::Unfiltered || character == VK_BACK || character == '\n') return false;
    return EditBoxTakeComma(GetHandle(), kind, character) ||
           !EditBoxCharAllowed(GetHandle(), kind, character);
}

void CRV_ControlComboBox::EditPart::Commit() {
    // A copy: the callback may end the object.
    const auto callback = commit;
    const HWND window = GetHandle();
    if (callback) callback(window);
    // Asked after the callback, so a text that the callback has rewritten is the one compared and
    // told.
    if (FromWindow(window) == this) owner->TellIfTyped();
}
