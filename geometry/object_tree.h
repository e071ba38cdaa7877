#pragma once

#include <memory>
#include <vector>

#include "document/object/object.h"

// One group of plain objects that stand for all outlines of the given ones, however deep they lie.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> ObjectTreeToGroup(
    const std::vector<CRV_VexoObject*>& inputs);
