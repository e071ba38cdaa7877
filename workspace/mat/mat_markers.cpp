/*
 * Draws two marks on a mat: one for the side that is fed in, one for the corner where counting
 * starts. DrawMatMarkers picks a pair of functions from a table and sets a colour before each, as
 * the functions themselves draw in whatever colour is current. Their coordinates are those of the
 * mat's body and cutting area, so the caller must already have shifted the surface for scrolling.
 */
#include "workspace/mat/mat_markers.h"

#include "document/object/object_defaults.h"
#include "workspace/mat/mat_drawing.h"
#include "workspace/mat/mat_picture.h"

namespace {

// A triangle that points to the side which goes in first. On a turned mat that side is the left.
void DrawFeedTriangle(const CRV_DrawSurface& surface, const MarkedMat& mat, double place,
                      double half_base) {
    // `place` is the triangle's middle along the edge, x when upright and y when turned. Across
    // the edge it lies around the middle of the margin: upright at zoom 1, the tip is 12 pixels
    // above that middle and the base 4 below, and both distances grow with the zoom.
    const double z = mat.zoom;
    if (mat.portrait) {
        const double g = mat.body.top + mat.margin / 2;
        FillPolygon(
            surface,
            {{place, g - 12 * z}, {place - half_base, g + 4 * z}, {place + half_base, g + 4 * z}});
    } else {
        const double g = mat.body.left + mat.margin / 2;
        FillPolygon(
            surface,
            {{g - 8 * z, place}, {g + 8 * z, place + half_base}, {g + 8 * z, place - half_base}});
    }
}

// Fills the corner of the cutting area where the machine counts from.
void DrawOrigin(const CRV_DrawSurface& surface, const MarkedMat& mat, double leg) {
    // Both legs run from the corner into the cutting area, hence the signs. With the left side at
    // 20, the bottom at 300 and a leg of 15, the points are (20, 300), (35, 300) and (20, 285).
    const double x = mat.origin.right ? mat.area.right : mat.area.left;
    const double y = mat.origin.bottom ? mat.area.bottom : mat.area.top;
    FillPolygon(surface, {{x, y},
                          {x + (mat.origin.right ? -leg : leg), y},
                          {x, y + (mat.origin.bottom ? -leg : leg)}});
}

CRV_IntPoint MiddleOf(const CRV_IntRect& rect) {
    return {rect.left + rect.Width() / 2, rect.top + rect.Height() / 2};
}

void DrawMiddleFeedTriangle(const CRV_DrawSurface& surface, const MarkedMat& mat) {
    const CRV_IntPoint middle = MiddleOf(mat.body);
    // The triangle stands halfway along the edge, which runs across when the mat is upright and
    // down when it is turned.
    DrawFeedTriangle(surface, mat, mat.portrait ? middle.x : middle.y,
                     mat.zoom * InternalUnitsPerInch / 2);
}

void DrawStandardOrigin(const CRV_DrawSurface& surface, const MarkedMat& mat) {
    DrawOrigin(surface, mat, mat.zoom * InternalUnitsPerInch / 2);
}

void DrawThirtyOrigin(const CRV_DrawSurface& surface, const MarkedMat& mat) {
    DrawOrigin(surface, mat, 15 * mat.zoom);
}

void DrawPazzlesFeed(const CRV_DrawSurface& surface, const MarkedMat& mat) {
    const int from = mat.portrait ? mat.body.left : mat.body.top;
    const int to = mat.portrait ? mat.body.right : mat.body.bottom;
    // Measured from both ends, so that a remainder falls in the middle and the marks stay
    // symmetric: from 20 to 321 a third is 100, and the triangles stand at 120 and 221.
    const int third = (to - from) / 3;
    for (const int place : {from + third, to - third})
        DrawFeedTriangle(surface, mat, place, 8 * mat.zoom);
}

void DrawPazzlesOrigin(const CRV_DrawSurface& surface, const MarkedMat& mat) {
    DrawOrigin(surface, mat, 12 * mat.zoom);
}

void DrawSilhouetteFeed(const CRV_DrawSurface& surface, const MarkedMat& mat) {
    const CRV_IntPoint middle = MiddleOf(mat.body);
    const double z = mat.zoom;
    if (mat.portrait) {
        // An arrow with its tip up: the head is 60 wide and 8 high, the stem 30 wide, all times
        // the zoom. The head's right end lies one margin to the right of the middle; with a middle
        // of 300, a margin of 20 and zoom 1 the tip is at 290 and the head spans 260 to 320. The
        // distance of 4 from the body's edge doesn't grow with the zoom.
        const double x = middle.x - 30 * z + mat.margin, y = mat.body.top + 4;
        FillPolygon(surface, {{x, y},
                              {x + 30 * z, y + 8 * z},
                              {x + 15 * z, y + 8 * z},
                              {x + 15 * z, y + 16 * z},
                              {x - 15 * z, y + 16 * z},
                              {x - 15 * z, y + 8 * z},
                              {x - 30 * z, y + 8 * z}});
    } else {
        // The same arrow after a quarter turn to the left, so an offset of (30, 8) becomes (8,
        // -30). Here the head's upper end lies one margin above the middle.
        const double x = mat.body.left + 6, y = middle.y + 30 * z - mat.margin;
        FillPolygon(surface, {{x, y},
                              {x + 8 * z, y - 30 * z},
                              {x + 8 * z, y - 15 * z},
                              {x + 16 * z, y - 15 * z},
                              {x + 16 * z, y + 15 * z},
                              {x + 8 * z, y + 15 * z},
                              {x + 8 * z, y + 30 * z}});
    }
}

// A small arrowhead outside a corner of the cutting area.
void AddArrowhead(cairo_t* cairo, double x, double y, int side_x, int side_y) {
    // The sides are 1 or -1 and say which way the head spreads from its tip at the corner. From
    // (50, 50) with -1 and -1, the other points are (40, 45) and (45, 40). The size is in fixed
    // pixels, and the caller decides whether the path is filled or stroked.
    cairo_new_path(cairo);
    cairo_move_to(cairo, x, y);
    cairo_line_to(cairo, x + 10 * side_x, y + 5 * side_y);
    cairo_line_to(cairo, x + 5 * side_x, y + 10 * side_y);
    cairo_close_path(cairo);
}

void DrawSilhouetteOrigin(const CRV_DrawSurface& surface, const MarkedMat& mat) {
    cairo_t* const cairo = surface.Cairo();
    // The corners follow from the mat's orientation alone; `mat.origin` has no say here. The
    // filled head and the hollow one stand at the two ends of the same side, the top of an upright
    // mat or the left of a turned one.
    if (mat.portrait)
        AddArrowhead(cairo, mat.area.left, mat.area.top, -1, -1);
    else
        AddArrowhead(cairo, mat.area.left, mat.area.bottom, -1, 1);
    cairo_fill(cairo);
    if (mat.portrait)
        AddArrowhead(cairo, mat.area.right, mat.area.top, 1, -1);
    else
        AddArrowhead(cairo, mat.area.left, mat.area.top, -1, -1);
    // The hollow head takes the line width that the caller has set.
    cairo_stroke(cairo);
}

struct MarkerDrawing {
    void (*feed)(const CRV_DrawSurface&, const MarkedMat&);
    void (*origin)(const CRV_DrawSurface&, const MarkedMat&);
};

// By MatMarkers.
constexpr MarkerDrawing kDrawings[] = {
    {DrawMiddleFeedTriangle, DrawStandardOrigin},
    {DrawMiddleFeedTriangle, DrawThirtyOrigin},
    {DrawPazzlesFeed, DrawPazzlesOrigin},
    {DrawSilhouetteFeed, DrawSilhouetteOrigin},
};

}  // namespace

void DrawMatMarkers(const CRV_DrawSurface& surface, MatMarkers markers, const MarkedMat& mat,
                    const MatColors& colors) {
    // The value is used as an index without a check, so a new kind of marks needs its own row, at
    // the same position as in the enum.
    const MarkerDrawing& drawing = kDrawings[static_cast<int>(markers)];
    DrawSurfaceSetColor(surface, colors.feed);
    drawing.feed(surface, mat);
    DrawSurfaceSetColor(surface, colors.origin);
    drawing.origin(surface, mat);
}
