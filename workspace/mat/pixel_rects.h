#pragma once

#include <cairo.h>

#include <memory>
#include <vector>

#include "foundation/point.h"

class MatView;

// The places of the mat's window that must be painted again, in whole pixels.
class PixelRegion {
public:
    PixelRegion();
    explicit PixelRegion(const CRV_IntRect& rect);
    explicit PixelRegion(const std::vector<CRV_IntRect>& rects);

    void Add(const CRV_IntRect& rect);
    void Add(const PixelRegion& other);
    void KeepWithin(const CRV_IntRect& rect);
    void MoveBy(int dx, int dy);
    [[nodiscard]] bool IsEmpty() const;
    [[nodiscard]] bool Touches(const CRV_IntRect& rect) const;
    // They don't overlap.
    [[nodiscard]] std::vector<CRV_IntRect> GetRects() const;
    [[nodiscard]] CRV_IntRect GetBounds() const;

private:
    struct Release {
        void operator()(cairo_region_t* region) const { cairo_region_destroy(region); }
    };
    std::unique_ptr<cairo_region_t, Release> region_;
};

[[nodiscard]] inline bool IsEmptyRect(const CRV_IntRect& rect) {
    return rect.left >= rect.right || rect.top >= rect.bottom;
}
[[nodiscard]] CRV_IntRect IntersectionOf(const CRV_IntRect& a, const CRV_IntRect& b);
[[nodiscard]] CRV_IntRect MovedBy(const CRV_IntRect& rect, int dx, int dy);
// The pixels that the area touches, with some more around them.
[[nodiscard]] CRV_IntRect PixelsAround(const CRV_Bounds& pixels, double margin);
// The same for a part of the mat, in inches.
[[nodiscard]] CRV_IntRect PixelsAround(const MatView& view, const CRV_Bounds& inches,
                                       double margin);
