#include "toolkit/controls/menu.h"

#include <algorithm>

#include "platform/drawing/device_context.h"
#include "platform/drawing/font.h"
#include "platform/windows/messages.h"

namespace {

constexpr int kIconSize = 16;
constexpr int kTextLeft = 40;
constexpr int kItemHeight = 24;

bool InsertText(HMENU menu, const std::string& text, int position, int command) {
    MENUITEMINFO info;
    info.fMask = MIIM_ID | MIIM_TYPE | MIIM_DATA;
    info.fType = MFT_STRING;
    info.wID = static_cast<UINT>(command);
    info.dwTypeData = text;
    return InsertMenuItem(menu, static_cast<UINT>(position), true, info);
}

struct ItemColors {
    int text;
    int background;
};

ItemColors ColorsFor(UINT state) {
    const bool selected = (state & ODS_SELECTED) != 0;
    const int text = selected ? COLOR_HIGHLIGHTTEXT : COLOR_MENUTEXT;
    return {(state & ODS_DISABLED) != 0 ? COLOR_GRAYTEXT : text,
            selected ? COLOR_HIGHLIGHT : COLOR_MENU};
}

bool IsMouseMessage(UINT message) {
    return message >= WM_MOUSEFIRST && message <= WM_MOUSELAST;
}
bool IsKeyMessage(UINT message) {
    return message >= WM_KEYFIRST && message <= WM_KEYLAST;
}

}  // namespace

std::string MenuTextOf(const std::string& name) {
    std::string text;
    for (const char letter : name) text.append(letter == '&' ? 2 : 1, letter);
    return text;
}

CRV_Menu::MENU_ITEM_DRAW::~MENU_ITEM_DRAW() {
    if (icon != nullptr) DestroyIcon(icon);
}

void CRV_Menu::MENU_ITEM_DRAW::Measure(HWND window, MEASUREITEMSTRUCT& measure) {
    const HDC dc = GetDC(window);
    const HGDIOBJ previous = SelectObject(dc, GetStockObject(DEFAULT_GUI_FONT));
    SIZE size;
    if (!GetTextExtentPoint32A(dc, text, size)) size = {};
    SelectObject(dc, previous);
    ReleaseDC(window, dc);
    measure.itemWidth = static_cast<UINT>(size.cx + 32);
    measure.itemHeight = kItemHeight;
    text_offset = (kItemHeight - size.cy) / 2;
}

void CRV_Menu::MENU_ITEM_DRAW::Draw(HWND, const DRAWITEMSTRUCT& draw) {
    const ItemColors colors = ColorsFor(draw.itemState);
    const COLORREF old_text = SetTextColor(draw.hDC, GetSysColor(colors.text));
    const COLORREF old_background = SetBkColor(draw.hDC, GetSysColor(colors.background));
    ExtTextOutA(draw.hDC, draw.rcItem.left + kTextLeft, draw.rcItem.top + text_offset, ETO_OPAQUE,
                &draw.rcItem, text);
    if (icon != nullptr) {
        const int left = draw.rcItem.left + (kTextLeft - kIconSize) / 2;
        const RECT place{left, draw.rcItem.top + 3, left + kIconSize,
                         draw.rcItem.top + 3 + kIconSize};
        // Its colours are made for the menu's own, not for the highlight.
        FillRect(draw.hDC, place, GetSysColorBrush(COLOR_MENU));
        DrawIconEx(draw.hDC, place.left, place.top, icon, kIconSize, kIconSize,
                   (draw.itemState & ODS_DISABLED) != 0);
    }
    SetTextColor(draw.hDC, old_text);
    SetBkColor(draw.hDC, old_background);
}

CRV_Menu::CRV_Menu(HMENU menu) : menu_(menu) {}
CRV_Menu::~CRV_Menu() = default;

void CRV_Menu::MakeOwnerDraw() {
    title_.clear();
    const int count = GetCount();
    for (int position = 0; position < count; ++position) {
        MENUITEMINFO info;
        info.fMask = MIIM_TYPE | MIIM_DATA;
        if (!GetMenuItemInfo(menu_, static_cast<UINT>(position), true, info)) continue;
        if ((info.fType & MFT_SEPARATOR) != 0) continue;
        draw_records_.push_back(std::make_unique<MENU_ITEM_DRAW>(info.dwTypeData));
        info.fMask = MIIM_FTYPE | MIIM_DATA;
        info.fType |= MFT_OWNERDRAW;
        info.dwItemData = reinterpret_cast<std::uintptr_t>(draw_records_.back().get());
        SetMenuItemInfo(menu_, static_cast<UINT>(position), true, info);
    }
}

void CRV_Menu::MeasureTitle(MEASUREITEMSTRUCT& measure) {
    measure.itemWidth = 200;
    measure.itemHeight = 30;
}

void CRV_Menu::DrawTitle(const DRAWITEMSTRUCT& draw) {
    ExtTextOutA(draw.hDC, draw.rcItem.left, draw.rcItem.top, ETO_OPAQUE, &draw.rcItem, title_);
}

bool CRV_Menu::CreateEmpty() {
    menu_ = CreateMenu();
    if (menu_ == nullptr) return false;
    SetMenuData(menu_, 3000);
    title_ = "tt";
    return true;
}

int CRV_Menu::GetCount() const {
    return std::max(GetMenuItemCount(menu_), 0);
}

bool CRV_Menu::AppendItem(const std::string& text, int command) {
    return InsertText(menu_, text, GetCount(), command);
}

bool CRV_Menu::InsertItem(const std::string& text, int position, int command) {
    return InsertText(menu_, text, position, command);
}

bool CRV_Menu::AppendSeparator() {
    MENUITEMINFO info;
    info.fMask = MIIM_FTYPE;
    info.fType = MFT_SEPARATOR;
    return InsertMenuItem(menu_, static_cast<UINT>(GetCount()), true, info);
}

bool CRV_Menu::SetItemChecked(int item, bool by_position, bool checked) {
    return CheckMenuItem(menu_, static_cast<UINT>(item),
                         (by_position ? MF_BYPOSITION : MF_BYCOMMAND) |
                             (checked ? MF_CHECKED : MF_UNCHECKED)) != -1;
}

bool CRV_Menu::SetItemText(const std::string& text, int command) {
    MENUITEMINFO info;
    info.fMask = MIIM_STRING;
    info.dwTypeData = text;
    return SetMenuItemInfo(menu_, static_cast<UINT>(command), false, info);
}

bool CRV_Menu::EnableItem(int command, bool enable) {
    return EnableMenuItem(menu_, static_cast<UINT>(command),
                          MF_BYCOMMAND | (enable ? MF_ENABLED : MF_GRAYED)) != -1;
}

void CRV_Menu::SetStates(const std::function<MenuItemState(int command)>& state_of) {
    for (int position = 0; position < GetCount(); ++position) {
        if (const HMENU submenu = GetSubmenu(position)) {
            CRV_Menu(submenu).SetStates(state_of);
            continue;
        }
        const int command = GetMenuItemID(menu_, position);
        if (command <= 0) continue;
        const MenuItemState state = state_of(command);
        EnableMenuItem(menu_, static_cast<UINT>(position),
                       MF_BYPOSITION | (state.enabled ? MF_ENABLED : MF_GRAYED));
        if (state.checked) SetItemChecked(position, true, *state.checked);
    }
}

bool CRV_Menu::DeleteItem(int command) {
    return DeleteMenu(menu_, static_cast<UINT>(command), MF_BYCOMMAND);
}

bool CRV_Menu::DeleteItemAt(int position) {
    return DeleteMenu(menu_, static_cast<UINT>(position), MF_BYPOSITION);
}

HMENU CRV_Menu::GetSubmenu(int position) const {
    return GetSubMenu(menu_, position);
}

void CRV_Menu::Truncate(int count) {
    while (GetCount() > count) DeleteItemAt(count);
}

MenuRef CRV_Menu::FindMenuOf(int command) const {
    for (int position = 0; position < GetCount(); ++position) {
        const CRV_Menu submenu(GetSubmenu(position));
        if (submenu.GetHandle() == nullptr) continue;
        for (int inner = 0; inner < submenu.GetCount(); ++inner)
            if (GetMenuItemID(submenu.GetHandle(), inner) == command) return submenu.GetHandle();
        if (const MenuRef found = submenu.FindMenuOf(command)) return found;
    }
    return nullptr;
}

bool CRV_Menu::DeleteSubmenu(MenuRef submenu) {
    for (int position = 0; position < GetCount(); ++position) {
        const MenuRef each = GetSubmenu(position);
        if (each == nullptr) continue;
        if (each == submenu) return DeleteItemAt(position);
        if (CRV_Menu(each).DeleteSubmenu(submenu)) return true;
    }
    return false;
}

MenuRef CRV_Menu::AddSubmenu(int command, int new_number) {
    MENUITEMINFO info;
    info.fMask = MIIM_SUBMENU | MIIM_ID;
    info.wID = static_cast<UINT>(new_number);
    info.hSubMenu = CreatePopupMenu();
    SetMenuItemInfo(menu_, static_cast<UINT>(command), false, info);
    return info.hSubMenu;
}

void CRV_Menu::UncheckAll() {
    for (int position = 0; position < GetCount(); ++position) SetItemChecked(position, true, false);
}

void CRV_Menu::EnableAll(bool enable) {
    for (int position = 0; position < GetCount(); ++position)
        EnableMenuItem(menu_, static_cast<UINT>(position),
                       MF_BYPOSITION | (enable ? MF_ENABLED : MF_GRAYED));
}

void CRV_Menu::DisableAll() {
    EnableAll(false);
}

void CRV_Menu::Clear() {
    for (int count = GetCount(); count > 0; --count) DeleteMenu(menu_, 0, MF_BYPOSITION);
    draw_records_.clear();
}

bool CRV_Menu::SetItemIcon(int index, int icon_id) {
    if (index < 0 || static_cast<std::size_t>(index) >= draw_records_.size()) return false;
    const HICON icon = LoadIcon(icon_id);
    if (icon == nullptr) return false;
    MENU_ITEM_DRAW& record = *draw_records_[static_cast<std::size_t>(index)];
    if (record.icon != nullptr) DestroyIcon(record.icon);
    record.icon = icon;
    return true;
}

PopupMenu::PopupMenu() : CRV_Menu(CreatePopupMenu()), whole_(menu_) {}

PopupMenu::PopupMenu(int menu_id) : whole_(LoadMenu(menu_id)) {
    menu_ = GetSubMenu(whole_, 0);
}

PopupMenu::~PopupMenu() {
    DestroyMenu(whole_);
}

int PopupMenu::Show(WindowRef owner, int x, int y) {
    return TrackPopupMenu(menu_, TPM_RETURNCMD, x, y, owner);
}

int PopupMenu::ShowAtMouse(WindowRef owner) {
    POINT cursor;
    GetCursorPos(&cursor);
    return Show(owner, cursor.x, cursor.y);
}

DragLoopState DragLoopPumpMessage(POINT& cursor, HWND window) {
    const auto finish = [](DragLoopState state) {
        ReleaseCapture();
        return state;
    };
    WaitMessage();
    GetCursorPos(&cursor);
    MSG message;
    if (!PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE))
        return GetCapture() == window ? DragLoopState::Dragging : finish(DragLoopState::Finished);
    GetCursorPos(&cursor);
    // The mouse may have gone on from where the button was let go.
    if (IsMouseMessage(message.message)) cursor = message.pt;
    if (message.message == WM_QUIT) {
        PostQuitMessage(static_cast<int>(message.wParam));
        return finish(DragLoopState::Cancelled);
    }
    if (message.message == WM_CANCELMODE) return finish(DragLoopState::Finished);
    const bool lost = GetCapture() != window;
    if (IsMouseMessage(message.message) && !lost) {
        return message.message == WM_LBUTTONUP ? finish(DragLoopState::Finished)
                                               : DragLoopState::Dragging;
    }
    if (IsKeyMessage(message.message) && !lost) {
        return message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE
                   ? finish(DragLoopState::Cancelled)
                   : DragLoopState::Dragging;
    }
    DispatchMessageA(&message);
    return GetCapture() == window ? DragLoopState::Dragging : finish(DragLoopState::Finished);
}
