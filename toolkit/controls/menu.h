#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/controls/menu.h"
#include "platform/drawing/icon.h"
#include "toolkit/windows/window_ref.h"

// A menu that belongs to a window or to another menu.
using MenuRef = HMENU;

// How a menu shows an item.
struct MenuItemState {
    bool enabled = true;
    std::optional<bool> checked;  // none leaves the mark as it is
};

// A name from outside as the text of an item: a single "&" would mark a key.
[[nodiscard]] std::string MenuTextOf(const std::string& name);

// A menu of the main window or a panel: its bar, a submenu or a popup. Items can show an icon
// beside their text; the owner's window then hands their measuring and drawing to the records.
class CRV_Menu {
public:
    // One item that shows an icon. The window that shows the menu finds it in the item's data.
    class MENU_ITEM_DRAW {
    public:
        explicit MENU_ITEM_DRAW(std::string item_text) : text(std::move(item_text)) {}
        virtual ~MENU_ITEM_DRAW();
        MENU_ITEM_DRAW(const MENU_ITEM_DRAW&) = delete;
        MENU_ITEM_DRAW& operator=(const MENU_ITEM_DRAW&) = delete;

        virtual void Measure(HWND window, MEASUREITEMSTRUCT& measure);
        virtual void Draw(HWND window, const DRAWITEMSTRUCT& draw);

        std::string text;
        HICON icon = nullptr;  // owned
        int text_offset = 0;   // from the item's top
    };

    explicit CRV_Menu(HMENU menu = nullptr);
    virtual ~CRV_Menu();
    CRV_Menu(const CRV_Menu&) = delete;
    CRV_Menu& operator=(const CRV_Menu&) = delete;

    // Turns the items into ones that show icons.
    virtual void MakeOwnerDraw();
    virtual void MeasureTitle(MEASUREITEMSTRUCT& measure);
    virtual void DrawTitle(const DRAWITEMSTRUCT& draw);

    [[nodiscard]] HMENU GetHandle() const { return menu_; }
    // The menu stays with its owner.
    void SetHandle(HMENU menu) { menu_ = menu; }
    bool CreateEmpty();
    [[nodiscard]] int GetCount() const;

    bool AppendItem(const std::string& text, int command);
    bool InsertItem(const std::string& text, int position, int command);
    bool AppendSeparator();
    // False when the item is missing.
    bool SetItemChecked(int item, bool by_position, bool checked);
    bool SetItemText(const std::string& text, int command);
    bool EnableItem(int command, bool enable);
    // Asks for the state of every item here and in the submenus.
    void SetStates(const std::function<MenuItemState(int command)>& state_of);
    // Takes the item away, with its submenu. False when it is missing.
    bool DeleteItem(int command);
    bool DeleteItemAt(int position);
    // Those behind the place.
    void Truncate(int count);
    // The submenu at the place; null for another item.
    [[nodiscard]] MenuRef GetSubmenu(int position) const;
    // The submenu that holds the item, at any depth; null when none does.
    [[nodiscard]] MenuRef FindMenuOf(int command) const;
    // Takes away a submenu, wherever it hangs.
    bool DeleteSubmenu(MenuRef submenu);
    // Hangs a new submenu below the item, whose number becomes another one.
    MenuRef AddSubmenu(int command, int new_number);
    void UncheckAll();
    void EnableAll(bool enable);
    void DisableAll();
    void Clear();
    // The icon of a number in the resources, for an item that shows icons.
    bool SetItemIcon(int index, int icon_id);

protected:
    HMENU menu_ = nullptr;
    std::string title_;
    std::vector<std::unique_ptr<MENU_ITEM_DRAW>> draw_records_;
};

// A menu that opens where the user asks for it.
class PopupMenu : public CRV_Menu {
public:
    PopupMenu();
    // The first submenu of a menu of the resources.
    explicit PopupMenu(int menu_id);
    ~PopupMenu() override;

    // The chosen command, 0 for none. The owner waits meanwhile.
    int Show(WindowRef owner, int x, int y);
    int ShowAtMouse(WindowRef owner);

private:
    HMENU whole_;
};

enum class DragLoopState { Dragging = 0, Finished = 2, Cancelled = 3 };

// One step of a tool's drag while `window` holds the mouse: waits for the next message, drops those
// of mouse and keys and hands on all others. The drag ends when the button is released or the
// capture lost, and is cancelled by Escape. `cursor` gets the mouse's place on the screen.
[[nodiscard]] DragLoopState DragLoopPumpMessage(POINT& cursor, HWND window);
