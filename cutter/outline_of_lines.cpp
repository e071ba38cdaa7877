#include "cutter/outline_of_lines.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <memory>
#include <numeric>
#include <optional>
#include <set>
#include <tuple>
#include <unordered_map>

#include "foundation/box_index.h"
#include "geometry/pieced_line.h"

namespace {

// As close to each other, in internal units, lines meet: a thousandth of an inch.
constexpr double kNear = 0.1;

std::size_t At(int i) {
    return static_cast<std::size_t>(i);
}

// Numbers the places where ends of lines meet.
class Crossroads {
public:
    [[nodiscard]] int NumberOf(CRV_Point end) {
        constexpr std::uint64_t kColumn = std::uint64_t{1} << 32;
        const auto cell = static_cast<std::uint64_t>(std::llround(end.x / kNear)) * kColumn +
                          static_cast<std::uint64_t>(std::llround(end.y / kNear));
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

// A line, or as much of it as lies between two crossings.
struct Stretch {
    int line;
    const CRV_VexoSubPath* path;
    std::unique_ptr<CRV_VexoSubPath> made = {};  // none for a whole line
};

// Whether the two are straight and leave a common end in different directions, or are one.
bool MeetAtEndsOnly(const CRV_VexoSubPath& one, const CRV_VexoSubPath& other) {
    constexpr double kSame = 0.99;  // cosine of some eight degrees
    if (one.nodes.size() != 2 || other.nodes.size() != 2) return false;
    if (&one == &other) return true;
    for (const std::size_t i : {0U, 1U}) {
        for (const std::size_t k : {0U, 1U}) {
            const CRV_Point end = one.nodes[i].Position(), there = other.nodes[k].Position();
            if (VectorLength(there - end) > kNear) continue;
            const CRV_Point way = one.nodes[1 - i].Position() - end;
            const CRV_Point other_way = other.nodes[1 - k].Position() - there;
            return VectorDot(way, other_way) < kSame * VectorLength(way) * VectorLength(other_way);
        }
    }
    return false;
}

// As between two places that were found for one crossing.
bool IsPoint(const CRV_VexoSubPath& stretch) {
    const CRV_Bounds box = SubPathGetBounds(stretch);
    return std::max(box.Width(), box.Height()) <= 2 * kNear;
}

// Finds where open lines cross each other, or end on others. A closed one that they meet takes
// part.
class CrossingLines {
public:
    explicit CrossingLines(std::span<const CRV_VexoSubPath* const> lines)
        : lines_(lines), trees_(lines.size()), places_(lines.size()) {
        std::vector<CRV_Bounds> boxes;
        for (const CRV_VexoSubPath* const line : lines)
            boxes.push_back(BoundsGrown(SubPathGetBounds(*line), kNear));
        const BoxIndex index(boxes);
        for (const bool closed : {false, true}) {
            for (int i = 0; i < static_cast<int>(lines.size()) && steps_left_ >= 0; ++i) {
                if (lines[At(i)]->closed != closed || (closed && places_[At(i)].empty())) continue;
                index.ForEachTouching(boxes[At(i)], [&](int other) {
                    const bool with_closed = lines[At(other)]->closed;
                    if (closed ? with_closed && other < i && !places_[At(other)].empty()
                               : with_closed || other <= i)
                        FindPlaces(i, other);
                });
            }
        }
        // What takes too long is left as if no line crossed another.
        if (steps_left_ < 0) places_.assign(lines.size(), {});
    }

    [[nodiscard]] std::vector<Stretch> TakeApart() {
        std::vector<Stretch> stretches;
        for (int i = 0; i < static_cast<int>(lines_.size()); ++i) {
            const CRV_VexoSubPath& line = *lines_[At(i)];
            std::vector<double>& places = places_[At(i)];
            if (places.empty()) {
                if (!line.closed && line.nodes.size() > 1) stretches.push_back({i, &line});
                continue;
            }
            std::ranges::sort(places);
            places.push_back(line.closed ? places.front() + TreeOf(i).Count() : EndOf(i));
            if (!line.closed) places.insert(places.begin(), 0);
            for (std::size_t place = 1; place < places.size(); ++place) {
                PiecedLine piece(kNear);
                piece.Add(TreeOf(i), places[place - 1], places[place], false);
                std::unique_ptr<CRV_VexoSubPath> made = piece.FinishOpen();
                if (made && !IsPoint(*made)) stretches.push_back({i, made.get(), std::move(made)});
            }
        }
        return stretches;
    }

private:
    [[nodiscard]] const LineTree& TreeOf(int line) {
        std::optional<LineTree>& tree = trees_[At(line)];
        if (!tree) tree.emplace(*lines_[At(line)]);
        return *tree;
    }
    // Behind it the tree of an open line goes back to the start.
    [[nodiscard]] double EndOf(int line) {
        return TreeOf(line).Count() - (lines_[At(line)]->closed ? 0 : 1);
    }
    [[nodiscard]] bool IsEnd(int line, double place) {
        const CRV_VexoSubPath& path = *lines_[At(line)];
        const CRV_Point point = TreeOf(line).At(place);
        return !path.closed && (VectorLength(point - path.nodes.front().Position()) <= kNear ||
                                VectorLength(point - path.nodes.back().Position()) <= kNear);
    }

    void FindPlaces(int one, int other) {
        const CRV_VexoSubPath &line = *lines_[At(one)], &there = *lines_[At(other)];
        if (steps_left_ < 0 || line.nodes.size() < 2 || there.nodes.size() < 2 ||
            MeetAtEndsOnly(line, there))
            return;
        std::vector<LineTree::Meeting> meetings;
        steps_left_ -= 1 + TreeOf(one).FindMeetings(TreeOf(other), kNear, steps_left_, meetings);
        for (const auto& [place, other_place] : meetings) {
            if (place > EndOf(one) || other_place > EndOf(other)) continue;
            if (!IsEnd(one, place)) places_[At(one)].push_back(place);
            if (!IsEnd(other, other_place)) places_[At(other)].push_back(other_place);
        }
    }

    std::span<const CRV_VexoSubPath* const> lines_;
    std::vector<std::optional<LineTree>> trees_;  // once they are asked for
    std::vector<std::vector<double>> places_;
    std::int64_t steps_left_ = 20'000'000;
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
    const std::vector<Stretch> stretches = CrossingLines(lines).TakeApart();
    Crossroads crossroads, middles;
    std::vector<std::array<int, 2>> ends;
    std::vector<int> meeting(2 * stretches.size());
    for (const Stretch& stretch : stretches) {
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
            outline.lines.push_back(ways[At(way)].line);
            for (const CRV_Point point : ways[At(way)].points)
                outline.path.nodes.push_back(MakePathNode(point, NodeKind::Line));
        }
        const double area = AreaOf(outline.path.nodes);
        if (std::abs(area) < kLeastArea) continue;
        outline.is_area = area < 0;
        std::ranges::sort(outline.lines);
        // A single ring has the same lines on both sides.
        if (!outlines.empty() && outlines.back().lines == outline.lines) continue;
        SubPathClose(outline.path);
        outlines.push_back(std::move(outline));
    }
    return outlines;
}
