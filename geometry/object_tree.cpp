#include "geometry/object_tree.h"

#include "document/object/group.h"

namespace {

// The objects of a level come before those of the groups in it.
void ObjectTreeAdd(const std::vector<CRV_VexoObject*>& level, CRV_VexoObject& group) {
    std::vector<std::unique_ptr<CRV_VexoObject>> plain;
    for (const CRV_VexoObject* const object : level) {
        if (object->children.empty()) object->ExpandToObjects(plain);
    }
    for (auto& object : plain) group.AddChild(std::move(object));
    for (const CRV_VexoObject* const object : level) {
        if (object->children.empty()) continue;
        ObjectTreeAdd({object->children.begin(), object->children.end()}, group);
    }
}

}  // namespace

std::unique_ptr<CRV_VexoObject> ObjectTreeToGroup(const std::vector<CRV_VexoObject*>& inputs) {
    auto group = std::make_unique<CRV_VexoObjectGroup>();
    ObjectTreeAdd(inputs, *group);
    return group;
}
