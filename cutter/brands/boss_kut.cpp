#include "cutter/cutter.h"
#include "cutter/hpgl_device.h"

using std::chrono::milliseconds;
using enum ConnectionKind;

namespace {

// Takes the points of a path as one list.
class CRV_VexoDeviceGazelle : public CRV_VexoDeviceHpgl {
public:
    CRV_VexoDeviceGazelle(CRV_VexoCutter* cutter, Clock& clock)
        : CRV_VexoDeviceHpgl(cutter, clock) {
        crossOffsetX = crossOffsetY = 1000;
    }

    double GetStepsPerInch() const override { return 1000.0; }
    void BeginManualControl() override {
        headX = headY = 0;
        penDownCount_ = 0;
        SendText("IN;LT;SP1;");
    }
    void EndManualControl() override {
        SendText("PA;PU0,0;PG; ");
        Wait(GetHabits().endPause);
    }
    CRV_IntPoint MeasureLaserOffset() const override { return {crossX - headX, headY - crossY}; }

protected:
    const HpglHabits& GetHabits() const override {
        static constexpr HpglHabits kHabits{.staysAboveZero = true,
                                            .lowersBeforeArcs = true,
                                            .flushSize = 64,
                                            .flushPause = milliseconds(7)};
        return kHabits;
    }
    std::string GetHeader() const override { return "IN;LT;SP1;\r\nPA;PU0,0;"; }
    void SendTestMove() override { SendText("IN;LT;SP1;\r\nPA;PU0,500;PA;PU0,0;PG;"); }
    void AppendPenUp(int x, int y) override {
        AppendPlace(penDownCount_ > 0 ? ",PU" : "PU", x, y, ';');
    }
    void AppendPenDown(int x, int y) override {
        text_ += penDownCount_ > 0 ? "," : "PD";
        text_ += std::to_string(x) + "," + std::to_string(y);
    }
    void AppendEnding() override { text_ += ";PA;PU0,0;PG;"; }
    void AdjustOrigin(const CutPlan& plan) override { StartAtBladeOffset(plan); }
    CRV_IntPoint GetLaserOffset() const override {
        const CRV_VexoCutterSettings& settings = GetSettings();
        return {-settings.laserOffsetX, settings.laserOffsetY};
    }
    void FinishCross() override { PenUpMove(crossX - crossOffsetX, crossY - crossOffsetY); }
};

}  // namespace

extern const CutterBrand kBossKutBrand{
    .displayName = "Boss Kut Gazelle",
    .keyPrefix = "bosskut",
    .company = "Boss Kut",
    .preview = MachineView::Gazelle,
    .mat = MatBrand::BossKut,
    .matLabel = "Gazelle",
    .models = {{.name = "Gazelle", .speed = {1, 9}, .pressure = {1, 6}}},
    .settings = {{KeepingTool({.laserOffsetX = 750, .laserOffsetY = 500, .resolution = 1000})}},
    .presets = {{"Gazelle"}},
    .choices = {.serialPort = false},
    .connection = {.searches = {{kAnyModel, {{Printer, 0x4348, 0x5584}}}}},
    .marks = MarkFinder::User,
    .makeDevice = MakeDevice<CRV_VexoDeviceGazelle>,
};
