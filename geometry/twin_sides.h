#pragma once

#include <cstddef>
#include <polyclipping/clipper.hpp>

// Where one shape was cut along the edge of another, thousands of short sides lie on each other.
// The clipping library first makes an outline on both sides of each, and then joins the two, which
// takes seconds. These polygons enclose the same without such sides. They may cross and touch.

[[nodiscard]] std::size_t CountTwinSides(const ClipperLib::Paths& polygons);

// By the even-odd rule.
[[nodiscard]] ClipperLib::Paths WithoutTwinSides(const ClipperLib::Paths& polygons);

// By the number of times that they go around each place: two sides only go when they run in
// opposite directions.
[[nodiscard]] ClipperLib::Paths WithoutOppositeTwins(const ClipperLib::Paths& polygons);
