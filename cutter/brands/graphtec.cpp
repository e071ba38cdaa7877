#include "cutter/cutter.h"
#include "cutter/gpgl_device.h"

using enum ConnectionKind;

namespace {

// Some of these machines understand HPGL, and two want GPGL with commas.
class CRV_VexoDeviceGraphtec : public CRV_VexoDeviceGpgl {
public:
    using CRV_VexoDeviceGpgl::CRV_VexoDeviceGpgl;

protected:
    // The machine counts from the mark that it has found first.
    void AdjustOrigin(const CutPlan&) override {
        const MarkArea marks = GetMarkArea();
        originOffsetX = -marks.x;
        originOffsetY = -marks.y;
    }

    bool FindMarks() override {
        if (!mat.marks) return true;
        const MarkArea marks = GetMarkArea();
        if (GetDialect() != Dialect::Plain) {
            AppendCommands({"TB99", "TB57,1,1", "TB59,25,25", "TB50,0"});
            AppendMarkLines();
            AppendPair("TB24,", marks.height, marks.width);
            AppendCommand("TB99");
            FlushText();
            return !IsStopped();  // there is no answer
        }
        AppendCommands({"!10,0", "FJ", "FN0", "TB99"});
        AppendMarkLines();
        AppendPair("TB123,", marks.height, marks.width);
        if (SendMarkSearch(false) == MarkAnswer::Found) return true;
        if (!IsStopped()) errorCode = CutError::NoRegMarks;
        return false;
    }

    char GetEnd() const override {
        if (GetDialect() == Dialect::Plain) return CRV_VexoDeviceGpgl::GetEnd();
        return GetDialect() == Dialect::Hpgl ? ';' : ',';
    }
    void AppendHeader() override {
        switch (GetDialect()) {
            case Dialect::Hpgl:
                AppendCommands({"IN", "LT", "SP1"});
                AppendTool();
                AppendCommands({"VS" + std::to_string(speed), "FS" + std::to_string(force), "PA"});
                break;
            case Dialect::Commas:
                AppendCommands({"&100,100,100", "^0,0", "\\0,0", "L0", "J1"});
                AppendPair("!", speed + 100, 1);
                AppendCommand("*1");
                AppendPair("", force, 1);
                break;
            case Dialect::Plain:
                CRV_VexoDeviceGpgl::AppendHeader();
                break;
        }
    }
    void AppendTrailer() override {
        if (GetDialect() == Dialect::Hpgl) AppendCommand("PU0,0");
        if (GetDialect() == Dialect::Commas) AppendCommands({"SO0", "M0,0"});
        if (GetDialect() == Dialect::Plain) CRV_VexoDeviceGpgl::AppendTrailer();
    }
    void AppendMove(int x, int y) override {
        if (GetDialect() == Dialect::Plain) return CRV_VexoDeviceGpgl::AppendMove(x, y);
        AppendPair(GetDialect() == Dialect::Hpgl ? "PU" : "M", y, x);
    }
    void AppendDraw(int x, int y) override {
        if (GetDialect() == Dialect::Plain) return CRV_VexoDeviceGpgl::AppendDraw(x, y);
        AppendPair(GetDialect() == Dialect::Hpgl ? "PD" : "D", y, x);
    }

private:
    enum class Dialect { Hpgl, Commas, Plain };
    [[nodiscard]] Dialect GetDialect() const {
        if (GetSettings().commandLanguage == CommandLanguage::Hpgl) return Dialect::Hpgl;
        const int product = GetTransport().GetProductId();
        return product == 0x1114 || product == 0x1115 ? Dialect::Commas : Dialect::Plain;
    }
};

const CutterConnection kConnection{.searches = {{kAnyModel,
                                                 {{Printer, 0x0B4D, 0x110A},
                                                  {Printer, 0x0B4D, 0x111A},
                                                  {Printer, 0x0B4D, 0x1114},
                                                  {Printer, 0x0B4D, 0x1115},
                                                  {Printer, 0x0B4D, 0x1112},
                                                  {Printer, 0x0B4D, 0x1113},
                                                  {Printer, 0x0F0B, 0x8013},
                                                  {Printer, 0x0B4D, 0x1118},
                                                  {Printer, 0x0B4D, 0x110F},
                                                  {Printer, 0x0B4D, 0x111C},
                                                  {Printer, 0x0B4D, 0x111D}}}}};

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
                              .test = TestChoice::None,
                              .blade = false};
constexpr CutChoices kGraphtecChoices = [] {
    CutChoices choices = kChoices;
    choices.language = true;
    return choices;
}();

}  // namespace

extern const CutterBrand kGraphtecBrand{
    .displayName = "Graphtec/CraftROBO",
    .keyPrefix = "graphtec",
    .company = "Graphtec",
    .mat = MatBrand::Graphtec,
    .matLabel = "Graphtec/CraftROBO",
    .matInMachine = kMat,
    .models =
        {{.name = "CC100-20", .storedWord = "cc10020", .pressure = {1, 33}, .projectName = ""},
         {.name = "CE-5000", .storedWord = "ce5000", .pressure = {1, 33}, .projectName = ""}},
    .settings = {{kSettings}},
    .presets = {{"Graphtec", "Cut_Graphtec.xml", CutPresetsAddDefaultSix}},
    .choices = kGraphtecChoices,
    .connection = kConnection,
    .marks = MarkFinder::EveryJob,
    .makeDevice = MakeDevice<CRV_VexoDeviceGraphtec>,
};

// A CraftROBO under another name.
extern const CutterBrand kXyronBrand{
    .displayName = "Xyron Wishblade",
    .keyPrefix = "xyron",
    .company = "Xyron",
    .matInMachine = kMat,
    .models = {{.name = "Wishblade", .pressure = {1, 33}}},
    .settings = {{kSettings}},
    .presets = {{"Xyron_Wishblade", "Cut_Wishblade.xml"}},
    .choices = kChoices,
    .connection = kConnection,
    .marks = MarkFinder::EveryJob,
    .makeDevice = MakeDevice<CRV_VexoDeviceGraphtec>,
};
