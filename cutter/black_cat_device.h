#pragma once

#include "cutter/hpgl_device.h"

// Speaks as the Black Cat cutters do, and the Silver Bullet, which was built after them.
class CRV_VexoDeviceBlackCatHpgl : public CRV_VexoDeviceHpgl {
public:
    using CRV_VexoDeviceHpgl::CRV_VexoDeviceHpgl;

    void BeginManualControl() override;
    void EndManualControl() override { SendText("U0,0;!PG; "); }
    void SendTerminator() override { SendText(";"); }
    [[nodiscard]] CRV_IntPoint MeasureLaserOffset() const override;

protected:
    const HpglHabits& GetHabits() const override;
    std::string GetHeader() const override;
    void SendTestMove() override;
    CRV_IntPoint GetLaserOffset() const override;
    void FinishCross() override;

    // Makes the machine listen.
    [[nodiscard]] virtual std::string GetPrefix() const { return ";:H A L0 ECN U "; }
    // Of the moves that the user makes one by one.
    [[nodiscard]] virtual int GetManualSpeed() const { return 97; }
};
