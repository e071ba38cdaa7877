#include "document/outline/measured_sub_path.h"

#include <algorithm>
#include <cmath>

#include "foundation/box_index.h"
#include "foundation/curve.h"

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
    return std::ranges::all_of(candidate.Points(), [&](CRV_Point point) {
        return area.Contains(point) || (slack > 0 && area.IsOnEdge(point, slack));
    });
}

bool MeasuredSubPath::IsAround(MeasuredSubPath& candidate) {
    // Copies lie on each other by the hundred.
    return MayContain(candidate) && Points() != candidate.Points() && Contains(candidate) &&
           !candidate.Contains(*this);
}

const std::vector<CRV_Point>& MeasuredSubPath::Spots() {
    constexpr double kApart = 4 * kScale;  // a millimetre
    constexpr double kFewest = 16, kMost = 128;
    if (spots_) return *spots_;
    spots_.emplace();
    const std::vector<CRV_Point>& points = Points();
    const double length = PolylineLength(points);
    spot_distance_ = length / std::clamp(length / kApart, kFewest, kMost);
    double next = spot_distance_ / 2;  // from the start of a side
    for (std::size_t i = 1; i < points.size(); ++i) {
        const CRV_Point way = points[i] - points[i - 1];
        const double side = VectorLength(way);
        for (; next < side; next += spot_distance_)
            spots_->push_back(points[i - 1] + way * (next / side));
        next -= side;
    }
    return *spots_;
}

double MeasuredSubPath::LengthIn(MeasuredSubPath& closed) {
    const PolygonRows& area = closed.Area();
    const auto inside = std::ranges::count_if(Spots(), [&](CRV_Point spot) {
        return area.Contains(spot) && !area.IsOnEdge(spot, closed.slack_ * kScale);
    });
    return static_cast<double>(inside) * spot_distance_ / kScale;
}
