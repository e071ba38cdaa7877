#include "cutter/cutter_settings.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <string>

#include "foundation/stored_words.h"

namespace {

constexpr double kMillimetresPerInch = 25.4;
constexpr int kWidestBlade = 40;
constexpr int kFarthestOrigin = 500;

constexpr std::string_view kCutModeWords[] = {"wysiwyg", "origin"};
constexpr std::string_view kHolderWords[] = {"blade", "pen", "auto"};
constexpr std::string_view kLanguageWords[] = {"custom", "hpgl", "dmpl", "gpgl"};

template <class Value>
struct StoredValue {
    std::string_view name;  // after the prefix of the cutter
    Value CRV_VexoCutterSettings::*field;
};

constexpr StoredValue<std::int32_t> kNumbers[] = {
    {"_laser_offsetx", &CRV_VexoCutterSettings::laserOffsetX},
    {"_laser_offsety", &CRV_VexoCutterSettings::laserOffsetY},
    {"_compensation_bladewidth", &CRV_VexoCutterSettings::bladeWidth},
    {"_compensation_minangle", &CRV_VexoCutterSettings::minAngle},
    {"_origin_offset_x", &CRV_VexoCutterSettings::originOffsetX},
    {"_origin_offset_y", &CRV_VexoCutterSettings::originOffsetY},
    {"_blade_offset", &CRV_VexoCutterSettings::bladeOffset},
    {"_blade_overcut", &CRV_VexoCutterSettings::overcut},
    {"_passes", &CRV_VexoCutterSettings::passes},
};
constexpr StoredValue<bool> kFlags[] = {
    {"_use_overcut", &CRV_VexoCutterSettings::useOvercut},
    {"_use_software_speedforce", &CRV_VexoCutterSettings::useSoftwareSpeedForce},
};

// Whole steps. What was read as millimetres comes back to the same step, although the way there and
// back may end a hair below it.
std::int32_t WholeSteps(double steps) {
    if (std::isnan(steps)) return 0;
    constexpr double kLimit = std::numeric_limits<std::int32_t>::max();
    return static_cast<std::int32_t>(
        std::clamp(steps + std::copysign(1e-6, steps), -kLimit, kLimit));
}

}  // namespace

CRV_VexoCutterSettings::CRV_VexoCutterSettings(const CutterDefaults& defaults)
    : defaults_(defaults) {
    serialParams.baudRate = 9600;
    CRV_VexoCutterSettings::InitDefaults();
}

void CRV_VexoCutterSettings::InitDefaults() {
    defaultLaserOffsetX = laserOffsetX = defaults_.laserOffsetX;
    defaultLaserOffsetY = laserOffsetY = defaults_.laserOffsetY;
    unitResolution = resolutionX = resolutionY = defaults_.resolution;
    bladeWidth = defaults_.bladeWidth;
    minAngle = defaults_.minAngle;
    bladeOffset = defaults_.bladeOffset;
    overcut = defaults_.overcut;
    originOffsetX = originOffsetY = 0;
    useOvercut = useSoftwareSpeedForce = false;
    cutMode = CutMode::Wysiwyg;
    if (defaults_.commandLanguage) commandLanguage = *defaults_.commandLanguage;
    if (defaults_.resetsTool) {
        holder = ToolHolder::Blade;
        passes = 1;
    }
    if (!defaults_.baudRate) return;
    port = {};
    const CRV_SerialParams standard;
    serialParams.baudRate = *defaults_.baudRate;
    serialParams.flowControl = standard.flowControl;
    serialParams.parity = standard.parity;
    serialParams.dataBits = standard.dataBits;
    serialParams.stopBits = standard.stopBits;
    serialParams.xonChar = standard.xonChar;
    serialParams.xoffChar = standard.xoffChar;
}

bool CRV_VexoCutterSettings::LoadFromRegistry(CRV_RegistryKey& key, std::string_view prefix) {
    const std::string start(prefix);
    for (const auto& [name, field] : kNumbers)
        RegistryReadDword(start + std::string(name), key, this->*field);
    for (const auto& [name, field] : kFlags)
        RegistryReadBool(start + std::string(name), key, this->*field);
    bladeWidth = std::clamp(bladeWidth, 0, kWidestBlade);
    passes = std::clamp(passes, 1, kMostPasses);
    originOffsetX = std::clamp(originOffsetX, -kFarthestOrigin, kFarthestOrigin);
    originOffsetY = std::clamp(originOffsetY, -kFarthestOrigin, kFarthestOrigin);
    RegistryReadWord(kCutModeWords, start + "_cutmode", key, cutMode);
    RegistryReadWord(kHolderWords, start + "_holder", key, holder);
    RegistryReadDword(start + "_comm_baudrate", key, serialParams.baudRate);
    RegistryReadDword(start + "_last_com_port", key, port.number);
    RegistryReadString(start + "_last_bsd_path", key, port.path);
    RegistryReadWord(kLanguageWords, start + "_command_lang", key, commandLanguage);
    return true;
}

bool CRV_VexoCutterSettings::SaveToRegistry(CRV_RegistryKey& key, std::string_view prefix) const {
    const std::string start(prefix);
    for (const auto& [name, field] : kNumbers)
        RegistryWriteDword(static_cast<std::uint32_t>(this->*field), key,
                           start + std::string(name));
    for (const auto& [name, field] : kFlags)
        RegistryWriteDword(this->*field ? 1 : 0, key, start + std::string(name));
    RegistryWriteWord(kCutModeWords, cutMode, key, start + "_cutmode");
    RegistryWriteWord(kHolderWords, holder, key, start + "_holder");
    RegistryWriteDword(serialParams.baudRate, key, start + "_comm_baudrate");
    RegistryWriteDword(static_cast<std::uint32_t>(port.number), key, start + "_last_com_port");
    RegistryWriteString(port.path, key, start + "_last_bsd_path");
    key.KeepTogether(start + "_last_");
    RegistryWriteWord(kLanguageWords, commandLanguage, key, start + "_command_lang");
    return true;
}

double CRV_VexoCutterSettings::ToSteps(double value, CutterUnit unit) const {
    if (unit == CutterUnit::Inches) return value * unitResolution;
    return value / kMillimetresPerInch * unitResolution;
}

double CRV_VexoCutterSettings::FromSteps(double steps, CutterUnit unit) const {
    const double inches = steps / unitResolution;
    return unit == CutterUnit::Inches ? inches : inches * kMillimetresPerInch;
}

double CRV_VexoCutterSettings::GetBladeOffsetMm() const {
    return FromSteps(bladeOffset, CutterUnit::Millimetres);
}

void CRV_VexoCutterSettings::SetBladeOffsetMm(double millimetres) {
    bladeOffset = WholeSteps(ToSteps(millimetres, CutterUnit::Millimetres));
}

double CRV_VexoCutterSettings::GetOvercutMm() const {
    return FromSteps(overcut, CutterUnit::Millimetres);
}

void CRV_VexoCutterSettings::SetOvercutMm(double millimetres) {
    overcut = WholeSteps(ToSteps(millimetres, CutterUnit::Millimetres));
}

void CRV_VexoCutterSettings::SetResolution(double stepsPerInch) {
    unitResolution = resolutionX = resolutionY = std::max(WholeSteps(stepsPerInch), 1);
}

void CRV_VexoCutterSettings::SetPort(const CRV_SerialPortInfo& newPort) {
    port = newPort;
}
