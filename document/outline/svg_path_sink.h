#pragma once

#include "document/object/object_color.h"
#include "foundation/point.h"

struct SvgExportOptions {
    double units_per_inch = 96;
    bool skip_welded = false;
};

// Takes outlines as SVG paths.
class SvgPathSink {
public:
    virtual ~SvgPathSink() = default;

    // Without a fill the path is only outlined.
    virtual void BeginPath(const ObjectColor* fill) = 0;
    virtual void MoveTo(CRV_Point to) = 0;
    virtual void LineTo(CRV_Point to) = 0;
    virtual void CurveTo(CRV_Point control1, CRV_Point control2, CRV_Point to) = 0;
    virtual void EndPath() = 0;
};
