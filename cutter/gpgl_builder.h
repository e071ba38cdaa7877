#pragma once

#include <vector>

#include "cutter/command_builder.h"

// One place that the machine goes to, with the tool up or down.
struct GpglStep {
    CRV_Point to;
    bool draws = false;
};

// Makes the places that a GPGL machine goes to. It allows for the blade itself.
class CRV_VexoGpglCommandBuilder : public CRV_VexoCommandBuilderBase {
public:
    [[nodiscard]] const std::vector<GpglStep>& GetSteps() const { return steps_; }

    void Clear() override { steps_.clear(); }
    bool Begin() override;
    void MoveTo(CRV_Point to) override { steps_.push_back({to, false}); }
    void LineTo(CRV_Point, CRV_Point to) override { steps_.push_back({to, true}); }
    void CurveTo(CRV_Point from, CRV_Point control1, CRV_Point control2, CRV_Point to) override;
    int GetCommandCount() const override { return static_cast<int>(steps_.size()); }

private:
    std::vector<GpglStep> steps_;
};
