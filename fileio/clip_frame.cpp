#include "fileio/clip_frame.h"

#include <algorithm>
#include <utility>

#include "fileio/painted_thing.h"
#include "foundation/box_index.h"
#include "foundation/curve.h"

namespace {

constexpr double kPointsPerInch = 72;

struct Reach {
    double low, high;
};

// Whether a thing ends where a clip begins, or begins where that ends. A tile beside it may also
// cover a hair of it, which can't be seen. What hardly leaves the clip is no such tile: programs
// also write the lines on its edge as narrow areas.
bool LiesBeyond(const Reach& thing, const Reach& clip, double point) {
    const double line = std::min(point, (clip.high - clip.low) / 100), hair = line / 10;
    // Clips that only touch each other leave no more than a line.
    if (line <= 0) return thing.high - thing.low > point;
    return (thing.low >= clip.high - hair && thing.high > clip.high + line) ||
           (thing.high <= clip.low + hair && thing.low < clip.low - line);
}

bool IsBeside(const CRV_Bounds& thing, const CRV_Bounds& clip, double point) {
    return LiesBeyond({thing.min_x, thing.max_x}, {clip.min_x, clip.max_x}, point) ||
           LiesBeyond({thing.min_y, thing.max_y}, {clip.min_y, clip.max_y}, point);
}

// The same for the sides of a clip that leans.
bool IsBeside(const std::vector<CRV_Point>& thing, const std::vector<CRV_Point>& clip,
              double point) {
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
            return Reach{distance(low), distance(high)};
        };
        return LiesBeyond(reach_of(thing), reach_of(clip), point);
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
    // Frames of pages come in rounded numbers, and half of a line on their edge shows. Its sharp
    // corners may reach farther.
    constexpr double kMiterLimit = 4;
    const double point = thing.inch / kPointsPerInch;
    const double reach =
        thing.stroke ? std::max(point, thing.stroke_width / 2 * kMiterLimit) : point;
    if (!thing.path.Reaches(BoundsGrown(box_, reach), thing.fill.has_value())) return false;
    if (!thing.fill || thing.stroke) return true;
    return !IsBeside(thing.path.Bounds(), box_, point) &&
           (leaning_.empty() || !IsBeside(thing.path.Points(), leaning_, point));
}

bool ClipFrame::Shows(const CRV_Bounds& picture) const {
    return !IsBeside(picture, box_, InternalUnitsPerInch / kPointsPerInch);
}
