#include "cutter/outer_lines.h"

#include <algorithm>
#include <set>
#include <utility>

#include "foundation/at.h"

namespace {

constexpr int kNone = -1;

// Paper between lines, and the first of those around it.
struct Room {
    int patch, first;
};

// Patches of lines that hang together, and the paper between them.
struct Cluster {
    std::vector<int> patches, paper;
};

Cluster FindCluster(const std::vector<SheetPatch>& patches, int start, std::vector<char>& known) {
    Cluster cluster{{start}, {}};
    for (std::size_t i = 0; i < cluster.patches.size(); ++i) {
        for (const int other : patches[At(cluster.patches[i])].beside) {
            if (std::exchange(known[At(other)], true)) continue;
            (patches[At(other)].lines.empty() ? cluster.paper : cluster.patches).push_back(other);
        }
    }
    return cluster;
}

// The lines with the room on one side and other paper on the other.
std::set<int> GetOuterLines(const std::vector<SheetPatch>& patches, const Cluster& cluster,
                            int room) {
    std::set<int> outer;
    for (const int number : cluster.patches) {
        const auto& [lines, size, beside] = patches[At(number)];
        const auto is_paper = [&](int patch) { return patches[At(patch)].lines.empty(); };
        if (std::ranges::binary_search(beside, room) && std::ranges::count_if(beside, is_paper) > 1)
            outer.insert(lines.begin(), lines.end());
    }
    return outer;
}

}  // namespace

CutSequence::Earlier FindInsideOfLines(std::span<const CRV_VexoSubPath* const> lines,
                                       const std::vector<SheetPatch>& patches,
                                       const std::vector<int>& places) {
    CutSequence::Earlier earlier(lines.size());
    std::vector<Room> rooms{{0, kNone}};
    std::vector<char> known(patches.size());
    known[0] = true;
    for (std::size_t i = 0; i < rooms.size(); ++i) {
        const auto [room, around] = rooms[i];
        for (const int start : patches[At(room)].beside) {
            if (std::exchange(known[At(start)], true)) continue;
            const Cluster cluster = FindCluster(patches, start, known);
            const std::set<int> outer = GetOuterLines(patches, cluster, room);
            const auto first_outer =
                std::ranges::min_element(outer, {}, [&](int line) { return places[At(line)]; });
            // Closed ones may be tiles, which keep their order as long as each holds.
            const bool encloses = first_outer != outer.end() && !lines[At(*first_outer)]->closed;
            const int first = encloses ? *first_outer : around;
            for (const int patch : cluster.patches) {
                for (const int line : patches[At(patch)].lines) {
                    const int before = outer.contains(line) ? around : first;
                    if (before != kNone) earlier[At(before)].push_back(line);
                }
            }
            for (const int paper : cluster.paper) rooms.push_back({paper, first});
        }
    }
    return earlier;
}
