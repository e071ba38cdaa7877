#include "cutter/outline_of_lines.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "cutter/crossing_lines.h"
#include "foundation/curve.h"

namespace {

constexpr int kNone = -1;

std::size_t At(int i) {
    return static_cast<std::size_t>(i);
}

// The first point that is as far from one place as from the other; half the way where these are
// one.
CRV_Point MiddleOf(const std::vector<CRV_Point>& points, CRV_Point from, CRV_Point to) {
    const CRV_Point way = to - from, half = (from + to) * 0.5;
    for (std::size_t i = 1; i < points.size() && from != to; ++i) {
        const double before = VectorDot(points[i - 1] - half, way);
        const double behind = VectorDot(points[i] - half, way);
        if (before <= 0 && behind > 0)
            return points[i - 1] + (points[i] - points[i - 1]) * (before / (before - behind));
    }
    return (points[(points.size() - 1) / 2] + points[points.size() / 2]) * 0.5;
}

// The lines that lie between two crossroads.
struct Stretch {
    std::array<int, 2> ends;
    std::vector<CRV_Point> points;
    std::vector<int> lines;
    double length;
};

// Only those that others meet; most dashes meet none.
std::vector<Stretch> FindStretches(std::span<const CRV_VexoSubPath* const> lines) {
    constexpr double kStep = 0.5, kScale = 64;  // points that lie 2 apart are several
    constexpr double kSameLine = 0.1;  // of two frames in each other, the inner comes first
    constexpr double kLeastArea = 1;
    const std::vector<LineStretch> parts = TakeCrossingLinesApart(lines);
    std::unordered_map<int, int> meeting;
    for (const LineStretch& part : parts)
        for (const int end : {part.from, part.to}) ++meeting[end];
    std::vector<Stretch> stretches;
    std::vector<CRV_Point> middles;
    std::unordered_map<int, CRV_Point> crossroads;
    for (const auto& [line, from, to, path, made] : parts) {
        if (meeting[from] < 2 && meeting[to] < 2) continue;
        std::vector<CRV_Point> points = SubPathFlatten(*path, kStep, kScale);
        for (CRV_Point& point : points) point = point * (1 / kScale);
        if (points.empty() || (from == to && std::abs(PolygonArea(points)) < kLeastArea)) continue;
        if (from > to) std::ranges::reverse(points);
        const auto [first, last] = std::minmax(from, to);
        const CRV_Point start = crossroads.try_emplace(first, points.front()).first->second;
        const CRV_Point end = crossroads.try_emplace(last, points.back()).first->second;
        middles.push_back(MiddleOf(points, start, end));
        const double length = PolylineLength(points);
        stretches.push_back({{first, last}, std::move(points), {line}, length});
    }
    // Lines that lie on each other are one stretch.
    const std::vector<int> middle = NumberPlaces(middles, kSameLine);
    std::map<std::array<int, 3>, std::size_t> found;
    std::size_t count = 0;
    for (std::size_t i = 0; i < stretches.size(); ++i) {
        const auto [from, to] = stretches[i].ends;
        const auto [same, is_new] = found.try_emplace({from, to, middle[i]}, count);
        if (is_new) {
            if (count != i) stretches[count] = std::move(stretches[i]);
            ++count;
        } else if (std::vector<int>& there = stretches[same->second].lines;
                   there.back() != stretches[i].lines[0]) {
            there.push_back(stretches[i].lines[0]);
        }
    }
    stretches.resize(count);
    return stretches;
}

// Where lines meet; those that graze each other do so along a way.
struct Crossroads {
    CRV_Point place;
    double reach = 0;     // to where the stretches begin
    double shortest = 0;  // of them

    // At which the way leaves, seen from the middle of all: that also tells on which side of it
    // another one runs that begins a little beside it.
    template <class Points>
    [[nodiscard]] double AngleOf(const Points& way) const {
        const double far = std::max(std::min(3 * kLinesMeet, shortest / 2), 2 * reach);
        CRV_Point from;
        for (const CRV_Point point : way) {
            const CRV_Point to = point - place;
            if (VectorLength(to) > far) {
                const CRV_Point on = (to - from) * (1 / VectorLength(to - from));
                const double back = VectorDot(from, on);
                const double room = far * far - VectorDot(from, from);
                from = from + on * (std::sqrt(back * back + room) - back);
                break;
            }
            from = to;
        }
        return std::atan2(from.y, from.x);
    }
};

// A stretch is two ways: `2 * stretch` from its first end, and the next number back again.
int Back(int way) {
    return way ^ 1;
}

// For each way the next one, all round the crossroads where both begin.
std::vector<int> GetNextRound(const std::vector<Stretch>& stretches) {
    std::unordered_map<int, Crossroads> crossroads;
    for (const auto& [ends, points, lines, length] : stretches) {
        for (const auto& [end, start] :
             {std::pair(ends[0], points.front()), {ends[1], points.back()}}) {
            Crossroads& there =
                crossroads.try_emplace(end, Crossroads{start, 0, length}).first->second;
            there.reach = std::max(there.reach, VectorLength(start - there.place));
            there.shortest = std::min(there.shortest, length);
        }
    }
    std::vector<std::tuple<int, double, int>> round;  // crossroads, angle, way
    for (int i = 0; i < static_cast<int>(stretches.size()); ++i) {
        const auto& [ends, points, lines, length] = stretches[At(i)];
        round.emplace_back(ends[0], crossroads[ends[0]].AngleOf(points), 2 * i);
        round.emplace_back(ends[1], crossroads[ends[1]].AngleOf(std::views::reverse(points)),
                           2 * i + 1);
    }
    std::ranges::sort(round);
    std::vector<int> next(round.size());
    for (std::size_t first = 0, i = 0; i < round.size(); ++i) {
        const auto& [place, angle, way] = round[i];
        const bool is_last = i + 1 == round.size() || std::get<0>(round[i + 1]) != place;
        next[At(way)] = std::get<2>(round[is_last ? first : i + 1]);
        if (is_last) first = i + 1;
    }
    return next;
}

}  // namespace

// Whoever follows a line, and at its end the next one round, comes around an area between lines; in
// the other direction, around all lines that hang together.
OutlinesOfLines FindOutlinesOfLines(std::span<const CRV_VexoSubPath* const> lines) {
    std::vector<Stretch> stretches = FindStretches(lines);
    const std::vector<int> next = GetNextRound(stretches);
    OutlinesOfLines found;
    std::vector<int> beside(next.size(), kNone);  // the outline that each way is on
    for (int start = 0; start < static_cast<int>(next.size()); ++start) {
        if (beside[At(start)] != kNone) continue;
        const int number = static_cast<int>(found.outlines.size());
        std::vector<int> walk;
        for (int way = start; beside[At(way)] == kNone; way = next[At(Back(way))]) {
            beside[At(way)] = number;
            walk.push_back(way);
        }
        std::vector<CRV_Point> around;
        for (const int way : walk) {
            if (beside[At(Back(way))] == number) continue;
            std::vector<CRV_Point> points = stretches[At(way / 2)].points;
            if (way % 2 != 0) std::ranges::reverse(points);
            around.insert(around.end(), points.begin(), points.end());
        }
        OutlinesOfLines::Outline& outline = found.outlines.emplace_back();
        outline.is_area = PolygonArea(around) < 0;
        for (const CRV_Point point : around)
            outline.path.nodes.push_back(MakePathNode(point, NodeKind::Line));
        SubPathClose(outline.path);
    }
    for (int i = 0; i < static_cast<int>(stretches.size()); ++i) {
        constexpr double kLongest = 1e5;
        auto& [ends, points, cut, length] = stretches[At(i)];
        found.seams.push_back({std::move(cut),
                               {beside[At(2 * i)], beside[At(2 * i + 1)]},
                               1 + static_cast<int>(std::min(kLongest, length))});
    }
    return found;
}
