#include "document/object/object.h"

#include <algorithm>
#include <cstdint>
#include <utility>

#include "document/object/dash_object.h"
#include "document/object/path_object.h"
#include "document/object/pattern_object.h"
#include "document/object/text_object.h"
#include "document/page/layer.h"

namespace {

// Stores a new value and counts the change; false when it is the old one.
template <class Value>
bool Change(CRV_VexoObject& object, Value& field, const Value& value) {
    if (field == value) return false;
    object.CountEdit();
    field = value;
    return true;
}

}  // namespace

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

void CRV_VexoObject::CountEdit() {
    CountDocumentEdit();
    MarkChanged();
}

// A character has no row of its own, only its text has.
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
    return HasShadow(appearance.style) && shadow_outline ? shadow_outline->sub_paths : sub_paths;
}

void CRV_VexoObject::ClearPaths() {
    pen = {};
    sub_paths.clear();
    shadow_outline.reset();
}

void CRV_VexoObject::Clear() {
    ClearPaths();
    content_ids.clear();
    path_object.reset();
    rhinestone_object.reset();
    rhinestone_settings.reset();
    lattice_object.reset();
    lattice_settings.reset();
    pattern_fill.reset();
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
    return kind != ObjectKind::Rhinestone && kind != ObjectKind::Image;
}

bool CRV_VexoObject::IsCut() const {
    return !path_object && (!layer || layer->visible) &&
           appearance.cutdraw_type != CutDrawType::PrintCutPrint;
}

bool CRV_VexoObject::IsPrinted() const {
    return !path_object && (!layer || layer->visible) &&
           appearance.cutdraw_type != CutDrawType::PrintCutCut;
}

ValueAnswer CRV_VexoObject::GetFillColor(ObjectColor& color) const {
    color = appearance.fill_color;
    return ValueAnswer::Common;
}

void CRV_VexoObject::SetFillColor(ObjectColor color) {
    if (Change(*this, appearance.fill_color, color) && lattice_object)
        lattice_object->SetFillColor(color);
}

ValueAnswer CRV_VexoObject::GetFillType(FillType& type) const {
    type = appearance.fill_type;
    return ValueAnswer::Common;
}

void CRV_VexoObject::SetFillType(FillType type) {
    if (type == FillType::Mixed || !Change(*this, appearance.fill_type, type)) return;
    if (lattice_object) lattice_object->SetFillType(type);
}

ValueAnswer CRV_VexoObject::GetStrokeColor(ObjectColor& color) const {
    const CRV_VexoStrokePen* const drawn_with =
        appearance.stroke_type == StrokeType::Pen ? appearance.Pen() : nullptr;
    color = drawn_with ? drawn_with->color : appearance.stroke_color;
    return ValueAnswer::Common;
}

void CRV_VexoObject::SetStrokeColor(ObjectColor color) {
    if (!Change(*this, appearance.stroke_color, color)) return;
    if (lattice_object) lattice_object->SetStrokeColor(color);
    if (rhinestone_object) rhinestone_object->SetStrokeColor(color);
}

ValueAnswer CRV_VexoObject::GetStrokeType(StrokeType& type) const {
    type = appearance.stroke_type;
    return ValueAnswer::Common;
}

void CRV_VexoObject::SetStrokeType(StrokeType type) {
    if (type == StrokeType::Mixed || !Change(*this, appearance.stroke_type, type)) return;
    if (lattice_object) lattice_object->SetStrokeType(type);
    if (rhinestone_object) rhinestone_object->SetStrokeType(type);
    const CRV_VexoPenLibrary* const library = GetPenLibrary();
    if (type == StrokeType::Pen && library) {
        SetStrokePen(PenLibraryFindNearestPen(*library, appearance.stroke_color));
    }
}

ValueAnswer CRV_VexoObject::GetStrokePen(const CRV_VexoStrokePen*& value) const {
    value = appearance.Pen();
    return ValueAnswer::Common;
}

void CRV_VexoObject::SetStrokePen(const CRV_VexoStrokePen* value) {
    if (!value) return;
    if (missing) missing->pen.reset();
    if (!appearance.stroke_pen || appearance.stroke_pen->id != value->id) CountEdit();
    appearance.stroke_pen = *value;
    appearance.stroke_color = value->color;
    if (lattice_object) lattice_object->SetStrokePen(appearance.Pen());
    if (rhinestone_object) rhinestone_object->SetStrokePen(appearance.Pen());
}

ValueAnswer CRV_VexoObject::GetStrokeWidth(double& width) const {
    width = appearance.stroke_width;
    return ValueAnswer::Common;
}

bool CRV_VexoObject::SetStrokeWidth(double width) {
    if (!(width > 0)) return false;
    Change(*this, appearance.stroke_width, width);
    return true;
}

ValueAnswer CRV_VexoObject::GetCutDrawType(CutDrawType& type) const {
    type = appearance.cutdraw_type;
    return ValueAnswer::Common;
}

void CRV_VexoObject::SetCutDrawType(CutDrawType type) {
    if (type == CutDrawType::Mixed) return;
    Change(*this, appearance.cutdraw_type, type);
    if (rhinestone_object) rhinestone_object->SetCutDrawType(type);
    if (lattice_object) lattice_object->SetCutDrawType(type);
}

ValueAnswer CRV_VexoObject::GetStyle(ObjectStyle& value) const {
    value = appearance.style;
    return ValueAnswer::Common;
}

ValueAnswer CRV_VexoObject::GetShadowSize(double& size) const {
    size = appearance.shadow_size;
    return ValueAnswer::Common;
}

ValueAnswer CRV_VexoObject::GetShadowType(ShadowType& type) const {
    type = appearance.shadow_type;
    return ValueAnswer::Common;
}

ValueAnswer CRV_VexoObject::GetWeld(bool& value) const {
    value = weld;
    return ValueAnswer::Common;
}

void CRV_VexoObject::SetWeld(bool value) {
    Change(*this, weld, value);
}

void CRV_VexoObject::SetSelected(bool value) {
    selected = value;
}

void CRV_VexoObject::SetVisible(bool value, bool notify_layer) {
    Change(*this, visible, value);
    if (notify_layer && layer) layer->SetVisible(value);
}

void CRV_VexoObject::SetLocked(bool value, bool unlock_group) {
    Change(*this, locked, value);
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

CRV_VexoObject::Detached CRV_VexoObject::DetachFromOwners(int bits) {
    Detached detached;
    if ((bits & 1) && parent && !parent->children.empty()) {
        parent->DetachChild(this, &detached.object);
    }
    if ((bits & 2) && layer) detached.node = layer->Detach();
    return detached;
}

TextOnPathPair GroupFindTextOnPathPair(const CRV_VexoObject& group) {
    if (group.children.size() != 2) return {};
    for (const int index : {0, 1}) {
        CRV_VexoObject* const child = group.children[index];
        CRV_VexoTextInterface* const text = child->AsText();
        if (text && text->GetSubtype() == TextSubtype::OnPath) {
            return {child, group.children[1 - index]};
        }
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

CRV_VexoObject* ObjectTopGroup(const CRV_VexoObject& object) {
    CRV_VexoObject* top = nullptr;
    for (CRV_VexoObject* group = object.parent; group && !group->children.empty();
         group = group->parent) {
        top = group;
    }
    return top;
}
