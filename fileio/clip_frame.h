#pragma once

#include <limits>
#include <vector>

#include "foundation/point.h"

struct PaintedThing;

// What all clips around a thing leave of the page, as a box. A map often goes on far beyond it.
class ClipFrame {
public:
    // By a clip with these corners around it.
    void Narrow(std::vector<CRV_Point> corners);
    // False for what lies wholly beside it, also for an area that touches it, as the next tile of
    // a pattern does, or covers no more than a hair of it.
    [[nodiscard]] bool Shows(const PaintedThing& thing) const;
    // The same for a picture, in internal units.
    [[nodiscard]] bool Shows(const CRV_Bounds& picture) const;

private:
    static constexpr double kFar = std::numeric_limits<double>::infinity();

    CRV_Bounds box_{-kFar, -kFar, kFar, kFar};
    std::vector<CRV_Point> leaning_;  // corners of the last clip that doesn't stand upright
};
