#include "cutter/outline_of_lines.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numeric>
#include <tuple>
#include <unordered_map>

#include "cutter/crossing_lines.h"
#include "foundation/disjoint_sets.h"

namespace {

constexpr double kLeastArea = 1;

std::size_t At(int i) {
    return static_cast<std::size_t>(i);
}

// A stretch from one of its ends. The way from the other end stands beside it, at an odd place.
struct Way {
    int from;
    std::vector<CRV_Point> points;
    double angle;            // at which it leaves
    std::vector<int> lines;  // all that lie there
};

// Of the place where a way leaves the crossroads around that point. That also tells on which side
// of it another one runs that begins a little beside it.
double AngleOf(const std::vector<CRV_Point>& points, CRV_Point crossroads) {
    constexpr double kFar = 3 * kLinesMeet;
    CRV_Point from;
    for (const CRV_Point point : points) {
        const CRV_Point to = point - crossroads;
        if (VectorLength(to) > kFar) {
            const CRV_Point way = (to - from) * (1 / VectorLength(to - from));
            const double back = VectorDot(from, way);
            const double room = kFar * kFar - VectorDot(from, from);
            from = from + way * (std::sqrt(back * back + room) - back);
            break;
        }
        from = to;
    }
    return std::atan2(from.y, from.x);
}

double AreaOf(const std::vector<CRV_Point>& points) {
    double twice = 0;
    for (std::size_t i = 1; i < points.size(); ++i)
        twice += VectorCross(points[i - 1] - points[0], points[i] - points[0]);
    return twice / 2;
}

// Between two points of the same straight line, or of the same curve.
CRV_Point MiddleOf(const std::vector<CRV_Point>& points) {
    return (points[(points.size() - 1) / 2] + points[points.size() / 2]) * 0.5;
}

// Of the stretches that others meet; most dashes meet none.
std::vector<Way> GetWays(std::span<const CRV_VexoSubPath* const> lines) {
    constexpr double kStep = 0.5, kScale = 64;  // points that lie 2 apart are several
    constexpr double kSameLine = 0.1;  // of two frames in each other, the inner comes first
    std::vector<LineStretch> stretches = TakeCrossingLinesApart(lines);
    std::unordered_map<int, int> meeting;
    for (const LineStretch& stretch : stretches)
        for (const int end : {stretch.from, stretch.to}) ++meeting[end];
    std::erase_if(stretches, [&](const LineStretch& stretch) {
        return meeting[stretch.from] < 2 && meeting[stretch.to] < 2;
    });
    std::vector<std::vector<CRV_Point>> points;
    std::vector<CRV_Point> middles;
    for (const LineStretch& stretch : stretches) {
        points.push_back(SubPathFlatten(*stretch.path, kStep, kScale));
        for (CRV_Point& point : points.back()) point = point * (1 / kScale);
        middles.push_back(points.back().empty() ? CRV_Point{} : MiddleOf(points.back()));
    }
    const std::vector<int> middle = NumberPlaces(middles, kSameLine);
    std::vector<Way> ways;
    std::map<std::array<int, 3>, int> found;
    std::unordered_map<int, CRV_Point> crossings;
    for (int i = 0; i < static_cast<int>(stretches.size()); ++i) {
        const auto& [line, from, to, path, made] = stretches[At(i)];
        if (points[At(i)].empty() || (from == to && std::abs(AreaOf(points[At(i)])) < kLeastArea))
            continue;
        const auto [first, is_new] = found.try_emplace(
            {std::min(from, to), std::max(from, to), middle[At(i)]}, static_cast<int>(ways.size()));
        if (is_new) {
            for (const int end : {from, to}) {
                const CRV_Point start = points[At(i)].front();
                const CRV_Point crossroads = crossings.try_emplace(end, start).first->second;
                ways.push_back({end, points[At(i)], AngleOf(points[At(i)], crossroads), {}});
                std::ranges::reverse(points[At(i)]);
            }
        }
        for (const int side : {0, 1}) {
            std::vector<int>& there = ways[At(first->second + side)].lines;
            if (there.empty() || there.back() != line) there.push_back(line);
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

// Stretches of a line with an area in common hold each other until it is cut, unless another line
// is cut there, too. They get one number.
void JoinStretches(std::vector<OutlineOfLines>& outlines, const std::vector<Way>& ways) {
    DisjointSets joined(ways.size() / 2);
    for (const OutlineOfLines& outline : outlines) {
        std::unordered_map<int, int> first;
        for (const auto& [line, seam, number, hangs] : outline.stretches)
            if (ways[At(2 * seam)].lines.size() == 1)
                joined.Join(seam, first.try_emplace(line, seam).first->second);
    }
    for (OutlineOfLines& outline : outlines)
        for (auto& stretch : outline.stretches) stretch.number = joined.Of(stretch.seam);
}

}  // namespace

// Whoever follows a line, and at its end the next one round, comes around an area between lines; in
// the other direction, around all lines that hang together.
std::vector<OutlineOfLines> FindOutlinesOfLines(std::span<const CRV_VexoSubPath* const> lines) {
    constexpr int kNone = -1;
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
        std::vector<CRV_Point> points;
        for (const int way : walk) {
            const bool hangs = walks[At(other(way))] == start;  // it has the same on both sides
            for (const int line : ways[At(way)].lines)
                outline.stretches.push_back({line, way / 2, way / 2, hangs});
            if (hangs) continue;
            points.insert(points.end(), ways[At(way)].points.begin(), ways[At(way)].points.end());
        }
        const double area = AreaOf(points);
        if (std::abs(area) < kLeastArea) continue;
        for (const CRV_Point point : points)
            outline.path.nodes.push_back(MakePathNode(point, NodeKind::Line));
        outline.is_area = area < 0;
        SubPathClose(outline.path);
        outlines.push_back(std::move(outline));
    }
    JoinStretches(outlines, ways);
    return outlines;
}
