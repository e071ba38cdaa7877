#include "raster/trace/quantize.h"

#include <algorithm>
#include <limits>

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
    for (const ColorCount& color : colors)
        pixels[color.place] = FindNearest(result.palette, ColorAt(color.place));
    for (std::size_t pixel = 0; pixel < count; ++pixel)
        result.index[pixel] = static_cast<std::uint8_t>(pixels[place_of(pixel)]);
    return result;
}
