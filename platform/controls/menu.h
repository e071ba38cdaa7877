#pragma once

#include <string>

#include "platform/windows/window_types.h"

// Menus: bars, submenus and popups. Whatever changes in a menu shows the next time it opens.

[[nodiscard]] HMENU CreateMenu();
[[nodiscard]] HMENU CreatePopupMenu();
// A menu of the resources; null when there is none of that number.
[[nodiscard]] HMENU LoadMenu(int id);
// Its submenus go with it.
bool DestroyMenu(HMENU menu);

[[nodiscard]] HMENU GetSubMenu(HMENU menu, int position);
// -1 when there is no such menu.
[[nodiscard]] int GetMenuItemCount(HMENU menu);
[[nodiscard]] int GetMenuItemID(HMENU menu, int position);

inline constexpr UINT MIIM_STATE = 0x1;
inline constexpr UINT MIIM_ID = 0x2;
inline constexpr UINT MIIM_SUBMENU = 0x4;
inline constexpr UINT MIIM_TYPE = 0x10;
inline constexpr UINT MIIM_DATA = 0x20;
inline constexpr UINT MIIM_STRING = 0x40;
inline constexpr UINT MIIM_FTYPE = 0x100;

inline constexpr UINT MFT_STRING = 0;
inline constexpr UINT MFT_OWNERDRAW = 0x100;
inline constexpr UINT MFT_SEPARATOR = 0x800;

inline constexpr UINT MFS_ENABLED = 0;
inline constexpr UINT MFS_GRAYED = 0x3;
inline constexpr UINT MFS_CHECKED = 0x8;

// What is read from or written to a menu item; fMask says which members count.
struct MENUITEMINFO {
    UINT fMask = 0;
    UINT fType = MFT_STRING;
    UINT fState = MFS_ENABLED;
    UINT wID = 0;
    HMENU hSubMenu = nullptr;  // the item owns it
    std::uintptr_t dwItemData = 0;
    std::string dwTypeData;  // "&" marks the key letter, a tab parts the text from its keys
};
// Items are named by position or by identifier, which is also looked for in the submenus.
[[nodiscard]] bool GetMenuItemInfo(HMENU menu, UINT item, bool by_position, MENUITEMINFO& info);
bool SetMenuItemInfo(HMENU menu, UINT item, bool by_position, const MENUITEMINFO& info);
// A position past the end appends.
bool InsertMenuItem(HMENU menu, UINT item, bool by_position, const MENUITEMINFO& info);

inline constexpr UINT MF_BYCOMMAND = 0;
inline constexpr UINT MF_BYPOSITION = 0x400;
inline constexpr UINT MF_ENABLED = 0;
inline constexpr UINT MF_GRAYED = 0x1;
inline constexpr UINT MF_UNCHECKED = 0;
inline constexpr UINT MF_CHECKED = 0x8;
// These two answer the state before, or -1 when the item is missing.
int EnableMenuItem(HMENU menu, UINT item, UINT flags);
int CheckMenuItem(HMENU menu, UINT item, UINT flags);
// Takes the item away with its submenu.
bool DeleteMenu(HMENU menu, UINT item, UINT flags);

// A value that belongs to the menu as a whole.
bool SetMenuData(HMENU menu, std::uintptr_t data);
[[nodiscard]] std::uintptr_t GetMenuData(HMENU menu);

inline constexpr UINT TPM_RETURNCMD = 0x100;
// Opens the menu at a point of the screen and answers when it is closed: with TPM_RETURNCMD the
// chosen command or 0, else the owner gets WM_COMMAND and the answer is whether it opened.
int TrackPopupMenu(HMENU menu, UINT flags, int x, int y, HWND owner);

// The menu bar of a window; null when it has none.
[[nodiscard]] HMENU GetMenu(HWND window);
bool SetMenu(HWND window, HMENU menu);
