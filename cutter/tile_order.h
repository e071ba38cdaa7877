#pragma once

#include <span>
#include <vector>

#include "document/outline/sub_path.h"

// In which order tiles are cut, from the first to the last: closed lines that have sides in common.
// Each comes while it hangs on a side of its own, or on later ones that do. Tiles for which it
// makes no difference keep the order of their places.
[[nodiscard]] std::vector<int> FindTileOrder(std::span<const CRV_VexoSubPath* const> lines,
                                             const std::vector<int>& places);
