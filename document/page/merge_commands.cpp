#include "document/page/merge_commands.h"

#include <algorithm>

#include "document/object/group.h"
#include "document/object/letters.h"
#include "document/object/shape_object.h"
#include "document/page/page.h"

namespace {

void PickObject(CRV_VexoObject& object, const std::function<bool(CRV_VexoObject&)>& wanted,
                ObjectList& picked) {
    const bool is_whole = object.children.empty() || object.AsText() || object.perm_group;
    ObjectList members;
    if (!is_whole) {
        for (CRV_VexoObject* member : object.children) PickObject(*member, wanted, members);
    }
    if (is_whole ? wanted(object) : std::ranges::equal(members, object.children)) {
        picked.push_back(&object);
    } else {
        picked.insert(picked.end(), members.begin(), members.end());
    }
}

}  // namespace

ObjectList PickObjects(const ObjectList& objects,
                       const std::function<bool(CRV_VexoObject&)>& wanted) {
    ObjectList picked;
    for (CRV_VexoObject* object : objects) PickObject(*object, wanted, picked);
    return picked;
}

void PageDeleteParts(CRV_VexoPage& page, const ObjectList& objects) {
    CRV_VexoLayer* const made = page.current_layer;
    PageDeleteObjects(page, PickObjects(objects, [](CRV_VexoObject& object) {
                          ObjectList parts;
                          ObjectCollectParts(object, parts);
                          return !parts.empty();
                      }));
    PageMakeLayerCurrent(page, made);
}

// ---- merging

namespace {

void AddShapeAfter(CRV_VexoPage& page, std::unique_ptr<CRV_VexoObject> shape,
                   CRV_VexoLayer& after) {
    auto layer = std::make_unique<CRV_VexoLayer>(page, false, LayerStype::Shape);
    LayerSetName(*layer, after.name + " <M>");
    layer->color = after.color;
    layer->AddObject(std::move(shape));
    PageInsertLayerAfter(page, std::move(layer), &after);
}

}  // namespace

std::unique_ptr<CRV_VexoObjectShape> MergeObjectsIntoShape(
    const std::vector<CRV_VexoObject*>& objects) {
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    ObjectList parts;
    for (CRV_VexoObject* object : objects) ObjectCollectParts(*object, parts);
    for (const CRV_VexoObject* part : parts) shape->AppendPathsFrom(*part);
    // The outlines are those of shadows and strips already, or of single stones.
    unsigned style = StyleParts::All & ~(StyleParts::Style | StyleParts::Lattice);
    if (!objects.empty() && objects.front()->kind == ObjectKind::Rhinestone)
        style &= ~StyleParts::Rhinestones;
    if (!objects.empty()) ObjectCopyStyle(*shape, *objects.front(), style);
    if (!parts.empty() && std::ranges::all_of(parts, [](auto* part) { return IsLetter(*part); }))
        shape->library = parts.front()->library;
    shape->UpdateGeometry();
    return shape;
}

void CollectLeafShapes(CRV_VexoObject& object, std::vector<std::unique_ptr<CRV_VexoObject>>& out) {
    ObjectList parts;
    ObjectCollectParts(object, parts);
    for (const CRV_VexoObject* part : parts) {
        auto shape = std::make_unique<CRV_VexoObjectShape>();
        shape->AppendPathsFrom(*part);
        if (shape->sub_paths.empty()) continue;
        ObjectCopyStyle(*shape, *part, StyleParts::Stroke | StyleParts::Fill);
        shape->UpdateGeometry();
        out.push_back(std::move(shape));
    }
}

CRV_VexoObjectShape* PageMergeSelection(CRV_VexoPage& page) {
    const ObjectList objects = PageTopmostSelected(page);
    if (objects.size() < 2 || !objects.front()->layer) return nullptr;
    std::unique_ptr<CRV_VexoObjectShape> shape = MergeObjectsIntoShape(objects);
    if (shape->sub_paths.empty()) return nullptr;
    SelectionClear(page.selection);

    CRV_VexoObjectShape* merged = shape.get();
    shape->name = objects.front()->name;
    AddShapeAfter(page, std::move(shape), *objects.front()->layer);
    PageDeleteParts(page, objects);
    return merged;
}

namespace {

// None where the layer can't be merged: of a text or a picture no outlines would remain, and what
// is hidden or locked stays as it is.
ObjectList GetMergeableObjects(const CRV_VexoLayer& layer) {
    ObjectList objects;
    if (layer.locked) return objects;
    for (const auto& object : layer.Objects()) {
        ObjectList parts;
        ObjectCollectParts(*object, parts);
        if (parts.empty() || ObjectHasPicture(*object)) return {};
        const bool is_text = object->kind == ObjectKind::Text && !object->children.empty();
        if (!is_text) objects.push_back(object.get());
    }
    return objects;
}

}  // namespace

bool CRV_VexoLayer::CanMergeWith(const CRV_VexoLayer& other) const {
    return !GetMergeableObjects(*this).empty() && !GetMergeableObjects(other).empty();
}

bool CRV_VexoLayer::MergeWith(CRV_VexoPage& owner, CRV_VexoLayer& other) {
    ObjectList objects = GetMergeableObjects(*this);
    const ObjectList others = GetMergeableObjects(other);
    if (objects.empty() || others.empty()) return false;
    // GCC 14 wrongly warns of an insert here.
    for (CRV_VexoObject* object : others) objects.push_back(object);

    std::vector<std::unique_ptr<CRV_VexoObject>> pieces;
    for (CRV_VexoObject* object : objects) {
        CRV_VexoObject* top = ObjectTopGroup(*object);
        (top ? top : object)->PushTransformToChildren();
        ObjectList parts;
        ObjectCollectParts(*object, parts);
        for (const CRV_VexoObject* part : parts) part->ExpandToObjects(pieces);
    }
    if (pieces.empty()) return false;
    SelectionClear(owner.selection);

    ObjectList sources;
    for (const auto& piece : pieces) sources.push_back(piece.get());
    std::unique_ptr<CRV_VexoObjectShape> shape = MergeObjectsIntoShape(sources);
    const CRV_VexoObject& model = *others.front();
    shape->name = model.name;
    ObjectColor color{};
    if (model.GetFillColor(color) == ValueAnswer::Common) shape->SetFillColor(color);
    if (model.GetStrokeColor(color) == ValueAnswer::Common) shape->SetStrokeColor(color);
    AddShapeAfter(owner, std::move(shape), other);
    PageDeleteParts(owner, objects);
    return true;
}

// ---- breaking apart

namespace {

// False when the object gives no pieces.
bool BreakApart(const CRV_VexoObject& object, CRV_VexoLayer& folder) {
    if (!ObjectTakesPart(object)) return false;
    if (!object.children.empty()) {
        auto inner = std::make_unique<CRV_VexoLayer>(folder.HomePage(), true, LayerStype::Folder);
        bool any = false;
        for (const CRV_VexoObject* member : object.children) any |= BreakApart(*member, *inner);
        if (any) folder.InsertChild(std::move(inner));
        return any;
    }
    std::vector<std::unique_ptr<CRV_VexoObject>> pieces;
    object.ExpandToObjects(pieces);
    const std::string name = object.layer ? object.layer->name : object.name;
    const std::uint32_t color = object.layer ? object.layer->color : object.appearance.fill_color;
    int number = 1;
    for (auto& piece : pieces) {
        auto layer = std::make_unique<CRV_VexoLayer>(folder.HomePage(), false, LayerStype::Shape);
        LayerSetName(*layer, name + " (" + std::to_string(number++) + ")");
        layer->color = color;
        layer->AddObject(std::move(piece));
        folder.InsertChild(std::move(layer));
    }
    return !pieces.empty();
}

// Each part holds those whose rows stand one after another: nothing else lies between them.
std::vector<ObjectList> SplitIntoNeighbours(const ObjectList& objects) {
    std::vector<ObjectList> parts;
    for (CRV_VexoObject* object : objects) {
        if (parts.empty() || parts.back().back()->layer->GetNextSibling() != object->layer)
            parts.emplace_back();
        parts.back().push_back(object);
    }
    return parts;
}

}  // namespace

void PageBreakApartSelection(CRV_VexoPage& page) {
    ObjectList objects = PageTopmostSelected(page);
    std::erase_if(objects,
                  [](const CRV_VexoObject* object) { return !object->CanHaveDecorations(); });
    if (objects.empty()) return;
    SelectionClear(page.selection);

    ObjectList broken;
    for (ObjectList& neighbours : SplitIntoNeighbours(InStackOrder(objects))) {
        const CRV_VexoObject& first = **std::ranges::find_first_of(objects, neighbours);
        auto folder = std::make_unique<CRV_VexoLayer>(page, true, LayerStype::Folder);
        LayerSetName(*folder, first.layer->name + " (Break)");
        std::erase_if(neighbours,
                      [&](const CRV_VexoObject* object) { return !BreakApart(*object, *folder); });
        if (neighbours.empty()) continue;
        PageInsertLayerBehind(page, std::move(folder), *neighbours.front());
        ObjectListMoveAll(neighbours, broken);
    }
    if (!broken.empty()) PageDeleteParts(page, broken);
}
