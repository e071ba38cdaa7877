/*
 * Sets up the menu bar at the start, refills the menus whose items come from data, and carries
 * preferences from the settings into the parts that use them. InitMenus must take hold of its
 * submenus before it deletes items, and then has ApplyPreferences and the Build methods fill them.
 * Later changes come through AskPreferences, which applies the settings and has StorePreferences
 * write them if they differ from stored_preferences_. Filled items are numbered upwards from the
 * first id of their run, and the command handlers turn that number back into a list index.
 */
#include "app/main_window.h"
#include "app/main_window_commands.h"
#include "app/preferences_dialog.h"
#include "app/splash.h"
#include "cutter/cutter_list.h"
#include "cutter/reg_marks.h"
#include "document/page/page.h"
#include "fileio/svg/svg_importer.h"
#include "foundation/log_file.h"
#include "foundation/string_buffer.h"
#include "panels/page_menu.h"
#include "toolkit/desktop/help_file.h"
#include "toolkit/desktop/message_boxes.h"
#include "toolkit/resources/picture_ids.h"
#include "toolkit/resources/text_ids.h"
#include "workspace/app_settings.h"
#include "workspace/importing/library_shapes.h"

namespace {

// Icons go to items by position, so this order must be that of the path menu.
constexpr IconId::Id kPathMenuIcons[] = {IconId::PathUnion, IconId::PathIntersection,
                                         IconId::PathExclude, IconId::PathFrontMinusBack,
                                         IconId::PathBackMinusFront};

// Items of the menu bar that this program doesn't offer. The commands of Weeding and 3D Extrude
// work; they are hidden on purpose.
constexpr CommandId::Id kRemovedItems[] = {
    CommandId::Weeding,         CommandId::Extrude,     CommandId::PrintAndCut,
    CommandId::LaserCutPreview, CommandId::Mat12x6,     CommandId::AddBrellin,
    CommandId::AddKnk,          CommandId::AddKoala,    CommandId::PublishContent,
    CommandId::OnlineStore,     CommandId::ShareOnline, CommandId::SnapTo};

// The entries of the Snap To menu for one unit, whose numbers follow each other.
struct SnapMenu {
    // The position in entries is added to first to make an item's id: "1/4 inch" is entry 4 and
    // gets FirstSnapInches + 4. SnapIndexOf relies on this, so an entry put in or moved changes
    // what the items after it set.
    CommandId::Id first;
    std::span<const char* const> entries;
};
constexpr const char* kInchEntries[] = {"None",      "Grid",      "1 inch",
                                        "1/2 inch",  "1/4 inch",  "1/8 inch",
                                        "1/16 inch", "1/32 inch", "1/64 inch"};
constexpr const char* kCentimetreEntries[] = {"None", "Grid",   "2 cm",   "1.5 cm",
                                              "1 cm", ".75 cm", ".50 cm", ".25 cm"};
constexpr const char* kMillimetreEntries[] = {"None",  "Grid", "20 mm", "15 mm",
                                              "10 mm", "5 mm", "2 mm"};

SnapMenu SnapMenuFor(MatUnits units) {
    if (units == MatUnits::Centimetres)
        return {CommandId::FirstSnapCentimetres, kCentimetreEntries};
    if (units == MatUnits::Millimetres)
        return {CommandId::FirstSnapMillimetres, kMillimetreEntries};
    // Units that are neither of the two above get the inch menu.
    return {CommandId::FirstSnapInches, kInchEntries};
}

}  // namespace

void CRV_VexoWorkspaceDialog::InitMenus() {
    SplashSetStatus("Init Menus");
    menu_bar_.SetHandle(GetMenuBar());
    // Snap To, Workspace and My Cutter are found by an item that goes.
    snap_menu_.SetHandle(menu_bar_.FindMenuOf(CommandId::SnapTo));
    cutter_menu_.SetHandle(menu_bar_.FindMenuOf(CommandId::ManageCutters));
    workspace_menu_.SetHandle(menu_bar_.FindMenuOf(CommandId::SaveWorkspace));
    // The whole submenu around this item goes, with the other sizes in it, not just the one item.
    menu_bar_.DeleteSubmenu(menu_bar_.FindMenuOf(CommandId::Material12x12));
    for (const CommandId::Id item : kRemovedItems) menu_bar_.DeleteItem(item);

    path_menu_.SetHandle(menu_bar_.FindMenuOf(CommandId::Union));
    path_menu_.MakeOwnerDraw();
    for (int item = 0; const IconId::Id icon : kPathMenuIcons) path_menu_.SetItemIcon(item++, icon);

    constexpr int kRecentMenu = 3000;
    recent_menu_.SetHandle(menu_bar_.AddSubmenu(CommandId::RecentProjects, kRecentMenu));
    // The list must be filled before ApplyPreferences below, which builds the recent menu from it.
    // StoreRunInPreferences copies it back.
    RecentProjectsCopy(AppSettings.recent_projects, recent_);

    LogFileWrite("Set Prefs");
    // True leaves out the redrawing and the rebuilding of borders; OnInitDialog refreshes
    // everything once at its end.
    ApplyPreferences(true);
    LogFileWrite("Update Menus");
    BuildCutterMenu();
    BuildWorkspaceMenu();

    SplashSetStatus(TextId::PreparingFontMenu);
    LogFileWrite("Load Font Menu");
    font_menu_.SetHandle(menu_bar_.FindMenuOf(CommandId::Font));
    BuildFontMenu();
}

void CRV_VexoWorkspaceDialog::BuildRecentMenu() {
    recent_menu_.Clear();
    // The item number is the index into paths, which OpenRecent gets back by subtracting the first
    // id.
    for (int index = 0; index < recent_.ShownCount(); ++index)
        recent_menu_.AppendItem(MenuTextOf(recent_.paths[static_cast<std::size_t>(index)]),
                                CommandId::FirstRecentProject + index);
}

void CRV_VexoWorkspaceDialog::BuildFontMenu() {
    font_menu_.SetFonts(workspace.fonts.AllFonts(), CommandId::FirstFont, CommandId::LastFont);
}

void CRV_VexoWorkspaceDialog::BuildGridMenu() {
    snap_menu_.Clear();
    // Notes which units the menu was built for, as its entries fit only those.
    snap_units_ = workspace.document.units;
    const SnapMenu snap = SnapMenuFor(workspace.document.units);
    for (int id = snap.first; const char* const entry : snap.entries)
        snap_menu_.AppendItem(entry, id++);
}

void CRV_VexoWorkspaceDialog::BuildCutterMenu() {
    // The first two items are fixed; the cutters after them are replaced.
    cutter_menu_.Truncate(2);
    for (int index = 0;
         const CRV_VexoCutter* const cutter : CutterManagerFind(kUserCutters)->cutters)
        cutter_menu_.AppendItem(MenuTextOf(cutter->GetDisplayName()),
                                CommandId::FirstUserCutter + index++);
    UpdateCutWithLabel();
}

void CRV_VexoWorkspaceDialog::UpdateCutWithLabel() {
    const CRV_VexoCutter* const cutter = GetCurrentCutter();
    // The part after the tab only shows the shortcut at the right edge of the item; it doesn't
    // make the key work.
    menu_bar_.SetItemText((cutter ? "&Cut with " + MenuTextOf(cutter->GetDisplayName())
                                  : std::string("&Cut with...")) +
                              "\tCtrl+Shift+C",
                          CommandId::CutWithCutter);
    // Choosing a cutter ends here, so the cut area and the views are renewed along with the text.
    DocumentUpdateCutArea(workspace.document);
    workspace.Refresh(WorkspacePart::Mat | WorkspacePart::Commands);
}

void CRV_VexoWorkspaceDialog::BuildWorkspaceMenu() {
    // The items in the menu may be more than the settings now hold, so deletion goes on until an
    // id isn't found. That needs ids without gaps.
    for (int id = CommandId::FirstSavedWorkspace; workspace_menu_.DeleteItem(id); ++id) {
    }
    for (int index = 0; const WorkspaceLayout& layout : AppSettings.workspaces) {
        // Inserting at 0, 1, 2 and so on puts the saved layouts above the menu's fixed items, in
        // the order they were saved.
        workspace_menu_.InsertItem(MenuTextOf(layout.name), index,
                                   CommandId::FirstSavedWorkspace + index);
        ++index;
    }
}

void CRV_VexoWorkspaceDialog::ShowPagesMenu() {
    RECT button;
    // The leading :: in the next call picks the free function; the bare name would find this
    // method.
    pages_button_.GetWindowRect(button);
    ::ShowPagesMenu(workspace, window_, button.right - 20, button.bottom);
}

// ---- preferences

void CRV_VexoWorkspaceDialog::AskPreferences(int pane) {
    // Both folders are copied before the dialog can change the settings, so that only a folder
    // that really changed is read again below.
    const std::string libraries = AppSettings.user_library_path, art = AppSettings.user_art_path;
    if (!CRV_VexoOptionsDialog(AppSettings, workspace.document.units, pane).Ask(window_)) return;
    ApplyPreferences(false);
    if (AppSettings.user_library_path != libraries) WorkspaceLoadLibraries(workspace);
    if (AppSettings.user_art_path != art) personal_library_panel_.Reload();
    // It follows ApplyPreferences, which gives recent_ its new maximum, because it copies recent_
    // back into the settings. It precedes StorePreferences, so that the mat and the recent
    // projects are written too.
    StoreRunInPreferences();
    StorePreferences();
}

void CRV_VexoWorkspaceDialog::StorePreferences() {
    if (AppSettings == stored_preferences_) return;
    const bool written = AppSettingsWriteRegistry(AppSettings);
    // The user hears of a failure once for each change.
    stored_preferences_ = AppSettings;
    // Another window may have saved some, too.
    BuildWorkspaceMenu();
    if (!written) ErrorBoxFromResources(window_, TextId::Preferences, TextId::PreferencesNotSaved);
}

void CRV_VexoWorkspaceDialog::ApplyPreferences(bool at_start) {
    recent_.maximum = AppSettings.recent_projects.maximum;
    BuildRecentMenu();
    DefaultShadowSize = AppSettings.default_shadow_size;
    DefaultKeepAspectRatio = AppSettings.keep_proportions_by_default;
    TranslucentFillAlpha = AppSettings.workspace_alpha_fill / 100.0;
    SetSvgUnitsPerInch(AppSettings.svg_dpi);
    // Percent becomes a fraction, 25 giving 0.25. The old and new values are compared before the
    // globals are overwritten, and the same setting always gives the same double, so the exact
    // comparison is enough.
    const double threshold = AppSettings.auto_simplify_thresh / 100.0;
    const bool other_borders =
        AutoSimplifyEnabled != AppSettings.auto_simplify || AutoSimplifyThreshold != threshold;
    AutoSimplifyEnabled = AppSettings.auto_simplify;
    AutoSimplifyThreshold = threshold;
    // They are those that the project has when it is opened again.
    if (other_borders && !at_start)
        for (const auto& page : workspace.document.pages)
            for (const auto& layer : page->layers) layer->RebuildDecorations();
    constexpr double kMillimetresPerInch = 25.4;
    // Only the margin is converted from millimetres, 12.7 becoming 0.5 inch. The size is doubled,
    // and the thickness and edges are passed on as they are.
    SetRegMarkSettings(
        {.margin = AppSettings.pnc_regmark_offset / kMillimetresPerInch,
         .size = 2 * AppSettings.pnc_regmark_size,
         .thickness = AppSettings.pnc_regmark_thick,
         .edges = {AppSettings.pnc_regmark_sil_margin_l, AppSettings.pnc_regmark_sil_margin_t,
                   AppSettings.pnc_regmark_sil_margin_r, AppSettings.pnc_regmark_sil_margin_b}});
    BuildGridMenu();
    if (!at_start) workspace.Refresh(WorkspacePart::All);
}
