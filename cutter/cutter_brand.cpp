#include "cutter/cutter_brand.h"

#include <algorithm>

#include "foundation/paths.h"
#include "foundation/registry.h"

CRV_VexoBrandCutter::CRV_VexoBrandCutter(const CutterBrand& brand) : brand_(brand) {
    typeNumber = brand.typeNumber;
    modelIndex = brand.firstModel;
    shortName = brand.shortName;
    keyPrefix = brand.keyPrefix;
    marginLeft = brand.marginLeft;
    marginRight = brand.marginRight;
    marginTop = brand.marginTop;
    marginBottom = brand.marginBottom;
    for (const CutterModelSettings& model : brand.settings) settings_.emplace_back(model.defaults);
    for (const CutterPresetList& list : brand.presets) {
        Materials& materials = materials_.emplace_back(CRV_VexoCutMaterialPresetManager(list.name));
        if (list.addDefaults != nullptr) list.addDefaults(materials.manager);
    }
}

const CutterModel& CRV_VexoBrandCutter::SelectedModel() const {
    return brand_.models[static_cast<std::size_t>(modelIndex - brand_.firstModel)];
}

bool CRV_VexoBrandCutter::SelectModelByName(const std::string& name) {
    const auto found = std::ranges::find(brand_.models, name, &CutterModel::name);
    if (found == brand_.models.end()) return false;
    modelIndex = brand_.firstModel + static_cast<std::int32_t>(found - brand_.models.begin());
    return true;
}

void CRV_VexoBrandCutter::SetModelIndex(int index) {
    index = index == 0 ? brand_.firstModel : index;
    const auto position = std::int64_t{index} - brand_.firstModel;
    if (position >= 0 && position < std::ssize(brand_.models)) modelIndex = index;
}

CRV_VexoCutterSettings& CRV_VexoBrandCutter::GetSettings() {
    return settings_[SelectedModel().settings];
}

CRV_VexoCutMaterialPresetManager& CRV_VexoBrandCutter::GetPresetManager() {
    return materials_[SelectedModel().presets].manager;
}

CRV_VexoCutMaterialPreset& CRV_VexoBrandCutter::GetWorkingPreset() {
    return materials_[SelectedModel().presets].workingPreset;
}

std::vector<std::string> CRV_VexoBrandCutter::FillModelList() const {
    std::vector<std::string> names;
    for (const CutterModel& model : brand_.models) names.emplace_back(model.name);
    return names;
}

int CRV_VexoBrandCutter::SpeedToDevice(int value) const {
    switch (SelectedModel().speedScale) {
        case SpeedScale::Plain:
            break;
        case SpeedScale::Stepped:
            return value < 10 ? value + 1 : 5 * value - 35;
        case SpeedScale::Coarse:
            return value >= 1 && value <= 12 ? 50 * value : 200;
    }
    return value;
}

int CRV_VexoBrandCutter::SpeedFromDevice(int value) const {
    switch (SelectedModel().speedScale) {
        case SpeedScale::Plain:
            break;
        case SpeedScale::Stepped:
            return value <= 10 ? value - 1 : (value - 10) / 5 + 9;
        case SpeedScale::Coarse:
            return std::max(value / 50, 1);
    }
    return value;
}

std::string CRV_VexoBrandCutter::FormatSpeed(int value) const {
    const std::string speed = std::to_string(SpeedToDevice(value));
    return SelectedModel().speedScale == SpeedScale::Plain ? speed : speed + "mm/s";
}

std::vector<std::string> CRV_VexoBrandCutter::LoadPresetsFile(const std::string& folder) {
    std::vector<std::string> damaged;
    for (std::size_t i = 0; i < materials_.size(); ++i) {
        if (brand_.presets[i].fileName.empty()) continue;
        auto& [manager, workingPreset] = materials_[i];
        const std::string path = PathJoin(folder, brand_.presets[i].fileName);
        manager.userPresets.clear();
        if (ReadMaterialPresets(path, manager) == PresetsFileResult::Damaged)
            damaged.push_back(path);
        if (presetFromRegistry) continue;
        if (const CRV_VexoCutMaterialPreset* const preset = manager.GetDefaultPreset()) {
            workingPreset = *preset;
        } else {
            workingPreset.speed = workingPreset.pressure = 2;
        }
    }
    return damaged;
}

bool CRV_VexoBrandCutter::SavePresetsFile(const std::string& folder) {
    bool saved = true;
    for (std::size_t i = 0; i < materials_.size(); ++i) {
        if (brand_.presets[i].fileName.empty()) continue;
        const std::string path = PathJoin(folder, brand_.presets[i].fileName);
        if (!WriteMaterialPresets(path, materials_[i].manager)) saved = false;
    }
    return saved;
}

bool CRV_VexoBrandCutter::SaveToRegistry(CRV_RegistryKey& key) {
    if (const std::string_view word = SelectedModel().storedWord; !word.empty())
        RegistryWriteString(word, key, keyPrefix + "_model");
    return CRV_VexoCutter::SaveToRegistry(key);
}

// The model comes first: the preset and the settings are those of the restored one.
bool CRV_VexoBrandCutter::LoadFromRegistry(CRV_RegistryKey& key) {
    std::string word;
    if (RegistryReadString(keyPrefix + "_model", key, word) && !word.empty()) {
        const auto found = std::ranges::find(brand_.models, word, &CutterModel::storedWord);
        SetModelIndex(brand_.firstModel + static_cast<int>(found - brand_.models.begin()));
    }
    return CRV_VexoCutter::LoadFromRegistry(key);
}

void CRV_VexoBrandCutter::SaveSettingsToRegistry(CRV_RegistryKey& key) {
    for (std::size_t i = 0; i < settings_.size(); ++i)
        if (const std::string_view suffix = brand_.settings[i].keySuffix; !suffix.empty())
            settings_[i].SaveToRegistry(key, keyPrefix + std::string(suffix));
    if (brand_.settings[SelectedModel().settings].keySuffix.empty())
        CRV_VexoCutter::SaveSettingsToRegistry(key);
}

void CRV_VexoBrandCutter::LoadSettingsFromRegistry(CRV_RegistryKey& key) {
    for (std::size_t i = 0; i < settings_.size(); ++i)
        if (const std::string_view suffix = brand_.settings[i].keySuffix; !suffix.empty())
            settings_[i].LoadFromRegistry(key, keyPrefix + std::string(suffix));
    if (brand_.settings[SelectedModel().settings].keySuffix.empty())
        CRV_VexoCutter::LoadSettingsFromRegistry(key);
}
