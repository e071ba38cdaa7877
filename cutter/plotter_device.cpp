#include "cutter/plotter_device.h"

#include "cutter/cutter_settings.h"

CRV_VexoDevicePlotter::CRV_VexoDevicePlotter(CRV_VexoCutter* cutter, Clock& clock)
    : CRV_VexoDeviceHpgl(cutter, clock) {
    crossOffsetX = crossOffsetY = 500;
}

int CRV_VexoDevicePlotter::GetJogStep(int stepIndex) const {
    constexpr int kSteps[] = {1, 10, 50, 300};
    return stepIndex >= 0 && stepIndex < std::ssize(kSteps) ? kSteps[stepIndex] : 1;
}

void CRV_VexoDevicePlotter::BeginManualControl() {
    headX = headY = 0;
    SendText(GetDialect().manualStart);
}

void CRV_VexoDevicePlotter::EndManualControl() {
    if (MovesBySteps()) return MoveHeadTo(0, 0);
    for (const std::string_view text : GetDialect().manualEnd) {
        if (text.empty()) continue;
        SendText(text);
        Wait(GetHabits().endPause);
    }
}

void CRV_VexoDevicePlotter::MoveHeadTo(int x, int y) {
    if (!MovesBySteps()) return CRV_VexoDeviceHpgl::MoveHeadTo(x, y);
    text_ += GetDialect().stepStart;
    AppendPenUp(x - headX, y - headY);
    SendText(GetDialect().stepEnd);
    headX = x;
    headY = y;
}

bool CRV_VexoDevicePlotter::CutCalibrationCross(CRV_VexoProgress* jobProgress) {
    if (!MovesBySteps()) return CRV_VexoDeviceHpgl::CutCalibrationCross(jobProgress);
    const CRV_IntPoint head{headX, headY};
    originOffsetX = -head.x;
    originOffsetY = -head.y;
    text_ = GetDialect().stepStart;
    const bool done = CRV_VexoDeviceHpgl::CutCalibrationCross(jobProgress);
    PenUpMove(head.x, head.y);
    SendText(GetDialect().stepEnd);
    originOffsetX = originOffsetY = 0;
    return done;
}

const HpglHabits& CRV_VexoDevicePlotter::GetHabits() const {
    static constexpr HpglHabits kHabits{.sendsMoves = true, .skipsNearPoints = false};
    static constexpr HpglHabits kAboveZero{
        .sendsMoves = true, .skipsNearPoints = false, .staysAboveZero = true};
    return GetDialect().staysAboveZero ? kAboveZero : kHabits;
}

void CRV_VexoDevicePlotter::AppendPenUp(int x, int y) {
    AppendPlace(GetDialect().up, x, y, GetDialect().moveEnd);
}

void CRV_VexoDevicePlotter::AppendPenDown(int x, int y) {
    AppendPlace(GetDialect().down, x, y, GetDialect().moveEnd);
}

// The marks of a printed page were found with the pointer, not with the blade.
void CRV_VexoDevicePlotter::AdjustOrigin(const CutPlan& plan) {
    StartAtBladeOffset(plan);
    if (!mat.IsPrinted()) return;
    originOffsetX = -GetSettings().laserOffsetX;
    originOffsetY = -GetSettings().laserOffsetY;
}
