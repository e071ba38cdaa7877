#include "cutter/silhouette_device.h"

#include <algorithm>

#include "cutter/cutter_settings.h"

namespace {

constexpr std::string_view kSearchHere = "TB23,", kSearchAlone = "TB123,";

}  // namespace

void CRV_VexoDeviceSilhouette::SendJog(char direction) {
    text_.append({'\x1B', '\0', direction, '\x1B', '\x05'});
    AppendCommand("FG");
    FlushText();
}

void CRV_VexoDeviceSilhouette::Jog(char direction) {
    SendJog(direction);
    ++jogCount_;
}

// The user can shift all that is cut. On a printed page the machine counts from the first mark.
void CRV_VexoDeviceSilhouette::AdjustOrigin(const CutPlan&) {
    originOffsetX = GetSettings().originOffsetX;
    originOffsetY = GetSettings().originOffsetY;
    if (!mat.marks) return;
    constexpr int kUprightShift = 4;
    const MarkArea marks = GetMarkArea();
    originOffsetX -= marks.x - (mat.upright ? kUprightShift : 0);
    originOffsetY -= marks.y;
}

void CRV_VexoDeviceSilhouette::AppendMaterial() {
    AppendPair("!", speed, 0);
    AppendPair("FX", force, 0);
}

void CRV_VexoDeviceSilhouette::SendTestMove() {
    AppendMaterial();
    AppendCommand("FH");
    FlushText();
}

bool CRV_VexoDeviceSilhouette::SearchRegMarks(CRV_VexoProgress* jobProgress) {
    if (!mat.marks) return false;
    errorCode = CutError::None;
    BeginProgress(jobProgress);
    const bool found = Search(jogCount_ > 0) == MarkAnswer::Found;
    EndProgress();
    return found;
}

CRV_VexoDeviceGpgl::MarkAnswer CRV_VexoDeviceSilhouette::SendSearch(std::string_view command) {
    const MarkArea marks = GetMarkArea();
    AppendPair(command, std::max(marks.height, kLeastMarkArea),
               std::max(marks.width, kLeastMarkArea));
    return SendMarkSearch(true);
}

CRV_VexoDeviceGpgl::MarkAnswer CRV_VexoDeviceSilhouette::Search(bool headIsPlaced) {
    AppendCommands({"!10,0", "FJ", "FN0", "TB99", "TB55,1"});
    return SendSearch(headIsPlaced ? kSearchHere : kSearchAlone);
}

// A triangle.
void CRV_VexoDeviceSilhouetteCameo::SendTestMove() {
    AppendTool();
    AppendMaterial();
    AppendCommands({"FJ", "TB50,0", "L0", "M0,0", "D100,100,200,0,0,0", "H", "FJ"});
    FlushText();
}

CRV_VexoDeviceGpgl::MarkAnswer CRV_VexoDeviceSilhouetteCameo::Search(bool headIsPlaced) {
    AppendCommands({"FN0", "!10,0", "TB99"});
    AppendMarkLines();
    if (headIsPlaced) return SendSearch(kSearchHere);
    MarkAnswer answer = SendSearch(kSearchAlone);
    // The first mark may lie elsewhere.
    for (const std::string_view start :
         {"M367.5,267.5", "M367.5,167.5", "M367.5,67.5", "M367.5,-32.5", "M367.5,367.5", ""}) {
        if (answer != MarkAnswer::NotFound || IsStopped()) break;
        AppendCommands({"FN0", "TB99"});
        AppendMarkLines();
        if (!start.empty()) AppendCommand(start);
        Wait(std::chrono::milliseconds(100));
        answer = SendSearch(kSearchHere);
    }
    return answer;
}
