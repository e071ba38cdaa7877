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

// Takes the dust and grain of a printed picture out of the outlines around it, once these are
// enlarged as on the mat: what is smaller than a square millimetre in a drawing of 15 centimetres
// or more. In a smaller one the limit is as much lower, for an earring hangs by such a hole. A
// shape that is all so small stays as it is.
void RemoveSpecks(CRV_VexoObject& outlines, double enlarged);
