#include "cutter/crossing_lines.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <optional>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "foundation/box_index.h"
#include "foundation/disjoint_sets.h"
#include "geometry/pieced_line.h"

namespace {

std::size_t At(int i) {
    return static_cast<std::size_t>(i);
}

double SizeOf(const CRV_VexoSubPath& line) {
    const CRV_Bounds box = SubPathGetBounds(line);
    return std::max(box.Width(), box.Height());
}

class CrossingLines {
public:
    explicit CrossingLines(std::span<const CRV_VexoSubPath* const> lines)
        : lines_(lines),
          trees_(lines.size()),
          places_(lines.size()),
          crossings_(2 * static_cast<int>(lines.size())) {
        std::vector<CRV_Bounds> boxes;
        for (const CRV_VexoSubPath* const line : lines) {
            boxes.push_back(BoundsGrown(SubPathGetBounds(*line), kLinesMeet));
            sizes_.push_back(SizeOf(*line));
        }
        const BoxIndex index(boxes);
        for (int i = 0; i < Count(); ++i) {
            if (lines[At(i)]->closed) continue;
            index.ForEachTouching(boxes[At(i)], [&](int other) {
                if (lines[At(other)]->closed || other <= i) FindPlaces(i, other);
            });
        }
        std::vector<char> is_crossed;
        for (const std::vector<Place>& places : places_) is_crossed.push_back(!places.empty());
        for (int i = 0; i < Count(); ++i) {
            if (!lines[At(i)]->closed || !is_crossed[At(i)]) continue;
            index.ForEachTouching(boxes[At(i)], [&](int other) {
                if (other <= i && lines[At(other)]->closed && is_crossed[At(other)])
                    FindPlaces(i, other);
            });
        }
        // What takes too long is left as if no line crossed another.
        if (steps_left_ < 0) places_.assign(lines.size(), {});
    }

    [[nodiscard]] std::vector<LineStretch> TakeApart() {
        DisjointSets crossings = JoinEnds();
        std::vector<LineStretch> stretches;
        for (int i = 0; i < Count(); ++i) {
            const CRV_VexoSubPath& line = *lines_[At(i)];
            std::vector<Place>& places = places_[At(i)];
            if (places.empty()) {
                if (!line.closed && line.nodes.size() > 1)
                    stretches.push_back({i, 2 * i, 2 * i + 1, &line});
                continue;
            }
            std::ranges::sort(places);
            if (line.closed) {
                places.emplace_back(places[0].first + TreeOf(i).Count(), places[0].second);
            } else {
                places.insert(places.begin(), {0, 2 * i});
                places.emplace_back(EndOf(i), 2 * i + 1);
            }
            auto [start, from] = places[0];
            for (const auto& [end, to] : std::span(places).subspan(1)) {
                LineStretch part{i, from, to, &line};
                if (line.closed || end - start < EndOf(i)) {
                    PiecedLine piece(NearOf(i));
                    piece.Add(TreeOf(i), start, end, false);
                    part.made = piece.FinishOpen();
                    part.path = part.made.get();
                }
                // As between two places that were found for one crossing.
                if (part.path == nullptr || SizeOf(*part.path) <= 2 * NearOf(i)) {
                    crossings.Join(from, to);
                    continue;
                }
                stretches.push_back(std::move(part));
                std::tie(start, from) = std::tie(end, to);
            }
        }
        for (LineStretch& stretch : stretches) {
            stretch.from = crossings.Of(stretch.from);
            stretch.to = crossings.Of(stretch.to);
        }
        return stretches;
    }

private:
    [[nodiscard]] int Count() const { return static_cast<int>(lines_.size()); }

    [[nodiscard]] const LineTree& TreeOf(int line) {
        std::optional<LineTree>& tree = trees_[At(line)];
        if (!tree) tree.emplace(*lines_[At(line)]);
        return *tree;
    }
    // Behind it the tree of an open line goes back to the start.
    [[nodiscard]] double EndOf(int line) {
        return TreeOf(line).Count() - (lines_[At(line)]->closed ? 0 : 1);
    }

    // How close others come to it where they meet. Curves may be drawn as hundreds of short lines,
    // which would become one point.
    [[nodiscard]] double NearOf(int line) const {
        return std::min(kLinesMeet, sizes_[At(line)] / 8);
    }

    // The crossings, of which those where lines end near each other are one. Ends of shorter lines
    // have to be nearer, too.
    [[nodiscard]] DisjointSets JoinEnds() const {
        constexpr double kLeastSize = 1.25;  // as often as near
        constexpr double kNearest = kLinesMeet / 32;
        DisjointSets crossings(At(crossings_));
        bool is_any_shorter = true;
        for (double near = kLinesMeet; is_any_shorter && near >= kNearest; near /= 2) {
            std::vector<CRV_Point> ends;
            std::vector<int> numbers;
            is_any_shorter = false;
            for (int i = 0; i < Count(); ++i) {
                const std::vector<CRV_VexoPathNode>& nodes = lines_[At(i)]->nodes;
                if (sizes_[At(i)] < kLeastSize * near) {
                    is_any_shorter = true;
                    continue;
                }
                ends.insert(ends.end(), {nodes.front().Position(), nodes.back().Position()});
                numbers.insert(numbers.end(), {2 * i, 2 * i + 1});
            }
            const std::vector<int> places = NumberPlaces(ends, near);
            for (std::size_t i = 0; i < ends.size(); ++i)
                crossings.Join(numbers[i], numbers[At(places[i])]);
        }
        return crossings;
    }

    void FindPlaces(int one, int other) {
        const CRV_VexoSubPath &line = *lines_[At(one)], &there = *lines_[At(other)];
        if (steps_left_ < 0 || line.nodes.size() < 2 || there.nodes.size() < 2 ||
            (one == other && line.nodes.size() == 2))
            return;
        meetings_.clear();
        const double near = std::min(NearOf(one), NearOf(other));
        steps_left_ -= 1 + TreeOf(one).FindMeetings(TreeOf(other), near, steps_left_, meetings_);
        for (const auto& [place, other_place] : meetings_) {
            if (place > EndOf(one) || other_place > EndOf(other)) continue;
            places_[At(one)].emplace_back(place, crossings_);
            places_[At(other)].emplace_back(other_place, crossings_++);
        }
    }

    std::span<const CRV_VexoSubPath* const> lines_;
    std::vector<double> sizes_;                   // of the lines
    std::vector<std::optional<LineTree>> trees_;  // once they are asked for
    using Place = std::pair<double, int>;         // on the line, and the number of the crossing
    std::vector<std::vector<Place>> places_;
    int crossings_;                            // behind the ends of all lines
    std::vector<LineTree::Meeting> meetings_;  // of two lines
    std::int64_t steps_left_ = 150'000'000;
};

}  // namespace

std::vector<int> NumberPlaces(const std::vector<CRV_Point>& points, double near) {
    constexpr std::uint64_t kColumn = std::uint64_t{1} << 32;
    DisjointSets places(points.size());
    std::unordered_map<std::uint64_t, int> first;
    for (int i = 0; i < static_cast<int>(points.size()); ++i) {
        const auto [x, y] = points[At(i)] * (1 / near);
        const auto cell = static_cast<std::uint64_t>(std::llround(x)) * kColumn +
                          static_cast<std::uint64_t>(std::llround(y));
        if (!first.try_emplace(cell, i).second) {
            places.Join(i, first[cell]);
            continue;
        }
        for (const std::uint64_t beside : {std::uint64_t{0}, kColumn, -kColumn}) {
            for (const std::uint64_t next : {cell + beside, cell + beside + 1, cell + beside - 1}) {
                const auto found = first.find(next);
                if (found != first.end() &&
                    VectorLength(points[At(i)] - points[At(found->second)]) <= near)
                    places.Join(i, found->second);
            }
        }
    }
    std::vector<int> numbers;
    for (int i = 0; i < static_cast<int>(points.size()); ++i) numbers.push_back(places.Of(i));
    return numbers;
}

std::vector<LineStretch> TakeCrossingLinesApart(std::span<const CRV_VexoSubPath* const> lines) {
    return CrossingLines(lines).TakeApart();
}
