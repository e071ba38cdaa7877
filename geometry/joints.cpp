#include "geometry/joints.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>
#include <tuple>
#include <utility>
#include <vector>

#include "document/object/object.h"
#include "foundation/box_index.h"
#include "foundation/curve.h"
#include "geometry/clipping.h"
#include "geometry/polyline.h"
#include "geometry/shared_corners.h"

namespace {

using ClipperLib::IntPoint;
using ClipperLib::Path;
using ClipperLib::Paths;

// All in steps of the clipping library, a hundredth of an internal unit each.
constexpr double kWidest = kWidestJoint * kClipperFactor;
constexpr double kShortest = 400;
constexpr double kShortestPiece = 10;  // of a joint along a curve

struct Side {
    CRV_Point from, to;

    [[nodiscard]] CRV_Bounds Box() const {
        return {std::min(from.x, to.x), std::min(from.y, to.y), std::max(from.x, to.x),
                std::max(from.y, to.y)};
    }
};

CRV_Point PlaceOf(const IntPoint& point) {
    return {static_cast<double>(point.X), static_cast<double>(point.Y)};
}

// Those that reach into the box. Other parts may have left corners on a side; a curve comes in
// short pieces.
void AddSides(const Path& polygon, const CRV_Bounds& near, std::vector<Side>& sides) {
    constexpr double kRounding = 1;
    if (polygon.size() < 3) return;
    // It doesn't lie within a side.
    const auto start = std::ranges::max_element(
        polygon, {}, [](const IntPoint& point) { return 7 * point.X + 3 * point.Y; });
    Path line(start, polygon.end());
    line.insert(line.end(), polygon.begin(), start + 1);

    Side side{PlaceOf(line.front()), {}};
    LineThinner thinner(side.from, kRounding);
    const auto add_until = [&](CRV_Point corner) {
        side.to = corner;
        if (BoundsTouchBounds(side.Box(), near) &&
            VectorLength(side.to - side.from) >= kShortestPiece)
            sides.push_back(side);
        side.from = corner;
    };
    for (std::size_t i = 1; i < line.size(); ++i)
        if (const auto corner = thinner.Add(PlaceOf(line[i]))) add_until(*corner);
    add_until(PlaceOf(line.back()));
}

CRV_Bounds BoxAround(const Path& polygon) {
    CRV_Bounds box = EmptyBounds;
    for (const IntPoint& point : polygon) {
        const CRV_Point place = PlaceOf(point);
        BoundsExtend(box, place.x, place.y);
    }
    return box;
}

// Those of the polygons that come near the others.
std::vector<Side> SidesNear(const Paths& polygons, const Paths& others) {
    CRV_Bounds near = EmptyBounds;
    for (const Path& other : others) BoundsExtend(near, BoxAround(other));
    near = BoundsGrown(near, kWidest);
    std::vector<Side> sides;
    for (const Path& polygon : polygons)
        if (BoundsTouchBounds(BoxAround(polygon), near)) AddSides(polygon, near, sides);
    return sides;
}

// What lies between two sides that run along each other.
class Strip {
public:
    // None when they are too far from each other, or the same.
    static std::optional<Strip> Between(const Side& side, const Side& other) {
        const double length = VectorLength(side.to - side.from);
        const CRV_Point way = (side.to - side.from) * (1 / length), across{-way.y, way.x};
        const double from = VectorDot(way, other.from - side.from);
        const double to = VectorDot(way, other.to - side.from);
        const double begin = std::max(0.0, std::min(from, to));
        const double end = std::min(length, std::max(from, to));
        if (end - begin < kShortestPiece) return std::nullopt;
        const auto on_other = [&](double along) {
            return other.from + (other.to - other.from) * ((along - from) / (to - from));
        };
        Strip strip{{side.from + way * begin, side.from + way * end},
                    {on_other(begin), on_other(end)},
                    way * kOverlap,
                    across * kOverlap};
        const double a = VectorDot(across, strip.other_.from - side.from);
        const double b = VectorDot(across, strip.other_.to - side.from);
        if (std::max(std::abs(a), std::abs(b)) > kWidest || (a == 0 && b == 0)) return std::nullopt;
        if (a + b < 0) strip.across_ = across * -kOverlap;
        return strip;
    }

    // Whether it is filled somewhere, and what lies beside it isn't; or the other way round.
    template <class IsFilled>
    [[nodiscard]] bool StandsOut(bool filled, const IsFilled& is_filled) const {
        for (const double share : {0.02, 0.25, 0.5, 0.75, 0.98}) {
            const CRV_Point a = side_.from + (side_.to - side_.from) * share;
            const CRV_Point b = other_.from + (other_.to - other_.from) * share;
            if (is_filled((a + b) * 0.5) == filled && is_filled(a - across_) != filled &&
                is_filled(b + across_) != filled)
                return true;
        }
        return false;
    }

    // Reaches into what lies beside it: corners there would be taken for its own.
    [[nodiscard]] Path Outline() const {
        const CRV_Point on = along_ * 2;
        Path outline;
        for (const CRV_Point corner :
             {side_.from, side_.from - across_ + on, side_.to - across_ - on, side_.to, other_.to,
              other_.to + across_ - on, other_.from + across_ + on, other_.from})
            outline.emplace_back(std::llround(corner.x), std::llround(corner.y));
        if (!ClipperLib::Orientation(outline)) ClipperLib::ReversePath(outline);
        return outline;
    }

private:
    static constexpr double kOverlap = 3;

    Strip(Side side, Side other, CRV_Point along, CRV_Point across)
        : side_(side), other_(other), along_(along), across_(across) {}

    Side side_, other_;         // both from where the strip begins
    CRV_Point along_, across_;  // as long as the overlap; from the side to the other
};

// Tells where polygons are filled.
class FilledArea {
public:
    explicit FilledArea(const Paths& polygons) {
        for (const Path& polygon : polygons) {
            for (std::size_t i = 0; i < polygon.size(); ++i) {
                const IntPoint& next = polygon[(i + 1) % polygon.size()];
                sides_.push_back({PlaceOf(polygon[i]), PlaceOf(next)});
                boxes_.push_back(sides_.back().Box());
            }
        }
        index_.emplace(boxes_);
    }

    // Looks to the right, or down, which takes less time along upright sides.
    [[nodiscard]] bool Has(CRV_Point at, bool look_down) const {
        constexpr double kFarthest = 1e12;
        const auto seen = [=](CRV_Point place) {
            return look_down ? CRV_Point{place.y, place.x} : place;
        };
        const CRV_Point eye = seen(at), end = seen({kFarthest, eye.y});
        bool filled = false;
        index_->ForEachTouching({at.x, at.y, end.x, end.y}, [&](int number) {
            const Side& side = sides_[static_cast<std::size_t>(number)];
            const CRV_Point from = seen(side.from), to = seen(side.to);
            if ((from.y > eye.y) != (to.y > eye.y) &&
                from.x + (eye.y - from.y) / (to.y - from.y) * (to.x - from.x) > eye.x)
                filled = !filled;
        });
        return filled;
    }

private:
    std::vector<Side> sides_;
    std::vector<CRV_Bounds> boxes_;
    std::optional<BoxIndex> index_;
};

// Of a strip, however short.
double WidthOf(const Path& polygon) {
    const double half = LengthAround(polygon) / 2, area = std::abs(ClipperLib::Area(polygon));
    return (half - std::sqrt(std::max(0.0, half * half - 4 * area))) / 2;
}

// Tells which polygons have a corner somewhere.
class CornersOf {
public:
    explicit CornersOf(const Paths& polygons) {
        for (std::size_t i = 0; i < polygons.size(); ++i)
            for (const IntPoint& corner : polygons[i]) corners_.emplace_back(corner.X, corner.Y, i);
        std::ranges::sort(corners_);
    }

    [[nodiscard]] std::set<std::size_t> FindTouching(const Path& polygon) const {
        std::set<std::size_t> found;
        for (const IntPoint& corner : polygon) {
            const Corner first{corner.X, corner.Y, 0};
            for (auto it = std::ranges::lower_bound(corners_, first); it != corners_.end(); ++it) {
                const auto [x, y, number] = *it;
                if (x != corner.X || y != corner.Y) break;
                found.insert(number);
            }
        }
        return found;
    }

private:
    using Corner = std::tuple<ClipperLib::cInt, ClipperLib::cInt, std::size_t>;
    std::vector<Corner> corners_;
};

}  // namespace

Paths FindJoints(const Paths& polygons, const Paths& others, const Paths& result, bool filled) {
    const std::vector<Side> sides = SidesNear(polygons, others);
    const std::vector<Side> facing = SidesNear(others, polygons);
    std::vector<CRV_Bounds> boxes;
    for (const Side& side : facing) boxes.push_back(side.Box());
    const BoxIndex index(boxes);
    std::optional<FilledArea> area;
    Paths joints;
    for (const Side& side : sides) {
        index.ForEachTouching(BoundsGrown(side.Box(), kWidest), [&](int other) {
            const auto strip = Strip::Between(side, facing[static_cast<std::size_t>(other)]);
            if (!strip) return;
            if (!area) area.emplace(result);
            const CRV_Bounds box = side.Box();
            const auto is_filled = [&](CRV_Point at) {
                return area->Has(at, box.Height() > box.Width());
            };
            if (strip->StandsOut(filled, is_filled)) joints.push_back(strip->Outline());
        });
    }
    // They overlap where several parts meet.
    joints = ClipPolygons(ClipperLib::ctUnion, joints, {}, ClipperLib::pftNonZero);
    // Letters touch in shorter ones.
    std::erase_if(joints, [](const Path& joint) {
        const CRV_Bounds box = BoxAround(joint);
        return std::max(box.Width(), box.Height()) < kShortest;
    });
    return joints;
}

bool RemoveJointsOfGaps(const Paths& closed, Paths& joints) {
    constexpr double kNarrowest = 15, kBroadest = 30;
    constexpr double kMuch = 0.25;  // of the joint
    Paths gaps;
    for (const Path& polygon : closed) {
        const bool is_hole = ClipperLib::Area(polygon) < 0;
        const double width = is_hole ? WidthOf(polygon) : 0;
        if (width > kNarrowest && width < kBroadest) gaps.push_back(polygon);
    }
    if (gaps.empty()) return false;
    AddSharedCorners(gaps, joints);
    const CornersOf corners(gaps);
    return std::erase_if(joints, [&](const Path& joint) {
               double open = 0;
               for (const std::size_t gap : corners.FindTouching(joint))
                   open += std::abs(ClipperLib::Area(gaps[gap]));
               return open > kMuch * std::abs(ClipperLib::Area(joint));
           }) > 0;
}
