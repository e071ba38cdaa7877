#include "cutter/cutter_list.h"

#include <gmock/gmock.h>

#include <algorithm>

#include "cutter/cutter_catalogue.h"
#include "cutter/device.h"
#include "document/project/cutter_link.h"
#include "foundation/files.h"
#include "foundation/registry.h"
#include "tests/cutter/known_brand.h"
#include "tests/foundation/other_program.h"
#include "tests/foundation/temporary_folder.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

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
        blackCat = CutterManagerFindByKey(all, "blackcat");
        gcc = CutterManagerFindByKey(all, "gcc");
        ASSERT_NE(gcc, nullptr);
        CRV_RegistryKey key;
        ASSERT_TRUE(key.Open(RegistryAccess::Read));
        CutterManagerLoadFromRegistry(key, Users());
        damagedFiles = CutterManagerLoadPresets(all, folder_);
    }
    void End() {
        EXPECT_TRUE(CutterManagerSavePresets(Catalogue()));
        CRV_RegistryKey key;
        ASSERT_TRUE(key.Open(RegistryAccess::Write));
        CutterManagerSaveToRegistry(key, Users());
        ASSERT_TRUE(key.Close());
    }

    static CRV_VexoCutterManager& Users() { return *CutterManagerFind(kUserCutters); }
    static CRV_VexoCutterManager& Catalogue() { return *CutterManagerFind(kCutterCatalogue); }

    CRV_VexoCutter* gcc = nullptr;
    CRV_VexoCutter* blackCat = nullptr;
    std::vector<std::string> damagedFiles;
};

}  // namespace

TEST_F(Cutters, OfTheUserSurviveARestartWithAllTheirValues) {
    CutterManagerAddCutter(Users(), gcc);
    CutterManagerAddCutter(Users(), blackCat);
    Users().current = blackCat;
    gcc->SetModelIndex(1);
    gcc->GetSettings().bladeOffset = 17;
    gcc->GetCurrentPreset() = {.name = "Folie für Söhne", .pressure = 6, .speed = 4};
    gcc->GetMaterialPresets().AddPresetSorted({.name = "Felt"});
    gcc->GetMaterialPresets().modified = true;
    blackCat->GetSettings().overcut = 11;
    blackCat->SetModelIndex(2);
    blackCat->GetSettings().overcut = 12;
    End();

    Start();
    EXPECT_THAT(Users().cutters, ElementsAre(blackCat, gcc));
    EXPECT_EQ(GetCurrentCutter(), blackCat);
    EXPECT_EQ(gcc->modelIndex, 1);
    EXPECT_EQ(gcc->GetSettings().bladeOffset, 17);
    EXPECT_EQ(gcc->GetCurrentPreset().name, "Folie für Söhne");
    EXPECT_EQ(gcc->GetSpeedAndForce().speed, 4);
    EXPECT_EQ(gcc->GetSpeedAndForce().force, 6);
    EXPECT_TRUE(gcc->GetCurrentPreset().locked);
    EXPECT_NE(gcc->GetMaterialPresets().FindPresetByName("felt"), nullptr);
    EXPECT_EQ(blackCat->modelIndex, 2);
    EXPECT_EQ(blackCat->GetSettings().overcut, 12);
    blackCat->SetModelIndex(0);
    EXPECT_EQ(blackCat->GetSettings().overcut, 11);

    for (CRV_VexoCutter* const cutter : {gcc, blackCat}) CutterManagerRemoveCutter(Users(), cutter);
    End();
    Start();
    EXPECT_THAT(Users().cutters, IsEmpty());
    EXPECT_EQ(GetCurrentCutter(), nullptr);
}

TEST_F(Cutters, OfTwoWindowsJoin) {
    const auto add_material = [&](const char* name) {
        gcc->GetMaterialPresets().AddPresetSorted({.name = name});
        gcc->GetMaterialPresets().modified = true;
    };
    CRV_VexoCutter* const roland = CutterManagerFindByKey(Catalogue(), "Roland");
    CutterManagerAddCutter(Users(), roland);
    add_material("Old");
    End();
    EXPECT_TRUE(InAnotherProgram([&] {
        CutterManagerAddCutter(Users(), gcc);
        CutterManagerRemoveCutter(Users(), roland);
        Users().current = gcc;
        gcc->GetSettings().bladeOffset = 17;
        gcc->GetCurrentPreset() = {.name = "Felt", .pressure = 6, .speed = 4};
        gcc->GetMaterialPresets().userPresets.clear();
        add_material("Felt");
        End();
        return !HasFailure();
    }));
    CutterManagerAddCutter(Users(), blackCat);
    blackCat->GetSettings().overcut = 11;
    add_material("Foil");
    End();
    EXPECT_THAT(Users().cutters, ElementsAre(blackCat, gcc));

    Start();
    EXPECT_THAT(Users().cutters, ElementsAre(blackCat, gcc));
    EXPECT_EQ(GetCurrentCutter(), gcc);
    EXPECT_EQ(gcc->GetSettings().bladeOffset, 17);
    EXPECT_EQ(gcc->GetSpeedAndForce().force, 6);
    EXPECT_EQ(blackCat->GetSettings().overcut, 11);
    EXPECT_EQ(gcc->GetMaterialPresets().userPresets.size(), 2U);
    for (const char* const name : {"Felt", "Foil"})
        EXPECT_NE(gcc->GetMaterialPresets().FindPresetByName(name), nullptr) << name;

    // The material of one machine is never mixed from those of both.
    EXPECT_TRUE(InAnotherProgram([&] {
        gcc->GetCurrentPreset() = {.name = "Card", .pressure = 30, .speed = 5};
        End();
        return !HasFailure();
    }));
    gcc->GetCurrentPreset() = {.name = "Pen", .pressure = 6, .speed = 4};
    gcc->GetSettings().overcut = 9;
    End();
    Start();
    EXPECT_EQ(gcc->GetCurrentPreset().name, "Pen");
    EXPECT_EQ(gcc->GetCurrentPreset().pressure, 6);
    EXPECT_EQ(gcc->GetSettings().overcut, 9);
}

TEST_F(Cutters, KeepWhatEachListOfMaterialsWasLastUsedWith) {
    CRV_VexoCutter* roland = CutterManagerFindByKey(Catalogue(), "Roland");
    for (CRV_VexoCutter* const cutter : {blackCat, roland}) CutterManagerAddCutter(Users(), cutter);
    const auto values = [](const CRV_VexoCutter& cutter) {
        const SpeedAndForce used = cutter.GetSpeedAndForce();
        return std::pair(used.speed, used.force);
    };
    EXPECT_EQ(values(*roland), std::pair(2, 2));
    EXPECT_EQ(values(*blackCat), std::pair(67, 50));
    roland->GetCurrentPreset().speed = 30;
    blackCat->GetCurrentPreset().speed = 40;
    for (const int speed : {4, 6}) {
        End();
        Start();
        roland = CutterManagerFindByKey(Catalogue(), "Roland");
        EXPECT_EQ(values(*roland), std::pair(30, 2));
        EXPECT_EQ(values(*blackCat), std::pair(40, 50));
        blackCat->SetModelIndex(1);
        EXPECT_EQ(blackCat->GetCurrentPreset().name, "Copy Paper");
        EXPECT_EQ(values(*blackCat).second, 50);
        blackCat->GetCurrentPreset().speed = speed;
        End();
        Start();
        EXPECT_EQ(values(*blackCat), std::pair(speed, 50));
        blackCat->SetModelIndex(0);
    }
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
    RegistryWriteString("blackcat", key, "cutter_current");
    ASSERT_TRUE(key.Close());
    Start();
    EXPECT_THAT(Users().cutters, ElementsAre(gcc));
    EXPECT_EQ(GetCurrentCutter(), nullptr);
    EXPECT_EQ(gcc->modelIndex, 0);
    EXPECT_TRUE(gcc->GetCurrentPreset().Equals(gcc->GetMaterialPresets().defaultPresets[0]));
}

TEST_F(Cutters, TellOfDamagedPresetsAndKeepThem) {
    const std::string path = In("Cut_Gcc.xml");
    ASSERT_TRUE(FileWriteAll(path, "<xml><cut_mat"));
    Start();
    EXPECT_THAT(damagedFiles, ElementsAre(path));
    CutterManagerAddCutter(Users(), gcc);
    gcc->GetMaterialPresets().AddPresetSorted({.name = "Felt"});
    gcc->GetMaterialPresets().modified = true;
    End();
    EXPECT_EQ(FileReadText(In("Cut_Gcc (damaged).xml")), "<xml><cut_mat");
    Start();
    EXPECT_THAT(damagedFiles, IsEmpty());
    EXPECT_NE(gcc->GetMaterialPresets().FindPresetByName("Felt"), nullptr);
}

TEST_F(Cutters, AreListedByNameAndOneIsCurrent) {
    EXPECT_EQ(CutterManagerCreate(kUserCutters), nullptr);
    EXPECT_TRUE(std::ranges::is_sorted(Catalogue().cutters, {}, &CRV_VexoCutter::GetDisplayName));
    EXPECT_EQ(CutterManagerFindByKey(Catalogue(), "Gcc"), nullptr);

    CutterManagerAddCutter(Users(), gcc);
    CutterManagerAddCutter(Users(), blackCat);
    CutterManagerAddCutter(Users(), nullptr);
    Users().current = gcc;
    EXPECT_TRUE(CutterManagerRemoveCutter(Users(), blackCat));
    EXPECT_EQ(GetCurrentCutter(), gcc);
    CutterManagerAddCutter(Users(), blackCat);
    EXPECT_TRUE(CutterManagerRemoveCutter(Users(), gcc));
    EXPECT_FALSE(CutterManagerRemoveCutter(Users(), gcc));
    EXPECT_EQ(CutterManagerIndexOf(Users(), gcc), -1);
    EXPECT_EQ(GetCurrentCutter(), blackCat);
}

TEST_F(Cutters, HaveModelsWithValuesOfTheirOwn) {
    EXPECT_THAT(gcc->FillModelList(), ElementsAre("Expert 24", "Expert 24 XL"));
    EXPECT_FALSE(blackCat->SelectModelByName("lynx"));
    EXPECT_EQ(blackCat->FormatSpeed(9), "10mm/s");
    EXPECT_EQ(blackCat->FormatSpeed(127), "600mm/s");
    ASSERT_TRUE(blackCat->SelectModelByName("Lynx"));
    EXPECT_EQ(blackCat->GetMaterialPresets().name, "BlackCat_Lynx");
    EXPECT_EQ(blackCat->GetSettings().defaultLaserOffsetX, 572);
    EXPECT_EQ(blackCat->FormatSpeed(4), "200mm/s");
    blackCat->GetCurrentPreset() = {.pressure = 50, .speed = 67};  // the brand's own material
    EXPECT_EQ(blackCat->GetSpeedAndForce().speed, 4);
    EXPECT_EQ(blackCat->GetSpeedRange().highest, 12);
    for (const int none : {-1, 4}) blackCat->SetModelIndex(none);
    EXPECT_EQ(blackCat->modelIndex, 1);
    ASSERT_TRUE(blackCat->SelectModelByName("Cougar Pro"));
    EXPECT_EQ(blackCat->GetMachineDisplayName(), "Black Cat Cougar Pro");
    EXPECT_EQ(CRV_VexoCutter(BrandOf("ramtin")).GetMachineDisplayName(), "Ramtin UK360");
    EXPECT_EQ(blackCat->GetMaterialPresets().name, "BlackCat");
    EXPECT_EQ(blackCat->GetSettings().defaultLaserOffsetX, 0);
}

TEST(CutterBrands, AreWholeForEachModel) {
    for (const CutterBrand* const brand : GetCutterBrands()) {
        CRV_VexoCutter cutter(*brand);
        cutter.SetModelIndex(0);
        EXPECT_EQ(cutter.modelIndex, brand->firstModel) << brand->displayName;
        for (const CutterModel& model : brand->models) {
            EXPECT_LT(model.settings, brand->settings.size()) << model.name;
            EXPECT_LT(model.presets, brand->presets.size()) << model.name;
            EXPECT_TRUE(cutter.SelectModelByName(std::string(model.name)));
        }
    }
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
    CRV_VexoCutter silhouette(BrandOf("silhouette"));
    Users().current = &silhouette;
    EXPECT_TRUE(GetCutterLink().HasCutter());
    EXPECT_EQ(GetCutterLink().GetMargins().right, 0.8);
    EXPECT_EQ(GetCutterLink().GetNames().company, "Silhouette");
    EXPECT_EQ(GetCutterLink().GetNames().model, "SD");
    gcc->SetModelIndex(1);
    Users().current = gcc;
    EXPECT_EQ(GetCutterLink().GetNames().model, "Expert 24 XL");
}
