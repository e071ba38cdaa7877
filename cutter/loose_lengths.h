#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "cutter/outline_of_lines.h"
#include "foundation/disjoint_sets.h"

// How much of each line is loose, which is what lies beside no area that holds. Until a line is
// cut, it holds the areas on its two sides together.
class LooseLengths {
public:
    LooseLengths(const OutlinesOfLines& outlines, std::size_t line_count);

    // How much speaks against cutting the line last: what is loose of it counts by itself as well
    // as by its share, or long lines would come too late, or too early.
    [[nodiscard]] double GetWeight(int line) const;

    // Both add the lines that are less loose by it to the list.
    void HoldOutline(int outline, std::vector<int>& lines);
    // No other line is cut there before.
    void JoinSides(const OutlinesOfLines::Seam& seam, int line, std::vector<int>& lines);

private:
    struct Cut {
        int line, length;
        bool is_held = false;
    };

    int GetSide(int outline, int line);
    void HoldSide(int side, std::vector<int>& lines);

    std::vector<std::int64_t> lengths_, loose_;  // of each line
    std::vector<Cut> cuts_;                      // of each line on each of its seams
    // The sides of the lines, each towards one outline, have numbers.
    std::map<std::pair<int, int>, int> numbers_;  // by outline and line
    std::vector<std::vector<int>> sides_at_;      // each outline
    std::vector<std::vector<int>> cuts_at_;       // each side
    std::optional<DisjointSets> joined_;          // sides that the line holds together
    std::vector<char> holds_;                     // each side
};
