#include "workspace/app_settings.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>
#include <optional>
#include <span>
#include <string_view>
#include <variant>

#include "document/project/ruler_units.h"
#include "foundation/files.h"
#include "foundation/paths.h"
#include "foundation/registry.h"
#include "foundation/shared_list.h"
#include "foundation/special_folders.h"
#include "foundation/string_buffer.h"

CRV_AppSettings AppSettings;

namespace {

using S = CRV_AppSettings;
using namespace std::string_view_literals;

constexpr int kAnyInt = std::numeric_limits<int>::max();
constexpr int kMostListEntries = 1000;
constexpr int kMostWorkspaces = 100;  // as many as the menu has numbers for

struct FlagValue {
    std::string_view name;
    bool S::*member;
};
struct IntValue {
    std::string_view name;
    int S::*member;
    int lowest, highest;
};
struct DoubleValue {
    std::string_view name;
    double S::*member;
    double lowest, highest;
};

constexpr FlagValue kFlags[] = {
    {"check_software_updates", &S::check_software_updates},
    {"recover_crash", &S::recover_crash},
    {"show_hints", &S::show_hints},
    {"old_font_scan", &S::old_font_scan},
    {"warn_too_many_fonts", &S::warn_too_many_fonts},
    {"disable_quicktime", &S::disable_quicktime},
    {"display_full_settings_path", &S::display_full_settings_path},
    {"show_craftrobo_info", &S::show_craftrobo_info},
    {"auto_scale_mat_to_fit_window", &S::auto_scale_mat_to_fit_window},
    {"show_rulers", &S::show_rulers},
    {"show_grid", &S::show_grid},
    {"show_mat_cake_circles", &S::show_mat_cake_circles},
    {"outlines_only", &S::outlines_only},
    {"keep_mat_visible", &S::keep_mat_visible},
    {"keep_drag_objects_on_mat", &S::keep_drag_objects_on_mat},
    {"keep_proportions_by_default", &S::keep_proportions_by_default},
    {"keep_proportions_free_transform", &S::keep_proportions_free_transform},
    {"auto_simplify", &S::auto_simplify},
    {"show_preview_nodes", &S::show_preview_nodes},
    {"show_preview_print_margins", &S::show_preview_print_margins},
    {"show_preview_pen_colors", &S::show_preview_pen_colors},
    {"show_preview_reg_marks", &S::show_preview_reg_marks},
    {"show_svg_preview", &S::show_svg_preview},
    {"show_svg_preview_outlines", &S::show_svg_preview_outlines},
    {"show_vexd_preview", &S::show_vexd_preview},
    {"remember_last_mat_size", &S::remember_last_mat_size},
    {"last_mat_orientation", &S::last_mat_orientation},
};

constexpr IntValue kInts[] = {
    {"workspace_alpha_fill", &S::workspace_alpha_fill, 0, 100},
    {"user_grid_hsubdivisions", &S::user_grid_hsubdivisions, 1, 100},
    {"auto_simplify_thresh", &S::auto_simplify_thresh, 0, 10000},
    {"svg_dpi", &S::svg_dpi, 0, kAnyInt},
    {"last_mat_xu", &S::last_mat_xu, 100, 7200},
    {"last_mat_yu", &S::last_mat_yu, 100, 7200},
    {"current_workspace", &S::current_workspace, 0, kAnyInt},
};

constexpr DoubleValue kDoubles[] = {
    {"user_grid_hdistance", &S::user_grid_hdistance, 0.05, 72},
    {"angle_constrain", &S::angle_constrain, 1, 360},
    {"arrow_key_increment", &S::arrow_key_increment, 0.001, 72},
    {"default_shadow_size", &S::default_shadow_size, -72, 72},
    {"pnc_regmark_offset", &S::pnc_regmark_offset, 0, 101.6},
    {"pnc_regmark_size", &S::pnc_regmark_size, 1, 50},
    {"pnc_regmark_thick", &S::pnc_regmark_thick, 0.2, 4},
    {"pnc_regmark_sil_margin_l", &S::pnc_regmark_sil_margin_l, 0.3, 4},
    {"pnc_regmark_sil_margin_r", &S::pnc_regmark_sil_margin_r, 0.3, 4},
    {"pnc_regmark_sil_margin_t", &S::pnc_regmark_sil_margin_t, 0.3, 4},
    {"pnc_regmark_sil_margin_b", &S::pnc_regmark_sil_margin_b, 0.3, 4},
    {"last_mat_zoom", &S::last_mat_zoom, 0.02, 99},
};

constexpr std::array kUnitWords{"inch"sv, "mm"sv, "cm"sv};
constexpr std::array kTraceWords{"monochrome"sv, "color"sv};

template <class Code, std::size_t N>
void ReadWord(std::string_view name, CRV_RegistryKey& key,
              const std::array<std::string_view, N>& words, Code& code) {
    std::string word;
    if (!RegistryReadString(name, key, word)) return;
    const auto found = std::ranges::find(words, word);
    if (found != words.end()) code = static_cast<Code>(found - words.begin());
}

// Kept as the eight bytes of the number.
void ReadDouble(const DoubleValue& value, CRV_RegistryKey& key, double& number) {
    std::uint64_t bits = 0;
    if (!RegistryReadQword(value.name, key, bits)) return;
    const double read = std::bit_cast<double>(bits);
    if (std::isfinite(read)) number = std::clamp(read, value.lowest, value.highest);
}

void WriteDouble(double number, CRV_RegistryKey& key, std::string_view name) {
    key.Set(name, {SettingsType::Binary, SettingsBytes(std::bit_cast<std::uint64_t>(number), 8)});
}

struct StoredList {
    std::string_view count_name;
    const char* entry_name;
    std::vector<std::string> S::*member;
};
constexpr StoredList kLists[] = {
    {"favorite_fonts", "favfont", &S::favorite_fonts},
    {"favorite_shapes", "favshape", &S::favorite_shapes},
};

std::string EntryName(const StoredList& list, int index) {
    return list.entry_name + std::to_string(index);
}

std::vector<std::string> ReadList(const StoredList& list, CRV_RegistryKey& key) {
    int count = 0;
    RegistryReadDword(list.count_name, key, count);
    std::vector<std::string> entries;
    for (int index = 0; index < std::min(count, kMostListEntries); ++index) {
        std::string entry;
        if (RegistryReadString(EntryName(list, index), key, entry) && !entry.empty())
            entries.push_back(std::move(entry));
    }
    return entries;
}

std::vector<WorkspaceLayout> ReadWorkspaces(CRV_RegistryKey& key) {
    int count = 0;
    RegistryReadDword("total_workspaces", key, count);
    std::vector<WorkspaceLayout> workspaces;
    for (int index = 0; index < std::min(count, kMostWorkspaces); ++index)
        workspaces.push_back(WorkspaceLayoutReadRegistry(index, key));
    return workspaces;
}

// Brings a list together with the stored one. False when this program hasn't changed it.
template <class Entry, class Reader>
bool MergeWithStored(std::vector<Entry>& mine, CRV_RegistryKey& key, Reader read) {
    CRV_RegistryKey last;
    if (!last.Open(RegistryAccess::Last)) return false;
    const std::vector<Entry> before = read(last);
    if (mine == before) return false;
    mine = MergeSharedList(before, mine, read(key));
    return true;
}

void WriteLists(CRV_AppSettings& settings, CRV_RegistryKey& key) {
    for (const StoredList& list : kLists) {
        std::vector<std::string>& entries = settings.*list.member;
        const auto read = [&list](CRV_RegistryKey& from) { return ReadList(list, from); };
        if (!MergeWithStored(entries, key, read)) continue;
        RegistryWriteDword(static_cast<std::uint32_t>(entries.size()), key, list.count_name);
        for (int index = 0; const std::string& entry : entries)
            RegistryWriteString(entry, key, EntryName(list, index++));
    }

    std::optional<WorkspaceLayout> current;
    const int chosen = settings.current_workspace - kFirstSavedLayout;
    if (const auto* const layout = AppSettingsGetWorkspaceLayout(settings, chosen))
        current = *layout;
    if (!MergeWithStored(settings.workspaces, key, ReadWorkspaces)) return;
    if (current) {
        const auto place = std::ranges::find(settings.workspaces, *current);
        const bool is_deleted = place == settings.workspaces.end();
        settings.current_workspace =
            is_deleted ? 1
                       : kFirstSavedLayout + static_cast<int>(place - settings.workspaces.begin());
    }
    RegistryWriteDword(static_cast<std::uint32_t>(settings.workspaces.size()), key,
                       "total_workspaces");
    for (int index = 0; const WorkspaceLayout& layout : settings.workspaces)
        WorkspaceLayoutWriteRegistry(layout, index++, key);
}

// Where the user's own things lie unless he chooses another folder.
struct FolderValue {
    std::string_view name;
    const char* usual;  // in the program's shared documents
    std::string S::*member;
};
constexpr FolderValue kFolders[] = {
    {"user_library_path", "Library", &S::user_library_path},
    {"user_art_path", "Artwork", &S::user_art_path},
};
constexpr const char* kSharedDocuments = "Tavimor";

std::string UsualFolder(const FolderValue& folder) {
    return PathJoin(MakeSpecialFolderPath(SpecialFolder::CommonDocuments, kSharedDocuments),
                    folder.usual);
}

// The usual one is stored without its path, which is another one on the next computer. Where an
// older program has stored it, it is known by its end.
void ReadFolder(const FolderValue& folder, CRV_RegistryKey& key, std::string& path) {
    std::string stored;
    if (!RegistryReadString(folder.name, key, stored) || stored.empty()) return;
    const bool is_usual_elsewhere = PathGetFileName(stored) == folder.usual &&
                                    PathGetFileName(PathRemoveFileName(stored)) == kSharedDocuments;
    if (!is_usual_elsewhere || FolderExists(stored)) path = stored;
}

void ReadValues(CRV_AppSettings& settings, CRV_RegistryKey& key) {
    for (const FlagValue& value : kFlags) RegistryReadBool(value.name, key, settings.*value.member);
    for (const IntValue& value : kInts) {
        int& number = settings.*value.member;
        RegistryReadDword(value.name, key, number);
        number = std::clamp(number, value.lowest, value.highest);
    }
    for (const DoubleValue& value : kDoubles) ReadDouble(value, key, settings.*value.member);
    ReadWord("last_mat_units", key, kUnitWords, settings.last_mat_units);
    ReadWord("tracebitmap_mode", key, kTraceWords, settings.tracebitmap_mode);
    RegistryReadDword("color_craftrobo_cutline", key, settings.color_craftrobo_cutline);
    settings.color_craftrobo_cutline &= 0xFFFFFF;
    for (int index = 0; std::uint32_t & color : settings.custom_colors) {
        RegistryReadDword(FormatText("custom_color%d", index++), key, color);
        color &= 0xFFFFFF;
    }
    RegistryReadString("update_server", key, settings.update_server);
    RegistryReadString("forum_site", key, settings.forum_site);
    RegistryReadString("maker_site", key, settings.maker_site);
    for (const FolderValue& folder : kFolders) ReadFolder(folder, key, settings.*folder.member);
    for (const StoredList& list : kLists) settings.*list.member = ReadList(list, key);
    settings.workspaces = ReadWorkspaces(key);
    RecentProjectsListClear(settings.recent_projects);
    RecentProjectsReadRegistry(key, settings.recent_projects);
    int grid = settings.snapto;
    RegistryReadDword("snapto", key, grid);
    AppSettingsSetGrid(settings, grid);
}

void WriteValues(CRV_AppSettings& settings, CRV_RegistryKey& key) {
    WriteLists(settings, key);
    for (const FlagValue& value : kFlags)
        RegistryWriteDword(settings.*value.member, key, value.name);
    for (const IntValue& value : kInts)
        RegistryWriteDword(static_cast<std::uint32_t>(settings.*value.member), key, value.name);
    for (const DoubleValue& value : kDoubles) WriteDouble(settings.*value.member, key, value.name);
    RegistryWriteString(kUnitWords[static_cast<std::size_t>(settings.last_mat_units)], key,
                        "last_mat_units");
    key.KeepTogether("last_m");  // the mat and its material
    RegistryWriteString(kTraceWords[static_cast<std::size_t>(settings.tracebitmap_mode)], key,
                        "tracebitmap_mode");
    RegistryWriteDword(settings.color_craftrobo_cutline, key, "color_craftrobo_cutline");
    for (int index = 0; const std::uint32_t color : settings.custom_colors)
        RegistryWriteDword(color, key, FormatText("custom_color%d", index++));
    for (const FolderValue& folder : kFolders) {
        const std::string& path = settings.*folder.member;
        RegistryWriteString(PathsEqual(path, UsualFolder(folder)) ? "" : path, key, folder.name);
    }
    RecentProjectsWriteRegistry(settings.recent_projects, key);
    RegistryWriteDword(static_cast<std::uint32_t>(settings.snapto), key, "snapto");
}

// The entries of a Snap To menu: none, the user's grid, then these steps in the menu's unit.
struct GridMenu {
    MatUnits units;
    int first;
    std::span<const double> steps;

    [[nodiscard]] bool Has(int index) const {
        return index >= first && index < first + 2 + static_cast<int>(steps.size());
    }
    [[nodiscard]] double StepInInches(int entry) const {
        return steps[static_cast<std::size_t>(entry)] / UnitsPerInch(units);
    }
};
constexpr double kInchSteps[] = {1, 1 / 2.0, 1 / 4.0, 1 / 8.0, 1 / 16.0, 1 / 32.0, 1 / 64.0};
constexpr double kCentimetreSteps[] = {2, 1.5, 1, 0.75, 0.5, 0.25};
constexpr double kMillimetreSteps[] = {20, 15, 10, 5, 2};
constexpr GridMenu kGridMenus[] = {{MatUnits::Inches, 0, kInchSteps},
                                   {MatUnits::Centimetres, 10, kCentimetreSteps},
                                   {MatUnits::Millimetres, 19, kMillimetreSteps}};

const GridMenu* FindGridMenu(int index) {
    const auto* const found =
        std::ranges::find_if(kGridMenus, [&](const GridMenu& menu) { return menu.Has(index); });
    return found == std::end(kGridMenus) ? nullptr : found;
}

}  // namespace

SettingRange AppSettingsGetRange(int S::*value) {
    const auto* const found = std::ranges::find(kInts, value, &IntValue::member);
    return {static_cast<double>(found->lowest), static_cast<double>(found->highest)};
}

SettingRange AppSettingsGetRange(double S::*value) {
    const auto* const found = std::ranges::find(kDoubles, value, &DoubleValue::member);
    return {found->lowest, found->highest};
}

void AppSettingsResetDefaults(CRV_AppSettings& settings) {
    settings = {};
    settings.custom_colors.fill(0xFFFFFF);
    AppSettingsFillFolders(settings);
}

void AppSettingsFillFolders(CRV_AppSettings& settings) {
    for (const FolderValue& folder : kFolders) {
        std::string& path = settings.*folder.member;
        if (path.empty()) path = UsualFolder(folder);
    }
}

bool AppSettingsReadRegistry(CRV_AppSettings& settings) {
    CRV_RegistryKey key;
    const bool readable = key.Open(RegistryAccess::Read);
    if (readable) ReadValues(settings, key);
    // What isn't stored has its default, which is no change of this run.
    if (key.Open(RegistryAccess::Last)) WriteValues(settings, key);
    return readable;
}

bool AppSettingsWriteRegistry(CRV_AppSettings& settings) {
    CRV_RegistryKey key;
    if (!key.Open(RegistryAccess::Write)) return false;
    WriteValues(settings, key);
    return RegistryKeyCloseChecked(key);
}

void AppSettingsSetGrid(CRV_AppSettings& settings, int index) {
    settings.snapto = FindGridMenu(index) ? index : 0;
}

int AppSettingsGetSnapEntry(const CRV_AppSettings& settings, MatUnits units) {
    const GridMenu& chosen = *FindGridMenu(settings.snapto);
    const GridMenu& shown = *std::ranges::find(kGridMenus, units, &GridMenu::units);
    const int entry = settings.snapto - chosen.first;
    if (&chosen == &shown || entry < 2) return shown.first + entry;
    const double step = chosen.StepInInches(entry - 2);
    int nearest = 0;
    for (int each = 0; each < static_cast<int>(shown.steps.size()); ++each)
        if (std::abs(shown.StepInInches(each) - step) <
            std::abs(shown.StepInInches(nearest) - step))
            nearest = each;
    return shown.first + 2 + nearest;
}

double AppSettingsGetSnapStep(const CRV_AppSettings& settings, MatUnits units) {
    const int index = AppSettingsGetSnapEntry(settings, units);
    const GridMenu& menu = *FindGridMenu(index);
    const int entry = index - menu.first;
    if (entry == 0) return 0;
    if (entry == 1) return settings.user_grid_hdistance / settings.user_grid_hsubdivisions;
    return menu.StepInInches(entry - 2);
}

const WorkspaceLayout* AppSettingsGetWorkspaceLayout(const CRV_AppSettings& settings, int index) {
    if (index < 0 || index >= static_cast<int>(settings.workspaces.size())) return nullptr;
    return &settings.workspaces[static_cast<std::size_t>(index)];
}
