#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "cutter/cutter.h"

// How the steps of a speed slider are spread over the machine's speeds.
enum class SpeedScale {
    Plain,    // the machine knows the slider's own numbers
    Stepped,  // 1 to 10 mm/s one by one, from there in steps of 5
    Coarse,   // 50 to 600 mm/s in steps of 50
};

// One machine of a brand.
struct CutterModel {
    std::string_view name;
    std::string_view storedWord = {};  // without one the choice of the model isn't stored
    std::size_t settings = 0;          // which of the brand's settings are its own
    std::size_t presets = 0;           // and which list of materials
    CutterRange speed = {};
    CutterRange pressure = {};
    SpeedScale speedScale = SpeedScale::Plain;
};

struct CutterModelSettings {
    CutterDefaults defaults = {};
    // Settings with a suffix to the brand's key are stored each by itself; of those without one
    // only the selected model's.
    std::string_view keySuffix = {};
};

struct CutterPresetList {
    std::string_view name;
    std::string_view fileName = {};  // without one the user's materials aren't kept
    void (*addDefaults)(CRV_VexoCutMaterialPresetManager&) = nullptr;
};

// All that makes a brand differ from others, as far as numbers and words can tell it.
struct CutterBrand {
    std::string_view displayName;
    std::string_view shortName = {};
    std::string_view keyPrefix;
    std::int32_t typeNumber = 0;
    int matStyle = 0;
    double marginLeft = 0, marginRight = 0, marginTop = 0, marginBottom = 0;
    std::int32_t firstModel = 0;  // the number of the first one below
    std::vector<CutterModel> models;
    std::vector<CutterModelSettings> settings = {{}};
    std::vector<CutterPresetList> presets = {};
};

extern const CutterBrand kBlackCatBrand;
extern const CutterBrand kBossKutBrand;
extern const CutterBrand kCraftwellBrand;
extern const CutterBrand kGccBrand;
extern const CutterBrand kGraphtecBrand;
extern const CutterBrand kPazzlesBrand;
extern const CutterBrand kRamtinBrand;
extern const CutterBrand kRolandBrand;
extern const CutterBrand kSilhouetteBrand;
extern const CutterBrand kSilhouetteCameoBrand;
extern const CutterBrand kSilhouettePortraitBrand;
extern const CutterBrand kSilverBulletBrand;
extern const CutterBrand kUSCutterBrand;
extern const CutterBrand kVinylExpressBrand;
extern const CutterBrand kXyronBrand;

// A cutter made from the entry of its brand. The brand's own class says how its device is made, and
// what else no table can tell.
class CRV_VexoBrandCutter : public CRV_VexoCutter {
public:
    // The entry must outlive the cutter.
    explicit CRV_VexoBrandCutter(const CutterBrand& brand);

    int GetMatStyle() const override { return brand_.matStyle; }
    bool SelectModelByName(const std::string& name) override;
    void SetModelIndex(int index) override;

    using CRV_VexoCutter::GetSettings;
    CRV_VexoCutterSettings& GetSettings() override;
    CRV_VexoCutMaterialPresetManager& GetPresetManager() override;
    CRV_VexoCutMaterialPreset& GetWorkingPreset() override;

    std::string GetDisplayName() const override { return std::string(brand_.displayName); }
    std::vector<std::string> FillModelList() const override;
    CutterRange GetSpeedRange() const override { return SelectedModel().speed; }
    CutterRange GetPressureRange() const override { return SelectedModel().pressure; }
    int SpeedToDevice(int value) const override;
    int SpeedFromDevice(int value) const override;
    std::string FormatSpeed(int value) const override;

    std::vector<std::string> LoadPresetsFile(const std::string& folder) override;
    bool SavePresetsFile(const std::string& folder) override;
    bool SaveToRegistry(CRV_RegistryKey& key) override;
    bool LoadFromRegistry(CRV_RegistryKey& key) override;
    void SaveSettingsToRegistry(CRV_RegistryKey& key) override;
    void LoadSettingsFromRegistry(CRV_RegistryKey& key) override;

private:
    struct Materials {
        CRV_VexoCutMaterialPresetManager manager;
        CRV_VexoCutMaterialPreset workingPreset;
    };

    [[nodiscard]] const CutterModel& SelectedModel() const;

    const CutterBrand& brand_;
    std::vector<CRV_VexoCutterSettings> settings_;
    std::vector<Materials> materials_;
};
