#pragma once

#include <vector>

#include "foundation/point.h"

class MatView;

// Places of the mat's window that must be painted again, in whole pixels.
using PixelRects = std::vector<CRV_IntRect>;

// Makes one large rectangle of many: painting looks at each of them for every object.
void AddPixelRect(PixelRects& rects, const CRV_IntRect& rect);
void AddPixelRects(PixelRects& rects, const PixelRects& more);
[[nodiscard]] bool TouchesAny(const PixelRects& rects, const CRV_IntRect& rect);

[[nodiscard]] inline bool IsEmptyRect(const CRV_IntRect& rect) {
    return rect.left >= rect.right || rect.top >= rect.bottom;
}
[[nodiscard]] CRV_IntRect UnionOf(const CRV_IntRect& a, const CRV_IntRect& b);
[[nodiscard]] CRV_IntRect IntersectionOf(const CRV_IntRect& a, const CRV_IntRect& b);
// The pixels that the area touches, with some more around them.
[[nodiscard]] CRV_IntRect PixelsAround(const CRV_Bounds& pixels, double margin);
// The same for a part of the mat, in inches.
[[nodiscard]] CRV_IntRect PixelsAround(const MatView& view, const CRV_Bounds& inches,
                                       double margin);
