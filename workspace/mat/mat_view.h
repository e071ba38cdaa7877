#pragma once

#include "document/object/object_defaults.h"
#include "foundation/point.h"

class CRV_VexoDocument;

// How the mat lies in the canvas: zoom, scroll position, and where a place on the mat stands in the
// window. Sizes are inches, places in the window logical pixels.
class MatView {
public:
    static constexpr int kGap = 36;             // around the mat
    static constexpr int kRulerThickness = 20;  // along the top and left edges

    // Takes sizes, orientation and zoom from the document. The scroll position goes to the start
    // when the mat has become another one.
    void Follow(const CRV_VexoDocument& document);
    void SetWindowSize(int width, int height);
    void SetZoom(double zoom);
    // Keeps the position within the range. A mat that fits into the window stands in its middle,
    // at a position below zero.
    void SetScroll(int x, int y);

    [[nodiscard]] double GetZoom() const { return zoom_; }
    [[nodiscard]] int GetScrollX() const { return scroll_x_; }
    [[nodiscard]] int GetScrollY() const { return scroll_y_; }
    [[nodiscard]] bool IsLandscape() const { return landscape_; }

    // As the mat lies now.
    [[nodiscard]] double GetMatWidth() const { return mat_width_; }
    [[nodiscard]] double GetMatHeight() const { return mat_height_; }
    // In whole inches, a little less than a twentieth forgiven: 12.04 is 12, 12.1 is 13.
    [[nodiscard]] int GetWholeWidth() const;
    [[nodiscard]] int GetWholeHeight() const;

    // Pixels around the mat's own area: its edge, and the part of the edge with the numbers.
    [[nodiscard]] int GetMargin() const { return static_cast<int>(40 * zoom_); }
    [[nodiscard]] int GetBorder() const { return static_cast<int>(12 * zoom_); }
    // Of the whole drawing.
    [[nodiscard]] int GetExtentWidth() const;
    [[nodiscard]] int GetExtentHeight() const;
    // Where the mat's area starts while nothing is scrolled.
    [[nodiscard]] int GetOrigin() const { return kGap + GetBorder() + GetMargin(); }

    [[nodiscard]] CRV_Point ToInches(double x, double y) const;
    [[nodiscard]] CRV_Point ToWindow(double x, double y) const;
    // The nearest pixel at which the mat is seen, beside the rulers.
    [[nodiscard]] CRV_Point KeepInView(CRV_Point pixel) const;
    // What the mouse means may lie so many pixels off, which is this in internal units.
    [[nodiscard]] double GetReach(double pixels = 4) const { return pixels / zoom_; }
    [[nodiscard]] double PixelsPerInch() const { return zoom_ * InternalUnitsPerInch; }

    // The largest scroll positions.
    [[nodiscard]] int GetScrollRangeX() const;
    [[nodiscard]] int GetScrollRangeY() const;
    // The zoom at which the whole mat is seen.
    [[nodiscard]] double GetFitZoom() const;
    // The one at which a part of so many inches fills it.
    [[nodiscard]] double GetFitZoom(double width, double height) const;
    // The middle of what is seen of the mat, and where new text starts.
    [[nodiscard]] CRV_Point GetViewCenter() const;
    [[nodiscard]] CRV_Point GetInsertionPoint() const;
    // Changes the zoom, and scrolls so that the place is the middle of what is seen.
    void ZoomAbout(double zoom, CRV_Point place);

    friend bool operator==(const MatView&, const MatView&) = default;

private:
    // The mat's corner while it is scrolled to its beginning.
    [[nodiscard]] CRV_Point GetStart() const;

    double zoom_ = 1.0;
    int scroll_x_ = 0, scroll_y_ = 0;
    int window_width_ = 0, window_height_ = 0;
    double mat_width_ = 12, mat_height_ = 12;
    double material_width_ = 12, material_height_ = 12;
    bool landscape_ = false;
};
