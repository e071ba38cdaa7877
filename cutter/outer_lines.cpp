#include "cutter/outer_lines.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "foundation/at.h"

namespace {

constexpr int kNone = -1;

// Paper between lines, and the first of those around it.
struct Room {
    int patch, first;
};

}  // namespace

CutSequence::Earlier FindInsideOfLines(std::span<const CRV_VexoSubPath* const> lines,
                                       const std::vector<SheetPatch>& patches,
                                       const std::vector<int>& places) {
    CutSequence::Earlier earlier(lines.size());
    std::vector<Room> rooms{{0, kNone}};
    std::vector<char> known(patches.size());
    known[0] = true;
    std::vector<int> outermost(lines.size(), kNone);  // the room that they are beside
    for (std::size_t i = 0; i < rooms.size(); ++i) {
        const auto [room, around] = rooms[i];
        for (const int start : patches[At(room)].beside) {
            if (std::exchange(known[At(start)], true)) continue;
            std::vector<int> together{start}, within;
            int first = kNone;
            for (std::size_t k = 0; k < together.size(); ++k) {
                const SheetPatch& patch = patches[At(together[k])];
                const bool outer = std::ranges::binary_search(patch.beside, room) &&
                                   std::ranges::any_of(patch.beside, [&](int other) {
                                       return other != room && patches[At(other)].lines.empty();
                                   });
                for (const int line : patch.lines) {
                    if (outer) outermost[At(line)] = room;
                    if (outer && (first == kNone || places[At(line)] < places[At(first)]))
                        first = line;
                }
                for (const int other : patch.beside)
                    if (!std::exchange(known[At(other)], true))
                        (patches[At(other)].lines.empty() ? within : together).push_back(other);
            }
            if (first != kNone && lines[At(first)]->closed) first = kNone;
            for (const int patch : together) {
                for (const int line : patches[At(patch)].lines) {
                    const int before = outermost[At(line)] == room ? around : first;
                    if (before != kNone) earlier[At(before)].push_back(line);
                }
            }
            for (const int patch : within) rooms.push_back({patch, first});
        }
    }
    for (std::vector<int>& inside : earlier) {
        std::ranges::sort(inside, {}, [&](int line) { return places[At(line)]; });
        inside.erase(std::ranges::unique(inside).begin(), inside.end());
    }
    return earlier;
}
