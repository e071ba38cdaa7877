#include "cutter/material_presets.h"

#include <algorithm>
#include <span>

#include "foundation/files.h"
#include "foundation/registry.h"
#include "foundation/shared_list.h"
#include "foundation/stored_words.h"
#include "foundation/xml_reader.h"
#include "foundation/xml_writer.h"
#include "platform/system/text_encoding.h"

namespace {

constexpr std::string_view kTypeWords[] = {"cut", "draw"};
constexpr std::string_view kListElement = "cut_material_presets";

struct DefaultPreset {
    std::string_view name;
    int speed;
    int pressure;
};

constexpr DefaultPreset kOnePreset[] = {{"Copy Paper", 67, 50}};
constexpr DefaultPreset kSixPresets[] = {
    {"Copy Paper", 10, 10}, {"Construction Paper", 10, 25},
    {"Cardstock", 5, 30},   {"Vellum", 3, 14},
    {"Vinyl", 8, 9},        {"Pen", 10, 10},
};
constexpr DefaultPreset kSevenPresets[] = {
    {"Copy Paper", 3, 10}, {"Construction Paper", 3, 13},
    {"Cardstock", 3, 15},  {"Chipboard", 2, 25},
    {"Vellum", 3, 14},     {"Vinyl", 3, 13},
    {"Pen", 4, 3},
};

void AddDefaults(CRV_VexoCutMaterialPresetManager& manager, std::span<const DefaultPreset> set) {
    for (const DefaultPreset& preset : set)
        manager.defaultPresets.push_back(
            {.name = std::string(preset.name), .pressure = preset.pressure, .speed = preset.speed});
}

void ReadList(const CRV_XmlNodeHandle& list, CRV_VexoCutMaterialPresetManager& manager) {
    XmlReadAttribute(list, "name", manager.name);
    for (const CRV_XmlNodeHandle& element : XmlNodeGetChildren(list)) {
        const CRV_XmlAttributeList attributes = XmlNodeGetAttributes(element);
        if (XmlNodeGetName(element) != "preset" || attributes.begin() == attributes.end()) continue;
        CRV_VexoCutMaterialPreset preset;
        preset.ReadXml(element);
        manager.AddPresetSorted(std::move(preset));
    }
}

void MergeWithFile(CRV_VexoCutMaterialPresetManager& manager,
                   const CRV_VexoCutMaterialPresetManager& file) {
    const auto same_name = [](const auto& a, const auto& b) {
        return CompareIgnoringCase(a.name, b.name) == 0;
    };
    const auto merged =
        MergeSharedList(manager.storedPresets, manager.userPresets, file.userPresets, same_name);
    if (merged == manager.userPresets) return;
    manager.userPresets.clear();
    for (const CRV_VexoCutMaterialPreset& preset : merged) manager.AddPresetSorted(preset);
}

bool KeepUnderOtherName(std::string path) {
    const std::string name = PathGetFileName(path, true) + " (damaged";
    const std::string folder = PathRemoveFileName(path);
    std::string kept = name + ").xml";
    for (int number = 2; FileExists(PathJoin(folder, kept)); ++number)
        kept = name + " " + std::to_string(number) + ").xml";
    return FileRename(path, kept);
}

}  // namespace

bool CRV_VexoCutMaterialPreset::Equals(const CRV_VexoCutMaterialPreset& other) const {
    return pressure == other.pressure && speed == other.speed && name == other.name;
}

void CRV_VexoCutMaterialPreset::ReadXml(const CRV_XmlNodeHandle& element) {
    XmlReadAttribute(element, "name", name);
    XmlReadAttribute(element, "speed", speed);
    XmlReadAttribute(element, "pressure", pressure);
    TakeWord(kTypeWords, XmlNodeGetValue(XmlAttributesFind(element, "type")), type);
}

void CRV_VexoCutMaterialPreset::WriteXml(CRV_XmlWriter& writer) const {
    writer.WriteText("<preset")
        .WriteAttribute("name", name)
        .WriteAttribute("speed", speed)
        .WriteAttribute("pressure", pressure)
        .WriteAttribute("type", WordOf(kTypeWords, type))
        .WriteText(" />\n");
}

void CRV_VexoCutMaterialPreset::SaveToRegistry(CRV_RegistryKey& key,
                                               std::string_view prefix) const {
    const std::string start(prefix);
    RegistryWriteString(name, key, start + "_name");
    RegistryWriteDword(static_cast<std::uint32_t>(pressure), key, start + "_pressure");
    RegistryWriteDword(static_cast<std::uint32_t>(speed), key, start + "_speed");
    RegistryWriteWord(kTypeWords, type, key, start + "_type");
}

void CRV_VexoCutMaterialPreset::LoadFromRegistry(CRV_RegistryKey& key, std::string_view prefix) {
    const std::string start(prefix);
    RegistryReadString(start + "_name", key, name);
    RegistryReadDword(start + "_pressure", key, pressure);
    RegistryReadDword(start + "_speed", key, speed);
    RegistryReadWord(kTypeWords, start + "_type", key, type);
}

const CRV_VexoCutMaterialPreset* CRV_VexoCutMaterialPresetManager::GetDefaultPreset() const {
    return defaultPresets.empty() ? nullptr : &defaultPresets.front();
}

CRV_VexoCutMaterialPreset* CRV_VexoCutMaterialPresetManager::FindPresetByName(
    std::string_view presetName) {
    const auto found = std::ranges::find_if(userPresets, [&](const auto& preset) {
        return CompareIgnoringCase(preset.name, presetName) == 0;
    });
    return found != userPresets.end() ? &*found : nullptr;
}

void CRV_VexoCutMaterialPresetManager::AddPresetSorted(CRV_VexoCutMaterialPreset preset) {
    preset.locked = false;
    const auto below = std::ranges::upper_bound(
        userPresets, preset.name,
        [](std::string_view a, std::string_view b) { return CompareIgnoringCase(a, b) > 0; },
        &CRV_VexoCutMaterialPreset::name);
    userPresets.insert(below, std::move(preset));
}

bool CRV_VexoCutMaterialPresetManager::RemovePresetAt(int index) {
    if (index < 0 || index >= std::ssize(userPresets)) return false;
    userPresets.erase(userPresets.begin() + index);
    return true;
}

void CutPresetsAddDefaultOne(CRV_VexoCutMaterialPresetManager& manager) {
    AddDefaults(manager, kOnePreset);
}

void CutPresetsAddDefaultSix(CRV_VexoCutMaterialPresetManager& manager) {
    AddDefaults(manager, kSixPresets);
}

void CutPresetsAddDefaultSeven(CRV_VexoCutMaterialPresetManager& manager) {
    AddDefaults(manager, kSevenPresets);
}

PresetsFileResult ReadMaterialPresets(const std::string& path,
                                      CRV_VexoCutMaterialPresetManager& manager) {
    if (!FileExists(path)) return PresetsFileResult::Missing;
    CRV_XmlReader reader;
    if (!reader.LoadFromFile(path)) return PresetsFileResult::Damaged;
    const CRV_XmlNodeHandle outermost = reader.GetFirstChild();
    if (XmlNodeGetName(outermost) == kListElement) {
        ReadList(outermost, manager);
        return PresetsFileResult::Done;
    }
    PresetsFileResult result = PresetsFileResult::Damaged;
    for (const CRV_XmlNodeHandle& list : XmlNodeGetChildren(outermost)) {
        if (XmlNodeGetName(list) != kListElement) continue;
        ReadList(list, manager);
        result = PresetsFileResult::Done;
    }
    return result;
}

bool WriteMaterialPresets(const std::string& path, CRV_VexoCutMaterialPresetManager& manager) {
    if (!manager.modified) return true;
    CRV_VexoCutMaterialPresetManager old("");
    const PresetsFileResult found = ReadMaterialPresets(path, old);
    if (found == PresetsFileResult::Damaged && !KeepUnderOtherName(path)) return false;
    if (found == PresetsFileResult::Done) MergeWithFile(manager, old);

    CRV_XmlWriter writer;
    if (!writer.Open(path)) return false;
    writer.WriteText("<").WriteText(kListElement).WriteAttribute("name", manager.name);
    writer.WriteText(" >\n");
    for (const CRV_VexoCutMaterialPreset& preset : manager.userPresets) preset.WriteXml(writer);
    writer.WriteText("</").WriteText(kListElement).WriteText(">");
    if (!writer.Close()) return false;
    manager.storedPresets = manager.userPresets;
    manager.modified = false;
    return true;
}
