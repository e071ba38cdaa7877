/*
 * Draws an object as large as a box of pixels allows, centred and in its own proportions, and
 * strokes a single outline through the object's frame matrix. The first works through the
 * surface's transform, the second on a copy of the nodes.
 */
#include <algorithm>

#include "document/draw_flags.h"
#include "document/object.h"
#include "document/sub_path_output.h"
#include "foundation/draw_surface.h"

void CRV_VexoObject::DrawFittedInRect(CRV_DrawSurface& surface, const CRV_IntRect& box) {
    const double width = GetWidth() == 0 ? 1 : GetWidth();
    const double height = GetHeight() == 0 ? 1 : GetHeight();
    const double box_width = box.Width() / InternalUnitsPerInch;
    const double box_height = box.Height() / InternalUnitsPerInch;
    const double scale = std::min(box_width / width, box_height / height);
    // Written this way the test also stops a scale that is not a number. Nothing has been saved
    // yet, so nothing needs restoring.
    if (!(scale > 0)) return;

    const CRV_Point corner = GetPosition() * InternalUnitsPerInch;
    // Divided by the scale because cairo_scale comes before the translations. An object of 4 by 1
    // inches in a box of 192 by 96 pixels gets scale 0.5 and a top margin of 48 units, which is 24
    // pixels.
    const CRV_Point margin{(box_width - width * scale) * 0.5 * InternalUnitsPerInch / scale,
                           (box_height - height * scale) * 0.5 * InternalUnitsPerInch / scale};
    cairo_t* const cairo = surface.Cairo();
    const double old_scale = surface.scale;
    cairo_save(cairo);
    cairo_scale(cairo, scale, scale);
    cairo_translate(cairo, margin.x - corner.x, margin.y - corner.y);
    cairo_translate(cairo, box.left / scale, box.top / scale);
    surface.scale = scale;
    Draw(surface,
         DrawFlags::Stroke | DrawFlags::Fill | DrawFlags::GroupMembers | DrawFlags::NoDecorations);
    surface.scale = old_scale;
    cairo_restore(cairo);
}

void CRV_VexoObject::StrokeNodeList(CRV_DrawSurface& surface,
                                    const CRV_VexoSubPath& sub_path) const {
    // A copy, so that the stored nodes keep their places.
    CRV_VexoSubPath framed = sub_path;
    for (CRV_VexoPathNode& node : framed.nodes) {
        node.x = node.source_x;
        node.y = node.source_y;
        MatrixTransformPoint(frame_matrix, node.x, node.y);
    }
    SubPathStroke(surface, framed);
}
