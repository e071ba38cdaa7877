#include "fileio/clip_frame.h"

#include <algorithm>

#include "fileio/painted_thing.h"
#include "foundation/box_index.h"

namespace {

constexpr double kPointsPerInch = 72;

// Programs also write lines as narrow areas.
bool IsLine(const CRV_Bounds& box, double width) {
    const auto [narrow, length] = std::minmax({box.Width(), box.Height()});
    return narrow <= std::min(width, length / 4);
}

}  // namespace

void ClipFrame::Narrow(const CRV_Bounds& box) {
    box_ = {std::max(box_.min_x, box.min_x), std::max(box_.min_y, box.min_y),
            std::min(box_.max_x, box.max_x), std::min(box_.max_y, box.max_y)};
}

bool ClipFrame::Shows(const PaintedThing& thing) const {
    const double point = thing.inch / kPointsPerInch;
    if (thing.fill && !thing.stroke && !IsLine(thing.path.Bounds(), point)) {
        const std::optional<CRV_Bounds> inside = Inside(point);
        return inside && thing.path.Reaches(*inside, true);
    }
    // Frames of pages come in rounded numbers, and half of a line on their edge shows. Its sharp
    // corners may reach farther.
    constexpr double kMiterLimit = 4;
    const double reach =
        thing.stroke ? std::max(point, thing.stroke_width / 2 * kMiterLimit) : point;
    return thing.path.Reaches(BoundsGrown(box_, reach), thing.fill.has_value());
}

bool ClipFrame::Shows(const CRV_Bounds& picture) const {
    const std::optional<CRV_Bounds> inside = Inside(InternalUnitsPerInch / kPointsPerInch);
    return inside && BoundsTouchBounds(picture, *inside);
}

std::optional<CRV_Bounds> ClipFrame::Inside(double point) const {
    // Icons and strips of gradients can be tiny.
    const double hair = std::min({point / 10, box_.Width() / 100, box_.Height() / 100});
    if (hair <= 0) return {};
    return BoundsGrown(box_, -hair);
}
