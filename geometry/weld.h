#pragma once

#include <memory>
#include <vector>

#include "geometry/boolean_operation.h"

// One outline around overlapping objects, with the appearance of the first. None for fewer than two
// objects, and when their outlines can't be joined.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> WeldObjects(
    const std::vector<CRV_VexoObject*>& objects, OutlineSmoothing smoothing);
