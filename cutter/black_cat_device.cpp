#include "cutter/black_cat_device.h"

#include <algorithm>
#include <cmath>

#include "cutter/cutter.h"
#include "foundation/string_buffer.h"

using std::chrono::milliseconds;

const HpglHabits& CRV_VexoDeviceBlackCatHpgl::GetHabits() const {
    static constexpr HpglHabits kHabits{.flushPause = milliseconds(10)};
    return kHabits;
}

std::string CRV_VexoDeviceBlackCatHpgl::GetHeader() const {
    if (!GetSettings().useSoftwareSpeedForce) return GetPrefix();
    return GetPrefix() + FormatText("P1;US%d;VS%d;!FS%d;", speed, speed, force);
}

void CRV_VexoDeviceBlackCatHpgl::SendTestMove() {
    SendText(GetPrefix() + "PU0,500;PU0,0; !PG;");
}

void CRV_VexoDeviceBlackCatHpgl::BeginManualControl() {
    headX = headY = 0;
    speed = GetManualSpeed();
    SendText(GetPrefix() + FormatText("P1;US%d;", speed));
}

CRV_IntPoint CRV_VexoDeviceBlackCatHpgl::GetLaserOffset() const {
    const CRV_VexoCutterSettings& settings = GetSettings();
    return {settings.laserOffsetX, -settings.laserOffsetY};
}

CRV_IntPoint CRV_VexoDeviceBlackCatHpgl::MeasureLaserOffset() const {
    return {headX - crossX, crossY - headY};
}

// The head goes home, which takes its time, and the machine forgets that it was listening.
void CRV_VexoDeviceBlackCatHpgl::FinishCross() {
    constexpr double kMillimetresPerInch = 25.4;
    PenUpMove(crossX, crossY);
    SendText("U0,0;!PG;");
    const double way = std::hypot(crossX, crossY) / GetSettings().resolutionX * kMillimetresPerInch;
    const double seconds = way / std::max(cutter->SpeedToDevice(speed), 1);
    Wait(milliseconds(2000 + static_cast<int>(1000 * seconds)));
    SendText(GetPrefix());
}
