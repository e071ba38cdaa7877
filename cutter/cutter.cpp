#include "cutter/cutter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "cutter/device.h"
#include "document/object/object_defaults.h"
#include "foundation/paths.h"
#include "foundation/registry.h"

namespace {

constexpr int kCoarseStep = 50;  // mm/s

int BringInto(CutterRange range, int value) {
    return std::clamp(value, range.lowest, range.highest);
}

void Widen(CutterRange& range, int value) {
    range.lowest = std::min(range.lowest, value);
    range.highest = std::max(range.highest, value);
}

}  // namespace

CRV_VexoCutter::CRV_VexoCutter(const CutterBrand& brand)
    : brand(brand), modelIndex(brand.firstModel) {
    for (const CutterModelSettings& model : brand.settings) settings_.emplace_back(model.defaults);
    for (const CutterPresetList& list : brand.presets) {
        CRV_VexoCutMaterialPresetManager& materials = materials_.emplace_back(list.name);
        if (list.addDefaults != nullptr) list.addDefaults(materials);
        if (const CRV_VexoCutMaterialPreset* const first = materials.GetDefaultPreset()) {
            materials.currentPreset = *first;
        } else if (!list.fileName.empty()) {
            materials.currentPreset.speed = materials.currentPreset.pressure = 2;
        }
    }
}

std::unique_ptr<CRV_VexoDevice> CRV_VexoCutter::CreateDevice() {
    return brand.makeDevice(this, SystemClock());
}

const CutterModel& CRV_VexoCutter::GetModel() const {
    return brand.models[static_cast<std::size_t>(modelIndex - brand.firstModel)];
}

bool CRV_VexoCutter::SelectModelByName(const std::string& name) {
    const auto found = std::ranges::find(brand.models, name, &CutterModel::name);
    if (found == brand.models.end()) return false;
    modelIndex = brand.firstModel + static_cast<std::int32_t>(found - brand.models.begin());
    return true;
}

void CRV_VexoCutter::SetModelIndex(int index) {
    index = index == 0 ? brand.firstModel : index;
    const auto position = std::int64_t{index} - brand.firstModel;
    if (position >= 0 && position < std::ssize(brand.models)) modelIndex = index;
}

CRV_VexoCutterSettings& CRV_VexoCutter::GetSettings() {
    return settings_[GetModel().settings];
}

const CRV_VexoCutterSettings& CRV_VexoCutter::GetSettings() const {
    return const_cast<CRV_VexoCutter*>(this)->GetSettings();
}

std::function<void()> CRV_VexoCutter::KeepSettings() {
    return [&settings = GetSettings(), kept = GetSettings()] { settings = kept; };
}

MarkFinder CRV_VexoCutter::GetMarkFinder() const {
    return GetModel().scansMarks ? MarkFinder::Scan : brand.marks;
}

CRV_VexoCutMaterialPresetManager& CRV_VexoCutter::GetMaterialPresets() {
    return materials_[GetModel().presets];
}

CRV_VexoCutMaterialPreset& CRV_VexoCutter::GetCurrentPreset() {
    return GetMaterialPresets().currentPreset;
}

const CRV_VexoCutMaterialPresetManager& CRV_VexoCutter::GetMaterialPresets() const {
    return materials_[GetModel().presets];
}

CutterRange CRV_VexoCutter::GetSpeedRange() const {
    CutterRange range = GetModel().speed;
    if (GetModel().speedScale == SpeedScale::Coarse) return range;
    for (const CRV_VexoCutMaterialPreset& preset : GetMaterialPresets().defaultPresets)
        Widen(range, preset.speed);
    return range;
}

CutterRange CRV_VexoCutter::GetPressureRange() const {
    CutterRange range = GetModel().pressure;
    for (const CRV_VexoCutMaterialPreset& preset : GetMaterialPresets().defaultPresets)
        Widen(range, preset.pressure);
    return range;
}

SpeedAndForce CRV_VexoCutter::GetSpeedAndForce() const {
    const CRV_VexoCutMaterialPreset& current = GetMaterialPresets().currentPreset;
    const SpeedAndForce values{BringInto(GetSpeedRange(), current.speed),
                               BringInto(GetPressureRange(), current.pressure)};
    // Machines with few speeds take a middle one for a number that isn't theirs.
    if (GetModel().speedScale != SpeedScale::Coarse || values.speed == current.speed) return values;
    return {SpeedToDevice(current.speed) / kCoarseStep, values.force};
}

std::string CRV_VexoCutter::GetMachineDisplayName() const {
    const std::string_view maker = brand.company.empty() ? brand.displayName : brand.company;
    return std::string(maker) + " " + std::string(GetModel().name);
}

MachineNames CRV_VexoCutter::GetMachineNames() const {
    const CutterModel& model = GetModel();
    return {std::string(brand.company), std::string(model.projectName.value_or(model.name))};
}

std::vector<std::string> CRV_VexoCutter::FillModelList() const {
    std::vector<std::string> names;
    for (const CutterModel& model : brand.models) names.emplace_back(model.name);
    return names;
}

std::vector<std::string> CRV_VexoCutter::FillToolList() const {
    return {"Blade", "Pen"};
}

// Without a holder that finds it out, "auto" counts as a blade.
int CRV_VexoCutter::GetTool() const {
    return GetSettings().holder == ToolHolder::Pen ? 1 : 0;
}

void CRV_VexoCutter::SetTool(int tool) {
    if (tool != GetTool()) GetSettings().holder = tool == 1 ? ToolHolder::Pen : ToolHolder::Blade;
}

// What is in the only holder goes along all lines.
bool CRV_VexoCutter::Cuts(int tool, CutDrawType) const {
    return tool != 1;
}

int CRV_VexoCutter::SpeedToDevice(int value) const {
    switch (GetModel().speedScale) {
        case SpeedScale::Plain:
            break;
        case SpeedScale::Stepped:
            return value < 10 ? value + 1 : 5 * value - 35;
        case SpeedScale::Coarse:
            return value >= 1 && value <= 12 ? kCoarseStep * value : 200;
    }
    return value;
}

std::string CRV_VexoCutter::FormatSpeed(int value) const {
    const std::string speed = std::to_string(SpeedToDevice(value));
    return GetModel().speedScale == SpeedScale::Plain ? speed : speed + "mm/s";
}

double CRV_VexoCutter::DeviceToScreenX(double steps) const {
    return steps / GetSettings().resolutionX * InternalUnitsPerInch;
}

double CRV_VexoCutter::DeviceToScreenY(double steps) const {
    return steps / GetSettings().resolutionY * InternalUnitsPerInch;
}

double CRV_VexoCutter::ScreenToDeviceX(double units) const {
    return GetSettings().resolutionX * (units / InternalUnitsPerInch);
}

double CRV_VexoCutter::ScreenToDeviceY(double units) const {
    return GetSettings().resolutionY * (units / InternalUnitsPerInch);
}

CRV_Point CRV_VexoCutter::ScreenToDeviceAligned(CRV_Point place,
                                                const RegMarkCorrection& page) const {
    const double stepsX = GetSettings().resolutionX;
    const double stepsY = GetSettings().resolutionY;
    const CRV_Point centre{page.centerX * stepsX, page.centerY * stepsY};
    const double dx = (ScreenToDeviceX(place.x) - centre.x) * page.factorX;
    const double dy = (ScreenToDeviceY(place.y) - centre.y) * page.factorY;
    const double angle = page.rotation * std::numbers::pi / 180;
    return {dx * std::cos(angle) + dy * std::sin(angle) + centre.x + page.offsetX * stepsX,
            -dx * std::sin(angle) + dy * std::cos(angle) + centre.y + page.offsetY * stepsY};
}

CRV_Point CRV_VexoCutter::MirrorForDevice(CRV_Point steps, const CutMat& mat) const {
    const MatInMachine& lies = brand.matInMachine;
    const double width = GetSettings().resolutionX * mat.width;
    const double height = GetSettings().resolutionY * mat.height;
    // Along the mat's two sides, from the corner where the machine counts from.
    double along = mat.upright ? steps.y : steps.x;
    double across = mat.upright ? steps.x : steps.y;
    if (lies.fromRight) along = width - along;
    if (lies.fromBottom != mat.upright) across = height - across;
    if (!lies.acrossFirst) return {along, across};
    return {lies.countsDown ? -across : across, along};
}

CRV_Point CRV_VexoCutter::MirrorForPage(CRV_Point steps, const CutMat& mat) const {
    const MatInMachine& lies = brand.matInMachine;
    const double width = GetSettings().resolutionX * mat.width;
    const double height = GetSettings().resolutionY * mat.height;
    double along = lies.acrossFirst ? steps.y : steps.x;
    double across = lies.acrossFirst ? steps.x : steps.y;
    if (lies.acrossFirst && lies.countsDown) across = -across;
    if (lies.fromRight) along = width - along;
    if (lies.fromBottom != mat.upright) across = height - across;
    return mat.upright ? CRV_Point{across, along} : CRV_Point{along, across};
}

MatCorner CRV_VexoCutter::GetOriginCorner(bool upright) const {
    const CRV_Point origin = MirrorForPage({0, 0}, {.upright = upright});
    return {origin.x > 0, origin.y > 0};
}

std::vector<std::string> CRV_VexoCutter::LoadPresetsFile(const std::string& folder) {
    presetsFolder_ = folder;
    std::vector<std::string> damaged;
    for (std::size_t i = 0; i < materials_.size(); ++i) {
        if (brand.presets[i].fileName.empty()) continue;
        const std::string path = PathJoin(folder, brand.presets[i].fileName);
        materials_[i].userPresets.clear();
        if (ReadMaterialPresets(path, materials_[i]) == PresetsFileResult::Damaged)
            damaged.push_back(path);
        materials_[i].storedPresets = materials_[i].userPresets;
    }
    return damaged;
}

bool CRV_VexoCutter::SavePresetsFile() {
    if (presetsFolder_.empty()) return true;
    bool saved = true;
    for (std::size_t i = 0; i < materials_.size(); ++i) {
        if (brand.presets[i].fileName.empty()) continue;
        const std::string path = PathJoin(presetsFolder_, brand.presets[i].fileName);
        if (!WriteMaterialPresets(path, materials_[i])) saved = false;
    }
    return saved;
}

std::string CRV_VexoCutter::KeyOf(std::string_view value) const {
    return std::string(brand.keyPrefix) + std::string(value);
}

void CRV_VexoCutter::SaveToRegistry(CRV_RegistryKey& key) {
    const std::string_view word = GetModel().storedWord;
    const SettingsValue* const stored = key.Find(KeyOf("_model"));
    const bool other_model = !word.empty() && stored != nullptr && stored->bytes.c_str() != word;
    if (!word.empty()) RegistryWriteString(word, key, KeyOf("_model"));
    SavePresetsToRegistry(key);
    SaveSettingsToRegistry(key);
    if (other_model) key.KeepTogether(KeyOf("_"));
}

// The model comes first: it tells how the presets and settings are stored.
void CRV_VexoCutter::LoadFromRegistry(CRV_RegistryKey& key) {
    std::string word;
    if (RegistryReadString(KeyOf("_model"), key, word) && !word.empty()) {
        const auto found = std::ranges::find(brand.models, word, &CutterModel::storedWord);
        SetModelIndex(brand.firstModel + static_cast<int>(found - brand.models.begin()));
    }
    LoadPresetsFromRegistry(key);
    LoadSettingsFromRegistry(key);
}

// The selected model's goes by the brand alone.
std::string CRV_VexoCutter::PresetKeyOf(std::size_t list) const {
    if (list == GetModel().presets) return KeyOf("_preset");
    return KeyOf("_" + std::string(brand.presets[list].name) + "_preset");
}

void CRV_VexoCutter::SavePresetsToRegistry(CRV_RegistryKey& key) const {
    for (std::size_t i = 0; i < materials_.size(); ++i) {
        const CRV_VexoCutMaterialPreset& preset = materials_[i].currentPreset;
        const std::string start = PresetKeyOf(i);
        RegistryWriteString(preset.name, key, start + "_name");
        RegistryWriteDword(static_cast<std::uint32_t>(preset.speed), key, start + "_speed");
        RegistryWriteDword(static_cast<std::uint32_t>(preset.pressure), key, start + "_pressure");
        RegistryWriteDword(preset.locked ? 1 : 0, key, start + "_lock");
        key.KeepTogether(start);
    }
}

void CRV_VexoCutter::LoadPresetsFromRegistry(CRV_RegistryKey& key) {
    for (std::size_t i = 0; i < materials_.size(); ++i) {
        const std::string start = PresetKeyOf(i);
        CRV_VexoCutMaterialPreset stored = materials_[i].currentPreset;
        stored.locked = false;
        if (!RegistryReadString(start + "_name", key, stored.name)) continue;
        if (!RegistryReadDword(start + "_speed", key, stored.speed)) continue;
        if (!RegistryReadDword(start + "_pressure", key, stored.pressure)) continue;
        RegistryReadBool(start + "_lock", key, stored.locked);
        // No material at all was stored for a machine that had not cut yet.
        const bool unused = stored.Equals({}) && materials_[i].GetDefaultPreset() != nullptr;
        if (!unused) materials_[i].currentPreset = stored;
    }
}

void CRV_VexoCutter::SaveSettingsToRegistry(CRV_RegistryKey& key) {
    for (std::size_t i = 0; i < settings_.size(); ++i)
        if (const std::string_view suffix = brand.settings[i].keySuffix; !suffix.empty())
            settings_[i].SaveToRegistry(key, KeyOf(suffix));
    if (brand.settings[GetModel().settings].keySuffix.empty())
        GetSettings().SaveToRegistry(key, brand.keyPrefix);
}

void CRV_VexoCutter::LoadSettingsFromRegistry(CRV_RegistryKey& key) {
    for (std::size_t i = 0; i < settings_.size(); ++i)
        if (const std::string_view suffix = brand.settings[i].keySuffix; !suffix.empty())
            settings_[i].LoadFromRegistry(key, KeyOf(suffix));
    if (brand.settings[GetModel().settings].keySuffix.empty())
        GetSettings().LoadFromRegistry(key, brand.keyPrefix);
}
