#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "raster/trace/visible_color.h"

// Every colour has a place on a line that visits each cube of the colour space wholly before the
// next: the highest bits of red, green and blue first, then the next ones.
[[nodiscard]] std::uint32_t ColorPlace(PaletteColor color);
[[nodiscard]] PaletteColor ColorAt(std::uint32_t place);
inline constexpr std::size_t kColorPlaces = std::size_t{1} << 24;

// How many pixels have the colour of that place.
struct ColorCount {
    std::uint32_t place;
    std::uint32_t pixels;
};

// The colours of a picture as a tree of ever smaller cubes, which is cut back from its lightest
// twigs until few colours are left.
class ColorTree {
public:
    // In the order of their places; one at least.
    explicit ColorTree(std::span<const ColorCount> colors);

    void Reduce(int most_leaves);
    // The mean colour of each leaf.
    [[nodiscard]] std::vector<PaletteColor> GetColors() const;

private:
    // A cube of the side 2^level. It has two inner cubes or more, or is a leaf.
    struct Node {
        int first_child = kNone;
        int next = kNone;
        int level = 0;
        std::uint64_t pixels = 0;
        std::uint64_t weight = 0;  // the cost of the cheapest leaf; 0 while it isn't known
        std::array<std::uint64_t, 3> sums{};
    };
    static constexpr int kNone = -1;

    [[nodiscard]] Node& At(int node) { return nodes_[static_cast<std::size_t>(node)]; }
    [[nodiscard]] const Node& At(int node) const { return nodes_[static_cast<std::size_t>(node)]; }
    int Build(std::span<const ColorCount> colors);
    int Add(const Node& node);
    int Prune(int at, int parent_level, std::uint64_t limit);
    int PruneInner(int at, int parent_level, std::uint64_t limit);

    std::vector<Node> nodes_;
    int root_ = kNone;
    int leaves_ = 0;
    int wanted_ = 0;
};
