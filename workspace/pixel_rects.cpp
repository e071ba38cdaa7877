/*
 * Does the rectangle arithmetic behind partial repainting: collects changed places, joins and cuts
 * them, and turns areas with fractions into whole pixels. Rectangles take in their left and top
 * edges but not the right and bottom ones, so neighbours that share an edge do not overlap.
 */
#include "workspace/pixel_rects.h"

#include <algorithm>
#include <cmath>

#include "workspace/mat_view.h"

namespace {

// Clamped first, because converting a double outside the range of int is undefined. The cast drops
// fractions towards zero, so the callers round beforehand.
int ToPixel(double place) {
    constexpr double kMost = 1e8;
    return static_cast<int>(std::clamp(place, -kMost, kMost));
}

bool Overlaps(const CRV_IntRect& a, const CRV_IntRect& b) {
    return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

}  // namespace

void AddPixelRect(PixelRects& rects, const CRV_IntRect& rect) {
    if (IsEmptyRect(rect)) return;
    constexpr std::size_t kMost = 32;
    rects.push_back(rect);
    // The 33rd rectangle turns the list into a single one that surrounds them all.
    if (rects.size() <= kMost) return;
    CRV_IntRect all;
    for (const CRV_IntRect& one : rects) all = UnionOf(all, one);
    rects.assign(1, all);
}

void AddPixelRects(PixelRects& rects, const PixelRects& more) {
    for (const CRV_IntRect& rect : more) AddPixelRect(rects, rect);
}

bool TouchesAny(const PixelRects& rects, const CRV_IntRect& rect) {
    return std::ranges::any_of(rects, [&](const CRV_IntRect& one) { return Overlaps(one, rect); });
}

CRV_IntRect UnionOf(const CRV_IntRect& a, const CRV_IntRect& b) {
    if (IsEmptyRect(a)) return b;
    if (IsEmptyRect(b)) return a;
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
            std::max(a.bottom, b.bottom)};
}

CRV_IntRect IntersectionOf(const CRV_IntRect& a, const CRV_IntRect& b) {
    const CRV_IntRect common{std::max(a.left, b.left), std::max(a.top, b.top),
                             std::min(a.right, b.right), std::min(a.bottom, b.bottom)};
    // Rectangles that do not meet all give the same empty result, so two boxes that lie outside
    // the picture compare as equal.
    return IsEmptyRect(common) ? CRV_IntRect{} : common;
}

// Rounds outwards: 3.2 to 7.5 with a margin of 1 becomes 2 to 9. The corners may come in either
// order.
CRV_IntRect PixelsAround(const CRV_Bounds& pixels, double margin) {
    return {ToPixel(std::floor(std::min(pixels.min_x, pixels.max_x) - margin)),
            ToPixel(std::floor(std::min(pixels.min_y, pixels.max_y) - margin)),
            ToPixel(std::ceil(std::max(pixels.min_x, pixels.max_x) + margin)),
            ToPixel(std::ceil(std::max(pixels.min_y, pixels.max_y) + margin))};
}

CRV_IntRect PixelsAround(const MatView& view, const CRV_Bounds& inches, double margin) {
    const CRV_Point from = view.ToWindow(inches.min_x, inches.min_y);
    const CRV_Point to = view.ToWindow(inches.max_x, inches.max_y);
    return PixelsAround({from.x, from.y, to.x, to.y}, margin);
}
