#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "document/project/document.h"
#include "raster/trace/trace_settings.h"
#include "workspace/recent_projects.h"
#include "workspace/workspace_layout.h"

// The user's preferences. Members carry the names under which they are stored; they are read when
// the program starts and written whenever the user has changed one. Values are always in their
// range: what is read is brought into it.
struct CRV_AppSettings {
    // ---- the program
    bool check_software_updates = true;
    bool recover_crash = false;
    bool show_hints = true;
    bool old_font_scan = false;
    bool warn_too_many_fonts = true;
    bool disable_quicktime = false;
    bool display_full_settings_path = false;
    bool show_craftrobo_info = true;

    // ---- the mat
    bool auto_scale_mat_to_fit_window = true;
    bool show_rulers = true;
    bool show_grid = true;
    bool show_mat_cake_circles = false;
    bool outlines_only = false;
    bool keep_mat_visible = true;      // while a cut runs
    int workspace_alpha_fill = 70;     // percent
    double user_grid_hdistance = 1.0;  // inches between the main lines
    int user_grid_hsubdivisions = 4;   // parts of each
    int snapto = 0;                    // the entry of the Snap To menus that was chosen last
    std::array<std::uint32_t, 16> custom_colors{};  // of the colour chooser; white at first

    // ---- editing
    double angle_constrain = 15.0;     // degrees
    double arrow_key_increment = 0.1;  // inches
    bool keep_drag_objects_on_mat = false;
    bool keep_proportions_by_default = true;
    bool keep_proportions_free_transform = false;
    double default_shadow_size = 1.0;
    bool auto_simplify = true;
    int auto_simplify_thresh = 20;  // hundredths
    int svg_dpi = 0;                // 0: 72, 1: 90 units per inch
    TraceMode tracebitmap_mode = TraceMode::Monochrome;

    // ---- previews and printing
    bool show_preview_nodes = false;
    bool show_preview_print_margins = false;
    bool show_preview_pen_colors = true;
    bool show_preview_reg_marks = true;
    bool show_svg_preview = true;
    bool show_svg_preview_outlines = false;
    bool show_vexd_preview = true;
    std::uint32_t color_craftrobo_cutline = 0x0000FF;
    double pnc_regmark_offset = 6.35;  // millimetres
    double pnc_regmark_size = 10.0;
    double pnc_regmark_thick = 0.25;
    double pnc_regmark_sil_margin_l = 0.625;  // inches
    double pnc_regmark_sil_margin_r = 0.625;
    double pnc_regmark_sil_margin_t = 0.625;
    double pnc_regmark_sil_margin_b = 0.625;

    // ---- how the mat was when the program ended last
    bool remember_last_mat_size = true;
    int last_mat_xu = 1200, last_mat_yu = 1200;  // hundredths of an inch
    bool last_mat_orientation = false;           // lying
    double last_mat_zoom = 1.0;
    MatUnits last_mat_units = MatUnits::Inches;

    // ---- pages on the web; the program never writes these, and does without where one is empty
    std::string update_server;
    std::string forum_site;
    std::string maker_site;

    // ---- folders, favourites, windows, projects
    std::string user_library_path;  // "Library" and "Artwork" in the program's shared documents
    std::string user_art_path;
    std::vector<std::string> favorite_fonts;
    std::vector<std::string> favorite_shapes;
    int current_workspace = 0;  // 0 Basic, 1 Advanced, or a saved one
    std::vector<WorkspaceLayout> workspaces;
    RecentProjectsList recent_projects;  // the newest last

    bool operator==(const CRV_AppSettings&) const = default;
};

// The number of the first saved workspace in current_workspace.
inline constexpr int kFirstSavedLayout = 100;

// The one record of the running program.
extern CRV_AppSettings AppSettings;

// Between these a number of the preferences lies.
struct SettingRange {
    double lowest, highest;
};
[[nodiscard]] SettingRange AppSettingsGetRange(int CRV_AppSettings::*value);
[[nodiscard]] SettingRange AppSettingsGetRange(double CRV_AppSettings::*value);

void AppSettingsResetDefaults(CRV_AppSettings& settings);
// A folder without a path is the usual one again.
void AppSettingsFillFolders(CRV_AppSettings& settings);
// What is missing keeps its default; false when the stored preferences can't be read at all.
bool AppSettingsReadRegistry(CRV_AppSettings& settings);
// Writes what has changed since they were read or written last. Favourites and saved workspaces
// that another running program has stored meanwhile join the settings.
[[nodiscard]] bool AppSettingsWriteRegistry(CRV_AppSettings& settings);

// Entries of the Snap To menus: 0 to 8 for inches, 10 to 17 for centimetres, 19 to 25 for
// millimetres. The first of each means none, the second the user's own grid.
void AppSettingsSetGrid(CRV_AppSettings& settings, int index);
// The entry that holds while lengths are read in that unit: of steps the nearest one.
[[nodiscard]] int AppSettingsGetSnapEntry(const CRV_AppSettings& settings, MatUnits units);
// The distance in inches at which objects snap meanwhile; 0 when they don't.
[[nodiscard]] double AppSettingsGetSnapStep(const CRV_AppSettings& settings, MatUnits units);
// Null when there is no saved layout of that number.
[[nodiscard]] const WorkspaceLayout* AppSettingsGetWorkspaceLayout(const CRV_AppSettings& settings,
                                                                   int index);
