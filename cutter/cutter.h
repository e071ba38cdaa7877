#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "cutter/cut_mat.h"
#include "cutter/cutter_brand.h"
#include "cutter/material_presets.h"
#include "document/object/object_settings.h"

class CRV_RegistryKey;
class CRV_VexoDevice;

// Who made a machine and how it is called, as project files and the registry tell it. A machine may
// lack either name.
struct MachineNames {
    std::string company;
    std::string model;
};

struct SpeedAndForce {
    int speed = 1;
    int force = 1;
};

// The machines of a brand that the program knows, with their settings and materials, and how a
// place on the mat is told to them.
class CRV_VexoCutter {
public:
    // The record must outlive the cutter.
    explicit CRV_VexoCutter(const CutterBrand& brand);
    virtual ~CRV_VexoCutter() = default;
    CRV_VexoCutter(const CRV_VexoCutter&) = delete;
    CRV_VexoCutter& operator=(const CRV_VexoCutter&) = delete;

    const CutterBrand& brand;
    std::int32_t modelIndex = 0;
    Clock::Time oldSearchEnd{};  // until then the machine may answer a search that was cancelled

    // False for a name that is none of the brand's models.
    bool SelectModelByName(const std::string& name);
    // 0 is the first model, whatever its number; a number that no model has changes nothing.
    void SetModelIndex(int index);
    [[nodiscard]] virtual std::unique_ptr<CRV_VexoDevice> CreateDevice();

    // Those of the selected model.
    [[nodiscard]] virtual CRV_VexoCutterSettings& GetSettings();
    [[nodiscard]] const CRV_VexoCutterSettings& GetSettings() const;
    // What puts them back to how they are now, with those that only one brand has.
    [[nodiscard]] virtual std::function<void()> KeepSettings();
    [[nodiscard]] MarkFinder GetMarkFinder() const;
    [[nodiscard]] CRV_VexoCutMaterialPresetManager& GetMaterialPresets();
    // The first material until another one is used.
    [[nodiscard]] CRV_VexoCutMaterialPreset& GetCurrentPreset();
    // The current preset's, brought into what the machine and its own presets know.
    [[nodiscard]] SpeedAndForce GetSpeedAndForce() const;

    [[nodiscard]] std::string GetDisplayName() const { return std::string(brand.displayName); }
    // The chosen machine, as in "Black Cat Cougar Plus".
    [[nodiscard]] std::string GetMachineDisplayName() const;
    [[nodiscard]] MachineNames GetMachineNames() const;
    [[nodiscard]] std::vector<std::string> FillModelList() const;
    // What the user can put into the machine, and which of these is chosen. A brand with other
    // tools than a blade and a pen has all four of its own; without Cuts, the cut window counts
    // the wrong lines.
    [[nodiscard]] virtual std::vector<std::string> FillToolList() const;
    [[nodiscard]] virtual int GetTool() const;
    virtual void SetTool(int tool);
    // With that tool the machine cuts the lines of that type, and doesn't draw them.
    [[nodiscard]] virtual bool Cuts(int tool, CutDrawType type) const;

    // The numbers that the machine gets, as the dialogs' sliders have them: up to all that the
    // brand's own materials need.
    [[nodiscard]] CutterRange GetSpeedRange() const;
    [[nodiscard]] CutterRange GetPressureRange() const;
    // What speed a number stands for, in mm/s where the machine's maker tells.
    [[nodiscard]] int SpeedToDevice(int value) const;
    [[nodiscard]] std::string FormatSpeed(int value) const;
    [[nodiscard]] std::string FormatPressure(int value) const { return std::to_string(value); }

    // Between places on the mat (1/96 inch) and steps of the machine.
    [[nodiscard]] double DeviceToScreenX(double steps) const;
    [[nodiscard]] double DeviceToScreenY(double steps) const;
    [[nodiscard]] double ScreenToDeviceX(double units) const;
    [[nodiscard]] double ScreenToDeviceY(double units) const;
    [[nodiscard]] CRV_Point ScreenToDeviceAligned(CRV_Point place,
                                                  const RegMarkCorrection& page) const;
    // From a place on the page to one in the machine, and back, both in steps.
    [[nodiscard]] CRV_Point MirrorForDevice(CRV_Point steps, const CutMat& mat) const;
    [[nodiscard]] CRV_Point MirrorForPage(CRV_Point steps, const CutMat& mat) const;
    // Where the machine counts from.
    [[nodiscard]] MatCorner GetOriginCorner(bool upright) const;

    // The user's materials, in files of the folder; some brands keep none. Loading gives the paths
    // of damaged files, whose materials are missing now. Saving writes the lists that have changed
    // to where they came from.
    [[nodiscard]] std::vector<std::string> LoadPresetsFile(const std::string& folder);
    [[nodiscard]] bool SavePresetsFile();
    [[nodiscard]] const std::string& GetPresetsFolder() const { return presetsFolder_; }
    // The chosen model, the current presets and the settings.
    void SaveToRegistry(CRV_RegistryKey& key);
    void LoadFromRegistry(CRV_RegistryKey& key);

private:
    [[nodiscard]] const CutterModel& GetModel() const;
    [[nodiscard]] const CRV_VexoCutMaterialPresetManager& GetMaterialPresets() const;
    // The name under which a value of the brand is stored.
    [[nodiscard]] std::string KeyOf(std::string_view value) const;
    // How those of a list's current preset begin.
    [[nodiscard]] std::string PresetKeyOf(std::size_t list) const;
    void SavePresetsToRegistry(CRV_RegistryKey& key) const;
    void LoadPresetsFromRegistry(CRV_RegistryKey& key);
    void SaveSettingsToRegistry(CRV_RegistryKey& key);
    void LoadSettingsFromRegistry(CRV_RegistryKey& key);

    std::vector<CRV_VexoCutterSettings> settings_;
    std::vector<CRV_VexoCutMaterialPresetManager> materials_;
    std::string presetsFolder_;
};
