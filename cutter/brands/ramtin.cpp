#include "cutter/cutter.h"
#include "cutter/plotter_device.h"

using enum ConnectionKind;

namespace {

class CRV_VexoDeviceRamtin : public CRV_VexoDevicePlotter {
public:
    using CRV_VexoDevicePlotter::CRV_VexoDevicePlotter;

protected:
    const PlotterDialect& GetDialect() const override {
        static constexpr PlotterDialect kDialect{.manualEnd = {"U0,0 "}, .staysAboveZero = true};
        return kDialect;
    }
};

}  // namespace

extern const CutterBrand kRamtinBrand{
    .displayName = "Ramtin",
    .keyPrefix = "ramtin",
    .mat = MatBrand::Ramtin,
    .matLabel = "Ramtin",
    .models = {{.name = "UK360", .storedWord = "uk360", .projectName = ""},
               {.name = "UK720", .storedWord = "uk720", .projectName = ""},
               {.name = "UK1350", .storedWord = "uk1350", .projectName = ""}},
    .settings = {{KeepingTool({.laserOffsetX = 445, .laserOffsetY = 445})}},
    .presets = {{"Ramtin"}},
    .connection = {.searches = {{kAnyModel, WithBridges({{ChosenPort}}, 0x7447, 0x5419)}},
                   .comLine = {std::nullopt, true},
                   .driverBaudRate = 9600},
    .marks = MarkFinder::User,
    .makeDevice = MakeDevice<CRV_VexoDeviceRamtin>,
};
