#include "cutter/cutter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "document/object/object_defaults.h"
#include "foundation/registry.h"

namespace {

int BringInto(CutterRange range, int value) {
    return std::clamp(value, range.lowest, range.highest);
}

void Widen(CutterRange& range, int value) {
    range.lowest = std::min(range.lowest, value);
    range.highest = std::max(range.highest, value);
}

}  // namespace

const CRV_VexoCutterSettings& CRV_VexoCutter::GetSettings() const {
    return const_cast<CRV_VexoCutter*>(this)->GetSettings();
}

CRV_VexoCutMaterialPresetManager& CRV_VexoCutter::GetMaterialPresets() {
    return GetPresetManager();
}

CRV_VexoCutMaterialPreset& CRV_VexoCutter::GetCurrentPreset() {
    return GetMaterialPresets().currentPreset;
}

SpeedAndForce CRV_VexoCutter::GetSpeedAndForce() {
    CutterRange speeds = GetSpeedRange();
    CutterRange forces = GetPressureRange();
    for (const CRV_VexoCutMaterialPreset& preset : GetMaterialPresets().defaultPresets) {
        Widen(speeds, preset.speed);
        Widen(forces, preset.pressure);
    }
    const CRV_VexoCutMaterialPreset& current = GetCurrentPreset();
    return {BringInto(speeds, current.speed), BringInto(forces, current.pressure)};
}

std::vector<std::string> CRV_VexoCutter::FillToolList() const {
    return {"Blade", "Pen"};
}

std::string CRV_VexoCutter::FormatSpeed(int value) const {
    return std::to_string(value);
}

std::string CRV_VexoCutter::FormatPressure(int value) const {
    return std::to_string(value);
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
    const double width = GetSettings().resolutionX * mat.width;
    const double height = GetSettings().resolutionY * mat.height;
    if (mat.rotation == 0) return {width - steps.x, steps.y};
    return {width - steps.y, height - steps.x};
}

bool CRV_VexoCutter::SaveToRegistry(CRV_RegistryKey& key) {
    SavePresetToRegistry(key);
    SaveSettingsToRegistry(key);
    return true;
}

bool CRV_VexoCutter::LoadFromRegistry(CRV_RegistryKey& key) {
    LoadPresetFromRegistry(key);
    LoadSettingsFromRegistry(key);
    return true;
}

void CRV_VexoCutter::SavePresetToRegistry(CRV_RegistryKey& key) {
    const CRV_VexoCutMaterialPreset& preset = GetCurrentPreset();
    RegistryWriteString(preset.name, key, keyPrefix + "_preset_name");
    RegistryWriteDword(static_cast<std::uint32_t>(preset.speed), key, keyPrefix + "_preset_speed");
    RegistryWriteDword(static_cast<std::uint32_t>(preset.pressure), key,
                       keyPrefix + "_preset_pressure");
    RegistryWriteDword(preset.locked ? 1 : 0, key, keyPrefix + "_preset_lock");
}

void CRV_VexoCutter::LoadPresetFromRegistry(CRV_RegistryKey& key) {
    presetFromRegistry = false;
    CRV_VexoCutMaterialPreset stored = GetCurrentPreset();
    stored.locked = false;
    if (!RegistryReadString(keyPrefix + "_preset_name", key, stored.name)) return;
    if (!RegistryReadDword(keyPrefix + "_preset_speed", key, stored.speed)) return;
    if (!RegistryReadDword(keyPrefix + "_preset_pressure", key, stored.pressure)) return;
    RegistryReadBool(keyPrefix + "_preset_lock", key, stored.locked);
    GetCurrentPreset() = stored;
    presetFromRegistry = true;
}

void CRV_VexoCutter::SaveSettingsToRegistry(CRV_RegistryKey& key) {
    GetSettings().SaveToRegistry(key, keyPrefix);
}

void CRV_VexoCutter::LoadSettingsFromRegistry(CRV_RegistryKey& key) {
    GetSettings().LoadFromRegistry(key, keyPrefix);
}
