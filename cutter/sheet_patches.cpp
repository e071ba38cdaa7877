#include "cutter/sheet_patches.h"

#include <algorithm>
#include <limits>
#include <map>
#include <utility>

#include "foundation/at.h"
#include "foundation/disjoint_sets.h"

namespace {

constexpr int kNone = -1;

// Goes down row by row: where the same lines cover what lies below each other, it is one patch.
class PatchFinder {
public:
    void AddRow(std::vector<CoveredSpan>& spans) {
        std::vector<Part> row = Divide(spans);
        std::size_t first = 0;
        for (std::size_t i = 0; i < row.size(); ++i) {
            Part& part = row[i];
            while (above_[first].to <= part.from) ++first;
            const auto for_each_above = [&](auto&& visit) {
                for (std::size_t k = first; k < above_.size() && above_[k].from < part.to; ++k)
                    visit(above_[k]);
            };
            for_each_above([&](const Part& other) {
                if (other.cover != part.cover) return;
                if (part.patch == kNone) part.patch = other.patch;
                if (part.patch != other.patch) same_.emplace_back(part.patch, other.patch);
            });
            if (part.patch == kNone) part.patch = AddPatch(part.cover);
            if (part.cover != 0) found_[At(part.patch)].size += part.to - part.from;
            for_each_above([&](const Part& other) {
                if (other.cover != part.cover) beside_.emplace_back(other.patch, part.patch);
            });
            if (i > 0) beside_.emplace_back(row[i - 1].patch, part.patch);
        }
        above_ = std::move(row);
    }

    [[nodiscard]] std::vector<SheetPatch> TakePatches() {
        DisjointSets same(found_.size());
        for (const auto& [one, other] : same_) same.Join(one, other);
        std::vector<SheetPatch> patches;
        std::vector<int> numbers(found_.size(), kNone);
        for (int i = 0; i < static_cast<int>(found_.size()); ++i) {
            int& number = numbers[At(same.Of(i))];
            if (number == kNone) {
                number = static_cast<int>(patches.size());
                patches.push_back({*covers_[At(found_[At(i)].cover)]});
            }
            numbers[At(i)] = number;
            patches[At(number)].size += found_[At(i)].size;
        }
        for (const auto& [one, other] : beside_) {
            patches[At(numbers[At(one)])].beside.push_back(numbers[At(other)]);
            patches[At(numbers[At(other)])].beside.push_back(numbers[At(one)]);
        }
        for (SheetPatch& patch : patches) {
            std::ranges::sort(patch.beside);
            patch.beside.erase(std::ranges::unique(patch.beside).begin(), patch.beside.end());
        }
        return patches;
    }

private:
    static constexpr int kFar = std::numeric_limits<int>::max();

    // What the same lines cover of a row.
    struct Part {
        int from, to;
        int cover;  // the number of that list of lines, 0 for none
        int patch = kNone;
    };
    // It may turn out to be one with others, farther down.
    struct FoundPatch {
        int cover;
        std::int64_t size = 0;
    };

    [[nodiscard]] std::vector<Part> Divide(std::vector<CoveredSpan>& spans) {
        std::ranges::sort(spans);
        edges_.clear();
        for (std::size_t i = 0; i < spans.size();) {
            auto [line, from, to] = spans[i];
            for (++i; i < spans.size() && spans[i].line == line && spans[i].from <= to; ++i)
                to = std::max(to, spans[i].to);
            edges_.emplace_back(from, line);
            edges_.emplace_back(to, line);
        }
        std::ranges::sort(edges_);
        std::vector<Part> row;
        std::vector<int> lines;
        int from = -kFar;
        for (const auto& [to, line] : edges_) {
            if (to > from) row.push_back({from, to, GetCover(lines)});
            from = to;
            const auto place = std::ranges::lower_bound(lines, line);
            if (place != lines.end() && *place == line)
                lines.erase(place);
            else
                lines.insert(place, line);
        }
        row.push_back({from, kFar, 0});
        return row;
    }

    // Where very many lie over each other, the first ones stand for all.
    [[nodiscard]] int GetCover(const std::vector<int>& lines) {
        constexpr int kMost = 64;
        if (std::ssize(lines) > kMost) return GetCover({lines.begin(), lines.begin() + kMost});
        const auto [found, is_new] = numbers_.try_emplace(lines, static_cast<int>(covers_.size()));
        if (is_new) covers_.push_back(&found->first);
        return found->second;
    }

    [[nodiscard]] int AddPatch(int cover) {
        found_.push_back({cover});
        return static_cast<int>(found_.size()) - 1;
    }

    std::map<std::vector<int>, int> numbers_{{{}, 0}};  // of the covers
    std::vector<const std::vector<int>*> covers_{&numbers_.begin()->first};
    std::vector<FoundPatch> found_{{0}};
    std::vector<std::pair<int, int>> same_, beside_;  // patches that are one, and neighbors
    std::vector<std::pair<int, int>> edges_;          // where a line begins or ends in a row
    std::vector<Part> above_{{-kFar, kFar, 0, 0}};
};

}  // namespace

std::vector<SheetPatch> FindSheetPatches(const std::vector<PenWay>& lines, double pen) {
    PatchFinder finder;
    for (std::vector<CoveredSpan>& row : FindCoveredRows(lines, pen)) finder.AddRow(row);
    return finder.TakePatches();
}
