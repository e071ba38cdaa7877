#include "cutter/cutter.h"

using enum ConnectionKind;

extern const CutterBrand kBossKutBrand{
    .displayName = "Boss Kut Gazelle",
    .keyPrefix = "bosskut",
    .company = "Boss Kut",
    .typeNumber = 5,
    .mat = MatBrand::BossKut,
    .matLabel = "Gazelle",
    .models = {{.name = "Gazelle", .speed = {1, 9}, .pressure = {1, 6}}},
    .settings = {{KeepingTool({.laserOffsetX = 750, .laserOffsetY = 500, .resolution = 1000})}},
    .presets = {{"Gazelle"}},
    .choices = {.serialPort = false},
    .connection = {.searches = {{kAnyModel, {{Printer, 0x4348, 0x5584}}}}},
};
