#pragma once

#include <cstddef>
#include <polyclipping/clipper.hpp>

// Sides that lie on another one, from the same corner to the same corner.
[[nodiscard]] std::size_t CountTwinSides(const ClipperLib::Paths& polygons);
// By the even-odd rule these polygons enclose the same without such sides. They may cross and
// touch.
[[nodiscard]] ClipperLib::Paths WithoutTwinSides(const ClipperLib::Paths& polygons);
