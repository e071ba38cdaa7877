#include "fileio/clip_frame.h"

#include <algorithm>

#include "fileio/painted_thing.h"
#include "foundation/box_index.h"

void ClipFrame::Narrow(const CRV_Bounds& box) {
    box_ = {std::max(box_.min_x, box.min_x), std::max(box_.min_y, box.min_y),
            std::min(box_.max_x, box.max_x), std::min(box_.max_y, box.max_y)};
}

bool ClipFrame::Shows(const PaintedThing& thing) const {
    // Frames of pages come in rounded numbers, and half of a line on their edge shows. Its sharp
    // corners may reach farther.
    constexpr double kMiterLimit = 4;
    const double point = thing.inch / 72;
    const double reach =
        thing.stroke ? std::max(point, thing.stroke_width / 2 * kMiterLimit) : point;
    return thing.path.Reaches(BoundsGrown(box_, reach), thing.fill.has_value());
}

bool ClipFrame::Shows(const CRV_Bounds& box) const {
    return BoundsTouchBounds(box, box_);
}
