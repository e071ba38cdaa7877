#include "platform/controls/menu.h"

#include <QJsonArray>
#include <QJsonObject>

#include "platform/controls/menu_record.h"
#include "platform/system/resource_files.h"
#include "platform/windows/handle_table.h"

namespace {

HandleTable<HMENU, MenuRecord>& Menus() {
    static HandleTable<HMENU, MenuRecord> table;
    return table;
}

// An item and the list that holds it.
struct ItemPlace {
    MenuRecord* menu = nullptr;
    std::size_t position = 0;

    explicit operator bool() const { return menu != nullptr; }
    [[nodiscard]] MenuItem& item() const { return menu->items[position]; }
};

ItemPlace FindById(HMENU handle, UINT id) {
    MenuRecord* menu = FindMenu(handle);
    if (menu == nullptr) return {};
    for (std::size_t i = 0; i < menu->items.size(); ++i) {
        const MenuItem& item = menu->items[i];
        if (item.id == id && (item.type & MFT_SEPARATOR) == 0) return {menu, i};
        if (item.submenu == nullptr) continue;
        if (const ItemPlace inner = FindById(item.submenu, id)) return inner;
    }
    return {};
}

ItemPlace FindItem(HMENU handle, UINT item, bool by_position) {
    if (!by_position) return FindById(handle, item);
    MenuRecord* menu = FindMenu(handle);
    if (menu == nullptr || item >= menu->items.size()) return {};
    return {menu, item};
}

void Write(const MENUITEMINFO& info, MenuItem& item) {
    if ((info.fMask & MIIM_STATE) != 0) item.state = info.fState;
    if ((info.fMask & MIIM_ID) != 0) item.id = info.wID;
    if ((info.fMask & MIIM_SUBMENU) != 0 && item.submenu != info.hSubMenu) {
        if (item.submenu != nullptr) DestroyMenu(item.submenu);
        item.submenu = info.hSubMenu;
    }
    if ((info.fMask & (MIIM_TYPE | MIIM_FTYPE)) != 0) item.type = info.fType;
    if ((info.fMask & MIIM_DATA) != 0) item.data = info.dwItemData;
    if ((info.fMask & (MIIM_TYPE | MIIM_STRING)) != 0) item.text = info.dwTypeData;
}

void Read(const MenuItem& item, MENUITEMINFO& info) {
    if ((info.fMask & MIIM_STATE) != 0) info.fState = item.state;
    if ((info.fMask & MIIM_ID) != 0) info.wID = item.id;
    if ((info.fMask & MIIM_SUBMENU) != 0) info.hSubMenu = item.submenu;
    if ((info.fMask & (MIIM_TYPE | MIIM_FTYPE)) != 0) info.fType = item.type;
    if ((info.fMask & MIIM_DATA) != 0) info.dwItemData = item.data;
    if ((info.fMask & (MIIM_TYPE | MIIM_STRING)) != 0) info.dwTypeData = item.text;
}

// "-" is a separator; else a text with a command or a list of items, then perhaps "checked".
HMENU BuildMenu(const QJsonArray& entries) {
    const HMENU handle = CreateMenu();
    for (const QJsonValue& entry : entries) {
        MenuItem item;
        if (entry.isString()) {
            item.type = MFT_SEPARATOR;
        } else {
            item.text = entry[0].toString().toStdString();
            if (entry[1].isArray()) {
                item.submenu = BuildMenu(entry[1].toArray());
            } else {
                item.id = static_cast<UINT>(entry[1].toInt());
            }
            if (entry[2].toString() == "checked") item.state = MFS_CHECKED;
        }
        FindMenu(handle)->items.push_back(std::move(item));
    }
    return handle;
}

int ChangeState(HMENU menu, UINT item, UINT flags, UINT bits) {
    const ItemPlace place = FindItem(menu, item, (flags & MF_BYPOSITION) != 0);
    if (!place) return -1;
    const int before = static_cast<int>(place.item().state & bits);
    place.item().state = (place.item().state & ~bits) | (flags & bits);
    return before;
}

}  // namespace

MenuRecord* FindMenu(HMENU menu) {
    return Menus().Find(menu);
}

HMENU CreateMenu() {
    return Menus().Add({});
}

HMENU CreatePopupMenu() {
    return CreateMenu();
}

HMENU LoadMenu(int id) {
    const QJsonValue entries = ReadResourceTable("menus.json").object()[QString::number(id)];
    return entries.isArray() ? BuildMenu(entries.toArray()) : nullptr;
}

bool DestroyMenu(HMENU handle) {
    const MenuRecord* menu = FindMenu(handle);
    if (menu == nullptr) return false;
    const std::vector<MenuItem> items = menu->items;
    Menus().Remove(handle);
    for (const MenuItem& item : items)
        if (item.submenu != nullptr) DestroyMenu(item.submenu);
    return true;
}

HMENU GetSubMenu(HMENU menu, int position) {
    const ItemPlace place = FindItem(menu, static_cast<UINT>(position), true);
    return place ? place.item().submenu : nullptr;
}

int GetMenuItemCount(HMENU handle) {
    const MenuRecord* menu = FindMenu(handle);
    return menu != nullptr ? static_cast<int>(menu->items.size()) : -1;
}

int GetMenuItemID(HMENU menu, int position) {
    const ItemPlace place = FindItem(menu, static_cast<UINT>(position), true);
    if (!place || place.item().submenu != nullptr) return -1;
    return static_cast<int>(place.item().id);
}

bool GetMenuItemInfo(HMENU menu, UINT item, bool by_position, MENUITEMINFO& info) {
    const ItemPlace place = FindItem(menu, item, by_position);
    if (place) Read(place.item(), info);
    return static_cast<bool>(place);
}

bool SetMenuItemInfo(HMENU menu, UINT item, bool by_position, const MENUITEMINFO& info) {
    const ItemPlace place = FindItem(menu, item, by_position);
    if (place) Write(info, place.item());
    return static_cast<bool>(place);
}

bool InsertMenuItem(HMENU handle, UINT item, bool by_position, const MENUITEMINFO& info) {
    MenuRecord* menu = FindMenu(handle);
    if (menu == nullptr) return false;
    MenuItem added;
    Write(info, added);
    const ItemPlace place = FindItem(handle, item, by_position);
    if (place) {
        place.menu->items.insert(
            place.menu->items.begin() + static_cast<std::ptrdiff_t>(place.position), added);
    } else {
        menu->items.push_back(added);
    }
    return true;
}

int EnableMenuItem(HMENU menu, UINT item, UINT flags) {
    return ChangeState(menu, item, (flags & MFS_GRAYED) != 0 ? flags | MFS_GRAYED : flags,
                       MFS_GRAYED);
}

int CheckMenuItem(HMENU menu, UINT item, UINT flags) {
    return ChangeState(menu, item, flags, MFS_CHECKED);
}

bool DeleteMenu(HMENU menu, UINT item, UINT flags) {
    const ItemPlace place = FindItem(menu, item, (flags & MF_BYPOSITION) != 0);
    if (!place) return false;
    const HMENU submenu = place.item().submenu;
    place.menu->items.erase(place.menu->items.begin() +
                            static_cast<std::ptrdiff_t>(place.position));
    if (submenu != nullptr) DestroyMenu(submenu);
    return true;
}

bool SetMenuData(HMENU handle, std::uintptr_t data) {
    MenuRecord* menu = FindMenu(handle);
    if (menu != nullptr) menu->data = data;
    return menu != nullptr;
}

std::uintptr_t GetMenuData(HMENU handle) {
    const MenuRecord* menu = FindMenu(handle);
    return menu != nullptr ? menu->data : 0;
}
