#include "cutter/blade_compensation.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "foundation/curve.h"

namespace {

constexpr double kDegrees = 180.0 / std::numbers::pi;
constexpr double kSameDirection = 5.0;  // degrees, all of these
constexpr double kCorner = 25.0;
constexpr double kCornerStep = 22.0;
constexpr double kSwivelStep = 20.0;
constexpr double kLine = 50.0;  // steps, more than pieces of curves have

double Direction(CRV_Point from, CRV_Point to) {
    return std::atan2(to.y - from.y, to.x - from.x) * kDegrees;
}

CRV_Point PointAlong(double distance, CRV_Point from, CRV_Point toward, CRV_Point base) {
    return PointAlongDirection(distance, toward, from, base);
}

// From start to end the shorter way round; each ends with the end itself.
void AppendArc(std::vector<CRV_Point>& points, CRV_Point centre, double radius, CRV_Point start,
               CRV_Point end, double step) {
    double from = Direction(centre, start);
    double to = Direction(centre, end);
    if (to - from > 180) from += 360;
    if (to - from < -180) to += 360;
    const auto at = [&](double angle) {
        return centre + CRV_Point{std::cos(angle / kDegrees), std::sin(angle / kDegrees)} * radius;
    };
    const double way = to > from ? step : -step;
    double angle = from;
    for (; way > 0 ? angle < to : angle > to; angle += way) points.push_back(at(angle));
    if (step == kCornerStep && angle != to) points.push_back(at(to));
    points.push_back(end);
}

// The closed path's own beginning once more, as far as the overcut reaches. A short end goes on a
// little: it tells where the blade points before the next path.
void AppendOvercut(std::vector<CRV_Point>& path, double rest) {
    constexpr double kShortEnd = 10, kLonger = 4;
    const std::size_t count = path.size();
    for (std::size_t i = 1; i < count && rest > 0; ++i) {
        const double length = VectorLength(path[i] - path[i - 1]);
        const double end = rest < kShortEnd ? rest + kLonger : rest;
        path.push_back(length <= end ? path[i]
                                     : PointAlong(end, path[i - 1], path[i], path[i - 1]));
        rest -= length;
    }
}

}  // namespace

double FullDirection(CRV_Point from, CRV_Point to) {
    const double direction = Direction(from, to);
    return direction < 0 ? direction + 360 : direction;
}

double TurnBetween(double direction, double other) {
    const double turn = std::abs(direction - other);
    return std::min(turn, 360 - turn);
}

void RestartAlongDirection(std::vector<CRV_Point>& path, double direction, bool wraps) {
    const auto turn = [&](std::size_t i) {
        const double own = FullDirection(path[i], path[i + 1]);
        return wraps ? TurnBetween(own, direction) : std::abs(own - direction);
    };
    std::size_t start = 0;
    double least = turn(0);
    for (std::size_t i = 1; i + 1 < path.size() && least > kSameDirection; ++i) {
        if (turn(i) >= least) continue;
        least = turn(i);
        start = i;
    }
    if (start == 0) return;
    // Its end repeats its beginning.
    path.erase(path.begin());
    std::ranges::rotate(path, path.begin() + static_cast<std::ptrdiff_t>(start - 1));
    path.push_back(path.front());
}

void CompensatePath(std::vector<CRV_Point>& path, bool closed,
                    const BladeCompensation& compensation, std::vector<CRV_Point>& points) {
    if (closed) AppendOvercut(path, compensation.overcut);

    const double offset = compensation.offset;
    CRV_Point from = PointAlong(offset, path[0], path[1], path[0]);
    CRV_Point to = path[1] + (from - path[0]);
    points.push_back(from);
    points.push_back(to);
    for (std::size_t i = 2; i < path.size(); ++i) {
        const CRV_Point corner = path[i - 1];
        const CRV_Point next = path[i];
        // Across 180 degrees this comes out large, which only costs some points.
        const double turn = std::abs(Direction(corner, next) - Direction(from, to));
        from = PointAlong(offset, corner, next, corner);
        if (turn > kCorner) {
            AppendArc(points, corner, offset, to, from, kCornerStep);
        } else if (turn > kSameDirection && VectorLength(next - corner) > kLine) {
            // Or all of it would be cut askew.
            points.push_back(from);
        }
        to = PointAlong(offset, corner, next, next);
        points.push_back(to);
    }
}

BladeSwivel MakeSwivel(CRV_Point lastStart, CRV_Point lastEnd, CRV_Point first, CRV_Point second,
                       double offset) {
    BladeSwivel swivel;
    swivel.radius = offset;
    swivel.centre = PointAlong(offset, second, first, first);
    swivel.start = PointAlong(offset, lastStart, lastEnd, swivel.centre);
    swivel.end = PointAlong(offset, first, second, swivel.centre);
    AppendArc(swivel.points, swivel.centre, offset, swivel.start, swivel.end, kSwivelStep);
    return swivel;
}
