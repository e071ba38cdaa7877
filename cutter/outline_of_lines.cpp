#include "cutter/outline_of_lines.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <numeric>
#include <set>
#include <tuple>
#include <unordered_map>

#include "cutter/crossing_lines.h"

namespace {

std::size_t At(int i) {
    return static_cast<std::size_t>(i);
}

// Numbers the places where ends of lines meet.
class Crossroads {
public:
    [[nodiscard]] int NumberOf(CRV_Point end) {
        constexpr std::uint64_t kColumn = std::uint64_t{1} << 32;
        const auto cell = static_cast<std::uint64_t>(std::llround(end.x / kLinesMeet)) * kColumn +
                          static_cast<std::uint64_t>(std::llround(end.y / kLinesMeet));
        for (const std::uint64_t beside : {std::uint64_t{0}, kColumn, -kColumn}) {
            for (const std::uint64_t near : {cell + beside, cell + beside + 1, cell + beside - 1}) {
                const auto found = numbers_.find(near);
                if (found != numbers_.end()) return found->second;
            }
        }
        const int number = static_cast<int>(numbers_.size());
        numbers_[cell] = number;
        return number;
    }

private:
    std::unordered_map<std::uint64_t, int> numbers_;
};

// A stretch from one of its ends. The way from the other end stands beside it, at an odd place.
struct Way {
    int line;
    int from;
    std::vector<CRV_Point> points;
    double angle;  // in which it leaves
};

double AngleOf(const std::vector<CRV_Point>& points) {
    constexpr double kFar = 0.5;
    const auto far = std::ranges::find_if(
        points, [&](CRV_Point point) { return VectorLength(point - points.front()) >= kFar; });
    const CRV_Point way = (far != points.end() ? *far : points.back()) - points.front();
    return std::atan2(way.y, way.x);
}

// Between two points of the same straight line, or of the same curve.
CRV_Point MiddleOf(const std::vector<CRV_Point>& points) {
    return (points[(points.size() - 1) / 2] + points[points.size() / 2]) * 0.5;
}

// Of the stretches that go on at both ends; most dashes don't.
std::vector<Way> GetWays(std::span<const CRV_VexoSubPath* const> lines) {
    constexpr double kStep = 0.5, kScale = 64;  // points that lie 2 apart are several
    const std::vector<LineStretch> stretches = TakeCrossingLinesApart(lines);
    Crossroads crossroads, middles;
    std::vector<std::array<int, 2>> ends;
    std::vector<int> meeting(2 * stretches.size());
    for (const LineStretch& stretch : stretches) {
        ends.push_back({crossroads.NumberOf(stretch.path->nodes.front().Position()),
                        crossroads.NumberOf(stretch.path->nodes.back().Position())});
        for (const int end : ends.back()) ++meeting[At(end)];
    }
    std::vector<Way> ways;
    std::set<std::array<int, 3>> found;
    for (std::size_t i = 0; i < stretches.size(); ++i) {
        if (meeting[At(ends[i][0])] < 2 || meeting[At(ends[i][1])] < 2) continue;
        std::vector<CRV_Point> points = SubPathFlatten(*stretches[i].path, kStep, kScale);
        if (points.empty()) continue;
        for (CRV_Point& point : points) point = point * (1 / kScale);
        // Of those that lie on each other, one goes around the areas on both sides.
        const auto [first, last] = std::minmax(ends[i][0], ends[i][1]);
        if (!found.insert({first, last, middles.NumberOf(MiddleOf(points))}).second) continue;
        for (const int end : ends[i]) {
            ways.push_back({stretches[i].line, end, points, AngleOf(points)});
            std::ranges::reverse(points);
        }
    }
    return ways;
}

// For each way the next one, all round the crossroads where both begin.
std::vector<int> GetNextRound(const std::vector<Way>& ways) {
    std::vector<int> round(ways.size());
    std::iota(round.begin(), round.end(), 0);
    std::ranges::sort(round, {}, [&](int way) {
        return std::tuple(ways[At(way)].from, ways[At(way)].angle, way);
    });
    std::vector<int> next(ways.size());
    for (auto first = round.begin(); first != round.end();) {
        const auto end = std::find_if(first, round.end(), [&](int way) {
            return ways[At(way)].from != ways[At(*first)].from;
        });
        for (auto way = first; way != end; ++way)
            next[At(*way)] = way + 1 != end ? *(way + 1) : *first;
        first = end;
    }
    return next;
}

double AreaOf(const std::vector<CRV_VexoPathNode>& nodes) {
    double twice = 0;
    for (std::size_t i = 1; i < nodes.size(); ++i) {
        const CRV_Point from = nodes[i - 1].Position() - nodes[0].Position();
        const CRV_Point to = nodes[i].Position() - nodes[0].Position();
        twice += from.x * to.y - from.y * to.x;
    }
    return twice / 2;
}

}  // namespace

// Whoever follows a line, and at its end the next one round, comes around an area between lines; in
// the other direction, around all lines that hang together.
std::vector<OutlineOfLines> FindOutlinesOfLines(std::span<const CRV_VexoSubPath* const> lines) {
    constexpr int kNone = -1;
    constexpr double kLeastArea = 1;
    const std::vector<Way> ways = GetWays(lines);
    const std::vector<int> next = GetNextRound(ways);
    const auto other = [](int way) { return way ^ 1; };
    std::vector<int> walks(ways.size(), kNone);  // the first way of each one's walk
    std::vector<OutlineOfLines> outlines;
    for (int start = 0; start < static_cast<int>(ways.size()); ++start) {
        std::vector<int> walk;
        for (int way = start; walks[At(way)] == kNone; way = next[At(other(way))]) {
            walks[At(way)] = start;
            walk.push_back(way);
        }
        OutlineOfLines outline;
        for (const int way : walk) {
            // It has the same on both sides.
            if (walks[At(other(way))] == start) continue;
            outline.stretches.push_back({ways[At(way)].line, way / 2});
            for (const CRV_Point point : ways[At(way)].points)
                outline.path.nodes.push_back(MakePathNode(point, NodeKind::Line));
        }
        const double area = AreaOf(outline.path.nodes);
        if (std::abs(area) < kLeastArea) continue;
        outline.is_area = area < 0;
        SubPathClose(outline.path);
        outlines.push_back(std::move(outline));
    }
    return outlines;
}
