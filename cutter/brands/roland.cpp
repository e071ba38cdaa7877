#include "cutter/cutter.h"

using enum ConnectionKind;

extern const CutterBrand kRolandBrand{
    .displayName = "Roland",
    .keyPrefix = "Roland",
    .company = "Roland",
    .typeNumber = 14,
    .mat = MatBrand::Roland,
    .matLabel = "Roland",
    .matInMachine = {.fromBottom = true, .acrossFirst = true},
    .models = {{"GX-24", "gx24", 0, 0, {1, 50}, {1, 255}, SpeedScale::Plain, ""}},
    .settings = {{KeepingTool({.laserOffsetX = 572, .laserOffsetY = 952}), "_gx"}},
    .presets = {{"Roland", "Cut_Roland.xml"}},
    .choices = {.speed = SpeedChoice::IfWanted, .serialPort = false},
    .connection = {.searches = {{kAnyModel, {{Printer, 0x0B75, 0x017D}}}}},
};
