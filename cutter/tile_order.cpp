#include "cutter/tile_order.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <queue>
#include <utility>

namespace {

std::size_t At(int i) {
    return static_cast<std::size_t>(i);
}

// A side of a line, from node to node: where its middle lies, and the line's place in the list.
using Side = std::pair<std::uint64_t, int>;

// Of all closed lines, those in the same place behind each other.
std::vector<Side> FindSides(std::span<const CRV_VexoSubPath* const> lines) {
    constexpr double kStep = 0.4;
    constexpr double kBeside = 0.37;  // steps: round numbers lie far from where they are rounded
    constexpr std::uint64_t kColumn = std::uint64_t{1} << 32;
    std::size_t count = 0;
    for (const CRV_VexoSubPath* const line : lines) count += line->closed ? line->nodes.size() : 0;
    std::vector<Side> sides;
    sides.reserve(count);
    for (int i = 0; i < static_cast<int>(lines.size()); ++i) {
        if (!lines[At(i)]->closed) continue;
        const CRV_VexoPathNode* last = nullptr;
        for (const CRV_VexoPathNode& node : lines[At(i)]->nodes) {
            if (node.IsControl()) continue;
            if (last != nullptr) {
                const auto [x, y] = (last->Position() + node.Position()) * (0.5 / kStep);
                sides.emplace_back(static_cast<std::uint64_t>(std::llround(x + kBeside)) * kColumn +
                                       static_cast<std::uint64_t>(std::llround(y + kBeside)),
                                   i);
            }
            last = &node;
        }
    }
    std::ranges::sort(sides);
    return sides;
}

struct Tile {
    std::vector<int> beside;
    bool hangs = false;  // on a side of its own, or on a tile beside it
};

// By the places of the lines in the list; what is no tile has none beside it.
std::vector<Tile> FindTiles(std::span<const CRV_VexoSubPath* const> lines) {
    const std::vector<Side> sides = FindSides(lines);
    std::vector<Tile> tiles(lines.size());
    for (std::size_t i = 0; i < sides.size(); ++i) {
        const auto [place, line] = sides[i];
        if (i + 1 < sides.size() && sides[i + 1].first == place) {
            tiles[At(line)].beside.push_back(sides[i + 1].second);
            tiles[At(sides[i + 1].second)].beside.push_back(line);
        } else if (i == 0 || sides[i - 1].first != place) {
            tiles[At(line)].hangs = true;
        }
    }
    return tiles;
}

}  // namespace

std::vector<int> FindTileOrder(std::span<const CRV_VexoSubPath* const> lines,
                               const std::vector<int>& places) {
    std::vector<Tile> tiles = FindTiles(lines);
    std::priority_queue<std::pair<int, int>> hanging;  // by their places, the last one first
    for (int i = 0; i < static_cast<int>(tiles.size()); ++i)
        if (tiles[At(i)].hangs && !tiles[At(i)].beside.empty()) hanging.emplace(places[At(i)], i);
    std::vector<int> order;
    while (!hanging.empty()) {
        order.push_back(hanging.top().second);
        hanging.pop();
        for (const int other : tiles[At(order.back())].beside)
            if (!std::exchange(tiles[At(other)].hangs, true))
                hanging.emplace(places[At(other)], other);
    }
    std::ranges::reverse(order);
    return order;
}
