#include "document/object/draw_flags.h"
#include "document/object/object.h"
#include "document/outline/box_fit.h"
#include "document/outline/sub_path_output.h"
#include "foundation/draw_surface.h"

void CRV_VexoObject::DrawFittedInRect(CRV_DrawSurface& surface, const CRV_IntRect& box) {
    const DrawStateKeeper keeper(surface);
    surface.scale = BoxFit(surface, box, GetPosition(), GetSize());
    Draw(surface,
         DrawFlags::Stroke | DrawFlags::Fill | DrawFlags::GroupMembers | DrawFlags::NoDecorations);
}

void CRV_VexoObject::StrokeNodeList(CRV_DrawSurface& surface,
                                    const CRV_VexoSubPath& sub_path) const {
    CRV_VexoSubPath framed = sub_path;
    for (CRV_VexoPathNode& node : framed.nodes) {
        node.x = node.source_x;
        node.y = node.source_y;
        MatrixTransformPoint(frame_matrix, node.x, node.y);
    }
    SubPathStroke(surface, framed);
}
