#pragma once

#include <string>

#include "cutter/device.h"
#include "cutter/hpgl_builder.h"

class CRV_VexoRegMarksBase;

// What machines do with the arc by which the blade turns between two paths.
enum class SwivelArc {
    Skipped,
    Lifted,  // the pen goes up to its start
    Cut,     // the pen goes down from where it is
};

// How one kind of HPGL machine wants its commands.
struct HpglHabits {
    bool sendsMoves = false;      // a pen-up move of its own comes before each path
    bool skipsNearPoints = true;  // within 2 steps of the last one
    SwivelArc swivelArc = SwivelArc::Lifted;
    std::size_t flushSize = 1;     // so many bytes are gathered before they are sent
    Clock::Duration startPause{};  // before the first byte
    Clock::Duration flushPause{};  // after each piece
    Clock::Duration endPause = std::chrono::seconds(2);
};

// A machine that moves a pen or a blade by short texts. The brands override the texts, and what
// they can do under manual control.
class CRV_VexoDeviceHpgl : public CRV_VexoDevice {
public:
    using CRV_VexoDevice::CRV_VexoDevice;

    // Single moves, for the wizards and the jog pad.
    enum EndFlags : unsigned { ReturnHome = 1, KeepOrigin = 2 };
    virtual void BeginManualControl() {}
    virtual void EndManualControl(unsigned) {}
    void JogLeft(int stepIndex) { JogTo(headX, headY + GetJogStep(stepIndex)); }
    void JogRight(int stepIndex) { JogTo(headX, headY - GetJogStep(stepIndex)); }
    void JogUp(int stepIndex) { JogTo(headX + GetJogStep(stepIndex), headY); }
    void JogDown(int stepIndex) { JogTo(headX - GetJogStep(stepIndex), headY); }
    virtual void MoveHeadTo(int, int) {}
    virtual void MoveLaserTo(int, int) {}
    [[nodiscard]] virtual double GetStepsPerInch() const { return 1016.0; }
    [[nodiscard]] virtual bool ScanRegMarks(CRV_VexoRegMarksBase&) { return false; }
    [[nodiscard]] virtual bool ReadScanResult(CRV_VexoRegMarksBase&) { return false; }
    [[nodiscard]] virtual int GetJogStep(int stepIndex) const;

protected:
    virtual void JogTo(int, int) {}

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

    void PenUpMove(int x, int y);
    void PenDownMove(int x, int y);
    // Sends what waits in `text_`.
    void FlushBuffer();

    CRV_VexoHpglCommandBuilder builder_;
    std::string text_;      // waits to be sent
    int penDownCount_ = 0;  // since the pen was up last
    bool manualControl_ = false;

private:
    void FlushWhenFull();
    void EmitCommands();
    void EmitPath(const std::vector<CRV_Point>& points);
    void EmitSwivel(const std::vector<CRV_Point>& points, SwivelArc arc);

    int lastDownX_ = 0, lastDownY_ = 0;
};

// The two numbers of an answer like "!1:20,30;"; false when it has another form.
[[nodiscard]] bool ParseReply(std::string_view text, int& a, int& b);
