#include <algorithm>

#include "document/object/draw_flags.h"
#include "document/object/group.h"
#include "document/outline/box_fit.h"
#include "document/page/layer.h"
#include "document/page/page.h"
#include "document/page/page_commands.h"

std::unique_ptr<CRV_VexoLayer> CRV_VexoLayer::Duplicate() const {
    auto copy = std::make_unique<CRV_VexoLayer>(*home_page_, folder, stype);
    LayerSetName(*copy, name + " (Copy)");
    copy->visible = visible;
    if (IsPlainFolder()) {
        for (const auto& child : children) {
            auto child_copy = child->Duplicate();
            LayerSetName(*child_copy, child->name);
            copy->InsertChild(std::move(child_copy));
        }
    }
    for (const auto& object : objects_) {
        auto clone = CloneInPlace(*object);
        if (!clone) continue;
        clone->visible = object->visible;
        copy->AddObject(std::move(clone));
    }
    return copy;
}

std::unique_ptr<CRV_VexoObject> CloneInPlace(const CRV_VexoObject& object) {
    auto clone = object.Clone(true);
    if (!clone) return nullptr;
    const CRV_Matrix3 around = ObjectGetParentMatrix(object);
    if (!IsIdentityMatrix(around)) clone->ApplyMatrix(around, true);
    return clone;
}

bool CRV_VexoLayer::MoveToPage(CRV_VexoPage& target) {
    if (!page || page == &target) return false;
    CRV_VexoPage& source = *page;
    SelectionClear(source.selection);

    // A group that loses only some of its members falls apart.
    std::vector<CRV_VexoObject*> leaving;
    CollectOwnObjects(leaving);
    std::vector<CRV_VexoObject*> groups;
    for (const CRV_VexoObject* object : leaving) {
        if (object->parent) AddUniqueObject(groups, object->parent);
    }
    std::sort(leaving.begin(), leaving.end());
    std::erase_if(groups, [&](const CRV_VexoObject* group) {
        return std::all_of(group->children.begin(), group->children.end(),
                           [&](CRV_VexoObject* member) {
                               return std::binary_search(leaving.begin(), leaving.end(), member);
                           });
    });
    ReleaseObjectsFromGroups();

    CRV_VexoLayer* around = parent;
    std::unique_ptr<CRV_VexoLayer> taken = Detach();
    if (!taken) return false;
    for (CRV_VexoObject* group : groups) PageDissolveGroup(source, *group, true);
    PagePruneUpward(around);
    if (source.layers.empty())
        PageInsertLayer(source, std::make_unique<CRV_VexoLayer>(source, false));
    PageInsertLayer(target, std::move(taken));
    return true;
}

void CRV_VexoLayer::DrawThumbnail(CRV_DrawSurface& surface, const CRV_IntRect& rect) const {
    ObjectList objects;
    CollectThumbnailObjects(objects);
    DrawObjectsInRect(objects, surface, rect);
}

void DrawObjectsInRect(const std::vector<CRV_VexoObject*>& objects, CRV_DrawSurface& surface,
                       const CRV_IntRect& rect) {
    if (objects.empty()) return;
    constexpr ObjectColor blue = 0xFF0000;
    CRV_Bounds bounds = EmptyBounds;
    for (const CRV_VexoObject* object : objects) BoundsExtend(bounds, object->bounds);

    const DrawStateKeeper keeper(surface);
    const double scale =
        BoxFit(surface, rect, CRV_Point{bounds.min_x, bounds.min_y} * (1 / InternalUnitsPerInch),
               CRV_Point{bounds.Width(), bounds.Height()} * (1 / InternalUnitsPerInch));
    cairo_set_line_width(surface.Cairo(), 1 / scale);
    for (CRV_VexoObject* object : objects) {
        object->Draw(surface,
                     DrawFlags::Stroke | DrawFlags::Fill | DrawFlags::GroupMembers |
                         DrawFlags::Thumbnail | DrawFlags::OutlineUnderStones,
                     blue, blue);
    }
}
