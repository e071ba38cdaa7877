#pragma once

#include <vector>

#include "document/outline/sub_path.h"

// A point of an outline that was made a polyline, and where it lies on the outline's curves.
struct FlatPoint {
    CRV_Point place;
    const CRV_VexoPathNode* end = nullptr;  // of its curve; none on a straight side
    float t = 0;
};

// The same points as without their curves.
[[nodiscard]] std::vector<FlatPoint> SubPathFlattenWithCurves(const CRV_VexoSubPath& sub_path,
                                                              double step, double scale);
