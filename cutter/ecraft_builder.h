#pragma once

#include <vector>

#include "cutter/command_builder.h"
#include "foundation/curve.h"

// One thing that the eCraft does by itself.
struct EcraftStep {
    enum class Kind { Move, Line, Arc };

    Kind kind = Kind::Move;
    CRV_Point to;
    CRV_Point centre = {};  // arcs only, as the way round
    bool negativeSweep = false;
    bool draws = false;  // with the pen, not with the blade
};

// Makes the steps of the eCraft, which cuts arcs by itself. It allows for the blade, too.
class CRV_VexoEcraftCommandBuilder : public CRV_VexoCommandBuilderBase {
public:
    [[nodiscard]] const std::vector<EcraftStep>& GetSteps() const { return steps_; }

    void Clear() override { steps_.clear(); }
    bool Begin() override;
    void ActionDraw() override { draws_ = true; }
    void ActionCut() override { draws_ = false; }
    void ActionScore() override { draws_ = false; }
    void MoveTo(CRV_Point to) override { Add({.kind = EcraftStep::Kind::Move, .to = to}); }
    void LineTo(CRV_Point, CRV_Point to) override {
        Add({.kind = EcraftStep::Kind::Line, .to = to});
    }
    void CurveTo(CRV_Point from, CRV_Point control1, CRV_Point control2, CRV_Point to) override;
    int GetCommandCount() const override { return static_cast<int>(steps_.size()); }

private:
    void Add(EcraftStep step);
    void AddPoints(const CRV_CubicBezier& curve, double length);

    std::vector<EcraftStep> steps_;
    bool draws_ = false;
};
