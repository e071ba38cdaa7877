#include "geometry/twin_sides.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

using ClipperLib::Path;
using ClipperLib::Paths;
using Place = std::pair<ClipperLib::cInt, ClipperLib::cInt>;
using Side = std::pair<Place, Place>;  // its ends, in order

// Those that lie on each other stand side by side.
std::vector<Side> SortedSides(const Paths& polygons) {
    std::vector<Side> sides;
    for (const Path& polygon : polygons) {
        if (polygon.empty()) continue;
        Place from{polygon.back().X, polygon.back().Y};
        for (const ClipperLib::IntPoint& point : polygon) {
            const Place to{point.X, point.Y};
            if (from != to) sides.push_back(std::minmax(from, to));
            from = to;
        }
    }
    std::ranges::sort(sides);
    return sides;
}

// Whichever way is taken where several sides meet, all polygons together enclose the same.
Paths Join(const std::vector<Side>& sides) {
    struct Start {
        Place place, end;
        std::size_t side;
    };
    std::vector<Start> starts;
    for (std::size_t i = 0; i < sides.size(); ++i) {
        starts.push_back({sides[i].first, sides[i].second, i});
        starts.push_back({sides[i].second, sides[i].first, i});
    }
    std::ranges::sort(starts, {}, &Start::place);

    std::vector<bool> done(sides.size());
    std::vector<std::size_t> next(starts.size());  // of those at a place, by the first of them
    Paths polygons;
    for (std::size_t i = 0; i < sides.size(); ++i) {
        if (done[i]) continue;
        Path& polygon = polygons.emplace_back();
        for (Place at = sides[i].first;;) {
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
        if (sides[i] == sides[i - 1]) ++common;
    return common;
}

Paths WithoutTwinSides(const Paths& polygons) {
    std::vector<Side> left;
    for (const Side& side : SortedSides(polygons)) {
        if (!left.empty() && left.back() == side)
            left.pop_back();
        else
            left.push_back(side);
    }
    return Join(left);
}
