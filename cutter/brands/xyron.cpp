#include "cutter/cutter.h"

namespace {

// The line and the port stay, too.
constexpr CutterDefaults kSettings{.resolution = 508,
                                   .bladeWidth = 0,
                                   .minAngle = 0,
                                   .bladeOffset = 0,
                                   .overcut = 0,
                                   .baudRate = {},
                                   .commandLanguage = CommandLanguage::Gpgl,
                                   .resetsTool = false};

}  // namespace

extern const CutterBrand kXyronBrand{
    .displayName = "Xyron Wishblade",
    .keyPrefix = "xyron",
    .company = "Xyron",
    .typeNumber = 19,
    .models = {{.name = "Wishblade", .pressure = {1, 33}}},
    .settings = {{kSettings}},
    .presets = {{"Xyron_Wishblade", "Cut_Wishblade.xml"}},
    .choices = {.speed = SpeedChoice::Always,
                .place = false,
                .serialPort = false,
                .test = false,
                .blade = false},
};
