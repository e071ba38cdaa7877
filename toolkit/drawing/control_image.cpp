#include "toolkit/drawing/control_image.h"

#include <algorithm>
#include <cmath>

#include "raster/surface_image.h"

namespace {

constexpr char kWindowClass[] = "WNDCLASS_CONTROLIMAGE";

}  // namespace

CRV_ControlImage::CRV_ControlImage() : SelfDrawnControl(kWindowClass) {}

bool CRV_ControlImage::Create(HWND dialog, int id, const RECT& rect, const std::string&) {
    if (!CreateControlWindow(kWindowClass, "", 0, WS_EX_CLIENTEDGE, dialog, id, rect)) return false;
    return OnAttached() && FinishCreate(id, dialog);
}

void CRV_ControlImage::Fill() {
    DrawSurfaceDestroy(shown_);
    Invalidate();
}

bool CRV_ControlImage::SetImage(const CRV_Image& image) {
    constexpr int kLargest = 1600;  // more can't be seen
    const CRV_Image shown = image.Reduced(kLargest);
    const bool fits = !shown.IsEmpty() &&
                      DrawSurfaceCreate(shown_, shown.width, shown.height, DrawSurfaceKind::Image);
    if (fits)
        DrawSurfaceDrawImage(shown, shown_, 0, 0, false);
    else
        DrawSurfaceDestroy(shown_);
    Invalidate();
    return fits;
}

RECT CRV_ControlImage::GetImageRect() const {
    int width = 0;
    int height = 0;
    GetClientSize(width, height);
    const CRV_IntRect& image = shown_.extent;
    if (image.Width() <= 0 || image.Height() <= 0) return {};
    const double share = std::min({1.0, static_cast<double>(width) / image.Width(),
                                   static_cast<double>(height) / image.Height()});
    const int shown_width = static_cast<int>(std::lround(image.Width() * share));
    const int shown_height = static_cast<int>(std::lround(image.Height() * share));
    const int left = width / 2 - shown_width / 2;
    const int top = height / 2 - shown_height / 2;
    return {left, top, left + shown_width, top + shown_height};
}

void CRV_ControlImage::Paint(CRV_DrawSurface& surface) {
    DrawSurfaceClear(surface, background_);
    const RECT place = GetImageRect();
    if (shown_.surface == nullptr || place.right <= place.left || place.bottom <= place.top) return;
    cairo_t* const cairo = surface.Cairo();
    cairo_save(cairo);
    cairo_translate(cairo, place.left, place.top);
    cairo_scale(cairo, static_cast<double>(place.right - place.left) / shown_.extent.Width(),
                static_cast<double>(place.bottom - place.top) / shown_.extent.Height());
    cairo_set_source_surface(cairo, shown_.surface.get(), 0, 0);
    cairo_paint(cairo);
    cairo_restore(cairo);
}
