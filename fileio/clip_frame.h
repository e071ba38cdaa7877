#pragma once

#include <limits>
#include <optional>

#include "foundation/point.h"

struct PaintedThing;

// What all clips around a thing leave of the page, as a box. A map often goes on far beyond it.
class ClipFrame {
public:
    void Narrow(const CRV_Bounds& box);
    // False for what lies wholly beside it, also for an area that touches it, as the next tile of
    // a pattern does, or covers no more than a hair of it.
    [[nodiscard]] bool Shows(const PaintedThing& thing) const;
    // The same for a picture, in internal units.
    [[nodiscard]] bool Shows(const CRV_Bounds& picture) const;

private:
    // All but a hair's breadth along its edge. None where clips only touch each other.
    [[nodiscard]] std::optional<CRV_Bounds> Inside(double point) const;

    static constexpr double kFar = std::numeric_limits<double>::infinity();

    CRV_Bounds box_{-kFar, -kFar, kFar, kFar};
};
