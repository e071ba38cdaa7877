/*
 * Turns places on the mat from inches into window pixels and back, and settles how far the mat is
 * scrolled. Mat size, window size and zoom decide which scroll positions are valid, so the methods
 * that change them end in SetScroll. A negative scroll means that the drawing is smaller than the
 * window and stands in its middle.
 */
#include "workspace/mat/mat_view.h"

#include <algorithm>
#include <cmath>

#include "document/project/document.h"
#include "workspace/app_settings.h"

namespace {

// What is left of the window for the mat, beside the rulers.
constexpr int kBeside = MatView::kRulerThickness + MatView::kGap;

int GetCovered() {
    return AppSettings.show_rulers ? MatView::kRulerThickness : 0;
}

// Of what the rulers leave of the window.
int GetMiddle(int window) {
    // With 20 of 800 pixels covered this gives 410 instead of 400.
    return (window + GetCovered()) / 2;
}

int WholeInches(double size) {
    // An excess below 0.05 inch is dropped, a larger one counts as a whole inch: 12.04 gives 12,
    // 12.1 gives 13.
    return static_cast<int>(size + 0.95);
}

// The first quarter of what is seen of the mat along one side, in pixels of the window.
double GetQuarter(int window, double origin, double mat) {
    return window < origin + mat ? window / 4 : origin + mat / 4;
}

// A drawing that fits into the window stands in its middle.
int Settle(int position, int extent, int visible) {
    // An extent of 600 in 800 visible pixels gives -100, which moves the drawing in by 100. The
    // return also keeps clamp from getting an upper bound below its lower one.
    if (visible > extent) return (extent - visible) / 2;
    return std::clamp(position, 0, extent - visible);
}

int ScrollFor(double place, double pixels_per_inch, int origin, int window, int range) {
    const int position =
        static_cast<int>(std::lround(place * pixels_per_inch)) + origin - GetMiddle(window);
    return std::clamp(position, 0, range);
}

}  // namespace

void MatView::Follow(const CRV_VexoDocument& document) {
    const SizeInches mat = DocumentGetMatSizeOriented(document);
    const SizeInches material = DocumentGetMaterialSizeOriented(document);
    // Must compare before the new size is stored. SetZoom at the end settles the scroll for that
    // size.
    if (mat.width != mat_width_ || mat.height != mat_height_) scroll_x_ = scroll_y_ = 0;
    mat_width_ = mat.width;
    mat_height_ = mat.height;
    material_width_ = material.width;
    material_height_ = material.height;
    landscape_ = document.orientation == MatOrientation::Horizontal;
    SetZoom(document.zoom);
}

void MatView::SetWindowSize(int width, int height) {
    window_width_ = width;
    window_height_ = height;
    SetScroll(scroll_x_, scroll_y_);
}

void MatView::SetZoom(double zoom) {
    zoom_ = zoom;
    SetScroll(scroll_x_, scroll_y_);
}

void MatView::SetScroll(int x, int y) {
    scroll_x_ = Settle(x, GetExtentWidth(), window_width_ - kBeside);
    scroll_y_ = Settle(y, GetExtentHeight(), window_height_ - kBeside);
}

int MatView::GetWholeWidth() const {
    return WholeInches(mat_width_);
}

int MatView::GetWholeHeight() const {
    return WholeInches(mat_height_);
}

int MatView::GetExtentWidth() const {
    return static_cast<int>(PixelsPerInch() * GetWholeWidth() + 2 * GetMargin() + 2 * GetBorder());
}

int MatView::GetExtentHeight() const {
    return static_cast<int>(PixelsPerInch() * GetWholeHeight() + 2 * GetMargin() + 2 * GetBorder());
}

// ToWindow takes the same steps backwards; a change to one needs its counterpart in the other.
CRV_Point MatView::ToInches(double x, double y) const {
    return {(x + scroll_x_ - GetOrigin()) / PixelsPerInch(),
            (y + scroll_y_ - GetOrigin()) / PixelsPerInch()};
}

CRV_Point MatView::ToWindow(double x, double y) const {
    return {x * PixelsPerInch() + GetOrigin() - scroll_x_,
            y * PixelsPerInch() + GetOrigin() - scroll_y_};
}

CRV_Point MatView::KeepInView(CRV_Point pixel) const {
    const double first = GetCovered();
    // The lower bound is applied last, so it wins when the window is smaller than the ruler.
    return {std::max(first, std::min(pixel.x, window_width_ - 1.0)),
            std::max(first, std::min(pixel.y, window_height_ - 1.0))};
}

int MatView::GetScrollRangeX() const {
    return std::max(0, GetExtentWidth() - (window_width_ - kBeside));
}

int MatView::GetScrollRangeY() const {
    return std::max(0, GetExtentHeight() - (window_height_ - kBeside));
}

double MatView::GetFitZoom() const {
    MatView actual = *this;
    // At zoom 1, the visible size divided by the extent is itself the zoom sought.
    actual.zoom_ = 1.0;
    const double width = static_cast<double>(window_width_ - kBeside) / actual.GetExtentWidth();
    const double height = static_cast<double>(window_height_ - kBeside) / actual.GetExtentHeight();
    return std::min(width, height);
}

double MatView::GetFitZoom(double width, double height) const {
    return std::min((window_width_ - GetCovered()) / (InternalUnitsPerInch * width),
                    (window_height_ - GetCovered()) / (InternalUnitsPerInch * height));
}

CRV_Point MatView::GetViewCenter() const {
    return ToInches(GetMiddle(window_width_), GetMiddle(window_height_));
}

CRV_Point MatView::GetInsertionPoint() const {
    constexpr double kLeastInches = 0.3;
    const double least = PixelsPerInch() * kLeastInches;
    const CRV_Point start = GetStart();
    // A mat that runs out of a window 200 wide gives 50. With the start at 30 and 96 pixels per
    // inch, the least is 58.8 and wins.
    const double x = GetQuarter(window_width_, start.x, PixelsPerInch() * GetWholeWidth());
    const double y = GetQuarter(window_height_, start.y, PixelsPerInch() * GetWholeHeight());
    return ToInches(std::max(x, start.x + least), std::max(y, start.y + least));
}

CRV_Point MatView::GetStart() const {
    // A centred drawing with scroll -100 starts 100 further in; a positive scroll leaves the start
    // at the origin.
    return {static_cast<double>(GetOrigin() - std::min(scroll_x_, 0)),
            static_cast<double>(GetOrigin() - std::min(scroll_y_, 0))};
}

void MatView::ZoomAbout(double zoom, CRV_Point place) {
    // Set directly, because the ranges and positions below must already go by the new zoom. For a
    // drawing that fits, the range is 0 and ScrollFor gives 0; SetScroll then centres it.
    zoom_ = zoom;
    const int range_x = GetScrollRangeX();
    const int range_y = GetScrollRangeY();
    scroll_x_ = ScrollFor(place.x, PixelsPerInch(), GetOrigin(), window_width_, range_x);
    scroll_y_ = ScrollFor(place.y, PixelsPerInch(), GetOrigin(), window_height_, range_y);
    SetScroll(scroll_x_, scroll_y_);
}
