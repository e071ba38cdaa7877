#include "cutter/gpgl_device.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "cutter/cutter.h"
#include "foundation/progress.h"

using std::chrono::milliseconds;

namespace {

constexpr std::string_view kAskState = "\x1B\x05";

std::string Pair(std::string_view command, int first, int second) {
    return std::string(command) + std::to_string(first) + "," + std::to_string(second);
}

// Nothing for a text that doesn't begin with a number.
std::optional<long> ParseNumber(const std::string& text) {
    char* end = nullptr;
    const long value = std::strtol(text.c_str(), &end, 0);
    if (end == text.c_str()) return {};
    return value;
}

}  // namespace

void CRV_VexoDeviceGpgl::AppendCommand(std::string_view command) {
    text_ += command;
    text_ += GetEnd();
}

void CRV_VexoDeviceGpgl::AppendCommands(std::initializer_list<std::string_view> commands) {
    for (const std::string_view command : commands) AppendCommand(command);
}

void CRV_VexoDeviceGpgl::AppendPair(std::string_view command, int first, int second) {
    text_ += Pair(command, first, second) + GetEnd();
}

void CRV_VexoDeviceGpgl::AppendTool() {
    AppendCommand(GetSettings().holder == ToolHolder::Pen ? "FC0" : "FC18");
}

void CRV_VexoDeviceGpgl::AppendMarkLines() {
    constexpr double kMillimetresPerInch = 25.4;
    const double steps = GetSettings().unitResolution / kMillimetresPerInch;
    const PrintedMarks marks = mat.marks.value_or(PrintedMarks{});
    AppendCommand("TB51," + std::to_string(ToWholeSteps(marks.size * steps)));
    AppendCommand("TB52,2");
    AppendCommand("TB53," + std::to_string(ToWholeSteps(marks.thickness * steps)));
    AppendCommands({"TB54,0,0", "TB55,1"});
}

void CRV_VexoDeviceGpgl::FlushText() {
    if (!text_.empty()) Send(text_);
    text_.clear();
}

CRV_VexoDeviceGpgl::MarkArea CRV_VexoDeviceGpgl::GetMarkArea() const {
    if (!mat.marks) return {};
    const double steps = GetSettings().resolutionX;
    const CRV_Bounds& corners = mat.marks->corners;
    const CRV_Point a =
        cutter->MirrorForDevice(CRV_Point{corners.min_x, corners.min_y} * steps, mat);
    const CRV_Point b =
        cutter->MirrorForDevice(CRV_Point{corners.max_x, corners.max_y} * steps, mat);
    return {ToWholeSteps(std::min(a.x, b.x)), ToWholeSteps(std::min(a.y, b.y)),
            ToWholeSteps(std::abs(a.x - b.x)), ToWholeSteps(std::abs(a.y - b.y))};
}

void CRV_VexoDeviceGpgl::SendJob() {
    constexpr std::size_t kPieceSize = 128;
    if (progress != nullptr) progress->SetPauseAllowed(false);
    Wait(milliseconds(1000));
    if (IsCancelled() || !FindMarks()) return;
    ShowText(ProgressText::Cutting);
    text_.clear();
    drawCount_ = 0;
    AppendHeader();
    FlushText();
    for (const GpglStep& step : builder_.GetSteps()) {
        if (IsStopped()) break;
        const int x = ToWholeSteps(step.to.x) + originOffsetX;
        const int y = ToWholeSteps(step.to.y) + originOffsetY;
        if (step.draws) {
            AppendDraw(x, y);
            ++drawCount_;
        } else {
            AppendMove(x, y);
            drawCount_ = 0;
        }
        if (text_.size() >= kPieceSize) FlushText();
        if (progress != nullptr) progress->StepBy(1);
    }
    if (IsStopped()) text_.clear();
    AppendTrailer();
    FlushText();
    if (errorCode == CutError::None) Wait(milliseconds(500));
}

void CRV_VexoDeviceGpgl::AppendHeader() {
    constexpr int kFirstModel = 0, kEdge = 29, kLostWidth = 31;
    constexpr double kLostHeight = 203.2;
    const double steps = GetSettings().resolutionX;
    const int width = ToWholeSteps(mat.width * steps);
    const int height = ToWholeSteps(mat.height * steps);
    AppendCommand("");
    AppendTool();
    AppendCommands({"TB99", "FM1", "TB50,0", "FO" + std::to_string(width), "&100,100,100"});
    if (mat.IsPrinted()) {
        const MarkArea marks = GetMarkArea();
        AppendCommand("\\0,0");
        AppendPair("Z", std::max(marks.height, kLeastMarkArea),
                   std::max(marks.width, kLeastMarkArea));
    } else if (cutter->modelIndex == kFirstModel) {
        AppendPair("\\", kEdge, kEdge);
        AppendPair("Z", width - kLostWidth,
                   std::min(height - kLostWidth, ToWholeSteps(height - kLostHeight)));
    } else {
        AppendCommand("\\0,0");
        AppendPair("Z", width, height);
    }
    AppendPair("FX", force, 0);
    AppendPair("!", speed, 0);
    AppendCommand("L0");
}

void CRV_VexoDeviceGpgl::AppendMove(int x, int y) {
    AppendCommand("L0");
    AppendPair("M", y, x);
}

// The list of places ends with the next command.
void CRV_VexoDeviceGpgl::AppendDraw(int x, int y) {
    text_ += Pair(drawCount_ == 0 ? "D" : ",", y, x);
}

void CRV_VexoDeviceGpgl::AppendTrailer() {
    AppendCommands({"", "&1,1,1", "TB50,0", "FO0.H", ""});
}

CRV_VexoDeviceGpgl::MarkAnswer CRV_VexoDeviceGpgl::SendMarkSearch(bool asks) {
    MarkAnswer answer = MarkAnswer::None;
    const bool answered = SearchMarks(std::exchange(text_, {}), [&](Clock::Time end) {
        answer = ReadMarkAnswer(asks, end);
        return answer != MarkAnswer::None;
    });
    return answered ? answer : MarkAnswer::None;
}

// An answer with a space in it tells what came of the search. Others tell how the machine does: it
// is ready or busy, or there is some trouble.
CRV_VexoDeviceGpgl::MarkAnswer CRV_VexoDeviceGpgl::ReadMarkAnswer(bool asks, Clock::Time end) {
    constexpr Clock::Duration kOften = milliseconds(100), kSeldom = milliseconds(500);
    constexpr std::size_t kLongest = 47;
    Clock::Time nextAsk = In({});
    std::string answer;
    bool hasSpace = false;
    while (!IsStopped() && In({}) < end) {
        if (asks && In({}) >= nextAsk) {
            Send(kAskState);
            nextAsk = In(kSeldom);
        }
        const std::optional<char> next = ReadByte(std::min(end, In(kOften)));
        if (!next) continue;
        if (*next == ' ' || *next == 0) {
            hasSpace = true;
        } else if (*next != GetEnd()) {
            if (answer.size() < kLongest) answer += *next;
        } else {
            const std::optional<long> value = ParseNumber(answer);
            if (hasSpace) return value == 0 ? MarkAnswer::Found : MarkAnswer::NotFound;
            if (value != 0 && value != 1) return MarkAnswer::NotFound;
            answer.clear();
            nextAsk = std::min(nextAsk, In(kOften));
        }
    }
    return MarkAnswer::None;
}
