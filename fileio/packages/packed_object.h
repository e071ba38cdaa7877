#pragma once

#include <memory>

#include "document/object/group.h"

// The object that a record read as a group stands for: a single member takes the group's place, and
// an outline without members is a shape. Null for an empty one.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> UnwrapPackedObject(
    std::unique_ptr<CRV_VexoObjectGroup> record);
