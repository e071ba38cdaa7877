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
constexpr MatInMachine kMat{.fromRight = false, .fromBottom = true, .acrossFirst = true};
constexpr CutChoices kChoices{.speed = SpeedChoice::Always,
                              .place = false,
                              .serialPort = false,
                              .test = false,
                              .blade = false};

}  // namespace

extern const CutterBrand kGraphtecBrand{
    .displayName = "Graphtec/CraftROBO",
    .keyPrefix = "graphtec",
    .company = "Graphtec",
    .typeNumber = 7,
    .mat = MatBrand::Graphtec,
    .matLabel = "Graphtec/CraftROBO",
    .matInMachine = kMat,
    .models =
        {{.name = "CC100-20", .storedWord = "cc10020", .pressure = {1, 33}, .projectName = ""},
         {.name = "CE-5000", .storedWord = "ce5000", .pressure = {1, 33}, .projectName = ""}},
    .settings = {{kSettings}},
    .presets = {{"Graphtec", "Cut_Graphtec.xml", CutPresetsAddDefaultSix}},
    .choices = kChoices,
};

// A CraftROBO under another name.
extern const CutterBrand kXyronBrand{
    .displayName = "Xyron Wishblade",
    .keyPrefix = "xyron",
    .company = "Xyron",
    .typeNumber = 19,
    .matInMachine = kMat,
    .models = {{.name = "Wishblade", .pressure = {1, 33}}},
    .settings = {{kSettings}},
    .presets = {{"Xyron_Wishblade", "Cut_Wishblade.xml"}},
    .choices = kChoices,
};
