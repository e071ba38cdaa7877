#include "cutter/loose_lengths.h"

#include <cmath>

namespace {

std::size_t At(int i) {
    return static_cast<std::size_t>(i);
}

}  // namespace

LooseLengths::LooseLengths(const OutlinesOfLines& outlines, std::size_t line_count)
    : lengths_(line_count), sides_at_(outlines.outlines.size()) {
    for (const OutlinesOfLines::Seam& seam : outlines.seams) {
        for (const int line : seam.lines) {
            const int cut = static_cast<int>(cuts_.size());
            cuts_.push_back({line, seam.length});
            lengths_[At(line)] += seam.length;
            for (const int outline : seam.outlines)
                cuts_at_[At(GetSide(outline, line))].push_back(cut);
        }
    }
    loose_ = lengths_;
    joined_.emplace(cuts_at_.size());
    holds_.resize(cuts_at_.size());
}

double LooseLengths::GetWeight(int line) const {
    return static_cast<double>(loose_[At(line)]) / std::sqrt(lengths_[At(line)]);
}

void LooseLengths::HoldOutline(int outline, std::vector<int>& lines) {
    for (const int side : sides_at_[At(outline)]) HoldSide(side, lines);
}

void LooseLengths::JoinSides(const OutlinesOfLines::Seam& seam, int line, std::vector<int>& lines) {
    int from = joined_->Of(GetSide(seam.outlines[0], line));
    int into = joined_->Of(GetSide(seam.outlines[1], line));
    if (from == into) return;
    if (holds_[At(from)]) HoldSide(into, lines);
    if (holds_[At(into)]) HoldSide(from, lines);
    // Long lines have thousands of cuts: the fewer ones move.
    if (cuts_at_[At(from)].size() > cuts_at_[At(into)].size()) std::swap(from, into);
    const std::vector<int> moved = std::exchange(cuts_at_[At(from)], {});
    cuts_at_[At(into)].insert(cuts_at_[At(into)].end(), moved.begin(), moved.end());
    joined_->Join(from, into);
}

int LooseLengths::GetSide(int outline, int line) {
    const auto [found, is_new] =
        numbers_.try_emplace({outline, line}, static_cast<int>(cuts_at_.size()));
    if (is_new) {
        sides_at_[At(outline)].push_back(found->second);
        cuts_at_.emplace_back();
    }
    return found->second;
}

void LooseLengths::HoldSide(int side, std::vector<int>& lines) {
    side = joined_->Of(side);
    if (std::exchange(holds_[At(side)], true)) return;
    for (const int number : std::exchange(cuts_at_[At(side)], {})) {
        Cut& cut = cuts_[At(number)];
        if (std::exchange(cut.is_held, true)) continue;
        loose_[At(cut.line)] -= cut.length;
        lines.push_back(cut.line);
    }
}
