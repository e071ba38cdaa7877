#include "cutter/crossing_order.h"

#include <algorithm>
#include <cstdint>
#include <map>
#include <set>
#include <tuple>
#include <utility>

#include "foundation/disjoint_sets.h"

namespace {

constexpr int kNone = -1;

std::size_t At(int i) {
    return static_cast<std::size_t>(i);
}

// Seams of a line beside the same area hold each other until it is cut, unless another line is cut
// there, too.
DisjointSets JoinSeams(const OutlinesOfLines& outlines) {
    DisjointSets joined(outlines.seams.size());
    std::map<std::pair<int, int>, int> first;  // by the outline and the line
    for (int i = 0; i < static_cast<int>(outlines.seams.size()); ++i) {
        const OutlinesOfLines::Seam& seam = outlines.seams[At(i)];
        if (seam.lines.size() > 1) continue;
        for (const int outline : seam.outlines)
            joined.Join(i, first.try_emplace({outline, seam.lines[0]}, i).first->second);
    }
    return joined;
}

// Goes back from the end, when all lines are cut and only what is around them holds. Where a line
// is taken back, the areas on both sides of it are one again.
class LinesTakenBack {
public:
    LinesTakenBack(const OutlinesOfLines& outlines, const std::vector<int>& places)
        : outlines_(outlines),
          places_(places),
          seams_of_(places.size()),
          seams_around_(outlines.outlines.size()),
          loose_(places.size()),
          joined_(JoinSeams(outlines)),
          joined_lengths_(outlines.seams.size()),
          freed_by_(outlines.outlines.size(), kNone),
          holds_(outlines.outlines.size()) {
        for (int i = 0; i < static_cast<int>(outlines.seams.size()); ++i) {
            const auto& [lines, beside, length] = outlines.seams[At(i)];
            cuts_.push_back(static_cast<int>(lines.size()));
            for (const int line : lines) {
                seams_of_[At(line)].push_back(i);
                loose_[At(line)] += length;
            }
            joined_lengths_[At(joined_.Of(i))] += length;
            for (const int outline : beside) seams_around_[At(outline)].push_back(i);
        }
        lengths_ = loose_;
        for (int line = 0; line < static_cast<int>(places.size()); ++line)
            if (!seams_of_[At(line)].empty()) left_.insert(RankOf(line));
        for (int i = 0; i < static_cast<int>(outlines.outlines.size()); ++i)
            if (!outlines.outlines[At(i)].is_area) Hold(i, kNone);
    }

    // Always the one of which the smallest part is loose, mostly none.
    [[nodiscard]] CrossingOrder TakeAll() {
        CrossingOrder order;
        while (!left_.empty()) {
            const int line = std::get<2>(left_.extract(left_.begin()).value());
            order.lines.push_back(line);
            TakeBack(line);
        }
        std::ranges::reverse(order.lines);
        order.freed_by = std::move(freed_by_);
        return order;
    }

private:
    void TakeBack(int line) {
        for (const int seam : seams_of_[At(line)]) {
            if (--cuts_[At(seam)] > 0) continue;
            const auto [one, other] = outlines_.seams[At(seam)].outlines;
            if (holds_[At(one)]) Hold(other, line);
            if (holds_[At(other)]) Hold(one, line);
        }
    }

    // With all that is one with it.
    void Hold(int outline, int freed_by) {
        std::vector<int> held{outline};
        while (!held.empty()) {
            const int next = held.back();
            held.pop_back();
            if (std::exchange(holds_[At(next)], true)) continue;
            freed_by_[At(next)] = freed_by;
            for (const int seam : seams_around_[At(next)]) {
                HoldSeam(seam);
                const auto [one, other] = outlines_.seams[At(seam)].outlines;
                if (cuts_[At(seam)] == 0) held.push_back(one == next ? other : one);
            }
        }
    }

    // With those that it is joined to.
    void HoldSeam(int seam) {
        const auto length = std::exchange(joined_lengths_[At(joined_.Of(seam))], 0);
        if (length == 0) return;
        for (const int line : outlines_.seams[At(seam)].lines) {
            const bool is_left = left_.erase(RankOf(line)) != 0;
            loose_[At(line)] -= length;
            if (is_left) left_.insert(RankOf(line));
        }
    }

    // Of those that are alike the last comes first.
    using Rank = std::tuple<double, int, int>;
    [[nodiscard]] Rank RankOf(int line) const {
        return {static_cast<double>(loose_[At(line)]) / static_cast<double>(lengths_[At(line)]),
                -places_[At(line)], line};
    }

    const OutlinesOfLines& outlines_;
    const std::vector<int>& places_;              // of the lines
    std::vector<std::vector<int>> seams_of_;      // each line
    std::vector<std::vector<int>> seams_around_;  // each outline
    std::vector<std::int64_t> loose_, lengths_;   // of each line
    std::set<Rank> left_;
    DisjointSets joined_;                       // seams
    std::vector<std::int64_t> joined_lengths_;  // none once there is something beside that holds
    std::vector<int> cuts_;                     // on each seam, as many as are left
    std::vector<int> freed_by_;
    std::vector<char> holds_;  // outlines
};

}  // namespace

CrossingOrder FindCrossingOrder(const OutlinesOfLines& outlines, const std::vector<int>& places) {
    return LinesTakenBack(outlines, places).TakeAll();
}
