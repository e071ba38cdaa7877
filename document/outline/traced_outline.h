#pragma once

#include <memory>
#include <vector>

#include "document/object/object.h"
#include "raster/trace/trace_bitmap_color.h"

// Shapes of what was found in a picture. Its top left corner lies in the mat's, and a pixel is as
// large as an internal unit.

// One shape with all the curves; none without any.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> ShapeFromTrace(
    const std::vector<TracedCurve>& curves);
// A group with one shape for each colour, the darkest in front; none without any.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> GroupFromTrace(const CRV_TraceBitmapColor& trace);

// Takes the dust of a printed picture out of the outlines around it: no knife need go around less
// than a square millimetre, once they are enlarged as on the mat. A shape that is all so small
// stays as it is.
void RemoveSpecks(CRV_VexoObject& outlines, double enlarged);
