#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class CRV_RegistryKey;
class CRV_XmlNodeHandle;
class CRV_XmlWriter;

enum class PresetType : std::int32_t { Cut = 0, Draw = 1 };

// A material with the speed and pressure that cut it.
struct CRV_VexoCutMaterialPreset {
    std::string name;
    std::int32_t pressure = 1;
    std::int32_t speed = 1;
    PresetType type = PresetType::Cut;
    bool locked = true;  // one of the program's own
};

// The materials that the user can choose for a machine: the program's own and the user's.
class CRV_VexoCutMaterialPresetManager {
public:
    explicit CRV_VexoCutMaterialPresetManager(std::string name) : name(std::move(name)) {}

    std::string name;                         // of the list, as its file tells it
    CRV_VexoCutMaterialPreset currentPreset;  // what the next job is cut with
    std::vector<CRV_VexoCutMaterialPreset> defaultPresets;
    std::vector<CRV_VexoCutMaterialPreset> userPresets;  // names from Z to A
    bool modified = false;
};
