#include "document/outline/simplify.h"

#include "document/object/object.h"
#include "document/object/object_makers.h"

namespace {

// Of a text on its path only the text; the lines that texts run along are no outlines.
void CollectOutlines(CRV_VexoObject& object, std::vector<CRV_VexoObject*>& outlines) {
    if (const TextOnPathPair pair = GroupFindTextOnPathPair(object)) {
        CollectOutlines(*pair.text, outlines);
        return;
    }
    for (CRV_VexoObject* const child : object.children) CollectOutlines(*child, outlines);
    if (object.children.empty() && object.kind != ObjectKind::Path && object.HasOutline())
        outlines.push_back(&object);
}

}  // namespace

void SimplifyRunOnObjects(const std::vector<CRV_VexoObject*>& objects, double tolerance) {
    const PathEngine* const engine = GetPathEngine();
    if (!engine) return;
    std::vector<CRV_VexoObject*> outlines;
    for (CRV_VexoObject* const object : objects) CollectOutlines(*object, outlines);
    for (CRV_VexoObject* const outline : outlines) {
        outline->UpdateGeometry();
        const auto simple = engine->SimplifyOutline(*outline, tolerance);
        if (!simple || simple->CountNodes() == 0) continue;
        if (simple->CountAnchorNodes() >= outline->CountAnchorNodes()) continue;
        outline->CountEdit();
        ObjectTakeFromMat(*simple, ObjectGetWorldMatrix(*outline));
        outline->ReplaceOutlineFrom(*simple);
        outline->UpdateGeometry();
    }
}
