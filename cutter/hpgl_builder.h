#pragma once

#include <variant>
#include <vector>

#include "cutter/blade_compensation.h"
#include "cutter/command_builder.h"

// The pen goes up to a place.
struct HpglMove {
    CRV_Point to;
};
// One path that is cut or drawn in one go.
struct HpglCutPath {
    std::vector<CRV_Point> points;
    bool closed = false;
};

using HpglCommand = std::variant<HpglMove, HpglCutPath, BladeSwivel>;

// Makes the commands of the HPGL machines, and leads the holder so that the trailing blade follows
// the drawing.
class CRV_VexoHpglCommandBuilder : public CRV_VexoCommandBuilderBase {
public:
    void SetCompensation(const BladeCompensation& compensation) { compensation_ = compensation; }
    [[nodiscard]] const std::vector<HpglCommand>& GetCommands() const { return commands_; }

    void Clear() override;
    bool Begin() override;
    void MoveTo(CRV_Point to) override;
    void LineTo(CRV_Point from, CRV_Point to) override;
    void CurveTo(CRV_Point from, CRV_Point control1, CRV_Point control2, CRV_Point to) override;
    void Finish(bool closed) override;
    int GetCommandCount() const override { return static_cast<int>(commands_.size()); }

private:
    // Adds the place to the path unless it lies near the last one.
    void Collect(CRV_Point point);
    // The path ends where it was told to, however near that lies.
    void CollectEnd();
    void AddCutPath(bool closed);

    BladeCompensation compensation_;
    std::vector<HpglCommand> commands_;
    std::vector<CRV_Point> pending_;  // the path as it comes in
    CRV_Point received_;              // its last place, kept or not
    CRV_Point lastStart_, lastEnd_;   // of the piece that was cut last
    int pathCount_ = 0;
};
