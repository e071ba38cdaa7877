#include "cutter/cutter.h"
#include "cutter/hpgl_device.h"
#include "foundation/string_buffer.h"

using enum ConnectionKind;

namespace {

class CRV_VexoDeviceRoland : public CRV_VexoDeviceHpgl {
public:
    using CRV_VexoDeviceHpgl::CRV_VexoDeviceHpgl;

protected:
    const HpglHabits& GetHabits() const override {
        static constexpr HpglHabits kHabits{.flushPause = std::chrono::milliseconds(10)};
        return kHabits;
    }
    std::string GetHeader() const override {
        constexpr int kForce = 3;
        if (!GetSettings().useSoftwareSpeedForce) return "IN;PA;";
        return FormatText("IN;US%d;VS%d;!FS%d;PA;", speed, speed, kForce);
    }
    void SendTestMove() override { SendText("IN;PA;PU0,2000;PU0,0;!PG0;"); }
    void AppendPenUp(int x, int y) override { AppendPlace("PU", x, y, ';'); }
    void AppendPenDown(int x, int y) override { AppendPlace("PD", x, y, ';'); }
    void AppendPageFeed() override { text_ += "!PG0;"; }
};

}  // namespace

extern const CutterBrand kRolandBrand{
    .displayName = "Roland",
    .keyPrefix = "Roland",
    .company = "Roland",
    .mat = MatBrand::Roland,
    .matLabel = "Roland",
    .matInMachine = {.fromBottom = true, .acrossFirst = true},
    .models = {{"GX-24", "gx24", 0, 0, {1, 50}, {1, 255}, SpeedScale::Plain, ""}},
    .settings = {{KeepingTool({.laserOffsetX = 572, .laserOffsetY = 952}), "_gx"}},
    .presets = {{"Roland", "Cut_Roland.xml"}},
    .choices = {.speed = SpeedChoice::IfWanted, .serialPort = false},
    .connection = {.searches = {{kAnyModel, {{Printer, 0x0B75, 0x017D}}}}},
    .makeDevice = MakeDevice<CRV_VexoDeviceRoland>,
};
