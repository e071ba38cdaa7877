#include "document/outline/measured_sub_path.h"

#include <algorithm>

#include "document/page/box_index.h"

MeasuredSubPath::MeasuredSubPath(const CRV_VexoSubPath& path, MeasureFineness fineness)
    : path_(&path), bounds_(SubPathGetBounds(path)), fineness_(fineness) {}

const std::vector<CRV_Point>& MeasuredSubPath::Points() {
    if (!points_) points_ = SubPathFlatten(*path_, fineness_.step, fineness_.scale);
    return *points_;
}

bool MeasuredSubPath::MayContain(const MeasuredSubPath& candidate) const {
    return path_->closed &&
           BoundsInsideBounds(candidate.bounds_, BoundsGrown(bounds_, fineness_.slack));
}

bool MeasuredSubPath::Contains(MeasuredSubPath& candidate) {
    if (!MayContain(candidate)) return false;
    if (!area_) area_.emplace(Points());
    const double slack = fineness_.slack * fineness_.scale;
    return std::ranges::all_of(candidate.Points(), [&](CRV_Point point) {
        return area_->Contains(point) || (slack > 0 && area_->IsOnEdge(point, slack));
    });
}

bool MeasuredSubPath::IsAround(MeasuredSubPath& candidate) {
    // Copies lie on each other by the hundred.
    return MayContain(candidate) && Points() != candidate.Points() && Contains(candidate) &&
           !candidate.Contains(*this);
}
