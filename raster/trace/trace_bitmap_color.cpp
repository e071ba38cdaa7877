#include "raster/trace/trace_bitmap_color.h"

#include <algorithm>
#include <utility>

#include "raster/trace/quantize.h"

bool CRV_TraceBitmapColor::Trace(const CRV_Image& image, const TraceSettings& settings) {
    const QuantizedImage colors = QuantizeColors(image, settings.maxColors);
    if (colors.palette.empty()) return false;
    TraceMask mask(image.width, image.height);
    std::vector<TraceColorLayer> traced;
    for (int layer = 0; layer < static_cast<int>(colors.palette.size()); ++layer) {
        // All specks of a colour may have gone to another one.
        if (std::ranges::find(colors.index, layer) == colors.index.end()) continue;
        for (int y = 0; y < image.height; ++y) {
            const std::uint8_t* const row = colors.index.data() + std::ptrdiff_t{y} * image.width;
            mask.AddToRow(y, [row, layer](int x) { return row[x] == layer; });
        }
        std::optional<std::vector<TracedCurve>> curves = mask.Trace(settings);
        if (!curves) return false;
        // Specks alone make no layer.
        if (!curves->empty())
            traced.push_back({colors.palette[static_cast<std::size_t>(layer)], std::move(*curves)});
    }
    if (traced.size() > 1) traced.pop_back();
    layers = std::move(traced);
    return true;
}
