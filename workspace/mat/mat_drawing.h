#pragma once

#include <cmath>
#include <initializer_list>
#include <string>

#include "foundation/draw_surface.h"

// Lines, letters and marks of the pictures of mats and rulers.

// A line of one pixel is crisp when it runs through the pixels' middle.
[[nodiscard]] inline double Crisp(double place) {
    return std::trunc(place) + 0.5;
}
[[nodiscard]] inline CRV_IntRect Shrunk(const CRV_IntRect& rect, int x, int y) {
    return {rect.left + x, rect.top + y, rect.right - x, rect.bottom - y};
}

// Adds a line to the path; nothing is drawn yet.
void AddLine(cairo_t* cairo, double x1, double y1, double x2, double y2);
// Two pixels on, two off.
void StrokeDashed(cairo_t* cairo);
void FillPolygon(const CRV_DrawSurface& surface, std::initializer_list<CRV_Point> points);

void SelectMatFont(const CRV_DrawSurface& surface, int size);
[[nodiscard]] double MatTextWidth(const CRV_DrawSurface& surface, const std::string& text);
// The letters stand on the line y.
void ShowMatText(const CRV_DrawSurface& surface, const std::string& text, double x, double y);
void ShowMatNumber(const CRV_DrawSurface& surface, int number, double centre, double y);
