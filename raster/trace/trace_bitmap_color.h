#pragma once

#include <cstdint>
#include <vector>

#include "raster/trace/trace_bitmap.h"
#include "raster/trace/visible_color.h"

// What a picture has of one colour and all darker ones.
struct TraceColorLayer {
    PaletteColor color;
    std::vector<TracedCurve> curves;
};

// A picture in a few colours, each as outlines. Drawn from the last layer to the first they are the
// picture again, but for its background: the lightest of several layers is left out.
class CRV_TraceBitmapColor {
public:
    std::vector<TraceColorLayer> layers;  // from the darkest to the lightest

    // False, and nothing changed, for an empty picture.
    [[nodiscard]] bool Trace(const CRV_Image& image, const TraceSettings& settings);
};
