/*
 * Keeps an image of a selection's outlines and paints it at a shifted place while the selection
 * moves. Each call of DrawOnto measures how far the selection's frame has gone from where it stood
 * when the image was made. The image is made anew by DrawOutlines when view, objects or the needed
 * area no longer match. The touched pixels are shifted by the same way and handed to the caller.
 */
#include "workspace/mat/moving_picture.h"

#include <cmath>

#include "document/page/selection.h"
#include "workspace/mat/mat_scene.h"
#include "workspace/tools/drawn_object.h"
#include "workspace/tools/transform_handles.h"

namespace {

double DeviceScale(const CRV_DrawSurface& surface) {
    double x = 1, y = 1;
    cairo_surface_get_device_scale(surface.surface.get(), &x, &y);
    return x;
}

bool Contains(const CRV_IntRect& outer, const CRV_IntRect& inner) {
    return IsEmptyRect(inner) || IntersectionOf(outer, inner) == inner;
}

}  // namespace

CRV_IntRect PixelsWithNodes(const CRV_VexoObject& object, const MatView& view) {
    constexpr int kMarker = 10;
    CRV_IntRect box = PixelsOfLook(GetDrawnLook(object), view);
    // Widening an empty box by the marker would make it look like 20 pixels of content.
    if (IsEmptyRect(box)) return box;
    return {box.left - kMarker, box.top - kMarker, box.right + kMarker, box.bottom + kMarker};
}

void MovingPicture::DrawOnto(const CRV_DrawSurface& target, const CRV_VexoSelection& selection,
                             const MatView& view, std::uint32_t flags, PixelRegion& drawn) {
    const auto frame = GetSelectionFrame(selection, view);
    if (!frame) return;
    // Whole pixels of the screen, so that the lines stay crisp.
    const double scale = DeviceScale(target);
    // The way is rounded in device pixels: at a scale of 1.5, a move of 1.2 becomes 1.8, then 2,
    // and comes back as 1.333.
    const auto way = [&](double from, double to) {
        return std::round((to - from) * scale) / scale;
    };
    double dx = way(frame_.min_x, frame->min_x), dy = way(frame_.min_y, frame->min_y);
    const auto moved = [&](const CRV_IntRect& rect) {
        return MovedBy(rect, static_cast<int>(std::round(dx)), static_cast<int>(std::round(dy)));
    };
    // The image will do only if, once moved, it still covers all of the outlines that fall inside
    // the target.
    if (!picture_.surface || !(view_ == view) || objects_ != selection.Objects() ||
        !Contains(moved(covered_), IntersectionOf(moved(whole_), target.extent))) {
        // These must be set before DrawOutlines, which reads view_. The new image already stands
        // in its right place, so the way becomes zero.
        view_ = view;
        frame_ = *frame;
        objects_ = selection.Objects();
        dx = dy = 0;
        DrawOutlines(target, selection, flags);
    }
    if (picture_.surface) DrawSurfacePaintOnto(picture_, target, dx, dy);
    // Moves a copy, because touched_ must stay where frame_ was measured; otherwise the moves of
    // successive calls would add up.
    PixelRegion touched;
    touched.Add(touched_);
    touched.MoveBy(static_cast<int>(std::round(dx)), static_cast<int>(std::round(dy)));
    drawn.Add(touched);
}

void MovingPicture::DrawOutlines(const CRV_DrawSurface& target, const CRV_VexoSelection& selection,
                                 std::uint32_t flags) {
    std::vector<CRV_IntRect> boxes;
    for (const CRV_VexoObject* const object : selection.Objects())
        boxes.push_back(PixelsWithNodes(*object, view_));
    touched_ = PixelRegion(boxes);
    whole_ = touched_.GetBounds();
    // What lies a little outside may come in.
    const int x = target.Width() / 2, y = target.Height() / 2;
    // Half a window is kept on each side: a target 800 wide covers from -400 to 1200.
    covered_ = IntersectionOf(whole_, {-x, -y, target.Width() + x, target.Height() + y});

    const double scale = DeviceScale(target);
    picture_ = {};
    if (IsEmptyRect(covered_) || !DrawSurfaceCreate(picture_, covered_.Width(), covered_.Height(),
                                                    DrawSurfaceKind::Image, scale)) {
        // Without a surface DrawOnto paints nothing now and tries again on its next call.
        return;
    }
    // Maps the window place covered_.left, covered_.top to the image's first pixel, so that the
    // drawing below can use window coordinates.
    cairo_surface_set_device_offset(picture_.surface.get(), -std::round(covered_.left * scale),
                                    -std::round(covered_.top * scale));
    ApplyViewTransform(picture_, view_);
    SelectionDraw(selection, picture_, flags);
}
