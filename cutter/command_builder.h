#pragma once

#include <cstdint>

#include "document/outline/sub_path_output.h"

// Cut off towards zero, as machines get their places.
[[nodiscard]] std::int32_t ToWholeSteps(double steps);

// The part of the machine that paths cover, in steps. Nothing yet when the lowest lies above the
// highest.
class JobBounds : public PathCommandBuilder {
public:
    std::int32_t minX = 9999999, minY = 9999999;
    std::int32_t maxX = -9999999, maxY = -9999999;

    void MoveTo(CRV_Point to) override { Extend(to); }
    void LineTo(CRV_Point, CRV_Point to) override { Extend(to); }
    void CurveTo(CRV_Point from, CRV_Point control1, CRV_Point control2, CRV_Point to) override;
    void Finish(bool) override {}

private:
    void Extend(CRV_Point point);
};

// Takes the ordered paths of a pass, in steps of the machine, and makes the list of commands of one
// family of machines from them.
//
// Begin comes once; then for each path MoveTo, its pieces with their start and end, and Finish.
class CRV_VexoCommandBuilderBase : public PathCommandBuilder {
public:
    virtual void Clear() {}
    virtual bool Begin() { return true; }
    virtual void ActionDraw() {}
    virtual void ActionCut() {}
    virtual void ActionScore() {}
    void MoveTo(CRV_Point) override {}
    void LineTo(CRV_Point, CRV_Point) override {}
    void CurveTo(CRV_Point, CRV_Point, CRV_Point, CRV_Point) override {}
    void Finish(bool) override {}
    [[nodiscard]] virtual int GetCommandCount() const { return 0; }
};
