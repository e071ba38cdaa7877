#pragma once

#include <optional>
#include <vector>

#include "document/outline/polygon_rows.h"
#include "document/outline/sub_path.h"

// A sub-path that is tested for containment in many others: its polyline is made once. Small curves
// get shorter steps.
class MeasuredSubPath {
public:
    // Slack: how far beside an outline still counts as on it, in internal units.
    explicit MeasuredSubPath(const CRV_VexoSubPath& path, double slack = 0);

    [[nodiscard]] const CRV_Bounds& GetBounds() const { return bounds_; }

    // Every point must lie inside of the closed path, or on it when there is any slack. What has no
    // point lies inside of everything.
    [[nodiscard]] bool Contains(MeasuredSubPath& candidate);
    // The same, but false for two with the same outline, each of which contains the other.
    [[nodiscard]] bool IsAround(MeasuredSubPath& candidate);

private:
    [[nodiscard]] bool MayContain(const MeasuredSubPath& candidate) const;
    const std::vector<CRV_Point>& Points();
    const PolygonRows& Area();

    const CRV_VexoSubPath* path_;
    CRV_Bounds bounds_;
    double slack_;
    std::optional<std::vector<CRV_Point>> points_;
    std::optional<PolygonRows> area_;
};
