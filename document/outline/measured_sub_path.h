#pragma once

#include <optional>
#include <vector>

#include "document/outline/polygon_rows.h"
#include "document/outline/sub_path.h"

// How closely outlines are followed when they are compared with each other. Points count as
// different when they lie 2 apart after scaling, so a larger scale tells smaller details.
struct MeasureFineness {
    double step = 5.0;  // along curves, internal units
    double scale = 1.0;
    double slack = 0.0;  // how far beside an outline still counts as on it, internal units
};

// A sub-path with what the question whether one lies inside another asks again and again, worked
// out once. Compare only those of the same scale.
class MeasuredSubPath {
public:
    explicit MeasuredSubPath(const CRV_VexoSubPath& path, MeasureFineness fineness = {});

    [[nodiscard]] const CRV_VexoSubPath& GetPath() const { return *path_; }
    [[nodiscard]] const CRV_Bounds& GetBounds() const { return bounds_; }

    // Every point must lie inside of the closed path, or on it when there is any slack. What has no
    // point lies inside of everything.
    [[nodiscard]] bool Contains(MeasuredSubPath& candidate);
    // The same, but of two that lie in each other none is around the other.
    [[nodiscard]] bool IsAround(MeasuredSubPath& candidate);

private:
    [[nodiscard]] bool MayContain(const MeasuredSubPath& candidate) const;
    const std::vector<CRV_Point>& Points();

    const CRV_VexoSubPath* path_;
    CRV_Bounds bounds_;
    MeasureFineness fineness_;
    std::optional<std::vector<CRV_Point>> points_;
    std::optional<PolygonRows> area_;
};
