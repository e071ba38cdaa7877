#pragma once

#include <cstdint>

#include "document/outline/sub_path_output.h"

// Cut off towards zero, as machines get their places.
[[nodiscard]] std::int32_t ToWholeSteps(double steps);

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
