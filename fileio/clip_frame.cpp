#include "fileio/clip_frame.h"

#include <algorithm>
#include <utility>

#include "fileio/painted_thing.h"
#include "foundation/box_index.h"
#include "foundation/curve.h"

namespace {

constexpr double kPointsPerInch = 72;

// Programs also write lines as narrow areas.
bool IsLine(const CRV_Bounds& box, double width) {
    const auto [narrow, length] = std::minmax({box.Width(), box.Height()});
    return narrow <= std::min(width, length / 4);
}

// What may be covered at the edge of a clip and can't be seen. Icons and strips of gradients can be
// tiny; clips that only touch each other leave nothing.
double HairOf(double breadth, double most) {
    return std::min(most, breadth / 100);
}

// Whether the thing lies beyond a side of the clip.
bool IsBeside(const std::vector<CRV_Point>& thing, const std::vector<CRV_Point>& clip,
              double most_hair) {
    CRV_Point last = clip.back();
    return std::ranges::any_of(clip, [&](CRV_Point corner) {
        const CRV_Point from = std::exchange(last, corner), way = corner - from;
        const double length = VectorLength(way);
        if (length == 0) return false;
        const auto reach_of = [&](const std::vector<CRV_Point>& points) {
            const auto distance = [&](CRV_Point at) {
                return VectorCross(way, at - from) / length;
            };
            const auto [low, high] = std::ranges::minmax(points, {}, distance);
            return std::pair(distance(low), distance(high));
        };
        const auto [low, high] = reach_of(clip);
        const auto [thing_low, thing_high] = reach_of(thing);
        const double hair = HairOf(high - low, most_hair);
        return thing_low >= high - hair || thing_high <= low + hair;
    });
}

}  // namespace

void ClipFrame::Narrow(std::vector<CRV_Point> corners) {
    const auto [left, right] = std::ranges::minmax(corners, {}, &CRV_Point::x);
    const auto [low, high] = std::ranges::minmax(corners, {}, &CRV_Point::y);
    const CRV_Bounds box{left.x, low.y, right.x, high.y};
    box_ = {std::max(box_.min_x, box.min_x), std::max(box_.min_y, box.min_y),
            std::min(box_.max_x, box.max_x), std::min(box_.max_y, box.max_y)};
    const auto is_corner = [&](CRV_Point corner) {
        return (corner.x == box.min_x || corner.x == box.max_x) &&
               (corner.y == box.min_y || corner.y == box.max_y);
    };
    if (!std::ranges::all_of(corners, is_corner)) leaning_ = std::move(corners);
}

bool ClipFrame::Shows(const PaintedThing& thing) const {
    const double point = thing.inch / kPointsPerInch;
    if (thing.fill && !thing.stroke && !IsLine(thing.path.Bounds(), point)) {
        const double hair = HairOf(std::min(box_.Width(), box_.Height()), point / 10);
        return hair > 0 && thing.path.Reaches(BoundsGrown(box_, -hair), true) &&
               (leaning_.empty() || !IsBeside(thing.path.Points(), leaning_, hair));
    }
    // Frames of pages come in rounded numbers, and half of a line on their edge shows. Its sharp
    // corners may reach farther.
    constexpr double kMiterLimit = 4;
    const double reach =
        thing.stroke ? std::max(point, thing.stroke_width / 2 * kMiterLimit) : point;
    return thing.path.Reaches(BoundsGrown(box_, reach), thing.fill.has_value());
}

bool ClipFrame::Shows(const CRV_Bounds& picture) const {
    const double hair =
        HairOf(std::min(box_.Width(), box_.Height()), InternalUnitsPerInch / kPointsPerInch / 10);
    return hair > 0 && BoundsTouchBounds(picture, BoundsGrown(box_, -hair));
}
