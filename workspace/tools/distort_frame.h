#pragma once

#include <array>

#include "foundation/matrix.h"
#include "foundation/point.h"

// The places of four pins: top left, top right, bottom right, bottom left.
using DistortPins = std::array<CRV_Point, 4>;

[[nodiscard]] DistortPins PinsAround(const CRV_Bounds& box);

// Takes each pin of `from` to its place in `to`, and keeps straight lines straight: a point (x, y)
// goes to ((m0 x + m3 y + m6) / w, (m1 x + m4 y + m7) / w) with w = m2 x + m5 y + m8. Both frames
// must be convex.
[[nodiscard]] CRV_Matrix3 MapBetweenPins(const DistortPins& from, const DistortPins& to);

// Whether the pins form a convex frame which is nowhere so thin, and at whose side what lies within
// `reach` isn't stretched so much, that it would be lost for good.
[[nodiscard]] bool MayStandThere(const DistortPins& pins, const DistortPins& from,
                                 const CRV_Bounds& reach);
