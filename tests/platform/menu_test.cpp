#include <gmock/gmock.h>

#include <vector>

#include "platform/controls/menu.h"
#include "platform/windows/dialog_template.h"

namespace {

using ::testing::IsEmpty;

std::string TextOf(HMENU menu, int position) {
    MENUITEMINFO info;
    info.fMask = MIIM_STRING;
    return GetMenuItemInfo(menu, static_cast<UINT>(position), true, info) ? info.dwTypeData : "";
}

// The program finds these submenus by their place.
TEST(MenuTest, TheMainMenuHasItsSubmenusInPlace) {
    const HMENU bar = LoadMenu(205);
    ASSERT_NE(bar, nullptr);
    struct Place {
        int menu;
        int position;
        const char* text;
    };
    for (const Place& place :
         {Place{2, 0, "&Transform"}, Place{2, 1, "&Arrange"}, Place{6, 0, "&Font"},
          Place{6, 1, "&Size"}, Place{7, 7, "&Snap To"}, Place{7, 8, "&Grid"},
          Place{8, 0, "Mat &Size"}, Place{8, 1, "Mat &Orientation"}, Place{8, 2, "Mate&rial Size"},
          Place{8, 11, "&My Cutter"}, Place{9, 7, "&Workspace"}}) {
        const HMENU menu = GetSubMenu(bar, place.menu);
        EXPECT_EQ(TextOf(menu, place.position), place.text);
        EXPECT_NE(GetSubMenu(menu, place.position), nullptr) << place.text;
    }

    const HMENU file = GetSubMenu(bar, 0);
    for (const UINT removed : {33318u, 33309u, 33147u})
        EXPECT_TRUE(DeleteMenu(bar, removed, MF_BYCOMMAND));
    EXPECT_EQ(GetMenuItemID(file, 15), 32800);
    EXPECT_TRUE(DestroyMenu(bar));
    EXPECT_EQ(GetMenuItemCount(file), -1);
}

TEST(MenuTest, EveryPopupHasOneMenuWithItems) {
    for (const int id : {259, 260, 289, 297, 356, 358, 373}) {
        const HMENU menu = LoadMenu(id);
        EXPECT_EQ(GetMenuItemCount(menu), 1) << id;
        EXPECT_GT(GetMenuItemCount(GetSubMenu(menu, 0)), 1) << id;
        DestroyMenu(menu);
    }
    EXPECT_EQ(LoadMenu(1), nullptr);
}

TEST(MenuTest, ItemsAreFoundByIdentifierInSubmenusToo) {
    const HMENU menu = CreateMenu();
    const HMENU inner = CreatePopupMenu();
    MENUITEMINFO info;
    info.fMask = MIIM_ID | MIIM_TYPE | MIIM_SUBMENU;
    info.wID = 7;
    info.dwTypeData = "inside";
    InsertMenuItem(inner, 0, true, info);
    info.wID = 8;
    info.hSubMenu = inner;
    InsertMenuItem(menu, 0, true, info);

    EXPECT_EQ(CheckMenuItem(menu, 7, MF_BYCOMMAND | MF_CHECKED), 0);
    EXPECT_EQ(CheckMenuItem(menu, 7, MF_BYCOMMAND | MF_UNCHECKED), static_cast<int>(MFS_CHECKED));
    EXPECT_EQ(EnableMenuItem(menu, 7, MF_BYCOMMAND | MF_GRAYED), 0);
    MENUITEMINFO state;
    state.fMask = MIIM_STATE | MIIM_STRING;
    EXPECT_TRUE(GetMenuItemInfo(inner, 0, true, state));
    EXPECT_EQ(state.fState, MFS_GRAYED);
    EXPECT_EQ(state.dwTypeData, "inside");
    EXPECT_EQ(CheckMenuItem(menu, 9, MF_BYCOMMAND | MF_CHECKED), -1);
    DestroyMenu(menu);
}

// Controls must lie inside their dialog, and no two shown ones may cover each other.
TEST(DialogResourceTest, ControlsHaveTheirOwnRoom) {
    std::vector<std::string> faults;
    int dialogs = 0;
    for (int id = 200; id < 600; ++id) {
        const std::optional<DialogTemplate> dialog = LoadDialogTemplate(id);
        if (!dialog) continue;
        ++dialogs;
        const auto& items = dialog->items;
        for (std::size_t i = 0; i < items.size(); ++i) {
            const DialogItem& a = items[i];
            if (a.hidden) continue;
            const std::string name = std::to_string(id) + " " + a.window_class + " " + a.text;
            if (a.width <= 0 || a.height <= 0 || a.x < 0 || a.y < 0 ||
                a.x + a.width > dialog->width || a.y + a.height > dialog->height)
                faults.push_back(name + " is cut off");
            for (std::size_t j = i + 1; j < items.size(); ++j) {
                const DialogItem& b = items[j];
                const bool frame = a.window_class == "BUTTON" && (a.style & 0xF) == 0x7;
                if (!b.hidden && !frame && a.x < b.x + b.width && b.x < a.x + a.width &&
                    a.y < b.y + b.height && b.y < a.y + a.height)
                    faults.push_back(name + " covers " + b.window_class + " " + b.text);
            }
        }
    }
    EXPECT_GT(dialogs, 30);
    EXPECT_THAT(faults, IsEmpty());
}

}  // namespace
