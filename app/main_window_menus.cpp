#include "app/main_window.h"
#include "app/main_window_commands.h"
#include "app/splash.h"
#include "cutter/cutter_list.h"
#include "foundation/log_file.h"
#include "foundation/string_buffer.h"
#include "panels/page_menu.h"
#include "platform/controls/menu.h"
#include "platform/desktop/shell.h"
#include "toolkit/help_file.h"
#include "workspace/app_settings.h"

namespace {

constexpr int kRecentItem = 32800;
constexpr int kFirstIconOfPathMenu = 325, kPathMenuIcons = 5;

// Items of the menu bar that this program doesn't offer.
constexpr int kRemovedItems[] = {33328, 33343, 33287, 33290, 32795, 33180,
                                 33206, 33371, 33318, 33309, 33147, 33058};

// The submenu that holds the item, with its place in the menu above it.
struct FoundMenu {
    HMENU parent = nullptr;
    int position = 0;
    HMENU menu = nullptr;
};
FoundMenu FindMenuOf(HMENU menu, int item) {
    for (int position = 0; position < GetMenuItemCount(menu); ++position) {
        const HMENU submenu = GetSubMenu(menu, position);
        if (!submenu) continue;
        for (int inner = 0; inner < GetMenuItemCount(submenu); ++inner)
            if (GetMenuItemID(submenu, inner) == item) return {menu, position, submenu};
        if (const FoundMenu found = FindMenuOf(submenu, item); found.menu) return found;
    }
    return {};
}

void TruncateMenu(HMENU menu, int count) {
    while (GetMenuItemCount(menu) > count)
        DeleteMenu(menu, static_cast<UINT>(count), MF_BYPOSITION);
}

struct SnapEntry {
    const char* text;
    int id;
};
constexpr SnapEntry kInchEntries[] = {
    {"None", 6100},      {"Grid", 6101},      {"1 inch", 6102},
    {"1/2 inch", 6103},  {"1/4 inch", 6104},  {"1/8 inch", 6105},
    {"1/16 inch", 6106}, {"1/32 inch", 6107}, {"1/64 inch", 6108}};
constexpr SnapEntry kCentimetreEntries[] = {{"None", 6200},   {"Grid", 6201},  {"2 cm", 6202},
                                            {"1.5 cm", 6203}, {"1 cm", 6204},  {".75 cm", 6205},
                                            {".50 cm", 6206}, {".25 cm", 6207}};
constexpr SnapEntry kMillimetreEntries[] = {{"None", 6300},  {"Grid", 6301},  {"20 mm", 6302},
                                            {"15 mm", 6303}, {"10 mm", 6304}, {"5 mm", 6305},
                                            {"2 mm", 6306}};

std::span<const SnapEntry> SnapEntriesFor(MatUnits units) {
    if (units == MatUnits::Centimetres) return kCentimetreEntries;
    if (units == MatUnits::Millimetres) return kMillimetreEntries;
    return kInchEntries;
}

}  // namespace

void CRV_VexoWorkspaceDialog::InitMenus() {
    SplashSetStatus("Init Menus");
    menu_bar_ = GetMenu(window_);
    // Snap To, Workspace and My Cutter are found by an item that goes.
    snap_menu_ = FindMenuOf(menu_bar_, 33058).menu;
    cutter_menu_ = FindMenuOf(menu_bar_, 33382).menu;
    workspace_menu_ = FindMenuOf(menu_bar_, 32937).menu;
    if (const FoundMenu material = FindMenuOf(menu_bar_, 33231); material.menu)
        DeleteMenu(material.parent, static_cast<UINT>(material.position), MF_BYPOSITION);
    for (const int item : kRemovedItems)
        DeleteMenu(menu_bar_, static_cast<UINT>(item), MF_BYCOMMAND);

    path_menu_.SetHandle(FindMenuOf(menu_bar_, 32985).menu);
    path_menu_.MakeOwnerDraw();
    for (int item = 0; item < kPathMenuIcons; ++item)
        path_menu_.SetItemIcon(item, kFirstIconOfPathMenu + item);

    MENUITEMINFO recent;
    recent.fMask = MIIM_SUBMENU | MIIM_ID;
    recent.wID = 3000;
    recent.hSubMenu = recent_menu_ = CreatePopupMenu();
    SetMenuItemInfo(menu_bar_, kRecentItem, false, recent);
    RecentProjectsCopy(AppSettings.recent_projects, recent_);

    LogFileWrite("Set Prefs");
    ApplyPreferences(true);
    LogFileWrite("Update Menus");
    BuildCutterMenu();
    BuildWorkspaceMenu();
}

void CRV_VexoWorkspaceDialog::BuildRecentMenu() {
    CRV_Menu menu(recent_menu_);
    menu.Clear();
    for (int index = 0; index < recent_.ShownCount(); ++index)
        menu.AppendItem(recent_.paths[static_cast<std::size_t>(index)], 5000 + index);
}

void CRV_VexoWorkspaceDialog::BuildGridMenu() {
    CRV_Menu menu(snap_menu_);
    menu.Clear();
    snap_units_ = document.units;
    for (const SnapEntry& entry : SnapEntriesFor(document.units))
        menu.AppendItem(entry.text, entry.id);
}

void CRV_VexoWorkspaceDialog::BuildCutterMenu() {
    TruncateMenu(cutter_menu_, 2);
    CRV_Menu menu(cutter_menu_);
    for (int index = 0;
         const CRV_VexoCutter* const cutter : CutterManagerFind(kUserCutters)->cutters)
        menu.AppendItem(cutter->GetDisplayName(), 6400 + index++);
    UpdateCutWithLabel();
}

void CRV_VexoWorkspaceDialog::UpdateCutWithLabel() {
    const CRV_VexoCutter* const cutter = GetCurrentCutter();
    CRV_Menu(menu_bar_).SetItemText(
        (cutter ? "&Cut with " + cutter->GetDisplayName() : std::string("&Cut with...")) +
            "\tCtrl+Shift+C",
        32780);
    document.cutter_brand = cutter ? cutter->GetMatStyle() : 0;
    DocumentUpdateCutArea(document);
    CRV_VexoWorkspaceUI::Refresh(WorkspacePart::Mat | WorkspacePart::Commands);
}

void CRV_VexoWorkspaceDialog::BuildWorkspaceMenu() {
    for (int id = 6000; DeleteMenu(workspace_menu_, static_cast<UINT>(id), MF_BYCOMMAND); ++id) {
    }
    CRV_Menu menu(workspace_menu_);
    for (int index = 0; const WorkspaceLayout& layout : AppSettings.workspaces) {
        menu.InsertItem(layout.name, index, 6000 + index);
        ++index;
    }
}

void CRV_VexoWorkspaceDialog::ShowPagesMenu() {
    RECT button;
    GetWindowRect(pages_button_.GetHandle(), &button);
    ::ShowPagesMenu(*this, window_, {button.right - 20, button.bottom});
}

// ---- preferences

void CRV_VexoWorkspaceDialog::ApplyPreferences(bool at_start) {
    recent_.maximum = AppSettings.recent_projects.maximum;
    BuildRecentMenu();
    ObjectDefaults.shadow_size = AppSettings.default_shadow_size;
    ObjectDefaults.keep_aspect_ratio = AppSettings.keep_proportions_by_default;
    ObjectDefaults.fill_alpha = AppSettings.workspace_alpha_fill / 100.0;
    AutoSimplifyEnabled = AppSettings.auto_simplify;
    AutoSimplifyThreshold = AppSettings.auto_simplify_thresh / 100.0;
    BuildGridMenu();
    if (!at_start) CRV_VexoWorkspaceUI::Refresh(WorkspacePart::All);
}
