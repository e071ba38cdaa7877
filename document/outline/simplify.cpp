#include "document/outline/simplify.h"

#include <algorithm>

#include "document/object/object_makers.h"
#include "document/object/shape_object.h"

void SimplifyRunOnObjects(const std::vector<CRV_VexoObject*>& objects, double tolerance) {
    const PathEngine* const engine = GetPathEngine();
    if (!engine) return;
    std::vector<CRV_VexoObject*> outlines;
    for (CRV_VexoObject* const object : objects) ObjectCollectParts(*object, outlines);
    std::erase_if(outlines, [](const CRV_VexoObject* object) {
        return object->kind == ObjectKind::Path || object->kind == ObjectKind::Rhinestone ||
               !object->HasOutline();
    });
    for (CRV_VexoObject* const outline : outlines) {
        outline->UpdateGeometry();
        // Not the shadow, which is built of it, and with the holes that a blackout fills.
        CRV_VexoObjectShape own;
        ObjectBuildShapeFromPathList(outline->sub_paths, own);
        const auto simple = engine->SimplifyOutline(own, tolerance);
        if (!simple || simple->CountNodes() == 0) continue;
        if (simple->CountAnchorNodes() >= own.CountAnchorNodes()) continue;
        outline->CountEdit();
        ObjectTakeFromMat(*simple, ObjectGetWorldMatrix(*outline));
        outline->ClearPaths();
        outline->ReplaceOutlineFrom(*simple);
        outline->RebuildDecorations();
    }
}
