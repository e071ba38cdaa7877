#include "fileio/packages/packed_object.h"

#include "document/object/shape_object.h"

std::unique_ptr<CRV_VexoObject> UnwrapPackedObject(std::unique_ptr<CRV_VexoObjectGroup> record) {
    if (record->children.empty()) {
        if (record->sub_paths.empty()) return nullptr;
        auto shape = std::make_unique<CRV_VexoObjectShape>();
        shape->CopyContentFrom(*record, true);
        shape->transform = record->transform;
        ObjectCopyAppearance(*record, *shape);
        shape->UpdateGeometry();
        return shape;
    }
    if (record->children.size() > 1) return record;
    std::unique_ptr<CRV_VexoObject> member;
    if (!record->DetachChild(record->GetChild(0), &member)) return nullptr;
    return member;
}
