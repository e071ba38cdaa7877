#include "document/outline/measured_sub_path.h"

#include <algorithm>
#include <cmath>

#include "foundation/box_index.h"

namespace {

// Of the points that are compared: they count as different when they lie 2 apart.
constexpr double kScale = 64;

}  // namespace

MeasuredSubPath::MeasuredSubPath(const CRV_VexoSubPath& path, double slack)
    : path_(&path), bounds_(SubPathGetBounds(path)), slack_(slack) {}

const std::vector<CRV_Point>& MeasuredSubPath::Points() {
    constexpr double kPieces = 64;
    if (!points_) {
        const double size = std::hypot(bounds_.Width(), bounds_.Height());
        points_ = SubPathFlatten(*path_, std::clamp(size / kPieces, 0.01, 5.0), kScale);
    }
    return *points_;
}

const PolygonRows& MeasuredSubPath::Area() {
    if (!area_) area_.emplace(Points());
    return *area_;
}

bool MeasuredSubPath::MayContain(const MeasuredSubPath& candidate) const {
    return path_->closed && BoundsInsideBounds(candidate.bounds_, BoundsGrown(bounds_, slack_));
}

bool MeasuredSubPath::Contains(MeasuredSubPath& candidate) {
    if (!MayContain(candidate)) return false;
    const PolygonRows& area = Area();
    const double slack = slack_ * kScale;
    const auto holds = [&](CRV_Point point) {
        return area.Contains(point) || (slack > 0 && area.IsOnEdge(point, slack));
    };
    if (!std::ranges::all_of(candidate.Points(), holds)) return false;
    // What fills a bay of the outline touches it with all its corners. Curves have points between.
    bool is_inside = true;
    const auto look_between = [&](CRV_Point from, CRV_Point to) {
        is_inside = is_inside && holds((from + to) * (kScale / 2));
    };
    if (slack > 0)
        SubPathForEachSegment(*candidate.path_, look_between, [](const CRV_CubicBezier&) {});
    return is_inside;
}

bool MeasuredSubPath::IsAround(MeasuredSubPath& candidate) {
    // Copies lie on each other by the hundred.
    return MayContain(candidate) && Points() != candidate.Points() && Contains(candidate) &&
           !candidate.Contains(*this);
}
