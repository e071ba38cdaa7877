#include "cutter/cutter.h"

using enum ConnectionKind;

namespace {

constexpr CutterRange kFinePressure{1, 255};
constexpr CutterDefaults kSettings =
    KeepingTool({.laserOffsetX = 572, .laserOffsetY = 952, .baudRate = 38400});

}  // namespace

extern const CutterBrand kBlackCatBrand{
    .displayName = "Black Cat Cougar/Lynx",
    .keyPrefix = "blackcat",
    .company = "Black Cat",
    .typeNumber = 2,
    .mat = MatBrand::BlackCat,
    .matLabel = "Black Cat",
    .models =
        {{"Cougar", "cougar", 0, 0, {0, 127}, kFinePressure, SpeedScale::Stepped},
         {"Lynx", "lynx", 1, 1, {1, 12}, {1, 159}, SpeedScale::Coarse},
         {"Cougar Plus", "cougar_plus", 2, 0, {0, 167}, kFinePressure, SpeedScale::Stepped, ""},
         {"Cougar Pro", "cougar_pro", 3, 0, {0, 167}, kFinePressure, SpeedScale::Stepped}},
    .settings = {{kSettings, "_cougar"},
                 {kSettings, "_lynx"},
                 {kSettings, "_cougarplus"},
                 {KeepingTool({.baudRate = 38400}), "_cougarpro"}},
    .presets = {{"BlackCat", "Cut_BlackCat.xml", CutPresetsAddDefaultOne},
                {"BlackCat_Lynx", "Cut_BlackCat_Lynx.xml", CutPresetsAddDefaultOne}},
    .choices = {.speed = SpeedChoice::IfWanted},
    .connection = {.searches = {{kAnyModel, WithBridges({{ChosenPort}}, 0x1A86, 0x5523)}},
                   .comLine = {38400, true},
                   .driverBaudRate = 38400},
};
