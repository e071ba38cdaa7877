#include "cutter/tile_order.h"

#include <algorithm>
#include <queue>
#include <utility>

#include "cutter/crossing_lines.h"

namespace {

std::size_t At(int i) {
    return static_cast<std::size_t>(i);
}

struct Tile {
    std::vector<int> beside;
    bool hangs = false;  // on a side of its own, or on a tile beside it
};

// By the places of the lines in the list; what is no tile has none beside it.
std::vector<Tile> FindTiles(std::span<const CRV_VexoSubPath* const> lines) {
    constexpr double kSameSide = 0.1;
    std::vector<CRV_Point> middles;
    std::vector<int> lines_at;
    for (int i = 0; i < static_cast<int>(lines.size()); ++i) {
        if (!lines[At(i)]->closed) continue;
        const CRV_VexoPathNode* last = nullptr;
        for (const CRV_VexoPathNode& node : lines[At(i)]->nodes) {
            if (node.IsControl()) continue;
            if (last != nullptr && last->Position() != node.Position()) {
                middles.push_back((last->Position() + node.Position()) * 0.5);
                lines_at.push_back(i);
            }
            last = &node;
        }
    }
    const std::vector<int> sides = NumberPlaces(middles, kSameSide);
    std::vector<int> tiles_at(sides.size());
    for (const int side : sides) ++tiles_at[At(side)];
    std::vector<Tile> tiles(lines.size());
    for (std::size_t i = 0; i < sides.size(); ++i) {
        const int one = lines_at[i], other = lines_at[At(sides[i])];
        if (tiles_at[At(sides[i])] == 1) tiles[At(one)].hangs = true;
        if (one == other) continue;
        tiles[At(one)].beside.push_back(other);
        tiles[At(other)].beside.push_back(one);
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
