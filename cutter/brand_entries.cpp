#include "cutter/cutter_brand.h"

namespace {

// The machines of most brands keep the tool and the number of passes when their settings go back to
// the defaults.
constexpr CutterDefaults KeepingTool(CutterDefaults defaults) {
    defaults.commandLanguage.reset();
    defaults.resetsTool = false;
    return defaults;
}

constexpr CutterDefaults kBlackCatSettings =
    KeepingTool({.laserOffsetX = 572, .laserOffsetY = 952, .baudRate = 38400});
constexpr CutterDefaults kUSCutterSettings = KeepingTool({});
constexpr CutterDefaults kSilhouetteSettings = KeepingTool(
    {.resolution = 508, .bladeWidth = 0, .minAngle = 0, .bladeOffset = 0, .overcut = 0});
// The line and the port stay, too.
constexpr CutterDefaults kGraphtecSettings{.resolution = 508,
                                           .bladeWidth = 0,
                                           .minAngle = 0,
                                           .bladeOffset = 0,
                                           .overcut = 0,
                                           .baudRate = {},
                                           .commandLanguage = CommandLanguage::Gpgl,
                                           .resetsTool = false};

constexpr CutterRange kLightPressure{1, 33};
constexpr CutterRange kFinePressure{1, 255};

}  // namespace

const CutterBrand kBlackCatBrand{
    .displayName = "Black Cat Cougar/Lynx",
    .shortName = "Black Cat",
    .keyPrefix = "blackcat",
    .typeNumber = 2,
    .matStyle = 1,
    .models = {{"Cougar", "cougar", 0, 0, {0, 127}, kFinePressure, SpeedScale::Stepped},
               {"Lynx", "lynx", 1, 1, {1, 12}, {1, 159}, SpeedScale::Coarse},
               {"Cougar Plus", "cougar_plus", 2, 0, {0, 167}, kFinePressure, SpeedScale::Stepped},
               {"Cougar Pro", "cougar_pro", 3, 0, {0, 167}, kFinePressure, SpeedScale::Stepped}},
    .settings = {{kBlackCatSettings, "_cougar"},
                 {kBlackCatSettings, "_lynx"},
                 {kBlackCatSettings, "_cougarplus"},
                 {KeepingTool({.baudRate = 38400}), "_cougarpro"}},
    .presets = {{"BlackCat", "Cut_BlackCat.xml", CutPresetsAddDefaultOne},
                {"BlackCat_Lynx", "Cut_BlackCat_Lynx.xml", CutPresetsAddDefaultOne}},
};

const CutterBrand kBossKutBrand{
    .displayName = "Boss Kut Gazelle",
    .shortName = "Boss Kut",
    .keyPrefix = "bosskut",
    .typeNumber = 5,
    .matStyle = 4,
    .models = {{.name = "Gazelle", .speed = {1, 9}, .pressure = {1, 6}}},
    .settings = {{KeepingTool({.laserOffsetX = 750, .laserOffsetY = 500, .resolution = 1000})}},
    .presets = {{"Gazelle"}},
};

// Its cutter has settings of a kind of their own.
const CutterBrand kCraftwellBrand{
    .displayName = "Craftwell eCraft",
    .shortName = "Craftwell",
    .keyPrefix = "craftwell",
    .typeNumber = 4,
    .matStyle = 3,
    .models = {{"eCraft"}},
    .presets = {{"Craftwell_Ecraft"}},
};

const CutterBrand kGccBrand{
    .displayName = "GCC",
    .shortName = "GCC",
    .keyPrefix = "gcc",
    .typeNumber = 6,
    .models = {{"Expert 24", "expert24"}, {"Expert 24 XL", "expert24xl"}},
    .presets = {{"GCC", "Cut_Gcc.xml", CutPresetsAddDefaultOne}},
};

const CutterBrand kGraphtecBrand{
    .displayName = "Graphtec/CraftROBO",
    .shortName = "Graphtec",
    .keyPrefix = "graphtec",
    .typeNumber = 7,
    .matStyle = 5,
    .models = {{.name = "CC100-20", .storedWord = "cc10020", .pressure = kLightPressure},
               {.name = "CE-5000", .storedWord = "ce5000", .pressure = kLightPressure}},
    .settings = {{kGraphtecSettings}},
    .presets = {{"Graphtec", "Cut_Graphtec.xml", CutPresetsAddDefaultSix}},
};

const CutterBrand kPazzlesBrand{
    .displayName = "Pazzles Inspiration",
    .shortName = "Pazzles",
    .keyPrefix = "pazzles",
    .typeNumber = 12,
    .matStyle = 8,
    .marginLeft = 0.1,
    .marginRight = 0.1,
    .marginTop = 0.1,
    .marginBottom = 0.1,
    .models = {{.name = "Inspiration", .speed = {1, 5}, .pressure = {1, 50}}},
    .settings = {{KeepingTool(
        {.resolution = 1595, .bladeOffset = 38, .overcut = 46, .baudRate = 57600})}},
    .presets = {{"Pazzles", "Cut_Pazzles.xml", CutPresetsAddDefaultSeven}},
};

const CutterBrand kRamtinBrand{
    .displayName = "Ramtin",
    .shortName = "Ramtin",
    .keyPrefix = "ramtin",
    .typeNumber = 13,
    .matStyle = 13,
    .models = {{"UK360", "uk360"}, {"UK720", "uk720"}, {"UK1350", "uk1350"}},
    .settings = {{KeepingTool({.laserOffsetX = 445, .laserOffsetY = 445})}},
    .presets = {{"Ramtin"}},
};

const CutterBrand kRolandBrand{
    .displayName = "Roland",
    .shortName = "Roland",
    .keyPrefix = "Roland",
    .typeNumber = 14,
    .matStyle = 14,
    .models = {{"GX-24", "gx24", 0, 0, {1, 50}, kFinePressure}},
    .settings = {{KeepingTool({.laserOffsetX = 572, .laserOffsetY = 952}), "_gx"}},
    .presets = {{"Roland", "Cut_Roland.xml"}},
};

const CutterBrand kSilhouetteBrand{
    .displayName = "Silhouette SD",
    .shortName = "Silhouette SD",
    .keyPrefix = "silhouette",
    .typeNumber = 15,
    .matStyle = 9,
    .marginLeft = 0.2,
    .marginRight = 0.8,
    .marginTop = 0.2,
    .marginBottom = 0.2,
    .models = {{.name = "SD", .pressure = kLightPressure}},
    .settings = {{kSilhouetteSettings}},
    .presets = {{"Silhouette", "Cut_Silhouette.xml", CutPresetsAddDefaultSix}},
};

const CutterBrand kSilhouetteCameoBrand{
    .displayName = "Silhouette CAMEO",
    .shortName = "Silhouette CAMEO",
    .keyPrefix = "silhouette_cameo",
    .typeNumber = 15,
    .matStyle = 9,
    .firstModel = 1,
    .models = {{.name = "CAMEO", .pressure = kLightPressure}},
    .settings = {{kSilhouetteSettings}},
    .presets = {{"Silhouette_Cameo", "Cut_Silhouette_Cameo.xml", CutPresetsAddDefaultSix}},
};

const CutterBrand kSilhouettePortraitBrand{
    .displayName = "Silhouette Portrait",
    .shortName = "Silhouette Portrait",
    .keyPrefix = "silhouette_portrait",
    .typeNumber = 15,
    .matStyle = 9,
    .firstModel = 2,
    .models = {{.name = "Portrait", .pressure = kLightPressure}},
    .settings = {{kSilhouetteSettings}},
    .presets = {{"Silhouette_Portrait", "Cut_Silhouette_Portrait.xml", CutPresetsAddDefaultSix}},
};

const CutterBrand kSilverBulletBrand{
    .displayName = "Silver Bullet",
    .shortName = "Silver Bullet",
    .keyPrefix = "silverbullet",
    .typeNumber = 17,
    .matStyle = 11,
    .models = {{"Professional", "pro", 0, 0, {0, 167}, kFinePressure, SpeedScale::Stepped},
               {"Platinum", "platinum", 0, 0, {0, 167}, kFinePressure, SpeedScale::Stepped}},
    .settings = {{KeepingTool({.laserOffsetX = 682, .laserOffsetY = 972, .baudRate = 38400})}},
    .presets = {{"SilverBullet", "Cut_SilverBullet.xml", CutPresetsAddDefaultOne}},
};

const CutterBrand kUSCutterBrand{
    .displayName = "USCutter",
    .shortName = "USCutter",
    .keyPrefix = "uscutter",
    .typeNumber = 18,
    .matStyle = 15,
    .models = {{"Copam", "copam", 0},
               {"LaserPoint I", "laserpoint", 1},
               {"LaserPoint II", "laserpoint2", 2},
               {"MH", "mh", 3},
               {"PCUT", "pcut", 4},
               {"SC", "sc", 5},
               {"TC", "tc", 6},
               {"ZenCut", "zencut", 7}},
    .settings = std::vector<CutterModelSettings>(8, {kUSCutterSettings}),
    .presets = {{"USCutter"}},
};

const CutterBrand kVinylExpressBrand{
    .displayName = "Vinyl Express",
    .shortName = "Vinyl Express",
    .keyPrefix = "vinylexpress",
    .typeNumber = 20,
    .models = {{"Q75"}, {"R31"}},
    .presets = {{"VinylExpress", "Cut_VinylExpress.xml"}},
};

const CutterBrand kXyronBrand{
    .displayName = "Xyron Wishblade",
    .shortName = "Xyron",
    .keyPrefix = "xyron",
    .typeNumber = 19,
    .models = {{.name = "Wishblade", .pressure = kLightPressure}},
    .settings = {{kGraphtecSettings}},
    .presets = {{"Xyron_Wishblade", "Cut_Wishblade.xml"}},
};
