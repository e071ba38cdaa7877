#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "cutter/serial_port.h"

class CRV_RegistryKey;

enum class ToolHolder : std::int32_t { Blade = 0, Pen = 1, Auto = 2 };
enum class CutMode : std::int32_t { Wysiwyg = 0, Origin = 1 };
enum class CommandLanguage : std::int32_t { Custom = 0, Hpgl = 1, Dmpl = 2, Gpgl = 3 };
enum class CutterUnit : std::int32_t { Inches = 0, Millimetres = 1 };

// What one model's settings start with. Lengths are steps of the machine.
struct CutterDefaults {
    int laserOffsetX = 0, laserOffsetY = 0;
    int resolution = 1016;  // steps per inch
    int bladeWidth = 28;
    int minAngle = 33;  // degrees
    int bladeOffset = 12;
    int overcut = 40;
    std::optional<std::uint32_t> baudRate = 9600;  // none leaves the port and its line alone
    std::optional<CommandLanguage> commandLanguage = CommandLanguage::Custom;  // none keeps it
    bool resetsTool = true;  // the holder and the number of passes, too
};

// How one model of a cutter is set up. Lengths are steps of the machine.
class CRV_VexoCutterSettings {
public:
    explicit CRV_VexoCutterSettings(const CutterDefaults& defaults = {});
    CRV_VexoCutterSettings(const CRV_VexoCutterSettings&) = default;
    CRV_VexoCutterSettings& operator=(const CRV_VexoCutterSettings&) = default;
    virtual ~CRV_VexoCutterSettings() = default;

    ToolHolder holder = ToolHolder::Blade;
    CutMode cutMode = CutMode::Wysiwyg;
    CommandLanguage commandLanguage = CommandLanguage::Custom;
    std::int32_t defaultLaserOffsetX = 0, defaultLaserOffsetY = 0;
    std::int32_t laserOffsetX = 0, laserOffsetY = 0;  // of the pointer from the blade
    std::int32_t bladeWidth = 28;
    std::int32_t minAngle = 33;
    std::int32_t originOffsetX = 0, originOffsetY = 0;
    std::int32_t bladeOffset = 12;
    std::int32_t overcut = 40;
    bool useOvercut = false;
    bool useSoftwareSpeedForce = false;  // speed and pressure are sent with the job
    std::int32_t unitResolution = 1016;  // steps per inch, for ToSteps and FromSteps
    std::int32_t resolutionX = 1016, resolutionY = 1016;  // for places on the mat
    std::int32_t passes = 1;                              // how often each line is cut
    static constexpr std::int32_t kMostPasses = 10;
    CRV_SerialPortInfo port;
    CRV_SerialParams serialParams;

    virtual void InitDefaults();
    virtual bool LoadFromRegistry(CRV_RegistryKey& key, std::string_view prefix);
    virtual bool SaveToRegistry(CRV_RegistryKey& key, std::string_view prefix) const;

    [[nodiscard]] double ToSteps(double value, CutterUnit unit) const;
    [[nodiscard]] double FromSteps(double steps, CutterUnit unit) const;
    [[nodiscard]] double GetBladeOffsetMm() const;
    void SetBladeOffsetMm(double millimetres);
    [[nodiscard]] double GetOvercutMm() const;
    void SetOvercutMm(double millimetres);
    void SetResolution(double stepsPerInch);
    void SetPort(
        const CRV_SerialPortInfo& newPort);  // {} for the one that the program finds itself

private:
    CutterDefaults defaults_;
};
