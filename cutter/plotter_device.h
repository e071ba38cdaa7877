#pragma once

#include <array>

#include "cutter/hpgl_device.h"

// The texts by which one of these machines works. Each model has its own, though they do the same.
struct PlotterDialect {
    std::string_view header = ";:H A L0 ECN U V10 ";  // before a job
    std::string_view test = ";:H A L0 ECN U V10 U0,500 U0,0 U0,0 U F @ ";
    std::string_view up = "U", down = "D";  // before the place of a move
    char moveEnd = ' ';                     // and after it
    std::string_view ending = "U0,0 U F @ ";
    // Around the moves that the user makes one by one; the last text sends the head home.
    std::string_view manualStart = ";:H A L0 ECN U ";
    std::array<std::string_view, 2> manualEnd = {"U0,0;!PG; "};
    // Around each of them, for a machine that counts from where its head stands.
    std::string_view stepStart = {}, stepEnd = "!PG;";
    bool staysAboveZero = false;
};

// The Ramtin and USCutter machines.
class CRV_VexoDevicePlotter : public CRV_VexoDeviceHpgl {
public:
    CRV_VexoDevicePlotter(CRV_VexoCutter* cutter, Clock& clock);

    int GetJogStep(int stepIndex) const override;
    void BeginManualControl() override;
    void EndManualControl() override;
    void MoveHeadTo(int x, int y) override;
    bool CutCalibrationCross(CRV_VexoProgress* jobProgress) override;

protected:
    [[nodiscard]] virtual const PlotterDialect& GetDialect() const = 0;

    const HpglHabits& GetHabits() const override;
    std::string GetHeader() const override { return std::string(GetDialect().header); }
    void SendTestMove() override { SendText(GetDialect().test); }
    void AppendPenUp(int x, int y) override;
    void AppendPenDown(int x, int y) override;
    void AppendEnding() override { text_ += GetDialect().ending; }
    void AdjustOrigin(const CutPlan& plan) override;

private:
    [[nodiscard]] bool MovesBySteps() const { return !GetDialect().stepStart.empty(); }
};
