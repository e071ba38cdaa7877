#include "cutter/tile_order.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <queue>
#include <utility>

#include "foundation/box_index.h"
#include "foundation/curve.h"

namespace {

std::size_t At(int i) {
    return static_cast<std::size_t>(i);
}

constexpr int kNone = -1;
constexpr double kStep = 0.4;  // a tenth of a millimetre

// A side of a closed line, from node to node.
struct Side {
    std::uint64_t place;  // of its middle
    int line;             // its place in the list
    int start;            // the node where a long and straight one begins, or none

    auto operator<=>(const Side&) const = default;
};

// Those in the same place behind each other.
std::vector<Side> FindSides(std::span<const CRV_VexoSubPath* const> lines) {
    constexpr double kBeside = 0.37;  // steps: round numbers lie far from where they are rounded
    constexpr std::uint64_t kColumn = std::uint64_t{1} << 32;
    constexpr double kLong = 8;  // two millimetres: what is traced has thousands of short ones
    std::size_t count = 0;
    for (const CRV_VexoSubPath* const line : lines) count += line->closed ? line->nodes.size() : 0;
    std::vector<Side> sides;
    sides.reserve(count);
    for (int i = 0; i < static_cast<int>(lines.size()); ++i) {
        if (!lines[At(i)]->closed) continue;
        const std::vector<CRV_VexoPathNode>& nodes = lines[At(i)]->nodes;
        const CRV_VexoPathNode* last = nullptr;
        for (const CRV_VexoPathNode& node : nodes) {
            if (node.IsControl()) continue;
            if (last != nullptr) {
                const auto [x, y] = (last->Position() + node.Position()) * (0.5 / kStep);
                const CRV_Point way = node.Position() - last->Position();
                const bool is_long = &node - last == 1 && VectorDot(way, way) >= kLong * kLong;
                sides.push_back({static_cast<std::uint64_t>(std::llround(x + kBeside)) * kColumn +
                                     static_cast<std::uint64_t>(std::llround(y + kBeside)),
                                 i, is_long ? static_cast<int>(last - nodes.data()) : kNone});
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

// A long and straight side on which no other one lies as a whole.
struct SingleSide {
    int line;
    CRV_Point from, to;
};

// In a wall of bricks, the middle of a side may lie anywhere on another one.
void JoinBricks(const std::vector<SingleSide>& sides, std::vector<Tile>& tiles) {
    std::vector<CRV_Bounds> boxes;
    for (const auto& [line, from, to] : sides)
        boxes.push_back({std::min(from.x, to.x), std::min(from.y, to.y), std::max(from.x, to.x),
                         std::max(from.y, to.y)});
    const BoxIndex index(boxes);
    for (const auto& [line, from, to] : sides) {
        const CRV_Point middle = (from + to) * 0.5;
        const CRV_Bounds place{middle.x, middle.y, middle.x, middle.y};
        bool is_single = true;
        index.ForEachTouching(BoundsGrown(place, kStep), [&](int number) {
            const auto& [other, start, end] = sides[At(number)];
            if (other == line || PointSegmentDistance(start, end, middle) > kStep) return;
            tiles[At(line)].beside.push_back(other);
            tiles[At(other)].beside.push_back(line);
            is_single = false;
        });
        if (is_single) tiles[At(line)].hangs = true;
    }
}

// By the places of the lines in the list; what is no tile has none beside it.
std::vector<Tile> FindTiles(std::span<const CRV_VexoSubPath* const> lines) {
    const std::vector<Side> sides = FindSides(lines);
    std::vector<Tile> tiles(lines.size());
    std::vector<SingleSide> single;
    for (std::size_t i = 0; i < sides.size(); ++i) {
        const auto [place, line, start] = sides[i];
        if (i + 1 < sides.size() && sides[i + 1].place == place) {
            tiles[At(line)].beside.push_back(sides[i + 1].line);
            tiles[At(sides[i + 1].line)].beside.push_back(line);
        } else if (i > 0 && sides[i - 1].place == place) {
            continue;
        } else if (start == kNone) {
            tiles[At(line)].hangs = true;
        } else {
            const CRV_VexoPathNode* const from = &lines[At(line)]->nodes[At(start)];
            single.push_back({line, from->Position(), from[1].Position()});
        }
    }
    std::erase_if(single,
                  [&](const SingleSide& side) { return tiles[At(side.line)].beside.empty(); });
    JoinBricks(single, tiles);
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
