#pragma once

#include <string>
#include <vector>

#include "platform/controls/menu.h"

// What a menu's handle stands for.

struct MenuItem {
    UINT id = 0;
    UINT type = MFT_STRING;
    UINT state = MFS_ENABLED;
    HMENU submenu = nullptr;
    std::uintptr_t data = 0;
    std::string text;
};

struct MenuRecord {
    std::vector<MenuItem> items;
    std::uintptr_t data = 0;
};

// Null for null and unknown handles.
[[nodiscard]] MenuRecord* FindMenu(HMENU menu);
