/*
 * Does arithmetic on whole-pixel rectangles and wraps a cairo region that collects them.
 * Rectangles here are stored by their edges, cairo's by corner and size, so each passes through
 * ToCairo or FromCairo on its way in or out. PixelsAround turns fractional places, or inches by
 * way of a MatView, into rectangles that can be added to a region.
 */
#include "workspace/mat/pixel_rects.h"

#include <algorithm>
#include <cmath>

#include "workspace/mat/mat_view.h"

namespace {

int ToPixel(double place) {
    constexpr double kMost = 1e8;
    // Converting a double beyond the range of int is undefined, so it is limited first. At 1e8 the
    // width between two extremes, 2e8, still fits an int.
    return static_cast<int>(std::clamp(place, -kMost, kMost));
}

cairo_rectangle_int_t ToCairo(const CRV_IntRect& rect) {
    // A rectangle with crossed edges gets size zero instead of a negative one.
    return {rect.left, rect.top, std::max(0, rect.Width()), std::max(0, rect.Height())};
}

CRV_IntRect FromCairo(const cairo_rectangle_int_t& rect) {
    return {rect.x, rect.y, rect.x + rect.width, rect.y + rect.height};
}

}  // namespace

PixelRegion::PixelRegion() : region_(cairo_region_create()) {}

PixelRegion::PixelRegion(const CRV_IntRect& rect) : PixelRegion() {
    Add(rect);
}

// Hands all boxes to cairo in one call; they may overlap, and no boxes give an empty region.
PixelRegion::PixelRegion(const std::vector<CRV_IntRect>& rects) {
    std::vector<cairo_rectangle_int_t> boxes(rects.size());
    std::ranges::transform(rects, boxes.begin(), ToCairo);
    region_.reset(cairo_region_create_rectangles(boxes.data(), static_cast<int>(boxes.size())));
}

void PixelRegion::Add(const CRV_IntRect& rect) {
    const cairo_rectangle_int_t box = ToCairo(rect);
    if (!IsEmptyRect(rect)) cairo_region_union_rectangle(region_.get(), &box);
}

void PixelRegion::Add(const PixelRegion& other) {
    cairo_region_union(region_.get(), other.region_.get());
}

void PixelRegion::KeepWithin(const CRV_IntRect& rect) {
    // An empty rectangle has size zero here and so leaves nothing of the region.
    const cairo_rectangle_int_t box = ToCairo(rect);
    cairo_region_intersect_rectangle(region_.get(), &box);
}

void PixelRegion::MoveBy(int dx, int dy) {
    cairo_region_translate(region_.get(), dx, dy);
}

bool PixelRegion::IsEmpty() const {
    return cairo_region_is_empty(region_.get());
}

bool PixelRegion::Touches(const CRV_IntRect& rect) const {
    const cairo_rectangle_int_t box = ToCairo(rect);
    // Partial overlap counts as touching, too; only a rectangle wholly outside gives false.
    return !IsEmptyRect(rect) &&
           cairo_region_contains_rectangle(region_.get(), &box) != CAIRO_REGION_OVERLAP_OUT;
}

std::vector<CRV_IntRect> PixelRegion::GetRects() const {
    std::vector<CRV_IntRect> rects;
    const int count = cairo_region_num_rectangles(region_.get());
    for (int i = 0; i < count; ++i) {
        cairo_rectangle_int_t box;
        cairo_region_get_rectangle(region_.get(), i, &box);
        rects.push_back(FromCairo(box));
    }
    return rects;
}

CRV_IntRect PixelRegion::GetBounds() const {
    cairo_rectangle_int_t box;
    cairo_region_get_extents(region_.get(), &box);
    return FromCairo(box);
}

CRV_IntRect IntersectionOf(const CRV_IntRect& a, const CRV_IntRect& b) {
    const CRV_IntRect common{std::max(a.left, b.left), std::max(a.top, b.top),
                             std::min(a.right, b.right), std::min(a.bottom, b.bottom)};
    // Rectangles that don't meet all give the same value, not one with crossed edges, so results
    // can be compared.
    return IsEmptyRect(common) ? CRV_IntRect{} : common;
}

CRV_IntRect MovedBy(const CRV_IntRect& rect, int dx, int dy) {
    return {rect.left + dx, rect.top + dy, rect.right + dx, rect.bottom + dy};
}

CRV_IntRect PixelsAround(const CRV_Bounds& pixels, double margin) {
    // Corners may come in either order. Rounding goes outward: from 10.2 to 14.6 with a margin of
    // 1 gives 9.2 and 15.6, thus 9 to 16.
    return {ToPixel(std::floor(std::min(pixels.min_x, pixels.max_x) - margin)),
            ToPixel(std::floor(std::min(pixels.min_y, pixels.max_y) - margin)),
            ToPixel(std::ceil(std::max(pixels.min_x, pixels.max_x) + margin)),
            ToPixel(std::ceil(std::max(pixels.min_y, pixels.max_y) + margin))};
}

CRV_IntRect PixelsAround(const MatView& view, const CRV_Bounds& inches, double margin) {
    const CRV_Point from = view.ToWindow(inches.min_x, inches.min_y);
    const CRV_Point to = view.ToWindow(inches.max_x, inches.max_y);
    // The margin is added after the conversion, so it is in pixels and doesn't grow with the zoom.
    return PixelsAround({from.x, from.y, to.x, to.y}, margin);
}
