#include "cutter/cutter.h"
#include "cutter/hpgl_device.h"
#include "foundation/string_buffer.h"

using std::chrono::milliseconds;
using enum ConnectionKind;

namespace {

// Understands plain HPGL, and gets the height of each place first.
class CRV_VexoDeviceGcc : public CRV_VexoDeviceHpgl {
public:
    using CRV_VexoDeviceHpgl::CRV_VexoDeviceHpgl;

    // It knows no single moves, so there is no connection for a wizard or a jog pad.
    bool Connect(const CutMat&, CRV_VexoProgress*) override { return false; }

protected:
    const HpglHabits& GetHabits() const override {
        static constexpr HpglHabits kHabits{.sendsMoves = true,
                                            .skipsNearPoints = false,
                                            .flushSize = 256,
                                            .startPause = milliseconds(1000),
                                            .flushPause = {},
                                            .endPause = milliseconds(500)};
        return kHabits;
    }
    std::string GetHeader() const override {
        if (!GetSettings().useSoftwareSpeedForce) return "IN;SP1;";
        return FormatText("IN;SP1;US%d;VS%d;FS%d;", speed, speed, force);
    }
    void AppendPenUp(int x, int y) override { AppendPlace("PA;PU", y, x, ';'); }
    void AppendPenDown(int x, int y) override { AppendPlace("PA;PD", y, x, ';'); }
    void AppendEnding() override {
        PenUpMove(0, 0);
        text_ += "!PG;PA;PU0,0;";
    }
};

}  // namespace

extern const CutterBrand kGccBrand{
    .displayName = "GCC",
    .keyPrefix = "gcc",
    .company = "GCC",
    .preview = MachineView::FeedArrows,
    .models = {{"Expert 24", "expert24"}, {"Expert 24 XL", "expert24xl"}},
    .presets = {{"GCC", "Cut_Gcc.xml", CutPresetsAddDefaultOne}},
    .choices = {.speed = SpeedChoice::IfWanted},
    // A machine on the USB goes before any serial port.
    .connection = {.searches = {{kAnyModel, WithBridges({{Printer, 0x0F0B, 0x8013},
                                                         {Printer, 0x0F0B, 0x8011},
                                                         {Printer, 0x0F0B, 0x002F},
                                                         {ChosenPort},
                                                         {ComPort, 0x0F0B, 0x8013},
                                                         {ComPort, 0x0F0B, 0x8011}},
                                                        0x0F0B, 0x002F)}},
                   .driverBaudRate = 9600},
    .makeDevice = MakeDevice<CRV_VexoDeviceGcc>,
};
