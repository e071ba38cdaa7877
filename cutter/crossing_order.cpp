#include "cutter/crossing_order.h"

#include <algorithm>
#include <set>
#include <tuple>
#include <utility>

#include "cutter/loose_lengths.h"

namespace {

constexpr int kNone = -1;

std::size_t At(int i) {
    return static_cast<std::size_t>(i);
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
          loose_(outlines, places.size()),
          ranks_(places.size()),
          freed_by_(outlines.outlines.size(), kNone),
          holds_(outlines.outlines.size()) {
        for (int i = 0; i < static_cast<int>(outlines.seams.size()); ++i) {
            const OutlinesOfLines::Seam& seam = outlines.seams[At(i)];
            cuts_.push_back(static_cast<int>(seam.lines.size()));
            for (const int line : seam.lines) seams_of_[At(line)].push_back(i);
            for (const int outline : seam.outlines) seams_around_[At(outline)].push_back(i);
        }
        for (int line = 0; line < static_cast<int>(places.size()); ++line)
            if (!seams_of_[At(line)].empty()) left_.insert(ranks_[At(line)] = GetRank(line));
        for (int i = 0; i < static_cast<int>(cuts_.size()); ++i)
            if (cuts_[At(i)] == 1) JoinSides(i);
        for (int i = 0; i < static_cast<int>(outlines.outlines.size()); ++i)
            if (!outlines.outlines[At(i)].is_area) Hold(i, kNone);
    }

    // Always the one that is the least loose, mostly not at all.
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
            if (--cuts_[At(seam)] == 1) JoinSides(seam);
            if (cuts_[At(seam)] > 0) continue;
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
            loose_.HoldOutline(next, changed_);
            for (const int seam : seams_around_[At(next)]) {
                const auto [one, other] = outlines_.seams[At(seam)].outlines;
                if (cuts_[At(seam)] == 0) held.push_back(one == next ? other : one);
            }
        }
        SortChanged();
    }

    void JoinSides(int number) {
        const OutlinesOfLines::Seam& seam = outlines_.seams[At(number)];
        const auto last = std::ranges::find_if(
            seam.lines, [&](int line) { return left_.contains(ranks_[At(line)]); });
        if (last != seam.lines.end()) loose_.JoinSides(seam, *last, changed_);
        SortChanged();
    }

    void SortChanged() {
        for (const int line : changed_)
            if (left_.erase(ranks_[At(line)]) != 0) left_.insert(ranks_[At(line)] = GetRank(line));
        changed_.clear();
    }

    // Of those that are alike the last comes first.
    using Rank = std::tuple<double, int, int>;
    [[nodiscard]] Rank GetRank(int line) const {
        return {loose_.GetWeight(line), -places_[At(line)], line};
    }

    const OutlinesOfLines& outlines_;
    const std::vector<int>& places_;              // of the lines
    std::vector<std::vector<int>> seams_of_;      // each line
    std::vector<std::vector<int>> seams_around_;  // each outline
    LooseLengths loose_;
    std::vector<int> changed_;  // lines that are less loose than they were sorted by
    std::vector<Rank> ranks_;   // of the lines
    std::set<Rank> left_;
    std::vector<int> cuts_;  // on each seam, as many as are left
    std::vector<int> freed_by_;
    std::vector<char> holds_;  // outlines
};

}  // namespace

CrossingOrder FindCrossingOrder(const OutlinesOfLines& outlines, const std::vector<int>& places) {
    return LinesTakenBack(outlines, places).TakeAll();
}
