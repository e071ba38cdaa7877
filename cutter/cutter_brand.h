#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "cutter/cutter.h"

// One machine of a brand.
struct CutterModel {
    std::string_view name;
    std::string_view storedWord = {};  // without one the choice of the model isn't stored
    std::size_t settings = 0;          // which of the brand's settings are its own
    std::size_t presets = 0;           // and which list of materials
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
    CutterRange speed = {};
    CutterRange pressure = {};
    std::vector<CutterModel> models;
    std::vector<CutterModelSettings> settings = {{}};
    std::vector<CutterPresetList> presets = {};
};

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
    CutterRange GetSpeedRange() const override { return brand_.speed; }
    CutterRange GetPressureRange() const override { return brand_.pressure; }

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
