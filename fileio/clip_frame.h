#pragma once

#include <limits>

#include "foundation/point.h"

struct PaintedThing;

// What all clips around a thing leave of the page, as a box. A map often goes on far beyond it.
class ClipFrame {
public:
    void Narrow(const CRV_Bounds& box);
    // False for what lies wholly beside it.
    [[nodiscard]] bool Shows(const PaintedThing& thing) const;
    [[nodiscard]] bool Shows(const CRV_Bounds& box) const;

private:
    static constexpr double kFar = std::numeric_limits<double>::infinity();

    CRV_Bounds box_{-kFar, -kFar, kFar, kFar};
};
