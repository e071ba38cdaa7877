#include "cutter/cutter.h"

using enum ConnectionKind;

extern const CutterBrand kPazzlesBrand{
    .displayName = "Pazzles Inspiration",
    .keyPrefix = "pazzles",
    .company = "Pazzles",
    .typeNumber = 12,
    .mat = MatBrand::Pazzles,
    .matLabel = "Pazzles",
    .marginLeft = 0.1,
    .marginRight = 0.1,
    .marginTop = 0.1,
    .marginBottom = 0.1,
    .matInMachine = {.fromRight = false, .acrossFirst = true},
    .models = {{.name = "Inspiration", .speed = {1, 5}, .pressure = {1, 50}}},
    .settings = {{KeepingTool(
        {.resolution = 1595, .bladeOffset = 38, .overcut = 46, .baudRate = 57600})}},
    .presets = {{"Pazzles", "Cut_Pazzles.xml", CutPresetsAddDefaultSeven}},
    .choices = {.speed = SpeedChoice::Always},
    .connection = {.searches = {{kAnyModel,
                                 {{ChosenPort},
                                  {ComPort, 0x0403, 0x6001},
                                  {Driver, 0x0403, 0x6001, "Creative Cutter Inspiration"}}}},
                   .comLine = {57600, true},
                   .driverBaudRate = 57600,
                   .driverXonXoff = true},
};
