/*
 * Scales a drawing surface so that a group of objects fits a rectangle, then draws the objects,
 * some of their lines or one path step. The three drawing methods save the state, call Fit, and
 * draw; Fit takes the corner and size of the whole group, so lines and steps land where they
 * belong among the objects. The objects are held by plain pointers and must outlive the preview.
 */
#include "geometry/object_preview.h"

#include <algorithm>

#include "document/outline/box_fit.h"
#include "document/outline/sub_path_output.h"

CRV_Point ObjectPreview::MinPosition() const {
    if (objects_.empty()) return {};
    CRV_Point corner = objects_.front()->GetPosition();
    for (const CRV_VexoObject* const object : objects_) {
        corner = {std::min(corner.x, object->GetX()), std::min(corner.y, object->GetY())};
    }
    return corner;
}

CRV_Point ObjectPreview::Size() const {
    // Several objects are measured by the box around their bounds, in internal units, hence the
    // division.
    if (objects_.size() == 1) return objects_.front()->GetSize();
    CRV_Bounds all = EmptyBounds;
    for (const CRV_VexoObject* const object : objects_) BoundsExtend(all, object->bounds);
    if (objects_.empty()) return {};
    return CRV_Point{all.Width(), all.Height()} * (1 / InternalUnitsPerInch);
}

void ObjectPreview::Fit(CRV_DrawSurface& surface, const CRV_IntRect& rect) const {
    surface.scale = BoxFit(surface, rect, MinPosition(), Size());
    // At a scale of 50 this is 0.02, which a context enlarged 50 times strokes one unit wide.
    cairo_set_line_width(surface.Cairo(), 1 / surface.scale);
}

void ObjectPreview::DrawObjects(CRV_DrawSurface& surface, const CRV_IntRect& rect,
                                std::uint32_t flags) const {
    constexpr ObjectColor kBlue = 0xff0000;
    // Must come before Fit, which changes the scale and the line width.
    const DrawStateKeeper keeper(surface);
    Fit(surface, rect);
    for (CRV_VexoObject* const object : objects_) object->Draw(surface, flags, kBlue, kBlue);
}

void ObjectPreview::DrawSubPaths(CRV_DrawSurface& surface,
                                 std::span<const CRV_VexoSubPath* const> sub_paths,
                                 const CRV_IntRect& rect) const {
    const DrawStateKeeper keeper(surface);
    Fit(surface, rect);
    cairo_set_source_rgb(surface.Cairo(), 1, 0, 0);
    for (const CRV_VexoSubPath* const sub_path : sub_paths) SubPathStroke(surface, *sub_path);
}

void ObjectPreview::DrawStep(CRV_DrawSurface& surface, const CRV_VexoPathCommand& step,
                             const CRV_IntRect& rect) const {
    const DrawStateKeeper keeper(surface);
    Fit(surface, rect);
    cairo_set_source_rgb(surface.Cairo(), 1, 0, 0);
    PathCommandDraw(step, surface);
}
