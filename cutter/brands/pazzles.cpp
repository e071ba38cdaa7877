#include <algorithm>
#include <span>
#include <utility>

#include "cutter/cutter.h"
#include "cutter/device.h"
#include "cutter/hpgl_builder.h"
#include "foundation/progress.h"

using std::chrono::milliseconds;
using enum ConnectionKind;

namespace {

// Gets its whole job as numbers of two bytes, and cuts when it has all of them.
class CRV_VexoDevicePazzles : public CRV_VexoDevice {
public:
    using CRV_VexoDevice::CRV_VexoDevice;

protected:
    CRV_VexoCommandBuilderBase& GetBuilder() override { return builder_; }

    void BuildCommands(const CutPlan& plan) override {
        builder_.SetCompensation(GetCompensation());
        CRV_VexoDevice::BuildCommands(plan);
        std::size_t count = 0;
        ForEachPath([&](std::span<const CRV_Point> points, double) { count += points.size() - 1; });
        if (progress != nullptr) progress->SetRange(0, static_cast<int>(count));
    }

    void SendJob() override {
        if (!FitsTheMachine()) {
            errorCode = CutError::TooLarge;
            return;
        }
        ShowText(ProgressText::SendingData);
        SendGreeting(force, speed);
        ForEachPath([this](std::span<const CRV_Point> points, double rounding) {
            if (!IsStopped()) SendPath(points, rounding);
        });
        originOffsetX = originOffsetY = 0;
        SendMove({0, 0});
        SendEnd();
        ShowText(ProgressText::Cutting);
        if (progress != nullptr) progress->SetPauseAllowed(true);
        AwaitEndOfCut();
    }

    void SendTestMove() override {
        constexpr int kForce = 1, kSpeed = 4, kAside = 500;
        SendGreeting(kForce, kSpeed);
        SendMove({kAside, 0});
        SendMove({0, 0});
        SendEnd();
        constexpr std::size_t kAnswers = 2;
        if (ReadAnswer(kAnswers, std::chrono::seconds(10)).empty() && !IsStopped()) {
            errorCode = CutError::Communication;
        }
    }

private:
    static constexpr Clock::Duration kRecordPause = milliseconds(200);
    static constexpr char kPauseByte = 0x16, kCancelByte = 0x18;

    // All moves, all that is cut, and the arcs by which the blade turns before it.
    template <class Visit>
    void ForEachPath(Visit visit) const {
        constexpr double kNearest = 0.5, kLower = 0;
        for (const HpglCommand& command : builder_.GetCommands()) {
            if (const auto* const path = std::get_if<HpglCutPath>(&command)) {
                visit(std::span<const CRV_Point>(path->points), kNearest);
            } else if (const auto* const swivel = std::get_if<BladeSwivel>(&command)) {
                visit(std::span<const CRV_Point>(swivel->points), kLower);
            } else if (const auto* const move = std::get_if<HpglMove>(&command)) {
                visit(std::span<const CRV_Point>(&move->to, 1), kNearest);
            }
        }
    }
    [[nodiscard]] CRV_IntPoint GetSentPlace(CRV_Point place, double rounding) const {
        return {ToWholeSteps(place.x + rounding) + originOffsetX,
                ToWholeSteps(place.y + rounding) + originOffsetY};
    }

    // A place farther off would come out elsewhere.
    [[nodiscard]] bool FitsTheMachine() const {
        bool fits = true;
        ForEachPath([&](std::span<const CRV_Point> points, double rounding) {
            for (const CRV_Point point : points) {
                const auto [x, y] = GetSentPlace(point, rounding);
                fits = fits && std::in_range<std::int16_t>(x) && std::in_range<std::int16_t>(y);
            }
        });
        return fits;
    }

    static void AppendNumber(std::string& bytes, int number) {
        bytes += static_cast<char>(number & 0xFF);
        bytes += static_cast<char>(number >> 8 & 0xFF);
    }
    void SendRecord(const std::string& bytes) {
        Send(bytes);
        if (errorCode == CutError::None) Wait(kRecordPause);
    }
    void SendGreeting(int pressure, int rate) {
        SendRecord("IN;PZINSPV1.0;BJ");
        SendRecord({0x01, 0x28, static_cast<char>(pressure), 0});
        SendRecord({0x01, 0x20, static_cast<char>(rate), 0});
    }
    void SendMove(CRV_IntPoint place) {
        std::string bytes{0x02, 0x10};
        AppendNumber(bytes, place.x);
        AppendNumber(bytes, place.y);
        SendRecord(bytes);
    }
    // What the machine says from now on tells the end of this job, not of an earlier one.
    void SendEnd() {
        DiscardAnswers();
        Send(std::string{0x00, 0x38});
    }

    // To its first point with the tool up, and through the others in runs of some points each.
    void SendPath(std::span<const CRV_Point> points, double rounding) {
        constexpr std::size_t kLongestRun = 32;
        SendMove(GetSentPlace(points[0], rounding));
        for (std::size_t first = 1; first < points.size() && !IsStopped(); first += kLongestRun) {
            const std::size_t count = std::min(kLongestRun, points.size() - first);
            Send(std::string{static_cast<char>(2 * count), 0x18});
            Wait(milliseconds(50));
            std::string run;
            for (std::size_t i = first; i < first + count; ++i) {
                const CRV_IntPoint place = GetSentPlace(points[i], rounding);
                AppendNumber(run, place.x);
                AppendNumber(run, place.y);
            }
            Send(run);
            Wait(milliseconds(count == kLongestRun ? 120 : 100));
            if (progress != nullptr) progress->StepBy(static_cast<int>(count));
        }
        Wait(milliseconds(20));
    }

    // The machine answers twice when it is done, which may take hours. Only now does it listen to
    // single bytes.
    void AwaitEndOfCut() {
        constexpr int kAnswers = 2;
        bool stands = false;
        for (int answers = 0; answers < kAnswers && !IsStopped();) {
            if (progress != nullptr && progress->paused) {
                Send(std::string{kPauseByte});
                WaitWhilePaused();
                stands = IsStopped();
                if (!stands) Send(std::string{kPauseByte});
            }
            if (ReadByte(In(milliseconds(100)))) ++answers;
        }
        if (!IsCancelled()) return;
        if (!stands) Send(std::string{kPauseByte});
        Wait(milliseconds(500));
        Send(std::string{kCancelByte});
        Send(std::string{kCancelByte});
        Wait(milliseconds(500));
    }

    CRV_VexoHpglCommandBuilder builder_;
};

}  // namespace

extern const CutterBrand kPazzlesBrand{
    .displayName = "Pazzles Inspiration",
    .keyPrefix = "pazzles",
    .company = "Pazzles",
    .preview = MachineView::Pazzles,
    .mat = MatBrand::Pazzles,
    .matLabel = "Pazzles",
    .marginLeft = 0.1,
    .marginRight = 0.1,
    .marginTop = 0.1,
    .marginBottom = 0.1,
    .matInMachine = {.fromRight = false, .acrossFirst = true},
    .models = {{.name = "Inspiration", .speed = {1, 5}, .pressure = {1, 50}}},
    .settings = {{KeepingTool(
        {.resolution = 1595, .bladeOffset = 38, .overcut = 46, .baudRate = 57600})}},
    .presets = {{"Pazzles", "Cut_Pazzles.xml", CutPresetsAddDefaultSeven}},
    .choices = {.speed = SpeedChoice::Always},
    .connection = {.searches = {{kAnyModel,
                                 {{ChosenPort},
                                  {ComPort, 0x0403, 0x6001},
                                  {Driver, 0x0403, 0x6001, "Creative Cutter Inspiration"}}}},
                   .comLine = {57600, true},
                   .driverBaudRate = 57600,
                   .driverXonXoff = true},
    .makeDevice = MakeDevice<CRV_VexoDevicePazzles>,
};
