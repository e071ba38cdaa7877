#include "geometry/weld.h"

#include "geometry/engine_object.h"
#include "geometry/shown_outline.h"

namespace {

bool LoadOutline(const CRV_VexoObject& object, Shape& shape) {
    return LinesToEngineShape(GetCutOutline(object), shape) == EngineResult::Done;
}

std::unique_ptr<CRV_VexoObject> WeldInEngine(const std::vector<CRV_VexoObject*>& objects,
                                             OutlineSmoothing smoothing) {
    auto welded = std::make_unique<CRV_VexoObjectEngine>();
    const CRV_VexoObject* so_far = objects.front();
    for (size_t i = 1; i < objects.size(); i++) {
        Shape first, second, both;
        if (!LoadOutline(*so_far, first) || !LoadOutline(*objects[i], second) ||
            both.Union(second, first) != EngineResult::Done) {
            return nullptr;
        }
        Path path;
        both.ToPath(&path);
        if (smoothing.simplify) {
            path.Flatten(smoothing.tolerance);
            path.Simplify(smoothing.tolerance);
        }
        EnginePathToObject(path, *welded);
        so_far = welded.get();
    }
    return welded;
}

}  // namespace

std::unique_ptr<CRV_VexoObject> WeldObjects(const std::vector<CRV_VexoObject*>& objects,
                                            OutlineSmoothing smoothing) {
    if (objects.size() < 2) return nullptr;
    std::unique_ptr<CRV_VexoObject> welded = WeldInEngine(objects, smoothing);
    if (!welded) welded = UnionObjects(objects, smoothing);
    if (welded) ObjectCopyAppearance(*objects.front(), *welded);
    return welded;
}
