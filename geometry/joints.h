#pragma once

#include <polyclipping/clipper.hpp>

// Parts are laid edge to edge by numbers that were rounded to be shown, so that a slit stays
// between them, or a hair of the one that the other is taken from.
//
// Two rounded numbers miss by a thousandth of an inch each way, which is 0.14 beside a slanted
// side, and a little more where three parts meet. Gaps of 0.05 mm are meant.
inline constexpr double kWidestJoint = 0.17;  // internal units

// Polygons over the joints between the sides of two lists, as far as they are filled in
// what has been made of both, or are not.
[[nodiscard]] ClipperLib::Paths FindJoints(const ClipperLib::Paths& polygons,
                                           const ClipperLib::Paths& others,
                                           const ClipperLib::Paths& result, bool filled);

// A joint fills nearly the whole of its gap. Where much of one stays open beside it when all are
// closed, the gap is meant, and only a bit narrower there: removes such joints, and is false
// without any.
[[nodiscard]] bool RemoveJointsOfGaps(const ClipperLib::Paths& closed, ClipperLib::Paths& joints);
