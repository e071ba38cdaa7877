#pragma once

#include <span>

#include "document/outline/sub_path.h"

// How many sides of these outlines lie on those of others, with all or some of their length. A side
// goes from corner to corner. Outlines that lie on each other as a whole are to be left out.
[[nodiscard]] int CountSharedSides(std::span<const CRV_VexoSubPath* const> outlines);
