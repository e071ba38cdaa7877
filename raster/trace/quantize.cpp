#include "raster/trace/quantize.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <limits>
#include <numeric>

#include "raster/trace/color_tree.h"

namespace {

int Distance(PaletteColor a, PaletteColor b) {
    const int red = a.red - b.red, green = a.green - b.green, blue = a.blue - b.blue;
    return red * red + green * green + blue * blue;
}

std::uint8_t FindNearest(const std::vector<PaletteColor>& palette, PaletteColor color) {
    std::size_t nearest = 0;
    int least = std::numeric_limits<int>::max();
    for (std::size_t i = 0; i < palette.size(); ++i) {
        const int distance = Distance(palette[i], color);
        if (distance >= least) continue;
        least = distance;
        nearest = i;
    }
    return static_cast<std::uint8_t>(nearest);
}

// JPEG files keep the light of an edge, but blur its hue.
bool AreEquallyLight(PaletteColor a, PaletteColor b) {
    const int difference =
        299 * (a.red - b.red) + 587 * (a.green - b.green) + 114 * (a.blue - b.blue);
    return std::abs(difference) < 6'000;
}

// Takes away the small pieces of each colour beside the one that it is `like`, and blurred edges of
// that one. They get the nearest colour around them: a thin line's own darker shade, where there is
// one. Other large pieces keep theirs, and so do those apart from it: the letters of a word stay
// alike.
void DropSpecks(QuantizedImage& image, std::size_t width, const std::vector<std::uint8_t>& like) {
    constexpr std::size_t kLargestSpeck = 35;
    std::vector<std::uint8_t>& index = image.index;
    std::vector<bool> known(index.size());
    std::vector<std::size_t> piece;
    for (std::size_t start = 0; start < index.size(); ++start) {
        const std::uint8_t color = index[start];
        if (known[start] || like[color] == color) continue;
        known[start] = true;
        piece.assign(1, start);
        std::size_t around = 0, alike = 0;
        std::uint8_t nearest = like[color];
        const auto distance_to = [&](std::uint8_t other) {
            return Distance(image.palette[other], image.palette[color]);
        };
        for (std::size_t i = 0; i < piece.size(); ++i) {
            for (const std::size_t row : {piece[i] - width, piece[i], piece[i] + width}) {
                for (const std::size_t pixel : {row - 1, row, row + 1}) {
                    if (pixel >= index.size()) continue;
                    const std::uint8_t beside = index[pixel];
                    if (beside != color) {
                        ++around;
                        alike += beside == like[color];
                        if (distance_to(beside) < distance_to(nearest)) nearest = beside;
                    } else if (!known[pixel]) {
                        known[pixel] = true;
                        piece.push_back(pixel);
                    }
                }
            }
        }
        const bool is_edge = alike * 5 < around * 4 &&
                             AreEquallyLight(image.palette[color], image.palette[like[color]]);
        if (alike * 4 < around || (piece.size() > kLargestSpeck && !is_edge)) continue;
        for (const std::size_t pixel : piece) index[pixel] = nearest;
    }
}

// JPEG files surround a flat colour with other shades of it. As colours of their own they would
// become specks, and holes in the colour itself. What covers an area is no shade, however pale, nor
// is a thin line: one colour comes again and again in it. `most_alike` has the pixels of that one.
// In a JPEG file a line has many shades, too, but is longer than a speck.
void DropShades(QuantizedImage& image, std::size_t width,
                const std::vector<std::uint64_t>& most_alike) {
    const std::vector<PaletteColor> palette = image.palette;
    std::vector<std::uint64_t> pixels(palette.size()), at_edges(palette.size());
    for (std::size_t pixel = width; pixel < image.index.size(); ++pixel) {
        const std::uint8_t color = image.index[pixel];
        ++pixels[color];
        if (color != image.index[pixel - 1] || color != image.index[pixel - width])
            ++at_edges[color];
    }
    std::vector<bool> stays(palette.size());
    // The nearest of the more frequent colours that stay, or the colour itself if it is a shade of
    // none. How near that must be depends on whether one colour comes again and again in it.
    const auto belongs_to = [&](std::size_t color, int near_same, int near_many) {
        std::size_t found = color;
        if (at_edges[color] * 2 <= pixels[color]) return found;
        const int near = most_alike[color] * 10 > pixels[color] ? near_same : near_many;
        int least = near * near;
        for (std::size_t other = 0; other < palette.size(); ++other) {
            const int distance = Distance(palette[other], palette[color]);
            if (!stays[other] || pixels[other] <= pixels[color] || distance >= least) continue;
            least = distance;
            found = other;
        }
        return found;
    };
    // The most frequent first: a shade of a shade may be far from all that stays.
    std::vector<std::size_t> by_pixels(palette.size());
    std::iota(by_pixels.begin(), by_pixels.end(), std::size_t{0});
    std::ranges::sort(by_pixels, std::ranges::greater{},
                      [&](std::size_t color) { return pixels[color]; });
    for (const std::size_t color : by_pixels) stays[color] = belongs_to(color, 15, 25) == color;
    image.palette.clear();
    for (std::size_t color = 0; color < palette.size(); ++color)
        if (stays[color]) image.palette.push_back(palette[color]);
    std::vector<std::uint8_t> becomes, like(image.palette.size());
    for (const PaletteColor color : palette) becomes.push_back(FindNearest(image.palette, color));
    for (std::uint8_t& color : image.index) color = becomes[color];
    for (std::size_t color = 0; color < palette.size(); ++color)
        if (stays[color]) like[becomes[color]] = becomes[belongs_to(color, 0, 40)];
    DropSpecks(image, width, like);
}

}  // namespace

QuantizedImage QuantizeColors(const CRV_Image& image, int max_colors) {
    if (image.IsEmpty()) return {};
    constexpr int kMostColors = 255;
    const int bytes = image.BytesPerPixel();
    const std::size_t count = image.pixels.size() / static_cast<std::size_t>(bytes);
    const auto place_of = [&](std::size_t pixel) {
        return ColorPlace(
            VisibleColor(image.pixels.data() + pixel * static_cast<std::size_t>(bytes), bytes));
    };
    std::vector<std::uint32_t> pixels(kColorPlaces);
    for (std::size_t pixel = 0; pixel < count; ++pixel) ++pixels[place_of(pixel)];

    std::vector<ColorCount> colors;
    for (std::uint32_t place = 0; place < kColorPlaces; ++place)
        if (pixels[place] != 0) colors.push_back({place, pixels[place]});

    ColorTree tree(colors);
    tree.Reduce(std::clamp(max_colors, 1, kMostColors));
    QuantizedImage result{.palette = tree.GetColors(), .index = std::vector<std::uint8_t>(count)};
    std::ranges::stable_sort(result.palette, [](const PaletteColor& a, const PaletteColor& b) {
        return a.Brightness() < b.Brightness();
    });

    // From here on, which colour of the palette each one gets.
    std::vector<std::uint64_t> most_alike(result.palette.size());
    for (const ColorCount& color : colors) {
        const std::uint8_t nearest = FindNearest(result.palette, ColorAt(color.place));
        most_alike[nearest] = std::max<std::uint64_t>(most_alike[nearest], color.pixels);
        pixels[color.place] = nearest;
    }
    for (std::size_t pixel = 0; pixel < count; ++pixel)
        result.index[pixel] = static_cast<std::uint8_t>(pixels[place_of(pixel)]);
    DropShades(result, static_cast<std::size_t>(image.width), most_alike);
    return result;
}
