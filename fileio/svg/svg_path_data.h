#pragma once

#include <string_view>

class DrawnOutline;

// The "d" of a path, as far as it can be understood.
void DrawSvgPath(std::string_view data, DrawnOutline& outline);
// The corners of a polyline.
void DrawSvgPoints(std::string_view points, DrawnOutline& outline);
