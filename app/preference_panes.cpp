/*
 * Describes the preferences as constant tables: a row ties a label to a member of the settings
 * through a member pointer, with a unit or a list of choices where it needs one. The rows are
 * grouped into panes, and the one function hands out a view of the static table of panes. No
 * setting is read or written here; whoever walks the tables applies the member pointers to a
 * settings object of its own.
 */
#include "app/preference_panes.h"

namespace {

using S = CRV_AppSettings;

// A per_inch other than zero is what marks a length, so kInches needs no name: the ruler's unit is
// shown instead. kMillimetres has only a name, so its values show as they are stored, whatever the
// rulers use.
constexpr PreferenceUnit kPercent{"%"}, kDegrees{"degrees"}, kMillimetres{"mm"}, kInches{"", 1};
// Twenty of them make an inch.
constexpr PreferenceUnit kShadowSteps{"", 20};

// The setting keeps the position in this list, 0 for "72" and 1 for "90", so a changed order would
// change the meaning of stored settings.
constexpr const char* kSvgUnits[] = {"72", "90"};

constexpr Preference kGeneral[] = {
    {"Check for updates when the program starts", &S::check_software_updates},
    {"Show the whole path of the project in the title", &S::display_full_settings_path},
    {"Recent projects:", &RecentProjectsList::maximum},
    {"Units per inch in SVG files:", &S::svg_dpi, {}, kSvgUnits},
};

constexpr Preference kMat[] = {
    {"Fit the mat into the window when the program starts", &S::auto_scale_mat_to_fit_window},
    {"Start with the mat that was used last", &S::remember_last_mat_size},
    {"Keep the mat visible during a cut", &S::keep_mat_visible},
    {"Opacity of fills:", &S::workspace_alpha_fill, kPercent},
};

constexpr Preference kEditing[] = {
    {"The arrow keys move by:", &S::arrow_key_increment, kInches},
    {"Shift turns in steps of:", &S::angle_constrain, kDegrees},
    {"New objects keep their proportions", &S::keep_proportions_by_default},
    {"The corner handles keep proportions, too", &S::keep_proportions_free_transform},
    {"Keep dragged objects in touch with the mat", &S::keep_drag_objects_on_mat},
    {"Size of new shadows:", &S::default_shadow_size, kShadowSteps},
    {"Simplify shadows, united shapes and welded cuts", &S::auto_simplify},
    {"Simplify by:", &S::auto_simplify_thresh, kPercent},
};

constexpr Preference kLibraries[] = {
    {"Libraries of shapes:", &S::user_library_path},
    {"Personal library:", &S::user_art_path},
};

constexpr Preference kRegistrationMarks[] = {
    {"Found by eye, from the shapes:", &S::pnc_regmark_offset, kMillimetres},
    {"Found by eye, line length:", &S::pnc_regmark_size, kMillimetres},
    {"Found by eye, line thickness:", &S::pnc_regmark_thick, kMillimetres},
    {"Silhouette, from the left edge:", &S::pnc_regmark_sil_margin_l, kInches},
    {"From the right edge:", &S::pnc_regmark_sil_margin_r, kInches},
    {"From the top:", &S::pnc_regmark_sil_margin_t, kInches},
    {"From the bottom:", &S::pnc_regmark_sil_margin_b, kInches},
};

constexpr Preference kGrid[] = {
    {"Show the grid", &S::show_grid},
    {"Distance of the lines:", &S::user_grid_hdistance, kInches},
    {"Subdivisions:", &S::user_grid_hsubdivisions},
};

// The dialog finds its first pane by the number, not by the position, so rows can move without
// breaking the commands that open a certain pane.
constexpr PreferencePane kPanes[] = {
    {PreferencePaneId::General, "General", kGeneral},
    {PreferencePaneId::Mat, "Mat", kMat},
    {PreferencePaneId::Editing, "Editing", kEditing},
    {PreferencePaneId::Libraries, "Libraries", kLibraries},
    {PreferencePaneId::PrintAndCut, "Registration Marks", kRegistrationMarks},
    {PreferencePaneId::Grid, "Grid", kGrid},
};

}  // namespace

std::span<const PreferencePane> PreferencePanes() {
    return kPanes;
}
