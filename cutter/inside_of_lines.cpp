#include "cutter/inside_of_lines.h"

#include <algorithm>
#include <set>
#include <utility>

#include "foundation/at.h"

namespace {

constexpr int kNone = -1;

// Paper without a line, and the line that everything in it shall come before.
struct Room {
    int patch, before;
};

// Lines that hang together, and the paper between them.
struct Cluster {
    std::vector<int> patches, rooms;
};

Cluster FindCluster(const std::vector<SheetPatch>& patches, int start, std::vector<char>& known) {
    Cluster cluster{{start}, {}};
    for (std::size_t i = 0; i < cluster.patches.size(); ++i) {
        for (const int other : patches[At(cluster.patches[i])].beside) {
            if (std::exchange(known[At(other)], true)) continue;
            (patches[At(other)].lines.empty() ? cluster.rooms : cluster.patches).push_back(other);
        }
    }
    return cluster;
}

// Those that lie between the room around them and another one; a tail that hangs on them doesn't.
// Where a line ends on an outer one, chance decides whether it reaches both rooms: only places of a
// single line count.
std::set<int> GetOuterLines(const std::vector<SheetPatch>& patches, const Cluster& cluster,
                            int room) {
    const auto is_room = [&](int patch) { return patches[At(patch)].lines.empty(); };
    std::set<int> outer;
    for (const int number : cluster.patches) {
        const auto& [lines, size, beside] = patches[At(number)];
        if (lines.size() == 1 && std::ranges::binary_search(beside, room) &&
            std::ranges::count_if(beside, is_room) > 1)
            outer.insert(lines.front());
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
        const auto [room, before] = rooms[i];
        for (const int start : patches[At(room)].beside) {
            if (std::exchange(known[At(start)], true)) continue;
            const Cluster cluster = FindCluster(patches, start, known);
            const std::set<int> outer = GetOuterLines(patches, cluster, room);
            const auto first =
                std::ranges::min_element(outer, {}, [&](int line) { return places[At(line)]; });
            // Closed ones may be tiles: the material of a roll would run to and fro between them.
            const bool is_card = first != outer.end() && !lines[At(*first)]->closed;
            const int before_inner = is_card ? *first : before;
            for (const int patch : cluster.patches) {
                for (const int line : patches[At(patch)].lines) {
                    const int later = outer.contains(line) ? before : before_inner;
                    if (later != kNone) earlier[At(later)].push_back(line);
                }
            }
            for (const int inner : cluster.rooms) rooms.push_back({inner, before_inner});
        }
    }
    return earlier;
}
