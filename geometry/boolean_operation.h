#pragma once

#include <memory>
#include <vector>

#include "document/object/object.h"

enum class BooleanOp {
    Union = 0,
    Intersection = 1,
    Difference = 2,         // the object without the other
    ReverseDifference = 3,  // the other without the object
    Exclusion = 4,          // what lies in exactly one of the two
};

// How the outline of a result is smoothed; not at all without `simplify`.
struct OutlineSmoothing {
    bool simplify = false;
    double tolerance = 1;
};

// Combines the areas of two objects into a new one, which has no appearance of its own. Open lines
// have no area.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> BooleanOperation(const CRV_VexoObject& object,
                                                               const CRV_VexoObject& other,
                                                               BooleanOp op,
                                                               OutlineSmoothing smoothing);

// None for fewer than two objects.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> UnionObjects(
    const std::vector<CRV_VexoObject*>& objects, OutlineSmoothing smoothing);
