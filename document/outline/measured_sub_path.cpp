#include "document/outline/measured_sub_path.h"

#include <algorithm>

#include "document/page/box_index.h"

MeasuredSubPath::MeasuredSubPath(const CRV_VexoSubPath& path, MeasureFineness fineness)
    : path_(&path), bounds_(SubPathGetBounds(path)), fineness_(fineness) {}

const std::vector<CRV_Point>& MeasuredSubPath::Points() {
    if (!points_) points_ = SubPathFlatten(*path_, fineness_.step, fineness_.scale);
    return *points_;
}

bool MeasuredSubPath::Contains(MeasuredSubPath& candidate) {
    if (!path_->closed || !BoundsInsideBounds(candidate.bounds_, bounds_)) return false;
    if (!area_) area_.emplace(Points());
    return std::ranges::all_of(candidate.Points(),
                               [&](CRV_Point point) { return area_->Contains(point); });
}
