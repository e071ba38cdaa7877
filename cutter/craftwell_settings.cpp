#include "cutter/craftwell_settings.h"

#include <string>

#include "foundation/stored_words.h"

namespace {

constexpr CutterDefaults kDefaults{.resolution = 96,
                                   .bladeWidth = 0,
                                   .minAngle = 0,
                                   .bladeOffset = 0,
                                   .overcut = 0,
                                   .commandLanguage = {},
                                   .resetsTool = false};
constexpr std::string_view kPaperWords[] = {"tray", "roll"};
constexpr std::string_view kCutDrawWords[] = {"normal", "cutall", "drawall"};

}  // namespace

CRV_VexoCutterSettings_Craftwell::CRV_VexoCutterSettings_Craftwell()
    : CRV_VexoCutterSettings(kDefaults) {}

void CRV_VexoCutterSettings_Craftwell::InitDefaults() {
    CRV_VexoCutterSettings::InitDefaults();
    paperMode = PaperMode::Tray;
    cutDrawMode = CutDrawMode::Normal;
}

bool CRV_VexoCutterSettings_Craftwell::LoadFromRegistry(CRV_RegistryKey& key,
                                                        std::string_view prefix) {
    const std::string start(prefix);
    RegistryReadWord(kPaperWords, start + "_ecraft_papermode", key, paperMode);
    RegistryReadWord(kCutDrawWords, start + "_ecraft_cutdraw", key, cutDrawMode);
    return CRV_VexoCutterSettings::LoadFromRegistry(key, prefix);
}

bool CRV_VexoCutterSettings_Craftwell::SaveToRegistry(CRV_RegistryKey& key,
                                                      std::string_view prefix) const {
    const std::string start(prefix);
    RegistryWriteWord(kPaperWords, paperMode, key, start + "_ecraft_papermode");
    RegistryWriteWord(kCutDrawWords, cutDrawMode, key, start + "_ecraft_cutdraw");
    return CRV_VexoCutterSettings::SaveToRegistry(key, prefix);
}
