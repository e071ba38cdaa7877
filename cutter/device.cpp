#include "cutter/device.h"

#include <algorithm>
#include <array>

#include "cutter/cut_plan.h"
#include "cutter/cutter.h"
#include "foundation/progress.h"

CRV_VexoDevice::CRV_VexoDevice(CRV_VexoCutter* cutter, Clock& clock)
    : cutter(cutter), transport_(cutter->brand.connection, clock) {}

void CRV_VexoDevice::TakeSpeedAndForce() {
    const SpeedAndForce values = cutter->GetSpeedAndForce();
    speed = values.speed;
    force = values.force;
}

const CRV_VexoCutterSettings& CRV_VexoDevice::GetSettings() const {
    return cutter->GetSettings();
}

bool CRV_VexoDevice::OpenTransport() {
    if (connected) return true;
    connected = GetTransport().Open(GetLine());
    if (connected) return true;
    switch (transport_.GetRefusal()) {
        case DeviceRefusal::None:
            errorCode = CutError::ConnectionFailed;
            break;
        case DeviceRefusal::NotAllowed:
            errorCode = CutError::NotAllowed;
            break;
        case DeviceRefusal::Busy:
            errorCode = CutError::Busy;
            break;
    }
    return false;
}

BladeCompensation CRV_VexoDevice::GetCompensation() const {
    const CRV_VexoCutterSettings& settings = GetSettings();
    return {static_cast<double>(settings.bladeOffset), static_cast<double>(settings.overcut),
            settings.holder != ToolHolder::Pen};
}

CRV_SerialParams CRV_VexoDevice::GetLine() const {
    return GetSettings().serialParams;
}

bool CRV_VexoDevice::Reopen() {
    connected = false;
    return FindMachine() && OpenTransport();
}

bool CRV_VexoDevice::FindMachine() {
    if (connected ||
        (IsAvailable() && transport_.SelectDevice(GetSettings().port, cutter->modelIndex))) {
        return true;
    }
    errorCode = CutError::ConnectionFailed;
    return false;
}

bool CRV_VexoDevice::Connect(const CutMat& jobMat, CRV_VexoProgress* jobProgress) {
    if (connected) return true;
    errorCode = CutError::None;
    TakeSpeedAndForce();
    mat = jobMat;
    progress = jobProgress;
    return FindMachine() && OpenTransport();
}

void CRV_VexoDevice::Close() {
    GetBuilder().Clear();
    const StreamResult result = GetTransport().Close();
    if (result != StreamResult::Done && !IsStopped()) errorCode = CutError::Communication;
    connected = false;
    EndProgress();
}

void CRV_VexoDevice::BeginProgress(CRV_VexoProgress* jobProgress) {
    progress = jobProgress;
    if (progress == nullptr) return;
    GetTransport().SetCancelFlag(&progress->cancelled);
    progress->SetCancelAllowed(true);
    ShowText(ProgressText::Initializing);
}

void CRV_VexoDevice::EndProgress() {
    GetTransport().SetCancelFlag(nullptr);
    progress = nullptr;
}

void CRV_VexoDevice::ShowText(ProgressText text) const {
    if (progress != nullptr) progress->SetStatusTextId(static_cast<int>(text));
}

bool CRV_VexoDevice::SearchMarks(std::string_view command,
                                 const std::function<bool(Clock::Time)>& read) {
    constexpr Clock::Duration kLongest = std::chrono::minutes(2);
    Clock::Time& oldEnd = cutter->oldSearchEnd;
    if (In({}) < oldEnd) {
        ShowText(ProgressText::EndingOldSearch);
        (void)read(oldEnd);
        Wait(std::chrono::milliseconds(500));  // for the rest of what it has to say
    }
    if (IsStopped()) return false;
    oldEnd = {};
    ShowText(ProgressText::SearchingMarks);
    DiscardAnswers();
    Send(command);
    const bool answered = read(In(kLongest));
    if (!answered && IsCancelled()) oldEnd = In(kLongest);
    return answered;
}

bool CRV_VexoDevice::TestConnection(CRV_VexoProgress* jobProgress) {
    errorCode = CutError::None;
    TakeSpeedAndForce();
    BeginProgress(jobProgress);
    if (FindMachine() && OpenTransport()) {
        SendTestMove();
        if (!IsStopped()) Wait(std::chrono::seconds(1));
    }
    Close();
    return errorCode == CutError::None;
}

bool CRV_VexoDevice::CutPass(const CutPlan& plan, const CutMat& jobMat,
                             CRV_VexoProgress* jobProgress) {
    errorCode = CutError::None;
    mat = jobMat;
    TakeSpeedAndForce();
    BeginProgress(jobProgress);
    if (FindMachine()) {
        BuildCommands(plan);
        if (!IsCancelled() && OpenTransport()) SendJob();
    }
    Close();
    return errorCode == CutError::None;
}

SweepDirection CRV_VexoDevice::GetSweep(bool upright) const {
    return upright ? SweepDirection::TopToBottom : SweepDirection::LeftToRight;
}

std::vector<CutObjectList> CRV_VexoDevice::GetRounds(const CutPlan& plan) const {
    return {plan.groups.GetEnabledObjects()};
}

void CRV_VexoDevice::BuildCommands(const CutPlan& plan) {
    CRV_VexoCommandBuilderBase& builder = GetBuilder();
    if (!builder.Begin()) return;
    for (const CutObjectList& objects : GetRounds(plan)) {
        OrderLines(plan, objects, GetSweep(mat.upright))
            .EmitCommands(CutMatMapping(*cutter, mat), builder);
    }
    AdjustOrigin(plan);
    if (progress != nullptr) progress->SetRange(0, builder.GetCommandCount());
}

void CRV_VexoDevice::AdjustOrigin(const CutPlan& plan) {
    originOffsetX = originOffsetY = 0;
    if (GetSettings().cutMode != CutMode::Origin || mat.IsPrinted()) return;
    CRV_Bounds box = EmptyBounds;
    for (CRV_VexoObject* const outline : GetPlacedOutlines(plan))
        for (const CRV_VexoSubPath* const line : GetCutLines(*outline))
            BoundsExtend(box, SubPathGetBounds(*line));
    if (box == EmptyBounds) return;
    const CutMatMapping mapping(*cutter, mat);
    const CRV_Point corner = mapping.MapPoint({box.min_x, box.min_y});
    const CRV_Point opposite = mapping.MapPoint({box.max_x, box.max_y});
    originOffsetX = -ToWholeSteps(std::min(corner.x, opposite.x));
    originOffsetY = -ToWholeSteps(std::min(corner.y, opposite.y));
}

bool CRV_VexoDevice::IsCancelled() const {
    return progress != nullptr && progress->cancelled;
}

void CRV_VexoDevice::Send(std::string_view text) {
    if (errorCode != CutError::None) return;
    std::size_t written = 0;
    StreamResult result = GetTransport().Write(text, &written);
    if (result == StreamResult::Cancelled) {
        result = GetTransport().WriteAfterCancel(text.substr(written));
    }
    // Who has cancelled isn't told that the rest of the job hasn't arrived either.
    if (result != StreamResult::Done && !IsCancelled()) errorCode = CutError::Communication;
}

std::optional<char> CRV_VexoDevice::ReadByte(Clock::Time end) {
    const Clock::Duration rest = end - GetTransport().GetClock().Now();
    if (errorCode != CutError::None || rest <= Clock::Duration::zero()) return {};
    std::uint8_t byte = 0;
    std::size_t count = 0;
    const StreamResult result = GetTransport().Read({&byte, 1}, count, rest);
    if (result == StreamResult::Failed) errorCode = CutError::Communication;
    if (count == 0) return {};
    return static_cast<char>(byte);
}

std::string CRV_VexoDevice::ReadAnswer(std::size_t size, Clock::Duration limit) {
    const Clock::Time end = In(limit);
    std::string answer;
    GetTransport().SetCancelFlag(nullptr);
    while (answer.size() < size) {
        const std::optional<char> next = ReadByte(end);
        if (!next) break;
        answer += *next;
    }
    if (progress != nullptr) GetTransport().SetCancelFlag(&progress->cancelled);
    return answer;
}

void CRV_VexoDevice::DiscardAnswers() {
    std::array<std::uint8_t, 64> bytes{};
    std::size_t count = 0;
    while (GetTransport().Read(bytes, count, {}) == StreamResult::Done) {
    }
}

void CRV_VexoDevice::WaitWhilePaused() {
    if (progress == nullptr) return;
    progress->ConfirmPause();
    while (progress->paused && !IsCancelled()) Wait(std::chrono::milliseconds(100));
    progress->ConfirmPause();
}
