#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "cutter/cut_mat.h"
#include "cutter/cutter_settings.h"
#include "cutter/material_presets.h"

class CRV_RegistryKey;
class CRV_VexoDevice;
class CRV_VexoRegMarksBase;

struct CutterRange {
    int lowest = 1;
    int highest = 10;
};

struct SpeedAndForce {
    int speed = 1;
    int force = 1;
};

// A brand of cutting machines that the program knows: its models with their settings, its
// materials, and how a place on the mat is told to the machine.
class CRV_VexoCutter {
public:
    CRV_VexoCutter() = default;
    virtual ~CRV_VexoCutter() = default;
    CRV_VexoCutter(const CRV_VexoCutter&) = delete;
    CRV_VexoCutter& operator=(const CRV_VexoCutter&) = delete;

    std::int32_t typeNumber = 0;  // chooses the cut dialog
    std::int32_t modelIndex = 0;
    // Inches along the sides of the mat that the machine can't reach.
    double marginLeft = 0, marginRight = 0, marginTop = 0, marginBottom = 0;
    std::string shortName;
    std::string keyPrefix;  // of everything that is stored for this brand
    bool presetFromRegistry = false;

    [[nodiscard]] virtual int GetMatStyle() const { return 0; }
    // False for a name that is none of the brand's models.
    virtual bool SelectModelByName(const std::string&) { return true; }
    virtual void SetModelIndex(int) {}
    [[nodiscard]] virtual std::unique_ptr<CRV_VexoDevice> CreateDevice() = 0;

    // Those of the selected model.
    [[nodiscard]] virtual CRV_VexoCutterSettings& GetSettings() = 0;
    [[nodiscard]] const CRV_VexoCutterSettings& GetSettings() const;
    [[nodiscard]] virtual CRV_VexoRegMarksBase* GetRegMarks() { return nullptr; }
    [[nodiscard]] virtual CRV_VexoCutMaterialPresetManager& GetPresetManager() = 0;
    [[nodiscard]] virtual CRV_VexoCutMaterialPresetManager& GetMaterialPresets();
    [[nodiscard]] CRV_VexoCutMaterialPreset& GetCurrentPreset();
    [[nodiscard]] virtual CRV_VexoCutMaterialPreset& GetWorkingPreset() = 0;
    // The current preset's, brought into what the machine and its own presets know.
    [[nodiscard]] SpeedAndForce GetSpeedAndForce();

    [[nodiscard]] virtual std::string GetDisplayName() const { return {}; }
    [[nodiscard]] virtual std::vector<std::string> FillModelList() const { return {}; }
    [[nodiscard]] virtual std::vector<std::string> FillToolList() const;

    // Values of the dialogs' sliders, and what the machine and the user read for them.
    [[nodiscard]] virtual CutterRange GetSpeedRange() const { return {}; }
    [[nodiscard]] virtual CutterRange GetPressureRange() const { return {}; }
    [[nodiscard]] virtual int SpeedToDevice(int value) const { return value; }
    [[nodiscard]] virtual int SpeedFromDevice(int value) const { return value; }
    [[nodiscard]] virtual int PressureToDevice(int value) const { return value; }
    [[nodiscard]] virtual int PressureFromDevice(int value) const { return value; }
    [[nodiscard]] virtual std::string FormatSpeed(int value) const;
    [[nodiscard]] virtual std::string FormatPressure(int value) const;

    // Between places on the mat (1/96 inch) and steps of the machine.
    [[nodiscard]] virtual double DeviceToScreenX(double steps) const;
    [[nodiscard]] virtual double DeviceToScreenY(double steps) const;
    [[nodiscard]] virtual double ScreenToDeviceX(double units) const;
    [[nodiscard]] virtual double ScreenToDeviceY(double units) const;
    [[nodiscard]] CRV_Point ScreenToDeviceAligned(CRV_Point place,
                                                  const RegMarkCorrection& page) const;
    // From a place on the mat to one in the machine, both in steps.
    [[nodiscard]] virtual CRV_Point MirrorForDevice(CRV_Point steps, const CutMat& mat) const;

    // The user's materials, in files of the folder; some brands keep none. Loading gives the paths
    // of damaged files, whose materials are missing now.
    [[nodiscard]] virtual std::vector<std::string> LoadPresetsFile(const std::string&) {
        return {};
    }
    [[nodiscard]] virtual bool SavePresetsFile(const std::string&) { return true; }
    // The chosen model, the current preset and the settings.
    virtual bool SaveToRegistry(CRV_RegistryKey& key);
    virtual bool LoadFromRegistry(CRV_RegistryKey& key);
    virtual void SavePresetToRegistry(CRV_RegistryKey& key);
    virtual void LoadPresetFromRegistry(CRV_RegistryKey& key);
    virtual void SaveSettingsToRegistry(CRV_RegistryKey& key);
    virtual void LoadSettingsFromRegistry(CRV_RegistryKey& key);
};
