#include "cutter/craftwell_settings.h"
#include "cutter/cutter.h"

namespace {

class CRV_VexoCutter_Craftwell : public CRV_VexoCutter {
public:
    using CRV_VexoCutter::CRV_VexoCutter;
    using CRV_VexoCutter::GetSettings;
    CRV_VexoCutterSettings& GetSettings() override { return settings_; }

private:
    CRV_VexoCutterSettings_Craftwell settings_;
};

}  // namespace

extern const CutterBrand kCraftwellBrand{
    .displayName = "Craftwell eCraft",
    .keyPrefix = "craftwell",
    .company = "Craftwell",
    .typeNumber = 4,
    .mat = MatBrand::Craftwell,
    .matLabel = "eCraft",
    .matInMachine = {.fromRight = false,
                     .fromBottom = true,
                     .acrossFirst = true,
                     .countsDown = true},
    .models = {{"eCraft"}},
    .presets = {{"Craftwell_Ecraft"}},
    .choices = {.place = false, .serialPort = false, .test = false, .blade = false},
    .makeCutter = MakeCutter<CRV_VexoCutter_Craftwell>,
};
