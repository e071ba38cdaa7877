#include "raster/trace/color_tree.h"

#include <algorithm>

namespace {

// The bits of a channel, two places apart.
constexpr std::array<std::uint32_t, 256> kSpread = [] {
    std::array<std::uint32_t, 256> spread{};
    for (std::uint32_t value = 0; value < spread.size(); ++value)
        for (unsigned bit = 0; bit < 8; ++bit) spread[value] |= (value >> bit & 1) << (3 * bit);
    return spread;
}();

std::uint8_t Gather(std::uint32_t place) {
    std::uint32_t value = 0;
    for (unsigned bit = 0; bit < 8; ++bit) value |= (place >> (3 * bit) & 1) << bit;
    return static_cast<std::uint8_t>(value);
}

}  // namespace

std::uint32_t ColorPlace(PaletteColor color) {
    return kSpread[color.red] << 2 | kSpread[color.green] << 1 | kSpread[color.blue];
}

PaletteColor ColorAt(std::uint32_t place) {
    return {Gather(place >> 2), Gather(place >> 1), Gather(place)};
}

ColorTree::ColorTree(std::span<const ColorCount> colors)
    : leaves_(static_cast<int>(colors.size())) {
    root_ = Build(colors);
}

int ColorTree::Add(const Node& node) {
    nodes_.push_back(node);
    return static_cast<int>(nodes_.size()) - 1;
}

int ColorTree::Build(std::span<const ColorCount> colors) {
    const auto cube_of = [](const ColorCount& color, int level) {
        return color.place >> (3 * level);
    };
    Node cube;
    if (colors.size() == 1) {
        const PaletteColor color = ColorAt(colors.front().place);
        cube.pixels = colors.front().pixels;
        cube.sums = {color.red * cube.pixels, color.green * cube.pixels, color.blue * cube.pixels};
        return Add(cube);
    }
    while (cube_of(colors.front(), cube.level) != cube_of(colors.back(), cube.level)) ++cube.level;
    int last = kNone;
    while (!colors.empty()) {
        const auto end = std::ranges::find_if(colors, [&](const ColorCount& color) {
            return cube_of(color, cube.level - 1) != cube_of(colors.front(), cube.level - 1);
        });
        const auto count = static_cast<std::size_t>(end - colors.begin());
        const int child = Build(colors.first(count));
        colors = colors.subspan(count);
        cube.pixels += At(child).pixels;
        for (std::size_t channel = 0; channel < cube.sums.size(); ++channel)
            cube.sums[channel] += At(child).sums[channel];
        (last == kNone ? cube.first_child : At(last).next) = child;
        last = child;
    }
    return Add(cube);
}

void ColorTree::Reduce(int most_leaves) {
    wanted_ = std::max(1, most_leaves);
    // The first round only weighs: no leaf has a weight of 0.
    while (leaves_ > wanted_) root_ = Prune(root_, kNone, At(root_).weight);
}

// Answers what stands in the node's place then.
int ColorTree::Prune(int at, int parent_level, std::uint64_t limit) {
    Node& node = At(at);
    if (node.weight > limit) return at;
    if (node.first_child != kNone) return PruneInner(at, parent_level, limit);
    if (node.weight == 0) node.weight = node.pixels << (2 * std::max(0, parent_level));
    if (node.weight > limit || leaves_ <= wanted_) return at;
    --leaves_;
    return kNone;
}

int ColorTree::PruneInner(int at, int parent_level, std::uint64_t limit) {
    Node& node = At(at);
    int child = node.first_child;
    node.first_child = kNone;
    node.weight = 0;
    int last = kNone;
    while (child != kNone) {
        const int next = At(child).next;
        const int left = Prune(child, node.level, limit);
        child = next;
        if (left == kNone) continue;
        At(left).next = kNone;
        (last == kNone ? node.first_child : At(last).next) = left;
        last = left;
        node.weight = node.weight == 0 ? At(left).weight : std::min(node.weight, At(left).weight);
    }
    if (node.first_child != last) return at;
    if (last != kNone && At(last).first_child != kNone) return last;
    // Nothing but one leaf is left, or not even that: the cube takes its place.
    if (last == kNone) ++leaves_;
    node.first_child = kNone;
    node.weight = node.pixels << (2 * std::max(0, parent_level));
    return at;
}

std::vector<PaletteColor> ColorTree::GetColors() const {
    std::vector<PaletteColor> colors;
    std::vector<int> waiting{root_};
    while (!waiting.empty()) {
        const int at = waiting.back();
        waiting.pop_back();
        if (at == kNone) continue;
        const Node& node = At(at);
        waiting.push_back(node.next);
        if (node.first_child != kNone) {
            waiting.push_back(node.first_child);
            continue;
        }
        const auto mean = [&node](std::size_t channel) {
            return static_cast<std::uint8_t>(node.sums[channel] / node.pixels);
        };
        colors.push_back({mean(0), mean(1), mean(2)});
    }
    return colors;
}
