/*
 * Works out where the mat lies in its window and converts between inches and pixels. Update
 * derives sizes, margins, origin and extent from the stored values; the other methods read these
 * results. It must therefore run again after a change of zoom, orientation or stored size, while
 * scroll position and window size take effect at once. The rectangle helpers at the end stand
 * apart from the layout.
 */
#include "workspace/mat_layout.h"

#include <algorithm>
#include <cmath>

#include "document/object_defaults.h"

namespace {

// A mat that is a little wider than its name says still counts by its name.
int WholeInches(double inches) {
    // The cast cuts off the fraction: 6.04 becomes 6.99 and counts as 6, 6.06 becomes 7.01 and
    // counts as 7.
    constexpr double kRoundUp = 0.95;
    return static_cast<int>(inches + kRoundUp);
}

constexpr double kMostPixels = 1e9;

int ToPixel(double value) {
    return static_cast<int>(std::clamp(value, -kMostPixels, kMostPixels));
}

}  // namespace

void MatLayout::Update() {
    // Portrait swaps the stored sides. The whole inches and the extent below build on these, so
    // this comes first.
    width = portrait ? stored_height : stored_width;
    height = portrait ? stored_width : stored_height;
    material_width = portrait ? stored_material_height : stored_material_width;
    material_height = portrait ? stored_material_width : stored_material_height;
    whole_width = WholeInches(width);
    whole_height = WholeInches(height);
    margin = ToPixel(40 * zoom);
    border = ToPixel(12 * zoom);
    // At zoom 1 this is 36 + 12 + 40 = 88. The gap doesn't grow with the zoom, the other two do.
    origin_x = origin_y = kGap + border + margin;
    // Margin and border lie on both sides; the gap is left out and is accounted for in ScrollRange
    // and FitZoom.
    const int around = 2 * margin + 2 * border;
    extent = {0, 0, ToPixel(PixelsPerInch() * whole_width + around),
              ToPixel(PixelsPerInch() * whole_height + around)};
}

double MatLayout::PixelsPerInch() const {
    return zoom * InternalUnitsPerInch;
}

// The inverse of ToPixels. The zoom must not be zero, as it is part of the divisor.
CRV_Point MatLayout::ToInches(CRV_Point pixel) const {
    return {(pixel.x + scroll_x - origin_x) / PixelsPerInch(),
            (pixel.y + scroll_y - origin_y) / PixelsPerInch()};
}

CRV_Point MatLayout::ToPixels(CRV_Point inches) const {
    return {PixelsPerInch() * inches.x + origin_x - scroll_x,
            PixelsPerInch() * inches.y + origin_y - scroll_y};
}

CRV_IntRect MatLayout::ToPixelRect(const CRV_Bounds& inches, int around) const {
    const CRV_Point from = ToPixels({inches.min_x, inches.min_y});
    const CRV_Point to = ToPixels({inches.max_x, inches.max_y});
    // Rounds outward after ordering the corners, so swapped bounds still give a proper rectangle.
    return {ToPixel(std::floor(std::min(from.x, to.x))) - around,
            ToPixel(std::floor(std::min(from.y, to.y))) - around,
            ToPixel(std::ceil(std::max(from.x, to.x))) + around,
            ToPixel(std::ceil(std::max(from.y, to.y))) + around};
}

CRV_IntPoint MatLayout::ScrollRange() const {
    constexpr int kTaken = kRulerThickness + kGap;
    // An extent of 1000 in a window of 500 leaves 444 beside ruler and gap, so the range is 556. A
    // mat that fits gives 0.
    return {std::max(0, extent.Width() - (window_width - kTaken)),
            std::max(0, extent.Height() - (window_height - kTaken))};
}

double MatLayout::FitZoom() const {
    // Measures a copy at zoom 1, so this layout stays unchanged. As the extent grows in step with
    // the zoom, dividing gives the answer: a width of 856 leaves 800, and an extent of 1600 then
    // fits at 0.5. A window of less than 56 pixels gives a negative zoom.
    MatLayout whole = *this;
    whole.zoom = 1.0;
    whole.Update();
    constexpr double kTaken = kRulerThickness + kGap;
    return std::min((window_height - kTaken) / whole.extent.Height(),
                    (window_width - kTaken) / whole.extent.Width());
}

CRV_Point MatLayout::ViewCenter() const {
    const auto middle = [](int window, int origin, double mat) {
        // With the origin at 88 and a mat of 800 pixels, a window of 600 gives 300, its own
        // middle; one of 1000 gives 488, the mat's middle.
        return window < origin + mat ? window / 2 : origin + mat * 0.5;
    };
    return ToInches({middle(window_width, origin_x, PixelsPerInch() * whole_width),
                     middle(window_height, origin_y, PixelsPerInch() * whole_height)});
}

CRV_Point MatLayout::InsertionPoint() const {
    const auto quarter = [this](int window, int origin, double mat) {
        constexpr double kLeastInches = 0.3;
        const double place = window < origin + mat ? window / 4 : origin + mat * 0.25;
        // In a window of 200 a quarter is 50, which lies before an origin of 88, so the place is
        // moved to 0.3 inches past the origin.
        return std::max(place, origin + PixelsPerInch() * kLeastInches);
    };
    return ToInches({quarter(window_width, origin_x, PixelsPerInch() * whole_width),
                     quarter(window_height, origin_y, PixelsPerInch() * whole_height)});
}

bool MatLayout::IsOnMat(CRV_Point inches) const {
    // The edges belong to the mat, which is measured here in the whole inches of the rulers.
    return inches.x >= 0 && inches.x <= whole_width && inches.y >= 0 && inches.y <= whole_height;
}

CRV_IntRect UnionOf(const CRV_IntRect& a, const CRV_IntRect& b) {
    // An empty rectangle still has a position, which would stretch the result if it were included.
    if (IsEmptyRect(a)) return b;
    if (IsEmptyRect(b)) return a;
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
            std::max(a.bottom, b.bottom)};
}

CRV_IntRect IntersectionOf(const CRV_IntRect& a, const CRV_IntRect& b) {
    const CRV_IntRect common{std::max(a.left, b.left), std::max(a.top, b.top),
                             std::min(a.right, b.right), std::min(a.bottom, b.bottom)};
    return IsEmptyRect(common) ? CRV_IntRect{} : common;
}
