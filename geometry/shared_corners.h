#pragma once

#include <polyclipping/clipper.hpp>

// Polygons that touch along a side have their corners a little beside it, since the clipping
// library counts in whole numbers, and a slit would stay between them. This makes every corner that
// lies that near to a side a corner of that side, too.
void AddSharedCorners(ClipperLib::Paths& polygons, ClipperLib::Paths& others);
