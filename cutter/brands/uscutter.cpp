#include "cutter/cutter.h"

using enum ConnectionKind;

namespace {

constexpr int kMh = 3, kTc = 6, kZenCut = 7;

}  // namespace

extern const CutterBrand kUSCutterBrand{
    .displayName = "USCutter",
    .keyPrefix = "uscutter",
    .company = "USCutter",
    .typeNumber = 18,
    .mat = MatBrand::USCutter,
    .matLabel = "USCutter",
    .models = {{"Copam", "copam", 0},
               {.name = "LaserPoint I",
                .storedWord = "laserpoint",
                .settings = 1,
                .projectName = "LaserPoint"},
               {"LaserPoint II", "laserpoint2", 2},
               {"MH", "mh", 3},
               {"PCUT", "pcut", 4},
               {"SC", "sc", 5},
               {"TC", "tc", 6},
               {"ZenCut", "zencut", 7}},
    .settings = std::vector<CutterModelSettings>(8, {KeepingTool({})}),
    .presets = {{"USCutter"}},
    .connection = {.searches = {{kMh, WithBridges({{ChosenPort}, {Printer, 0x7447, 0x5419}}, 0x7447,
                                                  0x5419)},
                                {kTc, {{ChosenPort}, {UsbSerial, 0x04D8, 0x000A}}},
                                {kZenCut, WithBridges({{ChosenPort},
                                                       {Printer, 0x0F0B, 0x002F},
                                                       {Printer, 0x0F0B, 0x0030},
                                                       {Printer, 0x7447, 0x5419}},
                                                      0x7447, 0x5419)},
                                {kAnyModel, WithBridges({{ChosenPort}}, 0x7447, 0x5419)}},
                   .comLine = {std::nullopt, true},
                   .driverBaudRate = 9600},
};
