#include <gtest/gtest.h>

#include "foundation/files.h"
#include "foundation/registry.h"
#include "tests/foundation/other_program.h"
#include "tests/foundation/temporary_folder.h"
#include "workspace/app_settings.h"

namespace {

// The settings of a user of their own.
class PreferencesTest : public WithTemporaryFolder {
protected:
    void SetUp() override {
        WithTemporaryFolder::SetUp();
        AppSettingsResetDefaults(settings_);
    }
    CRV_AppSettings Stored() {
        CRV_AppSettings read;
        AppSettingsResetDefaults(read);
        EXPECT_TRUE(AppSettingsReadRegistry(read));
        return read;
    }

    CRV_AppSettings settings_;
};

TEST_F(PreferencesTest, ComeBackAsTheyWereStored) {
    settings_.show_grid = false;
    settings_.workspace_alpha_fill = 35;
    settings_.arrow_key_increment = 0.25;
    settings_.last_mat_units = MatUnits::Centimetres;
    settings_.tracebitmap_mode = TraceMode::Color;
    settings_.custom_colors[15] = 0x123456;
    settings_.favorite_fonts = {"Grüße", "Two"};
    AppSettingsSetGrid(settings_, 14);
    WorkspaceLayout layout;
    layout.name = "Mine";
    layout.units = MatUnits::Millimetres;
    layout.layers = {1, -2, 300, 400, true};
    layout.valid = true;
    settings_.workspaces = {layout};
    ASSERT_TRUE(AppSettingsWriteRegistry(settings_));

    const CRV_AppSettings read = Stored();
    EXPECT_FALSE(read.show_grid);
    EXPECT_EQ(read.workspace_alpha_fill, 35);
    EXPECT_EQ(read.arrow_key_increment, 0.25);
    EXPECT_EQ(read.last_mat_units, MatUnits::Centimetres);
    EXPECT_EQ(read.tracebitmap_mode, TraceMode::Color);
    EXPECT_EQ(read.custom_colors[15], 0x123456U);
    EXPECT_EQ(read.favorite_fonts, settings_.favorite_fonts);
    EXPECT_EQ(read.workspaces, settings_.workspaces);
    EXPECT_DOUBLE_EQ(AppSettingsGetSnapStep(read, MatUnits::Centimetres), 1 / 2.54);
}

TEST_F(PreferencesTest, SnappingFollowsTheUnitAndTheUsersGrid) {
    struct Case {
        int chosen;
        MatUnits units;
        int shown;
    };
    constexpr Case kCases[] = {
        {0, MatUnits::Millimetres, 19},     {11, MatUnits::Inches, 1},
        {2, MatUnits::Millimetres, 19 + 2},  // an inch: 20 mm
        {2, MatUnits::Centimetres, 12},      // 2 cm
        {8, MatUnits::Millimetres, 25},      // 1/64 inch: 2 mm
        {22, MatUnits::Inches, 3},           // 15 mm: half an inch
        {14, MatUnits::Centimetres, 14},
    };
    for (const Case& each : kCases) {
        AppSettingsSetGrid(settings_, each.chosen);
        EXPECT_EQ(AppSettingsGetSnapEntry(settings_, each.units), each.shown) << each.chosen;
    }
    AppSettingsSetGrid(settings_, 1);
    settings_.user_grid_hdistance = 2;
    settings_.user_grid_hsubdivisions = 5;
    EXPECT_DOUBLE_EQ(AppSettingsGetSnapStep(settings_, MatUnits::Millimetres), 0.4);
}

TEST_F(PreferencesTest, DamagedValuesAreBroughtIntoRange) {
    {
        CRV_RegistryKey key;
        ASSERT_TRUE(key.Open(RegistryAccess::Write));
        key.Set("user_grid_hdistance", {SettingsType::Binary, std::string(8, '\0')});
        key.Set("angle_constrain", {SettingsType::Binary, std::string(8, '\xFF')});
        RegistryWriteDword(0, key, "user_grid_hsubdivisions");
        RegistryWriteDword(0xFFFFFFFF, key, "total_workspaces");
        RegistryWriteDword(9, key, "snapto");
        RegistryWriteString("furlong", key, "last_mat_units");
    }
    const CRV_AppSettings read = Stored();
    EXPECT_GT(read.user_grid_hdistance, 0);
    EXPECT_EQ(read.angle_constrain, 15);
    EXPECT_EQ(read.user_grid_hsubdivisions, 1);
    EXPECT_TRUE(read.workspaces.empty());
    EXPECT_EQ(read.snapto, 0);
    EXPECT_EQ(read.last_mat_units, MatUnits::Inches);
}

TEST_F(PreferencesTest, TheUsersLibrariesAreFoundInAnotherHomeFolder) {
    const std::string shapes = settings_.user_library_path, art = settings_.user_art_path;
    const auto store = [](const std::string& path) {
        CRV_RegistryKey key;
        ASSERT_TRUE(key.Open(RegistryAccess::Write));
        RegistryWriteString(path, key, "user_art_path");
    };
    ASSERT_TRUE(AppSettingsWriteRegistry(settings_));
    const std::string file = FileReadText(SettingsStore().Path()).value_or(art);
    EXPECT_EQ(file.find(PathRemoveFileName(art)), std::string::npos);
    EXPECT_EQ(Stored().user_library_path, shapes);
    // As older programs have stored it.
    store("/home/anna/.local/share/Tavimor/Artwork");
    EXPECT_EQ(Stored().user_art_path, art);
    // What the user has chosen stays, also while its disk is away.
    ASSERT_TRUE(FolderCreate(In("Tavimor")) && FolderCreate(In("Tavimor/Artwork")));
    for (const std::string& chosen : {In("Tavimor/Artwork"), std::string("/media/disk/Artwork")}) {
        settings_.user_art_path = chosen;
        ASSERT_TRUE(AppSettingsWriteRegistry(settings_));
        EXPECT_EQ(Stored().user_art_path, chosen);
    }
    settings_.user_art_path.clear();
    AppSettingsFillFolders(settings_);
    EXPECT_EQ(settings_.user_art_path, art);
}

TEST_F(PreferencesTest, RecentProjectsStayInTheirOrder) {
    const auto project = [&](const char* name) {
        EXPECT_TRUE(FileCreateEmpty(In(name)));
        return In(name);
    };
    RecentProjectsList menu;
    for (const char* name : {"A", "B", "C", "D", "E", "F", "B"})
        RecentProjectsAdd(menu, project(name));
    const std::vector<std::string> newest{In("B"), In("F"), In("E"), In("D"), In("C")};
    for (int run = 0; run < 2; ++run) {
        RecentProjectsCopy(menu, settings_.recent_projects);
        ASSERT_TRUE(AppSettingsWriteRegistry(settings_));
        RecentProjectsCopy(Stored().recent_projects, menu);
        EXPECT_EQ(menu.paths, newest);
    }
    FileDeleteIfExists(In("E"));
    EXPECT_EQ(Stored().recent_projects.paths.size(), 4U);
    menu.paths.resize(1);
    RecentProjectsCopy(menu, settings_.recent_projects);
    ASSERT_TRUE(AppSettingsWriteRegistry(settings_));
    EXPECT_EQ(Stored().recent_projects.paths, std::vector{In("B")});
}

// Both windows have begun with the same settings.
TEST_F(PreferencesTest, TwoWindowsKeepWhatEachHasChanged) {
    const auto layout = [](const char* name) {
        WorkspaceLayout layout;
        layout.name = name;
        layout.valid = true;
        return layout;
    };
    for (const char* const name : {"A", "B"}) ASSERT_TRUE(FileCreateEmpty(In(name)));
    settings_.recent_projects.paths = {In("A")};
    ASSERT_TRUE(AppSettingsWriteRegistry(settings_));
    settings_ = Stored();
    EXPECT_TRUE(InAnotherProgram([&] {
        settings_.recent_projects.paths.push_back(In("B"));
        settings_.show_grid = false;
        settings_.last_mat_xu = 2400;
        settings_.favorite_fonts = {"Theirs"};
        settings_.workspaces = {layout("Theirs")};
        return AppSettingsWriteRegistry(settings_);
    }));
    settings_.show_rulers = false;
    settings_.favorite_fonts = {"Mine"};
    settings_.workspaces = {layout("Mine"), layout("Mine, too")};
    settings_.current_workspace = kFirstSavedLayout + 1;
    ASSERT_TRUE(AppSettingsWriteRegistry(settings_));
    CRV_AppSettings read = settings_;
    EXPECT_TRUE(InAnotherProgram([&] {
        read = Stored();
        return !read.show_grid && !read.show_rulers && read.last_mat_xu == 2400 &&
               read.recent_projects.paths.size() == 2;
    }));
    EXPECT_EQ(settings_.favorite_fonts, (std::vector<std::string>{"Theirs", "Mine"}));
    EXPECT_EQ(settings_.workspaces,
              (std::vector{layout("Theirs"), layout("Mine"), layout("Mine, too")}));
    EXPECT_EQ(settings_.current_workspace, kFirstSavedLayout + 2);

    EXPECT_TRUE(InAnotherProgram([&] {
        settings_.workspaces.erase(settings_.workspaces.begin());
        settings_.favorite_fonts.clear();
        return AppSettingsWriteRegistry(settings_);
    }));
    settings_.workspaces.back().name = "Renamed";
    settings_.current_workspace = kFirstSavedLayout;
    ASSERT_TRUE(AppSettingsWriteRegistry(settings_));
    EXPECT_EQ(settings_.current_workspace, 1) << "the other one has deleted it";
    read = Stored();
    EXPECT_EQ(read.workspaces, (std::vector{layout("Mine"), layout("Renamed")}));
    EXPECT_TRUE(read.favorite_fonts.empty());
}

}  // namespace
