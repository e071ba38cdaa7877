#include "geometry/twin_sides.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

using ClipperLib::Path;
using ClipperLib::Paths;
using Place = std::pair<ClipperLib::cInt, ClipperLib::cInt>;

struct Side {
    std::pair<Place, Place> ends;  // in order
    bool is_backwards;

    [[nodiscard]] const Place& From() const { return is_backwards ? ends.second : ends.first; }
    [[nodiscard]] const Place& To() const { return is_backwards ? ends.first : ends.second; }
};

// Those that lie on each other stand side by side.
std::vector<Side> SortedSides(const Paths& polygons) {
    std::vector<Side> sides;
    for (const Path& polygon : polygons) {
        if (polygon.empty()) continue;
        Place from{polygon.back().X, polygon.back().Y};
        for (const ClipperLib::IntPoint& point : polygon) {
            const Place to{point.X, point.Y};
            if (from != to) sides.push_back({std::minmax(from, to), to < from});
            from = to;
        }
    }
    std::ranges::sort(sides, {}, &Side::ends);
    return sides;
}

// Without two and two that lie on each other, perhaps only those that run in opposite directions.
std::vector<Side> SidesLeft(const Paths& polygons, bool whatever_direction) {
    std::vector<Side> left;
    for (const Side& side : SortedSides(polygons)) {
        if (!left.empty() && left.back().ends == side.ends &&
            (whatever_direction || left.back().is_backwards != side.is_backwards))
            left.pop_back();
        else
            left.push_back(side);
    }
    return left;
}

// Whichever way is taken where several sides meet, all polygons together enclose the same.
Paths Join(const std::vector<Side>& sides, bool whatever_direction) {
    struct Start {
        Place place, end;
        std::size_t side;
    };
    std::vector<Start> starts;
    for (std::size_t i = 0; i < sides.size(); ++i) {
        starts.push_back({sides[i].From(), sides[i].To(), i});
        if (whatever_direction) starts.push_back({sides[i].To(), sides[i].From(), i});
    }
    std::ranges::sort(starts, {}, &Start::place);

    std::vector<bool> done(sides.size());
    std::vector<std::size_t> next(starts.size());  // of those at a place, by the first of them
    Paths polygons;
    for (std::size_t i = 0; i < sides.size(); ++i) {
        if (done[i]) continue;
        Path& polygon = polygons.emplace_back();
        for (Place at = sides[i].From();;) {
            const auto there = std::ranges::equal_range(starts, at, {}, &Start::place);
            std::size_t& free = next[static_cast<std::size_t>(there.begin() - starts.begin())];
            while (free < there.size() && done[there[free].side]) ++free;
            if (free == there.size()) break;
            done[there[free].side] = true;
            polygon.emplace_back(at.first, at.second);
            at = there[free].end;
        }
    }
    return polygons;
}

}  // namespace

std::size_t CountTwinSides(const Paths& polygons) {
    const std::vector<Side> sides = SortedSides(polygons);
    std::size_t common = 0;
    for (std::size_t i = 1; i < sides.size(); ++i)
        if (sides[i].ends == sides[i - 1].ends) ++common;
    return common;
}

Paths WithoutTwinSides(const Paths& polygons) {
    return Join(SidesLeft(polygons, true), true);
}

Paths WithoutOppositeTwins(const Paths& polygons) {
    return Join(SidesLeft(polygons, false), false);
}
