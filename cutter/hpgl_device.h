#pragma once

#include <string>

#include "cutter/device.h"
#include "cutter/hpgl_builder.h"

// How one kind of HPGL machine wants its commands.
struct HpglHabits {
    bool sendsMoves = false;        // a pen-up move of its own comes before each path
    bool skipsNearPoints = true;    // within 2 steps of the last one
    bool staysAboveZero = false;    // a place below 0 becomes 0
    bool lowersBeforeArcs = false;  // that turn the blade; else with their first move
    std::size_t flushSize = 1;      // so many bytes are gathered before they are sent
    Clock::Duration startPause{};   // before the first byte
    Clock::Duration flushPause{};   // after each piece
    Clock::Duration endPause = std::chrono::seconds(2);
};

// A machine that moves a pen or a blade by short texts. The brands override the texts, and what
// they can do under manual control.
class CRV_VexoDeviceHpgl : public CRV_VexoDevice {
public:
    using CRV_VexoDevice::CRV_VexoDevice;

    // Single moves, for the wizards and the jog pad, of a machine that is connected. At the end the
    // head is home again.
    virtual void BeginManualControl() {}
    virtual void EndManualControl() {}
    void JogLeft(int stepIndex) { JogTo(headX, headY + GetJogStep(stepIndex)); }
    void JogRight(int stepIndex) { JogTo(headX, headY - GetJogStep(stepIndex)); }
    void JogUp(int stepIndex) { JogTo(headX + GetJogStep(stepIndex), headY); }
    void JogDown(int stepIndex) { JogTo(headX - GetJogStep(stepIndex), headY); }
    virtual void MoveHeadTo(int x, int y);
    // Puts the pointer there. A machine without one goes there with its blade.
    virtual void MoveLaserTo(int x, int y);
    // Where the pointer stands on the page, in steps.
    [[nodiscard]] CRV_Point GetLaserPlace() const;
    // What the settings must hold for the pointer when it stands on the last calibration cross.
    [[nodiscard]] virtual CRV_IntPoint MeasureLaserOffset() const;
    [[nodiscard]] virtual double GetStepsPerInch() const { return 1016.0; }
    [[nodiscard]] virtual int GetJogStep(int stepIndex) const;
    [[nodiscard]] bool CutCalibrationCross(CRV_VexoProgress* jobProgress) override;
    // Lets the machine itself look for the marks. False when it can't, or finds none.
    [[nodiscard]] virtual bool ScanRegMarks(const PrintedMarks&, FoundMarks&, CRV_VexoProgress*) {
        return false;
    }

protected:
    virtual void JogTo(int x, int y) { MoveHeadTo(x, y); }
    // How far the head stands from the place that the pointer shows.
    [[nodiscard]] virtual CRV_IntPoint GetLaserOffset() const { return {}; }
    // What the machine does after the cross.
    virtual void FinishCross();

    CRV_VexoCommandBuilderBase& GetBuilder() override { return builder_; }
    SweepDirection GetSweep(bool upright) const override;
    void BuildCommands(const CutPlan& plan) override;
    void SendJob() override;
    void SendTestMove() override;

    [[nodiscard]] virtual const HpglHabits& GetHabits() const;
    // What the machine gets before the first move.
    [[nodiscard]] virtual std::string GetHeader() const = 0;
    // The texts of one move, origin offset included, go to the end of `text_`.
    virtual void AppendPenUp(int x, int y);
    virtual void AppendPenDown(int x, int y);
    // A command with its two numbers.
    void AppendPlace(std::string_view command, int first, int second, char end);
    virtual void AppendPageFeed() { text_ += "!PG;"; }
    // After the last path; the origin offset is 0 again.
    virtual void AppendEnding();

    // In the origin mode the job starts so far from the machine's corner that the blade stays on
    // it.
    void StartAtBladeOffset(const CutPlan& plan);
    void PenUpMove(int x, int y);
    void PenDownMove(int x, int y);
    // Sends what waits in `text_`.
    void FlushBuffer();
    void SendText(std::string_view text);

    CRV_VexoHpglCommandBuilder builder_;
    std::string text_;      // waits to be sent
    int penDownCount_ = 0;  // since the pen was up last

private:
    // With the origin offset.
    [[nodiscard]] CRV_IntPoint GetSentPlace(int x, int y) const;
    void FlushWhenFull();
    void EmitCommands();
    void EmitPath(const std::vector<CRV_Point>& points);
    void EmitSwivel(const std::vector<CRV_Point>& points);

    CRV_IntPoint lastDown_;
};

// The two numbers of an answer like "!1:20,30;"; false when it has another form.
[[nodiscard]] bool ParseReply(std::string_view text, int& a, int& b);
