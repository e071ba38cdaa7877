#pragma once

#include <vector>

#include "document/object/object.h"

// Lengths in internal units.
struct StoneSpacing {
    double radius = 0;
    double pitch = 0;  // from the centre of a stone to that of its neighbour
};
[[nodiscard]] StoneSpacing StoneSpacingOf(const CRV_VexoRhinestoneSettings& settings);

// The centres of the stones along the lines of an outline, or inside its closed ones, where it lies
// on the mat. No stone lies on another. Their number is limited.
[[nodiscard]] std::vector<CRV_Point> StonesAlong(const SubPathList& outline,
                                                 const StoneSpacing& spacing);
[[nodiscard]] std::vector<CRV_Point> StonesInside(const SubPathList& outline,
                                                  const StoneSpacing& spacing);
