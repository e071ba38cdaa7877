#pragma once

#include <variant>
#include <vector>

#include "cutter/command_builder.h"

// How the path of the holder differs from that of the blade, which trails behind it. Lengths are
// steps of the machine.
struct BladeCompensation {
    double offset = 28.0;   // of the blade's tip
    double overcut = 56.0;  // how far a closed path is cut on beyond its start
    bool active = true;     // off for a pen
};

// The pen goes up to a place.
struct HpglMove {
    CRV_Point to;
};
// One path that is cut or drawn in one go.
struct HpglCutPath {
    std::vector<CRV_Point> points;
    bool closed = false;
};
// Turns the blade in the material before a path that leaves in another direction.
struct HpglSwivel {
    CRV_Point start, end, centre;
    double radius = 0;
    std::vector<CRV_Point> points;
};
enum class HpglMarker { Draw, Cut, Score, BeginBlackout, EndBlackout };

using HpglCommand = std::variant<HpglMove, HpglCutPath, HpglSwivel, HpglMarker>;

// Makes the commands of the HPGL machines, and leads the holder so that the trailing blade follows
// the drawing.
class CRV_VexoHpglCommandBuilder : public CRV_VexoCommandBuilderBase {
public:
    void SetCompensation(const BladeCompensation& compensation) { compensation_ = compensation; }
    [[nodiscard]] const BladeCompensation& GetCompensation() const { return compensation_; }
    [[nodiscard]] const std::vector<HpglCommand>& GetCommands() const { return commands_; }

    void Clear() override;
    bool Begin() override;
    void BeginBlackout() override { commands_.emplace_back(HpglMarker::BeginBlackout); }
    void EndBlackout() override { commands_.emplace_back(HpglMarker::EndBlackout); }
    void ActionDraw() override { commands_.emplace_back(HpglMarker::Draw); }
    void ActionCut() override { commands_.emplace_back(HpglMarker::Cut); }
    void ActionScore() override { commands_.emplace_back(HpglMarker::Score); }
    void MoveTo(CRV_Point to) override;
    void LineTo(CRV_Point from, CRV_Point to) override;
    void CurveTo(CRV_Point from, CRV_Point control1, CRV_Point control2, CRV_Point to) override;
    void Finish(bool closed) override;
    int GetCommandCount() const override { return static_cast<int>(commands_.size()); }

private:
    BladeCompensation compensation_;
    std::vector<HpglCommand> commands_;
    std::vector<CRV_Point> pending_;  // the path as it comes in
    CRV_Point lastStart_, lastEnd_;   // of the last piece that was cut
    int pathCount_ = 0;
};
