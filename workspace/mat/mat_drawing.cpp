/*
 * Small cairo helpers for lines, polygons and text. They draw with the colour, line width and font
 * that the surface has at that moment, so the caller sets those first.
 */
#include "workspace/mat/mat_drawing.h"

#include <array>

void AddLine(cairo_t* cairo, double x1, double y1, double x2, double y2) {
    cairo_move_to(cairo, x1, y1);
    cairo_line_to(cairo, x2, y2);
}

void StrokeDashed(cairo_t* cairo) {
    constexpr std::array<double, 2> kDash{2, 2};
    cairo_set_dash(cairo, kDash.data(), kDash.size(), 0);
    cairo_stroke(cairo);
    // The dash pattern stays in the context after a stroke, so it is taken away again for the
    // solid lines that follow.
    cairo_set_dash(cairo, nullptr, 0, 0);
}

void FillPolygon(const CRV_DrawSurface& surface, std::initializer_list<CRV_Point> points) {
    cairo_t* const cairo = surface.Cairo();
    cairo_new_path(cairo);
    for (const CRV_Point point : points) cairo_line_to(cairo, point.x, point.y);
    cairo_close_path(cairo);
    cairo_fill(cairo);
}

void SelectMatFont(const CRV_DrawSurface& surface, int size) {
    constexpr int kDotsPerInch = 96;
    DrawSurfaceSelectFont(surface, "Arial", -size, kDotsPerInch);
}

double MatTextWidth(const CRV_DrawSurface& surface, const std::string& text) {
    cairo_text_extents_t size;
    cairo_text_extents(surface.Cairo(), text.c_str(), &size);
    // The width of the visible letters, without blank space at either end; it depends on the font
    // selected now.
    return size.width;
}

void ShowMatText(const CRV_DrawSurface& surface, const std::string& text, double x, double y) {
    cairo_move_to(surface.Cairo(), x, y);
    cairo_show_text(surface.Cairo(), text.c_str());
}

void ShowMatNumber(const CRV_DrawSurface& surface, int number, double centre, double y) {
    const std::string text = std::to_string(number);
    // A number 14 pixels wide around 100 begins at 93.
    ShowMatText(surface, text, centre - MatTextWidth(surface, text) / 2, y);
}
