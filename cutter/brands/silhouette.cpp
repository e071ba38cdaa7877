#include "cutter/cutter.h"
#include "cutter/silhouette_device.h"

using enum ConnectionKind;

namespace {

constexpr CutterRange kPressure{1, 33};
constexpr CutterDefaults kSettings = KeepingTool(
    {.resolution = 508, .bladeWidth = 0, .minAngle = 0, .bladeOffset = 0, .overcut = 0});
constexpr MatInMachine kMat{.fromRight = false, .fromBottom = true, .acrossFirst = true};
constexpr CutChoices kChoices{.speed = SpeedChoice::Always,
                              .place = false,
                              .serialPort = false,
                              .test = TestChoice::Cut,
                              .blade = false,
                              .originOffset = true};

}  // namespace

extern const CutterBrand kSilhouetteBrand{
    .displayName = "Silhouette SD",
    .keyPrefix = "silhouette",
    .company = "Silhouette",
    .mat = MatBrand::Silhouette,
    .matLabel = "Silhouette SD",
    .marginLeft = 0.2,
    .marginRight = 0.8,
    .marginTop = 0.2,
    .marginBottom = 0.2,
    .matInMachine = kMat,
    .models = {{.name = "SD", .pressure = kPressure}},
    .settings = {{kSettings}},
    .presets = {{"Silhouette", "Cut_Silhouette.xml", CutPresetsAddDefaultSix}},
    .choices = kChoices,
    .connection = {.searches = {{kAnyModel,
                                 {{Printer, 0x0B4D, 0x111C}, {Printer, 0x0B4D, 0x111D}}}}},
    .marks = MarkFinder::Search,
    .makeDevice = MakeDevice<CRV_VexoDeviceSilhouette>,
};

extern const CutterBrand kSilhouetteCameoBrand{
    .displayName = "Silhouette CAMEO",
    .keyPrefix = "silhouette_cameo",
    .company = "Silhouette",
    .mat = MatBrand::Silhouette,
    .matLabel = "Silhouette CAMEO",
    .matInMachine = kMat,
    .firstModel = 1,
    .models = {{.name = "CAMEO", .pressure = kPressure}},
    .settings = {{kSettings}},
    .presets = {{"Silhouette_Cameo", "Cut_Silhouette_Cameo.xml", CutPresetsAddDefaultSix}},
    .choices = kChoices,
    .connection = {.searches = {{kAnyModel, {{Printer, 0x0B4D, 0x1121}}}}},
    .marks = MarkFinder::Search,
    .makeDevice = MakeDevice<CRV_VexoDeviceSilhouetteCameo>,
};

extern const CutterBrand kSilhouettePortraitBrand{
    .displayName = "Silhouette Portrait",
    .keyPrefix = "silhouette_portrait",
    .company = "Silhouette",
    .mat = MatBrand::Silhouette,
    .matLabel = "Silhouette Portrait",
    .matInMachine = kMat,
    .firstModel = 2,
    .models = {{.name = "Portrait", .pressure = kPressure}},
    .settings = {{kSettings}},
    .presets = {{"Silhouette_Portrait", "Cut_Silhouette_Portrait.xml", CutPresetsAddDefaultSix}},
    .choices = kChoices,
    .connection = {.searches = {{kAnyModel, {{Printer, 0x0B4D, 0x1123}}}}},
    .marks = MarkFinder::Search,
    .makeDevice = MakeDevice<CRV_VexoDeviceSilhouetteCameo>,
};
