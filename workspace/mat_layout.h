#pragma once

#include "foundation/point.h"

// How the mat lies in its window: its sizes, how large it is shown and how far it is scrolled.
// Places on the mat are in inches from its top left corner, places in the window are pixels.
struct MatLayout {
    static constexpr int kGap = 36;             // around the mat
    static constexpr int kRulerThickness = 20;  // along the window's top and left side

    double zoom = 1.0;
    int scroll_x = 0, scroll_y = 0;
    int window_width = 0, window_height = 0;
    bool portrait = false;
    // Inches as the project stores them, before the mat is turned.
    double stored_width = 12, stored_height = 6;
    double stored_material_width = 12, stored_material_height = 6;

    // What Update works out from the values above.
    double width = 12, height = 6;
    double material_width = 12, material_height = 6;
    int whole_width = 12, whole_height = 6;  // inches that the rulers count
    int margin = 40, border = 12;            // pixels between the mat's edge and where it is cut
    int origin_x = 88, origin_y = 88;        // the mat's corner while nothing is scrolled
    CRV_IntRect extent;                      // of all that can be scrolled
    void Update();

    [[nodiscard]] double PixelsPerInch() const;
    [[nodiscard]] CRV_Point ToInches(CRV_Point pixel) const;
    [[nodiscard]] CRV_Point ToPixels(CRV_Point inches) const;
    // The whole pixels that the inches touch, with a margin around them.
    [[nodiscard]] CRV_IntRect ToPixelRect(const CRV_Bounds& inches, int margin) const;
    [[nodiscard]] CRV_IntRect WindowRect() const { return {0, 0, window_width, window_height}; }

    // The largest scroll positions.
    [[nodiscard]] CRV_IntPoint ScrollRange() const;
    // The zoom at which all of the mat shows.
    [[nodiscard]] double FitZoom() const;
    // Where new text starts unless the user has said where: a quarter into what shows of the mat.
    [[nodiscard]] CRV_Point InsertionPoint() const;
    [[nodiscard]] CRV_Point ViewCenter() const;
    [[nodiscard]] bool IsOnMat(CRV_Point inches) const;
};

// Empty rectangles add nothing.
[[nodiscard]] CRV_IntRect UnionOf(const CRV_IntRect& a, const CRV_IntRect& b);
[[nodiscard]] CRV_IntRect IntersectionOf(const CRV_IntRect& a, const CRV_IntRect& b);
[[nodiscard]] inline bool IsEmptyRect(const CRV_IntRect& rect) {
    return rect.left >= rect.right || rect.top >= rect.bottom;
}
