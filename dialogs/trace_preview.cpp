/*
 * Draws traced outlines over a faded copy of their picture, fitted into the window with a margin.
 * SetSourceImage comes first: it fixes the size in pixels by which later outlines are placed, and
 * drops those of the former picture. Until SetResult brings new outlines, nothing is painted, not
 * even the picture.
 */
#include "dialogs/trace_preview.h"

#include <algorithm>

#include "document/object/draw_flags.h"
#include "document/outline/box_fit.h"
#include "raster/surface_image.h"

CRV_VexoControlAutotracePreview::CRV_VexoControlAutotracePreview()
    : SelfDrawnControl("WNDCLASS_AUTOTRACE_PREVIEW") {}

void CRV_VexoControlAutotracePreview::SetSourceImage(const CRV_Image& image) {
    constexpr int kLargest = 1600;
    outlines_.reset();
    // Taken from the full picture and not from the reduced copy, because the outlines are in full
    // pixels.
    size_ = {static_cast<double>(image.width), static_cast<double>(image.height)};
    const CRV_Image shown = image.Reduced(kLargest);
    if (!image.IsEmpty() &&
        DrawSurfaceCreate(source_, shown.width, shown.height, DrawSurfaceKind::Image))
        DrawSurfaceDrawImage(shown, source_, 0, 0, false);
    Redraw();
}

void CRV_VexoControlAutotracePreview::SetResult(std::unique_ptr<CRV_VexoObject> outlines,
                                                const View& view) {
    outlines_ = std::move(outlines);
    SetView(view);
}

void CRV_VexoControlAutotracePreview::SetView(const View& view) {
    view_ = view;
    Redraw();
}

void CRV_VexoControlAutotracePreview::PaintSource(CRV_DrawSurface& picture) const {
    constexpr double kOpacity = 0.6;
    cairo_t* const cairo = picture.Cairo();
    cairo_save(cairo);
    // Stretches the reduced copy to the full size: one of 1600 pixels for a picture of 3200 is
    // scaled by 2 and so lies under its outlines.
    cairo_scale(cairo, size_.x / source_.Width(), size_.y / source_.Height());
    cairo_set_source_surface(cairo, source_.surface.get(), 0, 0);
    cairo_paint_with_alpha(cairo, kOpacity);
    cairo_restore(cairo);
}

void CRV_VexoControlAutotracePreview::Paint(CRV_DrawSurface& picture) {
    // Written as negations so that NaN is turned away along with zero.
    if (!outlines_ || !(size_.x > 0) || !(size_.y > 0)) return;
    constexpr double kMargin = 0.025;  // on each side
    const CRV_IntRect& area = picture.extent;
    const CRV_IntRect box{static_cast<int>(area.right * kMargin),
                          static_cast<int>(area.bottom * kMargin),
                          static_cast<int>(area.right * (1 - kMargin)),
                          static_cast<int>(area.bottom * (1 - kMargin))};
    const DrawStateKeeper keeper(picture);
    // One pixel counts as one internal unit, so the division gives the size in inches.
    picture.scale = BoxFit(picture, box, {}, size_ * (1 / InternalUnitsPerInch));
    if (view_.picture && source_.surface) PaintSource(picture);

    constexpr ObjectColor kBlue = 0xFF0000, kGreen = 0x00FF00;
    std::uint32_t flags = DrawFlags::Stroke | DrawFlags::GroupMembers | DrawFlags::TranslucentFill |
                          DrawFlags::HairlineStroke;
    if (view_.filled) flags |= DrawFlags::Fill;
    if (view_.nodes) flags |= DrawFlags::NodeOverlay | DrawFlags::SmallNodeMarkers;
    outlines_->Draw(picture, flags, kBlue, kGreen);
}
