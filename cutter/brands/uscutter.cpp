#include "cutter/cutter.h"
#include "cutter/plotter_device.h"

using enum ConnectionKind;

namespace {

constexpr int kCopam = 0, kLaserPoint2 = 2, kMh = 3, kSc = 5, kTc = 6, kZenCut = 7;

constexpr PlotterDialect kPlotter;
constexpr PlotterDialect kPlain{.header = ";:H A L0 ECN U ",
                                .test = ";:H A L0 ECN U PU0,500;PU0,0; !PG;",
                                .up = "PU",
                                .down = "PD",
                                .moveEnd = ';',
                                .ending = "PU0,0;!PG;"};
constexpr PlotterDialect kCopamPlain{.header = "IN;PA;PU;",
                                     .test = "IN;PA;PU;PU0,500;PU0,0;PG;",
                                     .up = "PU",
                                     .down = "PD",
                                     .moveEnd = ';',
                                     .ending = "PU0,0;PG;",
                                     .manualStart = "IN;PA;PU;;:H A L0 ECN U ",
                                     .manualEnd = {"PU0,0;PG;", "U0,0;!PG; "}};
constexpr PlotterDialect kTcPlain{.header = ";:H A L0 ECN U ",
                                  .test = ";:H A L0 ECN U  PU0,500; PU0,0; !PG;",
                                  .up = "PU",
                                  .down = "PD",
                                  .moveEnd = ';',
                                  .ending = "PU0,0;!PG;",
                                  .manualStart = "",
                                  .stepStart = ";:H A L0 ECN U "};

class CRV_VexoDeviceUSCutter : public CRV_VexoDevicePlotter {
public:
    using CRV_VexoDevicePlotter::CRV_VexoDevicePlotter;

protected:
    const PlotterDialect& GetDialect() const override {
        switch (cutter->modelIndex) {
            case kCopam:
                return kCopamPlain;
            case kLaserPoint2:
            case kSc:
            case kZenCut:
                return kPlain;
            case kTc:
                return kTcPlain;
            default:
                return kPlotter;
        }
    }
};

}  // namespace

extern const CutterBrand kUSCutterBrand{
    .displayName = "USCutter",
    .keyPrefix = "uscutter",
    .company = "USCutter",
    .preview = MachineView::FeedArrows,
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
    .marks = MarkFinder::User,
    .makeDevice = MakeDevice<CRV_VexoDeviceUSCutter>,
};
