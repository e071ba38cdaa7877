#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/windows/window_types.h"

// One control of a dialog, placed in dialog units.
struct DialogItem {
    std::string window_class;  // "BUTTON", "EDIT", "WNDCLASS_CONTROLIMAGE", ...
    std::string text;
    int id = 0;
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;
    DWORD style = 0;  // WS_CHILD and WS_VISIBLE are added (NOT WS_VISIBLE: set `hidden`)
    DWORD extended_style = 0;
    bool hidden = false;
    int image = 0;  // an icon (SS_ICON, BS_ICON) or bitmap (SS_BITMAP, BS_BITMAP) to load; 0 none
};

// An item of that kind, by the word for it in the dialog files ("label", "check", "edit", ...) or
// the name of its window class.
[[nodiscard]] DialogItem MakeDialogItem(const std::string& kind);

// A dialog as the resources describe it: what its window looks like and which controls it holds.
struct DialogTemplate {
    std::string caption;
    int x = 0;
    int y = 0;
    int width = 0;  // of the client area, in dialog units
    int height = 0;
    DWORD style = 0;
    DWORD extended_style = 0;
    int menu = 0;  // number of the menu bar's resource; 0 none
    std::vector<DialogItem> items;
};

// The dialog of that number in the program's resources (defined beside the resources).
[[nodiscard]] std::optional<DialogTemplate> LoadDialogTemplate(int id);
