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

const HpglHabits& CRV_VexoDeviceHpgl::GetHabits() const {
    static constexpr HpglHabits kHabits;
    return kHabits;
}

void CRV_VexoDeviceHpgl::BuildCommands(const CutPlan& plan) {
    const CRV_VexoCutterSettings& settings = GetSettings();
    builder_.SetCompensation({static_cast<double>(settings.bladeOffset),
                              static_cast<double>(settings.overcut),
                              settings.holder != ToolHolder::Pen});
    CRV_VexoDevice::BuildCommands(plan);
}

void CRV_VexoDeviceHpgl::SendJob() {
    const HpglHabits& habits = GetHabits();
    if (progress != nullptr) {
        progress->SetStatusTextId(static_cast<int>(ProgressText::Cutting));
        progress->SetPauseAllowed(false);
    }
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
    busy = true;
    penDownCount_ = 0;
    const HpglHabits& habits = GetHabits();
    for (const HpglCommand& command : builder_.GetCommands()) {
        if (IsStopped()) break;
        if (const auto* const path = std::get_if<HpglCutPath>(&command)) {
            EmitPath(path->points);
        } else if (const auto* const swivel = std::get_if<BladeSwivel>(&command)) {
            EmitSwivel(swivel->points, habits.swivelArc);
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

void CRV_VexoDeviceHpgl::EmitSwivel(const std::vector<CRV_Point>& points, SwivelArc arc) {
    if (arc == SwivelArc::Skipped) return;
    bool lifted = arc == SwivelArc::Lifted;
    for (const CRV_Point point : points) {
        const int x = ToWholeSteps(point.x);
        const int y = ToWholeSteps(point.y);
        lifted ? PenUpMove(x, y) : PenDownMove(x, y);
        lifted = false;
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

void CRV_VexoDeviceHpgl::PenUpMove(int x, int y) {
    headX = x;
    headY = y;
    AppendPenUp(x + originOffsetX, y + originOffsetY);
    penDownCount_ = 0;
    FlushWhenFull();
}

void CRV_VexoDeviceHpgl::PenDownMove(int x, int y) {
    constexpr int kNear = 2;
    headX = x;
    headY = y;
    const int sentX = x + originOffsetX;
    const int sentY = y + originOffsetY;
    if (GetHabits().skipsNearPoints && penDownCount_ > 0 && std::abs(sentX - lastDownX_) <= kNear &&
        std::abs(sentY - lastDownY_) <= kNear) {
        return;
    }
    AppendPenDown(sentX, sentY);
    ++penDownCount_;
    lastDownX_ = sentX;
    lastDownY_ = sentY;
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
