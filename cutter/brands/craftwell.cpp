#include <numeric>

#include "cutter/craftwell_settings.h"
#include "cutter/cut_plan.h"
#include "cutter/cutter.h"
#include "cutter/device.h"
#include "cutter/ecraft_builder.h"
#include "foundation/progress.h"

using std::chrono::seconds;
using enum ConnectionKind;

namespace {

class CRV_VexoCutter_Craftwell : public CRV_VexoCutter {
public:
    using CRV_VexoCutter::CRV_VexoCutter;
    using CRV_VexoCutter::GetSettings;
    CRV_VexoCutterSettings& GetSettings() override { return settings_; }
    std::function<void()> KeepSettings() override {
        return [this, kept = settings_] { settings_ = kept; };
    }

    // The machine holds a blade and a pen.
    std::vector<std::string> FillToolList() const override {
        return {"Blade and pen", "Blade", "Pen"};
    }
    int GetTool() const override { return static_cast<int>(settings_.cutDrawMode); }
    void SetTool(int tool) override { settings_.cutDrawMode = static_cast<CutDrawMode>(tool); }
    bool Cuts(int tool, CutDrawType type) const override {
        const auto mode = static_cast<CutDrawMode>(tool);
        return mode == CutDrawMode::CutAll ||
               (mode == CutDrawMode::Normal && type != CutDrawType::Draw);
    }

private:
    CRV_VexoCutterSettings_Craftwell settings_;
};

// What the machine is told to do. With the pen, a move or a stroke has the same number and 0x10.
enum Command : int {
    MoveTool = 0x00,
    Stroke = 0x01,
    NegativeArc = 0x02,
    PositiveArc = 0x03,
    CheckVersion = 0x07,
    FeedRoll = 0x0A,
    EndFeeding = 0x0C,
    CheckTray = 0x0E,
    StartFeeding = 0x0F,
};
constexpr int kPen = 0x10;

// A machine that has answered once may take its time over a long stroke.
constexpr Clock::Duration kFirstAnswerLimit = seconds(10), kAnswerLimit = std::chrono::minutes(2);

// Four bytes each, the lowest first.
std::string Numbers(std::initializer_list<std::int32_t> numbers) {
    std::string bytes;
    for (const std::int32_t number : numbers) {
        for (int shift = 0; shift < 32; shift += 8) {
            bytes += static_cast<char>(static_cast<std::uint32_t>(number) >> shift & 0xFF);
        }
    }
    return bytes;
}

// A place in the machine's own units, 31.64 to the millimetre.
std::string Place(CRV_Point place) {
    const auto convert = [](double units) { return ToWholeSteps(units * 2.54 / 96 * 10 * 31.64); };
    return Numbers({convert(place.x), convert(place.y)});
}

std::string Frame(int command, const std::string& data = {}) {
    const std::string content = static_cast<char>(command) + data;
    const int sum = std::accumulate(content.begin(), content.end(), 0);
    return "\xFE\xFE\xFE\x68" + content + static_cast<char>(sum) + '\x16';
}

// Answers each command before it takes the next one, and feeds its paper itself.
class CRV_VexoDeviceEcraft : public CRV_VexoDevice {
public:
    using CRV_VexoDevice::CRV_VexoDevice;

protected:
    CRV_VexoCommandBuilderBase& GetBuilder() override { return builder_; }

    // What is drawn comes before what is cut, unless all is done with one tool.
    std::vector<CutObjectList> GetRounds(const CutPlan& plan) const override {
        const CutObjectList objects = plan.groups.GetEnabledObjects();
        if (GetOwnSettings().cutDrawMode != CutDrawMode::Normal) return {objects};
        std::vector<CutObjectList> rounds(2);
        for (CRV_VexoObject* const object : objects)
            rounds[IsDrawn(object) ? 0 : 1].push_back(object);
        return rounds;
    }

    CRV_SerialParams GetLine() const override {
        CRV_SerialParams line;
        line.baudRate = isFast_ ? 115200 : 9600;
        line.flowControl = 0;
        return line;
    }

    void SendJob() override {
        isSilent_ = isFed_ = false;
        if (!FindSpeed()) return;
        ShowText(ProgressText::FeedingPaper);
        FeedPaper();
        if (!IsStopped() && Reopen()) {
            ShowText(ProgressText::Cutting);
            if (progress != nullptr) progress->SetPauseAllowed(true);
            SendSteps();
        }
        constexpr std::int32_t kRestX = 15, kRestY = 94;
        if (isFed_ && !isSilent_) SendFrame(Frame(MoveTool, Numbers({kRestX, kRestY})));
    }

private:
    [[nodiscard]] const CRV_VexoCutterSettings_Craftwell& GetOwnSettings() const {
        return static_cast<const CRV_VexoCutterSettings_Craftwell&>(GetSettings());
    }

    // Machines with older firmware are slow. Any answer will do.
    bool FindSpeed() {
        for (const ProgressText text :
             {ProgressText::CheckingFirmware, ProgressText::FirmwareCheck}) {
            if (text == ProgressText::FirmwareCheck) {
                isFast_ = !isFast_;
                if (!Reopen()) return false;
            }
            ShowText(text);
            DiscardAnswers();
            Send(Frame(CheckVersion, std::string(3, '\0')));
            if (!ReadAnswer(1, kFirstAnswerLimit).empty()) {
                (void)ReadAnswer(kAnswerSize - 1, seconds(1));
                return !IsStopped();
            }
            if (IsStopped()) return false;
        }
        errorCode = CutError::Communication;
        return false;
    }

    void FeedPaper() {
        constexpr std::int32_t kFarSide = 9327, kAside = 32;
        const bool tray = GetOwnSettings().paperMode == PaperMode::Tray;
        SendFrame(Frame(MoveTool, Numbers({0, 0})));
        if (IsStopped() || isSilent_ || !Reopen()) return;
        SendFrame(Frame(tray ? CheckTray : FeedRoll));
        if (tray) TakePaperState();
        std::vector<std::string> frames;
        if (!isFast_) {
            frames = {Frame(MoveTool, Numbers({kFarSide, 0}))};
        } else {
            frames = {Frame(StartFeeding, Numbers({0, 0})), Frame(Stroke, Numbers({0, 0}))};
            if (!tray) {
                frames.push_back(Frame(MoveTool, Numbers({kAside, 0})));
                frames.push_back(Frame(FeedRoll));
            }
            const double edge = mat.height - 1.0 + 0.75;
            frames.push_back(Frame(MoveTool, Place({edge * GetSettings().resolutionX, 0})));
        }
        frames.push_back(Frame(EndFeeding));
        for (const std::string& frame : frames) {
            if (IsStopped()) return;
            isFed_ = true;
            SendFrame(frame);
        }
    }

    void SendSteps() {
        const EcraftStep* last = nullptr;
        for (const EcraftStep& step : builder_.GetSteps()) {
            if (progress != nullptr && progress->paused) WaitWhilePaused();
            // The tool goes down where it stands.
            const bool comesDown = last != nullptr && last->kind == EcraftStep::Kind::Move &&
                                   step.kind != EcraftStep::Kind::Move;
            if (comesDown && !IsStopped()) {
                SendStep({.kind = EcraftStep::Kind::Line, .to = last->to, .draws = step.draws});
            }
            if (IsStopped()) return;
            SendStep(step);
            if (progress != nullptr) progress->StepBy(1);
            last = &step;
        }
    }

    void SendStep(const EcraftStep& step) {
        const CutDrawMode mode = GetOwnSettings().cutDrawMode;
        const bool draws = mode == CutDrawMode::Normal ? step.draws : mode == CutDrawMode::DrawAll;
        const int pen = draws ? kPen : 0;
        switch (step.kind) {
            case EcraftStep::Kind::Move:
                SendFrame(Frame(MoveTool | pen, Place(step.to)));
                break;
            case EcraftStep::Kind::Line:
                SendFrame(Frame(Stroke | pen, Place(step.to)));
                break;
            case EcraftStep::Kind::Arc:
                SendFrame(Frame((step.negativeSweep ? NegativeArc : PositiveArc) | pen,
                                Place(step.to) + Place(step.centre)));
                break;
        }
        TakePaperState();
    }

    // Waits for the answer, too.
    void SendFrame(const std::string& frame) {
        DiscardAnswers();
        Send(frame);
        answer_ = ReadAnswer(kAnswerSize, kAnswerLimit);
        isSilent_ = answer_.size() < kAnswerSize;
        if (isSilent_ && !IsStopped()) errorCode = CutError::Communication;
    }

    void TakePaperState() {
        constexpr std::size_t kStateAt = 13;
        if (IsStopped() || answer_.size() <= kStateAt) return;
        switch (answer_[kStateAt] & 0xF0) {
            case 0x10:
                errorCode = CutError::PaperJam;
                break;
            case 0x20:
                errorCode = CutError::NoPaper;
                break;
            case 0x30:
                errorCode = CutError::PaperUsedUp;
                break;
            case 0x40:
                errorCode = CutError::TrolleyHitWall;
                break;
            default:
                break;
        }
    }

    static constexpr std::size_t kAnswerSize = 16;

    CRV_VexoEcraftCommandBuilder builder_;
    std::string answer_;
    bool isFast_ = true;
    bool isSilent_ = false;  // the last command had no answer
    bool isFed_ = false;     // the machine has got its paper
};

}  // namespace

extern const CutterBrand kCraftwellBrand{
    .displayName = "Craftwell eCraft",
    .keyPrefix = "craftwell",
    .company = "Craftwell",
    .preview = MachineView::ECraft,
    .mat = MatBrand::Craftwell,
    .matLabel = "eCraft",
    .matInMachine = {.fromRight = false,
                     .fromBottom = true,
                     .acrossFirst = true,
                     .countsDown = true},
    .models = {{"eCraft"}},
    .presets = {{"Craftwell_Ecraft"}},
    .choices = {.place = false, .serialPort = false, .test = TestChoice::None, .blade = false},
    .connection = {.searches = {{kAnyModel, {{ComDescription, 0, 0, "cp210x usb to uart"}}}}},
    .makeDevice = MakeDevice<CRV_VexoDeviceEcraft>,
    .makeCutter = MakeCutter<CRV_VexoCutter_Craftwell>,
};
