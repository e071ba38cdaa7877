#pragma once

#include "cutter/cutter_settings.h"

enum class PaperMode : std::int32_t { Tray = 0, Roll = 1 };
enum class CutDrawMode : std::int32_t { Normal = 0, CutAll = 1, DrawAll = 2 };

// The eCraft has a knife and a pen, and takes its paper from a tray or a roll.
class CRV_VexoCutterSettings_Craftwell : public CRV_VexoCutterSettings {
public:
    CRV_VexoCutterSettings_Craftwell();

    PaperMode paperMode = PaperMode::Tray;
    CutDrawMode cutDrawMode = CutDrawMode::Normal;

    void InitDefaults() override;
    bool LoadFromRegistry(CRV_RegistryKey& key, std::string_view prefix) override;
    bool SaveToRegistry(CRV_RegistryKey& key, std::string_view prefix) const override;
};
