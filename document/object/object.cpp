#include "document/object/object.h"

#include <algorithm>
#include <cstdint>
#include <utility>

#include "document/object/dash_object.h"
#include "document/object/path_object.h"
#include "document/object/pattern_object.h"
#include "document/object/text_object.h"
#include "document/page/layer.h"

void BoundsExtend(CRV_Bounds& bounds, double x, double y) {
    bounds.min_x = std::min(bounds.min_x, x);
    bounds.min_y = std::min(bounds.min_y, y);
    bounds.max_x = std::max(bounds.max_x, x);
    bounds.max_y = std::max(bounds.max_y, y);
}

void BoundsExtend(CRV_Bounds& bounds, const CRV_Bounds& other) {
    bounds.min_x = std::min(bounds.min_x, other.min_x);
    bounds.min_y = std::min(bounds.min_y, other.min_y);
    bounds.max_x = std::max(bounds.max_x, other.max_x);
    bounds.max_y = std::max(bounds.max_y, other.max_y);
}

CRV_VexoObject::CRV_VexoObject() : id(NextObjectId++), keep_aspect_ratio(DefaultKeepAspectRatio) {}

CRV_VexoObject::~CRV_VexoObject() = default;

BuiltOutlines::BuiltOutlines() = default;
BuiltOutlines::BuiltOutlines(BuiltOutlines&&) noexcept = default;
BuiltOutlines& BuiltOutlines::operator=(BuiltOutlines&&) noexcept = default;
BuiltOutlines::~BuiltOutlines() = default;

ObjectDecorations::ObjectDecorations() = default;
ObjectDecorations::ObjectDecorations(ObjectDecorations&&) noexcept = default;
ObjectDecorations& ObjectDecorations::operator=(ObjectDecorations&&) noexcept = default;
ObjectDecorations::~ObjectDecorations() = default;

void CRV_VexoObject::CountEdit() {
    CountDocumentEdit();
    MarkChanged();
}

// A character has no layer of its own, only its text has.
void CRV_VexoObject::MarkChanged() const {
    for (const CRV_VexoObject* object = this; object; object = object->parent) {
        if (object->layer) return object->layer->MarkChanged();
    }
}

void ObjectReserveId(int id) {
    NextObjectId = std::max(NextObjectId, id < INT32_MAX ? id + 1 : id);
}

SubPathList& CRV_VexoObject::DisplayedOutline() {
    return const_cast<SubPathList&>(std::as_const(*this).DisplayedOutline());
}

const SubPathList& CRV_VexoObject::DisplayedOutline() const {
    return HasShadow(appearance.style) && decorations.shadow_outline
               ? decorations.shadow_outline->sub_paths
               : sub_paths;
}

void CRV_VexoObject::ClearPaths() {
    pen = {};
    sub_paths.clear();
    decorations.shadow_outline.reset();
    decorations.digest = 0;
}

void CRV_VexoObject::Clear() {
    ClearPaths();
    content_ids.clear();
    decorations = {};
    appearance.stroke_pen.reset();
    missing.reset();
    selected = false;
    transform = {};
}

bool CRV_VexoObject::HasDigiIds() const {
    return !content_ids.empty() || std::ranges::any_of(children, [](const CRV_VexoObject* child) {
        return child->HasDigiIds();
    });
}

void CRV_VexoObject::AddDigiId(std::uint32_t content_id, bool keep_others) {
    if (IsGroup()) {
        for (CRV_VexoObject* const member : children) member->AddDigiId(content_id, keep_others);
        return;
    }
    if (content_id == 0) return;
    MarkChanged();
    if (!keep_others) content_ids.clear();
    if (std::ranges::find(content_ids, content_id) == content_ids.end()) {
        content_ids.push_back(content_id);
    }
}

void CRV_VexoObject::RemoveDigiId(std::uint32_t content_id) {
    const auto found = std::ranges::find(content_ids, content_id);
    if (content_id == 0 || found == content_ids.end()) return;
    content_ids.erase(found);
    MarkChanged();
}

bool CRV_VexoObject::CanHaveDecorations() const {
    return kind != ObjectKind::Rhinestone && kind != ObjectKind::Image &&
           !Refuses(Refusal::Rhinestones | Refusal::Lattice);
}

bool CRV_VexoObject::IsCut() const {
    return (!layer || layer->visible) && IsCutWhenShown();
}

bool CRV_VexoObject::IsCutWhenShown() const {
    return !decorations.path_object && appearance.cutdraw_type != CutDrawType::PrintCutPrint;
}

bool CRV_VexoObject::IsPrinted() const {
    return !decorations.path_object && (!layer || layer->visible) &&
           appearance.cutdraw_type != CutDrawType::PrintCutCut;
}

void CRV_VexoObject::SetSelected(bool value) {
    selected = value;
}

void CRV_VexoObject::SetVisible(bool value, bool notify_layer) {
    Change(visible, value);
    if (notify_layer && layer) layer->SetVisible(value);
}

void CRV_VexoObject::SetLocked(bool value, bool unlock_group) {
    Change(locked, value);
    if (!value && unlock_group && parent) parent->SetLocked(false, false);
}

void CRV_VexoObject::SetParent(CRV_VexoObject* group) {
    parent = group;
}

void CRV_VexoObject::SetLayer(CRV_VexoLayer* node) {
    layer = node;
}

bool CRV_VexoObject::AddChild(std::unique_ptr<CRV_VexoObject> object) {
    if (!object) return false;
    children.Append(std::move(object));
    return true;
}

bool CRV_VexoObject::ListChild(CRV_VexoObject* object) {
    if (!object) return false;
    children.AppendListed(*object);
    return true;
}

bool CRV_VexoObject::RemoveChild(CRV_VexoObject* object, std::unique_ptr<CRV_VexoObject>* owned) {
    const int index = children.IndexOf(object);
    if (index < 0) return false;
    std::unique_ptr<CRV_VexoObject> removed = children.Remove(index);
    if (owned) *owned = std::move(removed);
    return true;
}

bool CRV_VexoObject::DetachChild(CRV_VexoObject* object, std::unique_ptr<CRV_VexoObject>* owned) {
    return RemoveChild(object, owned);
}

CRV_VexoObject* CRV_VexoObject::GetChild(int index) const {
    return index >= 0 && index < children.size() ? children[index] : nullptr;
}

CRV_VexoObject::Detached::Detached() = default;
CRV_VexoObject::Detached::Detached(Detached&&) noexcept = default;
CRV_VexoObject::Detached& CRV_VexoObject::Detached::operator=(Detached&&) noexcept = default;
CRV_VexoObject::Detached::~Detached() = default;

CRV_VexoObject::Detached CRV_VexoObject::DetachFromOwners(int owners) {
    Detached detached;
    if ((owners & Owners::Group) && parent && !parent->children.empty()) {
        parent->DetachChild(this, &detached.object);
    }
    if ((owners & Owners::Layer) && layer) detached.node = layer->Detach();
    return detached;
}

TextOnPathPair GroupFindTextOnPathPair(const CRV_VexoObject& group) {
    if (group.children.size() != 2) return {};
    for (const int index : {0, 1}) {
        CRV_VexoObject* const child = group.children[index];
        CRV_VexoObject* const companion = group.children[1 - index];
        const CRV_VexoObjectPath* const path = companion->decorations.path_object.get();
        if (path && path->text == child) return {child, companion};
    }
    return {};
}

void ObjectCollectLeaves(CRV_VexoObject& object, std::vector<CRV_VexoObject*>& leaves) {
    if (object.children.empty()) {
        leaves.push_back(&object);
        return;
    }
    for (CRV_VexoObject* const child : object.children) ObjectCollectLeaves(*child, leaves);
}

bool ObjectIsShown(const CRV_VexoObject& object) {
    if (!object.visible) return false;
    for (const CRV_VexoLayer* row = object.layer; row; row = row->parent) {
        if (!row->visible) return false;
    }
    return true;
}

bool ObjectTakesPart(const CRV_VexoObject& object) {
    return !object.decorations.path_object && ObjectIsShown(object);
}

void ObjectCollectParts(CRV_VexoObject& object, std::vector<CRV_VexoObject*>& parts) {
    if (!ObjectTakesPart(object)) return;
    if (object.children.empty()) parts.push_back(&object);
    for (CRV_VexoObject* const child : object.children) ObjectCollectParts(*child, parts);
}

bool ObjectHasPicture(const CRV_VexoObject& object) {
    return object.kind == ObjectKind::Image ||
           std::ranges::any_of(object.children, [](const CRV_VexoObject* member) {
               return ObjectHasPicture(*member);
           });
}

CRV_VexoObject* ObjectTopGroup(const CRV_VexoObject& object) {
    CRV_VexoObject* top = nullptr;
    for (CRV_VexoObject* group = object.parent; group && !group->children.empty();
         group = group->parent) {
        top = group;
    }
    return top;
}
