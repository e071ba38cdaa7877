#pragma once

#include <cstdint>

#include "foundation/point.h"

class CRV_VexoObject;
class MatView;

// What an object looks like on the mat, in short: the next repaint leaves out what looks the same.
struct DrawnLook {
    std::uint64_t digest = 0;
    CRV_Bounds bounds;       // around all that is drawn, internal units; turned when nothing is
    bool comparable = true;  // false for what changes in other ways too
};

[[nodiscard]] DrawnLook GetDrawnLook(const CRV_VexoObject& object);
// The pixels that it can touch; empty when nothing is drawn.
[[nodiscard]] CRV_IntRect PixelsOfLook(const DrawnLook& look, const MatView& view);
