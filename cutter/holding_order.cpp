#include "cutter/holding_order.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <map>
#include <ranges>
#include <set>
#include <tuple>
#include <utility>

#include "foundation/at.h"
#include "foundation/disjoint_sets.h"

namespace {

constexpr int kNone = -1;

// Cuts only part the paper. So this goes back from the end, when all lines are cut and only the
// paper around them holds: pieces then only join, which disjoint sets can follow. Where no line is
// left there is paper again, which holds as soon as it hangs on paper that does.
class LinesTakenBack {
public:
    LinesTakenBack(const std::vector<SheetPatch>& patches, const std::vector<int>& places)
        : patches_(patches),
          places_(places),
          patches_of_(places.size()),
          loose_(places.size()),
          whole_(places.size()),
          ranks_(places.size()),
          earlier_(places.size()),
          holds_(patches.size()),
          freed_by_(patches.size(), kNone),
          pieces_(patches.size()),
          beside_pieces_(patches.size()),
          stretches_(patches.size()),
          is_held_(patches.size()) {
        for (int i = 0; i < static_cast<int>(patches.size()); ++i) {
            const SheetPatch& patch = patches[At(i)];
            lines_on_.push_back(static_cast<int>(patch.lines.size()));
            sizes_.push_back(patch.size);
            for (const int line : patch.lines) {
                patches_of_[At(line)].push_back(i);
                whole_[At(line)] += patch.size;
            }
        }
        for (int line = 0; line < static_cast<int>(places.size()); ++line)
            if (!patches_of_[At(line)].empty()) left_.insert(ranks_[At(line)] = GetRank(line));
        for (int line = 0; line < static_cast<int>(places.size()); ++line)
            if (IsLeft(line)) LayOnAnother(line);
        holds_[0] = true;
        for (int i = 0; i < static_cast<int>(patches.size()); ++i)
            if (IsStretch(i)) AddToStretches(i);
        SortChanged();
    }

    [[nodiscard]] CutSequence::Earlier TakeAll() {
        while (!left_.empty()) {
            TakeBack(std::get<2>(left_.extract(left_.begin()).value()));
            SortChanged();
        }
        for (const auto& [line, under] : std::views::reverse(lying_on_))
            earlier_[At(line)] = earlier_[At(under)];
        for (const auto& [line, under] : lying_on_) earlier_[At(under)].push_back(line);
        return std::move(earlier_);
    }

private:
    [[nodiscard]] bool IsLeft(int line) const { return left_.contains(ranks_[At(line)]); }

    // A line that lies all along another one, as a copy a hair beside it, is cut with that.
    void LayOnAnother(int line) {
        const std::vector<int>& there = patches_of_[At(line)];
        for (const int other : patches_[At(there.front())].lines) {
            const auto is_under = [&](int patch) {
                return std::ranges::binary_search(patches_[At(patch)].lines, other);
            };
            if (other == line || !IsLeft(other) || !std::ranges::all_of(there, is_under)) continue;
            lying_on_.emplace_back(line, other);
            left_.erase(ranks_[At(line)]);
            for (const int patch : there) --lines_on_[At(patch)];
            return;
        }
    }

    void TakeBack(int line) {
        for (const int patch : patches_of_[At(line)]) --lines_on_[At(patch)];
        for (const int patch : patches_of_[At(line)])
            if (IsPaper(patch)) AddToPieces(patch, line);
        for (const int patch : patches_of_[At(line)])
            if (IsStretch(patch)) AddToStretches(patch);
    }

    // ---- Paper: patches beside each other are a piece.

    [[nodiscard]] bool IsPaper(int patch) const { return lines_on_[At(patch)] == 0; }

    void AddToPieces(int patch, int line) {
        for (const int other : patches_[At(patch)].beside) {
            if (IsStretch(other)) PutBeside(other, patch);
            if (!IsPaper(other)) continue;
            if (holds_[At(other)] && !holds_[At(patch)]) HoldPiece(patch, line);
            if (holds_[At(patch)] && !holds_[At(other)]) HoldPiece(other, line);
            if (!holds_[At(patch)]) JoinPieces(patch, other);
        }
    }

    void JoinPieces(int one, int other) {
        int from = pieces_.Of(one), into = pieces_.Of(other);
        if (from == into) return;
        if (beside_pieces_[At(from)].size() > beside_pieces_[At(into)].size())
            std::swap(from, into);
        pieces_.Join(from, into);
        for (const auto& [line, patch] : std::exchange(beside_pieces_[At(from)], {}))
            if (IsStretch(patch)) PutBeside(patch, into);
    }

    // The line sets the piece loose: what is cut in it and around it comes before, but for lines
    // that were taken back already, which found no better place.
    void HoldPiece(int start, int line) {
        std::vector<int> piece{start};
        holds_[At(start)] = true;
        for (std::size_t i = 0; i < piece.size(); ++i) {
            const SheetPatch& patch = patches_[At(piece[i])];
            freed_by_[At(piece[i])] = line;
            for (const int later : patch.lines)
                if (later != line) earlier_[At(later)].push_back(line);
            for (const int other : patch.beside) {
                if (IsStretch(other)) HoldStretch(other, line);
                if (IsPaper(other) && !std::exchange(holds_[At(other)], true))
                    piece.push_back(other);
            }
        }
    }

    // ---- Patches with one line left are stretches of it; those that would hang together without
    // ---- the line, also by a piece beside them, are one. It is held as soon as any of it lies
    // ---- beside paper that holds.

    [[nodiscard]] bool IsStretch(int patch) const { return lines_on_[At(patch)] == 1; }

    [[nodiscard]] int GetLastLine(int patch) const {
        return *std::ranges::find_if(patches_[At(patch)].lines,
                                     [&](int line) { return IsLeft(line); });
    }

    void AddToStretches(int patch) {
        const int line = GetLastLine(patch);
        loose_[At(line)] += patches_[At(patch)].size;
        changed_.insert(line);
        for (const int other : patches_[At(patch)].beside) {
            if (IsPaper(other)) PutBeside(patch, other);
            if (IsStretch(other) && GetLastLine(other) == line) JoinStretches(patch, other);
        }
    }

    void PutBeside(int stretch, int piece) {
        if (holds_[At(piece)]) return HoldStretch(stretch, freed_by_[At(piece)]);
        const auto [beside, is_new] =
            beside_pieces_[At(pieces_.Of(piece))].try_emplace(GetLastLine(stretch), stretch);
        if (!is_new) JoinStretches(stretch, beside->second);
    }

    void JoinStretches(int one, int other) {
        one = stretches_.Of(one);
        other = stretches_.Of(other);
        if (one == other) return;
        if (is_held_[At(one)]) HoldStretch(other, kNone);
        if (is_held_[At(other)]) HoldStretch(one, kNone);
        stretches_.Join(one, other);
        sizes_[At(other)] += sizes_[At(one)];
    }

    // It comes before the line that sets loose what holds it; what is around all never comes loose.
    void HoldStretch(int patch, int freed_by) {
        const int stretch = stretches_.Of(patch);
        if (std::exchange(is_held_[At(stretch)], true)) return;
        const int line = GetLastLine(patch);
        if (freed_by != kNone) earlier_[At(freed_by)].push_back(line);
        loose_[At(line)] -= sizes_[At(stretch)];
        changed_.insert(line);
    }

    // ---- Which line is taken back next: the one of which the least is loose, mostly nothing,
    // ---- against what it would hold of others. Of those that are about equal it is the last, or
    // ---- the material of a roll would run to and fro.

    using Rank = std::tuple<double, int, int>;

    [[nodiscard]] Rank GetRank(int line) {
        // Rounding leaves as many cells where pens just meet; large ones may be a whole line.
        constexpr double kRounding = 30, kLeastShare = 0.1;
        constexpr double kLightest = -std::numeric_limits<double>::infinity();
        const auto loose = static_cast<double>(loose_[At(line)]);
        const double nothing =
            std::min(kRounding, kLeastShare * static_cast<double>(whole_[At(line)]));
        const double weight =
            loose > nothing ? std::round(std::log2(loose / GetGain(line))) : kLightest;
        return {weight, -places_[At(line)], line};
    }

    [[nodiscard]] double GetGain(int line) {
        std::set<int> pieces, stretches;
        for (const int patch : patches_of_[At(line)]) {
            if (!IsStretch(patch) || !is_held_[At(stretches_.Of(patch))]) continue;
            for (const int other : patches_[At(patch)].beside)
                if (IsPaper(other) && !holds_[At(other)]) pieces.insert(pieces_.Of(other));
        }
        for (const int piece : pieces)
            for (const auto& [other, patch] : beside_pieces_[At(piece)])
                if (IsStretch(patch)) stretches.insert(stretches_.Of(patch));
        double gain = 1;
        for (const int stretch : stretches)
            if (!is_held_[At(stretch)]) gain += static_cast<double>(sizes_[At(stretch)]);
        return gain;
    }

    void SortChanged() {
        for (const int line : changed_)
            if (left_.erase(ranks_[At(line)]) != 0) left_.insert(ranks_[At(line)] = GetRank(line));
        changed_.clear();
    }

    const std::vector<SheetPatch>& patches_;
    const std::vector<int>& places_;             // of the lines
    std::vector<std::vector<int>> patches_of_;   // each line
    std::vector<std::int64_t> loose_, whole_;    // how much of each line isn't held, and all of it
    std::vector<std::pair<int, int>> lying_on_;  // lines, each with the other one
    std::vector<Rank> ranks_;
    std::set<Rank> left_;
    std::set<int> changed_;  // lines that are looser, or less loose, than they were sorted by
    CutSequence::Earlier earlier_;

    std::vector<int> lines_on_;  // each patch, as many as are left
    std::vector<char> holds_;    // each patch of paper
    std::vector<int> freed_by_;  // the line that sets it loose
    DisjointSets pieces_;
    std::vector<std::map<int, int>> beside_pieces_;  // a stretch of each line there
    DisjointSets stretches_;
    std::vector<char> is_held_;        // each stretch
    std::vector<std::int64_t> sizes_;  // of the stretches
};

}  // namespace

CutSequence::Earlier FindHoldingOrder(const std::vector<SheetPatch>& patches,
                                      const std::vector<int>& places) {
    return LinesTakenBack(patches, places).TakeAll();
}
