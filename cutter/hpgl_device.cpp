#include "cutter/hpgl_device.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

#include "cutter/cutter.h"
#include "foundation/progress.h"

SweepDirection CRV_VexoDeviceHpgl::GetSweep(bool upright) const {
    return upright ? SweepDirection::BottomToTop : SweepDirection::RightToLeft;
}

int CRV_VexoDeviceHpgl::GetJogStep(int stepIndex) const {
    constexpr int kSteps[] = {2, 10, 50, 200, 1000};
    return stepIndex >= 0 && stepIndex < std::ssize(kSteps) ? kSteps[stepIndex] : 1;
}

void CRV_VexoDeviceHpgl::MoveHeadTo(int x, int y) {
    const CRV_IntPoint reached = GetSentPlace(x, y);
    PenUpMove(reached.x, reached.y);
    FlushBuffer();
}

void CRV_VexoDeviceHpgl::MoveLaserTo(int x, int y) {
    const CRV_IntPoint offset = GetLaserOffset();
    MoveHeadTo(x + offset.x, y + offset.y);
}

CRV_Point CRV_VexoDeviceHpgl::GetLaserPlace() const {
    const CRV_IntPoint offset = GetLaserOffset();
    const CRV_Point place{static_cast<double>(headX - offset.x),
                          static_cast<double>(headY - offset.y)};
    return cutter->MirrorForPage(place, mat);
}

CRV_IntPoint CRV_VexoDeviceHpgl::MeasureLaserOffset() const {
    return {headX - crossX, headY - crossY};
}

bool CRV_VexoDeviceHpgl::CutCalibrationCross(CRV_VexoProgress* jobProgress) {
    constexpr int kArm = 200;
    errorCode = CutError::None;
    BeginProgress(jobProgress);
    crossX = headX + crossOffsetX;
    crossY = headY + crossOffsetY;
    PenUpMove(crossX - kArm, crossY);
    PenDownMove(crossX + kArm, crossY);
    PenUpMove(crossX, crossY - kArm);
    PenDownMove(crossX, crossY + kArm);
    FinishCross();
    FlushBuffer();
    const bool done = !IsStopped();
    EndProgress();
    return done;
}

void CRV_VexoDeviceHpgl::FinishCross() {
    PenUpMove(crossX, crossY);
}

const HpglHabits& CRV_VexoDeviceHpgl::GetHabits() const {
    static constexpr HpglHabits kHabits;
    return kHabits;
}

void CRV_VexoDeviceHpgl::BuildCommands(const CutPlan& plan) {
    builder_.SetCompensation(GetCompensation());
    CRV_VexoDevice::BuildCommands(plan);
}

void CRV_VexoDeviceHpgl::StartAtBladeOffset(const CutPlan& plan) {
    CRV_VexoDevice::AdjustOrigin(plan);
    if (GetSettings().cutMode != CutMode::Origin || mat.IsPrinted()) return;
    originOffsetX += GetSettings().bladeOffset;
    originOffsetY += GetSettings().bladeOffset;
}

void CRV_VexoDeviceHpgl::SendJob() {
    const HpglHabits& habits = GetHabits();
    ShowText(ProgressText::Cutting);
    if (progress != nullptr) progress->SetPauseAllowed(false);
    Wait(habits.startPause);
    if (IsCancelled()) return;
    text_ = GetHeader();
    FlushBuffer();
    EmitCommands();
    if (errorCode == CutError::None) Wait(habits.endPause);
}

void CRV_VexoDeviceHpgl::SendTestMove() {
    constexpr int kAside = 500;
    text_ = GetHeader();
    PenUpMove(kAside, 0);
    AppendEnding();
    FlushBuffer();
}

void CRV_VexoDeviceHpgl::EmitCommands() {
    penDownCount_ = 0;
    const HpglHabits& habits = GetHabits();
    for (const HpglCommand& command : builder_.GetCommands()) {
        if (IsStopped()) break;
        if (const auto* const path = std::get_if<HpglCutPath>(&command)) {
            EmitPath(path->points);
        } else if (const auto* const swivel = std::get_if<BladeSwivel>(&command)) {
            EmitSwivel(swivel->points);
        } else if (const auto* const move = std::get_if<HpglMove>(&command);
                   move != nullptr && habits.sendsMoves) {
            PenUpMove(ToWholeSteps(move->to.x), ToWholeSteps(move->to.y));
        }
        if (progress != nullptr) progress->StepBy(1);
    }
    if (IsStopped()) text_.clear();
    originOffsetX = originOffsetY = 0;
    AppendEnding();
    FlushBuffer();
}

void CRV_VexoDeviceHpgl::EmitPath(const std::vector<CRV_Point>& points) {
    const auto round = [](double steps) { return ToWholeSteps(steps + 0.5); };
    PenUpMove(round(points[0].x), round(points[0].y));
    for (std::size_t i = 1; i < points.size() && !IsStopped(); ++i) {
        PenDownMove(round(points[i].x), round(points[i].y));
    }
}

void CRV_VexoDeviceHpgl::EmitSwivel(const std::vector<CRV_Point>& points) {
    PenUpMove(ToWholeSteps(points[0].x), ToWholeSteps(points[0].y));
    for (std::size_t i = GetHabits().lowersBeforeArcs ? 0 : 1; i < points.size(); ++i) {
        PenDownMove(ToWholeSteps(points[i].x), ToWholeSteps(points[i].y));
    }
}

void CRV_VexoDeviceHpgl::AppendPlace(std::string_view command, int first, int second, char end) {
    text_ += command;
    text_ += std::to_string(first);
    text_ += ',';
    text_ += std::to_string(second);
    text_ += end;
}

void CRV_VexoDeviceHpgl::AppendPenUp(int x, int y) {
    AppendPlace("U", x, y, ' ');
}

void CRV_VexoDeviceHpgl::AppendPenDown(int x, int y) {
    AppendPlace("D", x, y, ' ');
}

void CRV_VexoDeviceHpgl::AppendEnding() {
    PenUpMove(0, 0);
    AppendPageFeed();
}

CRV_IntPoint CRV_VexoDeviceHpgl::GetSentPlace(int x, int y) const {
    const int lowest = GetHabits().staysAboveZero ? 0 : std::numeric_limits<int>::min();
    return {std::max(x + originOffsetX, lowest), std::max(y + originOffsetY, lowest)};
}

void CRV_VexoDeviceHpgl::PenUpMove(int x, int y) {
    headX = x;
    headY = y;
    const CRV_IntPoint sent = GetSentPlace(x, y);
    AppendPenUp(sent.x, sent.y);
    penDownCount_ = 0;
    FlushWhenFull();
}

void CRV_VexoDeviceHpgl::PenDownMove(int x, int y) {
    constexpr int kNear = 2;
    headX = x;
    headY = y;
    const CRV_IntPoint sent = GetSentPlace(x, y);
    if (GetHabits().skipsNearPoints && penDownCount_ > 0 &&
        std::abs(sent.x - lastDown_.x) <= kNear && std::abs(sent.y - lastDown_.y) <= kNear) {
        return;
    }
    AppendPenDown(sent.x, sent.y);
    ++penDownCount_;
    lastDown_ = sent;
    FlushWhenFull();
}

void CRV_VexoDeviceHpgl::FlushWhenFull() {
    if (text_.size() >= GetHabits().flushSize) FlushBuffer();
}

void CRV_VexoDeviceHpgl::FlushBuffer() {
    if (text_.empty()) return;
    Send(text_);
    text_.clear();
    const Clock::Duration pause = GetHabits().flushPause;
    if (pause > Clock::Duration::zero() && errorCode == CutError::None) Wait(pause);
}

void CRV_VexoDeviceHpgl::SendText(std::string_view text) {
    text_ += text;
    FlushBuffer();
}

bool ParseReply(std::string_view text, int& a, int& b) {
    if (text.size() <= 3 || text[0] != '!' || text[2] != ':') return false;
    const std::size_t comma = text.find(',');
    if (comma == std::string_view::npos) return false;
    const auto number = [](std::string_view digits) {
        constexpr std::size_t kLongest = 31;
        std::string field;
        std::ranges::copy_if(digits, std::back_inserter(field), [](char c) { return c != ' '; });
        field.resize(std::min(field.size(), kLongest));
        const long value = std::strtol(field.c_str(), nullptr, 0);
        return static_cast<int>(std::clamp<long>(value, std::numeric_limits<int>::min(),
                                                 std::numeric_limits<int>::max()));
    };
    a = number(text.substr(3, comma - 3));
    b = number(text.substr(comma + 1, text.find(';', comma) - comma - 1));
    return true;
}
