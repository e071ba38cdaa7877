#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class CRV_RegistryKey;
class CRV_XmlNodeHandle;
class CRV_XmlWriter;

enum class PresetType : std::int32_t { Cut = 0, Draw = 1 };

// A material with the speed and pressure that cut it.
struct CRV_VexoCutMaterialPreset {
    std::string name = {};
    std::int32_t pressure = 1;
    std::int32_t speed = 1;
    PresetType type = PresetType::Cut;
    bool locked = true;  // one of the program's own

    bool operator==(const CRV_VexoCutMaterialPreset&) const = default;
    // Whether both cut the same material in the same way.
    [[nodiscard]] bool Equals(const CRV_VexoCutMaterialPreset& other) const;

    // What is missing in the element or in the registry stays as it is.
    void ReadXml(const CRV_XmlNodeHandle& element);
    void WriteXml(CRV_XmlWriter& writer) const;
    void SaveToRegistry(CRV_RegistryKey& key, std::string_view prefix) const;
    void LoadFromRegistry(CRV_RegistryKey& key, std::string_view prefix);
};

// The materials that the user can choose for a machine: the program's own and the user's.
class CRV_VexoCutMaterialPresetManager {
public:
    explicit CRV_VexoCutMaterialPresetManager(std::string_view name) : name(name) {}

    std::string name;                         // of the list, as its file tells it
    CRV_VexoCutMaterialPreset currentPreset;  // what the next job is cut with
    std::vector<CRV_VexoCutMaterialPreset> defaultPresets;
    std::vector<CRV_VexoCutMaterialPreset> userPresets;    // names from Z to A
    std::vector<CRV_VexoCutMaterialPreset> storedPresets;  // the user's, as the file last had them
    bool modified = false;                                 // the file is written only then

    // The first of the program's own; null for a machine without any.
    [[nodiscard]] const CRV_VexoCutMaterialPreset* GetDefaultPreset() const;
    // One of the user's, in any letter case. Lives until the list changes.
    [[nodiscard]] CRV_VexoCutMaterialPreset* FindPresetByName(std::string_view presetName);
    // Puts it among the user's, where its name belongs.
    void AddPresetSorted(CRV_VexoCutMaterialPreset preset);
    // One of the user's; false when there is none of that number.
    bool RemovePresetAt(int index);
};

// The program's own materials for the kinds of machines.
void CutPresetsAddDefaultOne(CRV_VexoCutMaterialPresetManager& manager);
void CutPresetsAddDefaultSix(CRV_VexoCutMaterialPresetManager& manager);
void CutPresetsAddDefaultSeven(CRV_VexoCutMaterialPresetManager& manager);

enum class PresetsFileResult {
    Done,
    Missing,
    Damaged,  // there is a file, but no presets can be read from it
};

// Adds the presets of the file to the user's.
[[nodiscard]] PresetsFileResult ReadMaterialPresets(const std::string& path,
                                                    CRV_VexoCutMaterialPresetManager& manager);
// Writes the user's presets when they were changed, and takes over those that another running
// program has stored meanwhile. A damaged file isn't lost by that: it goes on under another name,
// "Cut_Gcc (damaged).xml".
[[nodiscard]] bool WriteMaterialPresets(const std::string& path,
                                        CRV_VexoCutMaterialPresetManager& manager);
