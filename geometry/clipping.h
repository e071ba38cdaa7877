#pragma once

#include <polyclipping/clipper.hpp>

#include "foundation/point.h"

// The clipping library counts in hundredths of an internal unit.
inline constexpr double kClipperFactor = 100;

[[nodiscard]] inline CRV_Point MatPlaceOf(const ClipperLib::IntPoint& point) {
    return {static_cast<double>(point.X) / kClipperFactor,
            static_cast<double>(point.Y) / kClipperFactor};
}

[[nodiscard]] double LengthAround(const ClipperLib::Path& polygon);

// What the library makes of two lists of polygons.
[[nodiscard]] ClipperLib::Paths ClipPolygons(ClipperLib::ClipType type,
                                             const ClipperLib::Paths& subject,
                                             const ClipperLib::Paths& clip,
                                             ClipperLib::PolyFillType fill);
