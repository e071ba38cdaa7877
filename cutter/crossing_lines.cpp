#include "cutter/crossing_lines.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <utility>

#include "foundation/box_index.h"
#include "geometry/pieced_line.h"

namespace {

std::size_t At(int i) {
    return static_cast<std::size_t>(i);
}

// Whether the two are straight and leave a common end in different directions, or are one.
bool MeetAtEndsOnly(const CRV_VexoSubPath& one, const CRV_VexoSubPath& other) {
    constexpr double kSame = 0.99;  // cosine of some eight degrees
    if (one.nodes.size() != 2 || other.nodes.size() != 2) return false;
    if (&one == &other) return true;
    for (const std::size_t i : {0U, 1U}) {
        for (const std::size_t k : {0U, 1U}) {
            const CRV_Point end = one.nodes[i].Position(), there = other.nodes[k].Position();
            if (VectorLength(there - end) > kLinesMeet) continue;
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
    return std::max(box.Width(), box.Height()) <= 2 * kLinesMeet;
}

class CrossingLines {
public:
    explicit CrossingLines(std::span<const CRV_VexoSubPath* const> lines)
        : lines_(lines), trees_(lines.size()), places_(lines.size()) {
        std::vector<CRV_Bounds> boxes;
        for (const CRV_VexoSubPath* const line : lines)
            boxes.push_back(BoundsGrown(SubPathGetBounds(*line), kLinesMeet));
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

    [[nodiscard]] std::vector<LineStretch> TakeApart() {
        std::vector<LineStretch> stretches;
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
                PiecedLine piece(kLinesMeet);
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
        return !path.closed && (VectorLength(point - path.nodes.front().Position()) <= kLinesMeet ||
                                VectorLength(point - path.nodes.back().Position()) <= kLinesMeet);
    }

    void FindPlaces(int one, int other) {
        const CRV_VexoSubPath &line = *lines_[At(one)], &there = *lines_[At(other)];
        if (steps_left_ < 0 || line.nodes.size() < 2 || there.nodes.size() < 2 ||
            MeetAtEndsOnly(line, there))
            return;
        std::vector<LineTree::Meeting> meetings;
        steps_left_ -=
            1 + TreeOf(one).FindMeetings(TreeOf(other), kLinesMeet, steps_left_, meetings);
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

}  // namespace

std::vector<LineStretch> TakeCrossingLinesApart(std::span<const CRV_VexoSubPath* const> lines) {
    return CrossingLines(lines).TakeApart();
}
