#include "cutter/cutter_list.h"

#include <gmock/gmock.h>

#include "cutter/cutter_brand.h"
#include "cutter/cutter_catalogue.h"
#include "cutter/device.h"
#include "document/cutter_link.h"
#include "foundation/files.h"
#include "foundation/registry.h"
#include "tests/foundation/temporary_folder.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// A brand with models that differ in all that models can differ in.
const CutterBrand kTwins{
    .displayName = "another brand",
    .keyPrefix = "twins",
    .typeNumber = 17,
    .marginLeft = 0.25,
    .marginBottom = 0.5,
    .speed = {0, 167},
    .models = {{"Small", "small", 0, 0}, {"Large", "large", 1, 1}, {"Huge", "huge", 1, 1}},
    .settings = {{{.bladeOffset = 5}, "_s"}, {{.bladeOffset = 6}, "_l"}},
    .presets = {{"Twins_S"}, {"Twins_L", "Cut_Twins_L.xml"}},
};

class TwinsCutter : public CRV_VexoBrandCutter {
public:
    TwinsCutter() : CRV_VexoBrandCutter(kTwins) {}
    std::unique_ptr<CRV_VexoDevice> CreateDevice() override { return nullptr; }
};

class Cutters : public WithTemporaryFolder {
protected:
    void SetUp() override {
        WithTemporaryFolder::SetUp();
        Start();
    }
    void TearDown() override {
        CutterManagerDestroyAll();
        SetCutterLink(nullptr);
        WithTemporaryFolder::TearDown();
    }

    // As the program does it.
    void Start() {
        CutterManagerDestroyAll();
        CreateCutterLists();
        CRV_VexoCutterManager& all = Catalogue();
        twins = static_cast<TwinsCutter*>(
            all.ownedCutters.emplace_back(std::make_unique<TwinsCutter>()).get());
        CutterManagerAddCutter(all, twins);
        gcc = CutterManagerFindByKey(all, "gcc");
        ASSERT_NE(gcc, nullptr);
        CRV_RegistryKey key;
        ASSERT_TRUE(key.Open(RegistryAccess::Read));
        CutterManagerLoadFromRegistry(key, Users());
        damagedFiles = CutterManagerLoadPresets(all, folder_);
    }
    void End() {
        EXPECT_TRUE(CutterManagerSavePresets(Users(), folder_));
        CRV_RegistryKey key;
        ASSERT_TRUE(key.Open(RegistryAccess::Write));
        CutterManagerSaveToRegistry(key, Users());
        ASSERT_TRUE(key.Close());
    }

    static CRV_VexoCutterManager& Users() { return *CutterManagerFind(kUserCutters); }
    static CRV_VexoCutterManager& Catalogue() { return *CutterManagerFind(kCutterCatalogue); }

    CRV_VexoCutter* gcc = nullptr;
    TwinsCutter* twins = nullptr;
    std::vector<std::string> damagedFiles;
};

}  // namespace

TEST_F(Cutters, OfTheUserSurviveARestartWithAllTheirValues) {
    CutterManagerAddCutter(Users(), gcc);
    CutterManagerAddCutter(Users(), twins);
    Users().current = twins;
    gcc->SetModelIndex(1);
    gcc->GetSettings().bladeOffset = 17;
    gcc->GetCurrentPreset() = {.name = "Folie für Söhne", .pressure = 6, .speed = 4};
    gcc->GetPresetManager().AddPresetSorted({.name = "Felt"});
    gcc->GetPresetManager().modified = true;
    twins->GetSettings().overcut = 11;
    twins->SetModelIndex(2);
    twins->GetSettings().overcut = 12;
    End();

    Start();
    EXPECT_THAT(Users().cutters, ElementsAre(twins, gcc));
    EXPECT_EQ(GetCurrentCutter(), twins);
    EXPECT_EQ(gcc->modelIndex, 1);
    EXPECT_EQ(gcc->GetSettings().bladeOffset, 17);
    EXPECT_TRUE(gcc->presetFromRegistry);
    EXPECT_EQ(gcc->GetCurrentPreset().name, "Folie für Söhne");
    EXPECT_EQ(gcc->GetSpeedAndForce().speed, 4);
    EXPECT_EQ(gcc->GetSpeedAndForce().force, 6);
    EXPECT_TRUE(gcc->GetCurrentPreset().locked);
    EXPECT_NE(gcc->GetPresetManager().FindPresetByName("felt"), nullptr);
    EXPECT_EQ(twins->modelIndex, 2);
    EXPECT_EQ(twins->GetSettings().overcut, 12);
    twins->SetModelIndex(0);
    EXPECT_EQ(twins->GetSettings().overcut, 11);

    for (CRV_VexoCutter* const cutter : {gcc, static_cast<CRV_VexoCutter*>(twins)})
        CutterManagerRemoveCutter(Users(), cutter);
    End();
    Start();
    EXPECT_THAT(Users().cutters, IsEmpty());
    EXPECT_EQ(GetCurrentCutter(), nullptr);
}

TEST_F(Cutters, AreLoadedFromADamagedListAsFarAsItGoes) {
    CRV_RegistryKey key;
    ASSERT_TRUE(key.Open(RegistryAccess::Write));
    RegistryWriteDword(0xFFFFFFFF, key, "total_cutters");
    RegistryWriteString("GCC", key, "cutter0_company");
    RegistryWriteString(std::string(100000, 'g'), key, "cutter1_company");
    RegistryWriteString("gcc", key, "cutter3_company");
    RegistryWriteString("gcc", key, "cutter4_company");
    RegistryWriteString("Expert 24", key, "gcc_model");
    RegistryWriteString("Felt", key, "gcc_preset_name");
    RegistryWriteDword(5, key, "gcc_preset_speed");  // without its pressure
    RegistryWriteString("twins", key, "cutter_current");
    ASSERT_TRUE(key.Close());
    Start();
    EXPECT_THAT(Users().cutters, ElementsAre(gcc));
    EXPECT_EQ(GetCurrentCutter(), nullptr);
    EXPECT_EQ(gcc->modelIndex, 0);
    EXPECT_FALSE(gcc->presetFromRegistry);
    EXPECT_EQ(gcc->GetCurrentPreset().name, "");
    EXPECT_EQ(gcc->GetWorkingPreset().name, "Copy Paper");
}

TEST_F(Cutters, TellOfDamagedPresetsAndKeepThem) {
    const std::string path = In("Cut_Gcc.xml");
    ASSERT_TRUE(FileWriteAll(path, "<xml><cut_mat"));
    Start();
    EXPECT_THAT(damagedFiles, ElementsAre(path));
    CutterManagerAddCutter(Users(), gcc);
    gcc->GetPresetManager().AddPresetSorted({.name = "Felt"});
    gcc->GetPresetManager().modified = true;
    End();
    EXPECT_EQ(FileReadText(In("Cut_Gcc (damaged).xml")), "<xml><cut_mat");
    Start();
    EXPECT_THAT(damagedFiles, IsEmpty());
    EXPECT_NE(gcc->GetPresetManager().FindPresetByName("Felt"), nullptr);
}

TEST_F(Cutters, AreListedByNameAndOneIsCurrent) {
    EXPECT_EQ(CutterManagerCreate(kUserCutters), nullptr);
    EXPECT_THAT(Catalogue().cutters, ElementsAre(twins, gcc));
    EXPECT_EQ(CutterManagerFindByKey(Catalogue(), "Gcc"), nullptr);

    CutterManagerAddCutter(Users(), gcc);
    CutterManagerAddCutter(Users(), twins);
    CutterManagerAddCutter(Users(), nullptr);
    Users().current = gcc;
    EXPECT_TRUE(CutterManagerRemoveCutter(Users(), gcc));
    EXPECT_FALSE(CutterManagerRemoveCutter(Users(), gcc));
    EXPECT_EQ(CutterManagerIndexOf(Users(), gcc), -1);
    EXPECT_EQ(GetCurrentCutter(), twins);
}

TEST_F(Cutters, HaveModelsWithSettingsAndMaterialsOfTheirOwn) {
    EXPECT_THAT(gcc->FillModelList(), ElementsAre("Expert 24", "Expert 24 XL"));
    EXPECT_FALSE(twins->SelectModelByName("large"));
    EXPECT_TRUE(twins->SelectModelByName("Large"));
    EXPECT_EQ(twins->GetSettings().bladeOffset, 6);
    EXPECT_EQ(twins->GetPresetManager().name, "Twins_L");
    EXPECT_EQ(twins->GetWorkingPreset().speed, 2);
    for (const int none : {-1, 3}) twins->SetModelIndex(none);
    EXPECT_EQ(twins->modelIndex, 1);
}

// The generic material of these machines lies beyond the sliders, and may be sent.
TEST_F(Cutters, GetNoSpeedOrPressureThatTheyDoNotKnow) {
    const auto sent = [&](int speed, int pressure) {
        gcc->GetCurrentPreset() = {.pressure = pressure, .speed = speed};
        const SpeedAndForce values = gcc->GetSpeedAndForce();
        return std::pair(values.speed, values.force);
    };
    EXPECT_EQ(sent(67, 50), std::pair(67, 50));
    EXPECT_EQ(sent(2000000000, 51), std::pair(67, 50));
    EXPECT_EQ(sent(0, -1), std::pair(1, 1));
}

TEST_F(Cutters, TellTheDesignTheirMarginsAndNames) {
    EXPECT_FALSE(GetCutterLink().HasCutter());
    EXPECT_EQ(GetCutterLink().GetMargins().left, 0);
    CutterManagerAddCutter(Users(), twins);
    Users().current = twins;
    EXPECT_TRUE(GetCutterLink().HasCutter());
    EXPECT_EQ(GetCutterLink().GetMargins().left, 0.25);
    EXPECT_EQ(GetCutterLink().GetMargins().bottom, 0.5);
    EXPECT_EQ(GetCutterLink().GetNames().company, "Silver Bullet");
    EXPECT_EQ(GetCutterLink().GetNames().model, "Professional");
    gcc->SetModelIndex(1);
    Users().current = gcc;
    EXPECT_EQ(GetCutterLink().GetNames().model, "Expert 24 XL");
}
