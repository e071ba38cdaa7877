#include "cutter/cutter.h"
#include "cutter/hpgl_device.h"
#include "foundation/string_buffer.h"

using enum ConnectionKind;

namespace {

constexpr int kQe60 = 2;

class CRV_VexoDeviceVinylExpress : public CRV_VexoDeviceHpgl {
public:
    using CRV_VexoDeviceHpgl::CRV_VexoDeviceHpgl;

protected:
    const HpglHabits& GetHabits() const override {
        static constexpr HpglHabits kHabits{.sendsMoves = true, .skipsNearPoints = false};
        return kHabits;
    }
    std::string GetHeader() const override { return "IN;LT;SP1;VS30;PA;"; }
    // Each test goes faster than the last one, up to what the machine can do.
    void SendTestMove() override {
        constexpr int kSlowest = 10, kFaster = 40, kFastest = 90;
        static int speed = kSlowest;
        SendText(FormatText("IN;PA;VS%d;FS%d;PU0,2500;PU0,0; !PG;", speed, speed));
        speed = speed < kFastest ? speed + kFaster : kSlowest;
    }
    void AppendPenUp(int x, int y) override { AppendPlace("PU", x, y, ';'); }
    void AppendPenDown(int x, int y) override { AppendPlace("PD", x, y, ';'); }
};

}  // namespace

extern const CutterBrand kVinylExpressBrand{
    .displayName = "Vinyl Express",
    .keyPrefix = "vinylexpress",
    .company = "Vinyl Express",
    .preview = MachineView::FeedArrows,
    .models = {{.name = "Q75", .storedWord = "q75", .projectName = ""},
               {"R31", "r31"},
               {"QE60", "qe60"}},
    .presets = {{"VinylExpress", "Cut_VinylExpress.xml"}},
    .connection = {.searches = {{kQe60, {{Printer, 0x0B4D, 0x1112}, {Printer, 0x0B4D, 0x1113}}},
                                {kAnyModel, WithBridges({{ChosenPort}}, 0x7447, 0x5419)}},
                   .comLine = {9600, true}},
    .makeDevice = MakeDevice<CRV_VexoDeviceVinylExpress>,
};
