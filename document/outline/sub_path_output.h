#pragma once

#include <variant>
#include <vector>

#include "document/outline/sub_path.h"

struct CRV_DrawSurface;

// Takes a path in the units of a machine. The command builders of the cutters are its kinds.
class PathCommandBuilder {
public:
    virtual ~PathCommandBuilder() = default;
    virtual void MoveTo(CRV_Point to) = 0;
    virtual void LineTo(CRV_Point from, CRV_Point to) = 0;
    virtual void CurveTo(CRV_Point from, CRV_Point control1, CRV_Point control2, CRV_Point to) = 0;
    virtual void Finish(bool closed) = 0;
};

// How a cutter sees the mat, and how often it follows each line.
class PathOutputDevice {
public:
    virtual ~PathOutputDevice() = default;
    [[nodiscard]] virtual int GetPasses() const = 0;
    [[nodiscard]] virtual CRV_Point MapPoint(CRV_Point point) const = 0;
};

// A closed line is cut as one stroke over all passes, an open one anew in each. False without a
// device.
[[nodiscard]] bool SubPathEmitCommands(const PathOutputDevice* device,
                                       const CRV_VexoSubPath& sub_path,
                                       PathCommandBuilder& builder);

void SubPathStroke(CRV_DrawSurface& surface, const CRV_VexoSubPath& sub_path);

// An outline step by step, as a list shows it.
struct CRV_VexoPathCommandMove {
    CRV_Point to;
};
struct CRV_VexoPathCommandLine {
    CRV_Point from, to;
};
struct CRV_VexoPathCommandCubic {
    CRV_Point from, control1, control2, to;
};
using CRV_VexoPathCommand =
    std::variant<CRV_VexoPathCommandMove, CRV_VexoPathCommandLine, CRV_VexoPathCommandCubic>;

void SubPathBuildCommandList(const CRV_VexoSubPath& sub_path,
                             std::vector<CRV_VexoPathCommand>& list);
// The step with a mark on each of its ends.
void PathCommandDraw(const CRV_VexoPathCommand& command, CRV_DrawSurface& surface);
