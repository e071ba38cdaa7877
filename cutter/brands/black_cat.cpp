#include <algorithm>
#include <array>

#include "cutter/black_cat_device.h"
#include "cutter/cutter.h"
#include "foundation/string_buffer.h"

using enum ConnectionKind;

namespace {

constexpr int kLynx = 1, kCougarPlus = 2, kCougarPro = 3;

class CRV_VexoDeviceBlackCat : public CRV_VexoDeviceBlackCatHpgl {
public:
    using CRV_VexoDeviceBlackCatHpgl::CRV_VexoDeviceBlackCatHpgl;

    // The machine goes to each corner of the rectangle that it is told, and tells where it has
    // found the mark there.
    bool ScanRegMarks(const PrintedMarks& marks, FoundMarks& found,
                      CRV_VexoProgress* jobProgress) override {
        if (!IsPro()) return false;
        errorCode = CutError::None;
        BeginProgress(jobProgress);
        ScanFields fields;
        const bool scanned =
            SearchMarks(GetRequest(marks),
                        [&](Clock::Time end) { return ReadScanFields(fields, end); }) &&
            TakePlaces(fields, found);
        EndProgress();
        return scanned;
    }

protected:
    std::string GetPrefix() const override {
        const bool newer = cutter->modelIndex == kCougarPlus || IsPro();
        return (newer ? "CO" : "") + CRV_VexoDeviceBlackCatHpgl::GetPrefix();
    }
    int GetManualSpeed() const override {
        constexpr int kLynxSpeed = 8;
        return cutter->modelIndex == kLynx ? kLynxSpeed
                                           : CRV_VexoDeviceBlackCatHpgl::GetManualSpeed();
    }
    // The machine has found the marks with its pointer, not with its blade.
    void AdjustOrigin(const CutPlan& plan) override {
        CRV_VexoDeviceBlackCatHpgl::AdjustOrigin(plan);
        if (!IsPro() || !mat.IsPrinted()) return;
        const CRV_IntPoint offset = GetLaserOffset();
        originOffsetX -= offset.x;
        originOffsetY -= offset.y;
    }

private:
    [[nodiscard]] bool IsPro() const { return cutter->modelIndex == kCougarPro; }

    [[nodiscard]] std::string GetRequest(const PrintedMarks& marks) const {
        const double steps = GetSettings().resolutionX;
        int first = ToWholeSteps(marks.corners.Width() * steps);
        int second = ToWholeSteps(marks.corners.Height() * steps);
        if (mat.upright) std::swap(first, second);
        return FormatText("CO TB;SN1,1;!1:0,0;!2:%d,0;!3:0,%d;!4:%d,%d;CO OZ;", first, second,
                          first, second);
    }

    // Four places and "!OK;", in any number of pieces. An answer that ends sooner tells a failure.
    static constexpr std::size_t kFields = 5;
    using ScanFields = std::array<std::string, kFields>;
    bool ReadScanFields(ScanFields& fields, Clock::Time end) {
        constexpr std::size_t kLongest = 100;
        fields = {};
        for (std::string& field : fields) {
            do {
                const std::optional<char> next = ReadByte(end);
                if (!next) return false;
                if (*next == '@' || field.size() > kLongest) return true;
                if (*next == '!') field.clear();
                if (*next == '!' || !field.empty()) field += *next;
                if (*next == ';' && field.empty()) return true;
            } while (!field.ends_with(';'));
        }
        return true;
    }

    bool TakePlaces(const ScanFields& fields, FoundMarks& found) const {
        if (fields.back() != "!OK;") return false;
        std::array<CRV_Point, kFields - 1> places;
        for (std::size_t i = 0; i < places.size(); ++i) {
            int x = 0;
            int y = 0;
            if (!ParseReply(fields[i], x, y)) return false;
            places[i] =
                cutter->MirrorForPage({static_cast<double>(x), static_cast<double>(y)}, mat);
        }
        // Round the rectangle, from the corner where the machine counts from.
        const auto& [first, second, third, fourth] = places;
        found = mat.upright ? FoundMarks{third, second, fourth, first}
                            : FoundMarks{second, first, third, fourth};
        return true;
    }
};

constexpr CutterRange kFinePressure{1, 255};
constexpr CutterDefaults kSettings =
    KeepingTool({.laserOffsetX = 572, .laserOffsetY = 952, .baudRate = 38400});

}  // namespace

extern const CutterBrand kBlackCatBrand{
    .displayName = "Black Cat Cougar/Lynx",
    .keyPrefix = "blackcat",
    .company = "Black Cat",
    .preview = MachineView::SilverBullet,
    .mat = MatBrand::BlackCat,
    .matLabel = "Black Cat",
    .models =
        {{"Cougar", "cougar", 0, 0, {0, 127}, kFinePressure, SpeedScale::Stepped},
         {"Lynx", "lynx", 1, 1, {1, 12}, {1, 159}, SpeedScale::Coarse},
         {"Cougar Plus", "cougar_plus", 2, 0, {0, 167}, kFinePressure, SpeedScale::Stepped, ""},
         {"Cougar Pro",
          "cougar_pro",
          3,
          0,
          {0, 167},
          kFinePressure,
          SpeedScale::Stepped,
          {},
          true}},
    .settings = {{kSettings, "_cougar"},
                 {kSettings, "_lynx"},
                 {kSettings, "_cougarplus"},
                 {KeepingTool({.baudRate = 38400}), "_cougarpro"}},
    .presets = {{"BlackCat", "Cut_BlackCat.xml", CutPresetsAddDefaultOne},
                {"BlackCat_Lynx", "Cut_BlackCat_Lynx.xml", CutPresetsAddDefaultOne}},
    .choices = {.speed = SpeedChoice::IfWanted},
    .connection = {.searches = {{kAnyModel, WithBridges({{ChosenPort}}, 0x1A86, 0x5523)}},
                   .comLine = {38400, true},
                   .driverBaudRate = 38400},
    .marks = MarkFinder::User,
    .makeDevice = MakeDevice<CRV_VexoDeviceBlackCat>,
};
