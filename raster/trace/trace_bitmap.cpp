#include "raster/trace/trace_bitmap.h"

#include <potracelib.h>

#include <algorithm>
#include <memory>
#include <utility>

#include "raster/trace/visible_color.h"

namespace {

struct FreePotrace {
    void operator()(potrace_param_t* settings) const { potrace_param_free(settings); }
    void operator()(potrace_state_t* result) const { potrace_state_free(result); }
};

// Points count from the bottom there.
TracedCurve TakeCurve(const potrace_path_t& path, int height) {
    const auto place = [height](const potrace_dpoint_t& point) {
        return CRV_Point{point.x, height - point.y};
    };
    TracedCurve curve;
    curve.hole = path.sign == '-';
    curve.pieces.reserve(static_cast<std::size_t>(path.curve.n));
    for (int i = 0; i < path.curve.n; ++i) {
        const potrace_dpoint_t* const points = path.curve.c[i];
        const bool corner = path.curve.tag[i] == POTRACE_CORNER;
        curve.pieces.push_back({.c0 = corner ? CRV_Point{} : place(points[0]),
                                .c1 = place(points[1]),
                                .end = place(points[2]),
                                .corner = corner});
    }
    return curve;
}

// Shapes lie in the holes of others as deep as the picture wants, so they wait in a list.
std::vector<TracedCurve> TakeCurves(const potrace_path_t* shapes, int height) {
    std::vector<TracedCurve> curves;
    std::vector<const potrace_path_t*> waiting{shapes};
    const auto take = [&](const potrace_path_t& path) {
        if (path.curve.n > 0) curves.push_back(TakeCurve(path, height));
    };
    while (!waiting.empty()) {
        const potrace_path_t* const shape = waiting.back();
        waiting.pop_back();
        if (shape == nullptr) continue;
        waiting.push_back(shape->sibling);
        take(*shape);
        const auto first = static_cast<std::ptrdiff_t>(waiting.size());
        for (const potrace_path_t* hole = shape->childlist; hole; hole = hole->sibling) {
            take(*hole);
            if (hole->childlist) waiting.push_back(hole->childlist);
        }
        std::reverse(waiting.begin() + first, waiting.end());
    }
    return curves;
}

}  // namespace

TraceMask::TraceMask(int width, int height)
    : width_(width),
      height_(height),
      row_words_(static_cast<std::size_t>((width + kBits - 1) / kBits)),
      words_(row_words_ * static_cast<std::size_t>(height)) {}

std::optional<std::vector<TracedCurve>> TraceMask::Trace(const TraceSettings& settings) const {
    const std::unique_ptr<potrace_param_t, FreePotrace> parameters(potrace_param_default());
    if (!parameters) return std::nullopt;
    parameters->turdsize = settings.turdSize;
    parameters->turnpolicy = POTRACE_TURNPOLICY_MINORITY;
    parameters->alphamax = settings.alphaMax;
    parameters->opticurve = settings.optiCurve;
    parameters->opttolerance = settings.optTolerance;

    // The library reads the map only.
    const potrace_bitmap_t bitmap{width_, height_, static_cast<int>(row_words_),
                                  const_cast<Word*>(words_.data())};
    const std::unique_ptr<potrace_state_t, FreePotrace> result(
        potrace_trace(parameters.get(), &bitmap));
    if (!result || result->status != POTRACE_STATUS_OK) return std::nullopt;
    return TakeCurves(result->plist, height_);
}

bool CRV_TraceBitmap::Trace(const CRV_Image& image, const TraceSettings& settings) {
    if (image.IsEmpty()) return false;
    constexpr double kWhite = 3 * 255;
    const double limit = kWhite * settings.threshold;
    const int bytes = image.BytesPerPixel();
    TraceMask mask(image.width, image.height);
    for (int y = 0; y < image.height; ++y) {
        const std::uint8_t* const row = image.Row(y);
        mask.AddToRow(y, [=](int x) {
            return VisibleColor(row + std::ptrdiff_t{x} * bytes, bytes).Brightness() <= limit;
        });
    }
    std::optional<std::vector<TracedCurve>> traced = mask.Trace(settings);
    if (!traced) return false;
    curves = std::move(*traced);
    return true;
}
