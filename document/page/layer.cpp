#include "document/page/layer.h"

#include <algorithm>

#include "document/object/group.h"
#include "document/object/object_makers.h"
#include "document/object/path_object.h"
#include "document/object/text_object.h"
#include "document/page/page.h"
#include "document/page/page_commands.h"
#include "foundation/string_buffer.h"

int LayerIdCounter = 1;

int LayerPaletteWrapIndex(int index) {
    const int size = static_cast<int>(CRV_VexoLayerPalette.size());
    if (index < 0) return size - 1;
    return index < size ? index : 0;
}

void LayerPaletteAdvance(CRV_VexoPage& page) {
    page.next_layer.color = LayerPaletteWrapIndex(page.next_layer.color + 1);
}

CRV_VexoLayer::CRV_VexoLayer(CRV_VexoPage& made_for, bool is_folder, LayerStype what)
    : folder(is_folder),
      stype(what),
      color(CRV_VexoLayerPalette[static_cast<std::size_t>(made_for.next_layer.color)]),
      name("Layer " + std::to_string(made_for.next_layer.number++)),
      id(LayerIdCounter++),
      home_page_(&made_for) {}

CRV_VexoLayer::CRV_VexoLayer(CRV_VexoPage& made_for, bool is_folder)
    : CRV_VexoLayer(made_for, is_folder, LayerStype::Shape) {
    LayerPaletteAdvance(made_for);
}

// A group goes before the layers of its members, so that these needn't leave it one by one.
CRV_VexoLayer::~CRV_VexoLayer() {
    if (page) page->Forget(*this);
    while (!objects_.empty()) {
        const std::unique_ptr<CRV_VexoObject> object = std::move(objects_.back());
        objects_.pop_back();
        if (page) page->Forget(*object);
        if (object->parent) object->parent->DetachChild(object.get());
    }
    children.Clear();
}

void CRV_VexoLayer::CountEdit() {
    CountDocumentEdit();
    MarkChanged();
}

// The layers around it may hold the text of this one in theirs.
void CRV_VexoLayer::MarkChanged() {
    for (CRV_VexoLayer* layer = this; layer; layer = layer->parent) layer->kept = false;
    if (page) page->layers.changed = true;
}

std::uint32_t CRV_VexoLayer::GetPageColor() const {
    return page ? page->color : 0;
}

void LayerSetName(CRV_VexoLayer& layer, std::string_view name) {
    std::string stored(name);
    StringBufferReplaceUnsafeChars(stored);
    if (layer.name != stored) {
        layer.name = stored;
        layer.CountEdit();
    }
    if (layer.Objects().size() != 1 || layer.Objects().front()->name == stored) return;
    layer.Objects().front()->name = stored;
    layer.MarkChanged();
}

bool IsPlainGroup(const CRV_VexoObject& object) {
    return object.kind == ObjectKind::Group || object.kind == ObjectKind::GroupSvg;
}

std::unique_ptr<CRV_VexoLayer> MakeLayerFor(CRV_VexoPage& page, const CRV_VexoObject& object) {
    const bool group = IsPlainGroup(object);
    LayerStype stype = LayerStype::Shape;
    if (group) stype = object.perm_group ? LayerStype::TextPath : LayerStype::Group;
    if (object.kind == ObjectKind::Text) stype = LayerStype::Text;
    auto layer = std::make_unique<CRV_VexoLayer>(page, group, stype);
    layer->visible = object.visible;
    LayerSetName(*layer, object.name);
    return layer;
}

// ---- objects

CRV_VexoObject& CRV_VexoLayer::Keep(std::unique_ptr<CRV_VexoObject> object) {
    object->SetLayer(this);
    objects_.push_back(std::move(object));
    if (page) page->ObjectArrived(*objects_.back());
    return *objects_.back();
}

bool CRV_VexoLayer::AddObject(std::unique_ptr<CRV_VexoObject> object) {
    if (!object) return false;
    if (object->AsGlyph()) {
        if (!AddGlyph(std::move(object))) return false;
    } else {
        CRV_VexoObject& added = Keep(std::move(object));
        if (IsPlainGroup(added)) AddMemberLayers(added);
    }
    CountEdit();
    return true;
}

void CRV_VexoLayer::AddMemberLayers(CRV_VexoObject& group) {
    for (int i = 0; i < group.children.size(); ++i) {
        CRV_VexoObject& member = *group.children[i];
        if (auto owned = group.children.Release(i)) {
            CRV_VexoLayer* layer = InsertChild(MakeLayerFor(*home_page_, member));
            layer->AddObject(std::move(owned));
        } else if (member.layer && member.layer != this && member.layer->parent != this) {
            InsertChild(LayerTakeWithObject(member));
        }
    }
}

std::unique_ptr<CRV_VexoLayer> LayerTakeWithObject(CRV_VexoObject& object) {
    CRV_VexoLayer& shared = *object.layer;
    if (shared.Objects().size() == 1) return shared.Detach();
    auto own = MakeLayerApart(object);
    own->AddObject(shared.TakeObject(object));
    return own;
}

std::unique_ptr<CRV_VexoLayer> MakeLayerApart(const CRV_VexoObject& object) {
    auto own = MakeLayerFor(object.layer->HomePage(), object);
    own->name = object.layer->name;
    own->color = object.layer->color;
    own->visible = object.layer->visible;
    own->locked = object.layer->locked;
    return own;
}

// Typing on the mat: the character joins the text that is selected, or starts a new one.
bool CRV_VexoLayer::AddGlyph(std::unique_ptr<CRV_VexoObject> glyph) {
    if (!page) return false;
    if (CRV_VexoObject* text = PageGetSelectedText(*page)) {
        if (!text->AddChild(std::move(glyph))) return false;
        text->AsText()->AttachToPath();
        return true;
    }

    const TextSubtype subtype = glyph->AsGlyph()->GetTextOrientation();
    const bool on_path = subtype == TextSubtype::OnPath;
    CRV_VexoObject* shape = nullptr;
    if (on_path) {
        shape = SelectionGetSinglePathObject(page->selection);
        const bool carries_text =
            shape && shape->decorations.path_object && shape->decorations.path_object->text;
        if (!shape || carries_text || !ObjectMakePathObject(*shape, true)) return false;
    }
    auto made = MakeObjectForElement(on_path                            ? "group_text_path"
                                     : subtype == TextSubtype::Vertical ? "group_text_vert"
                                                                        : "group_text");
    if (!made || !made->AsText()) return false;

    ObjectColor color{};
    if (glyph->GetFillColor(color) == ValueAnswer::Common) made->SetFillColor(color);
    if (glyph->GetStrokeColor(color) == ValueAnswer::Common) made->SetStrokeColor(color);
    const CRV_Point place = page->text_insertion_point;
    made->AsText()->SetAnchor(place.x, place.y);
    if (!on_path) made->SetPosition(place.x, place.y);

    SelectionClear(page->selection);
    CRV_VexoObject& text = Keep(std::move(made));
    SelectionAddMarked(page->selection, text);
    if (on_path) {
        shape->decorations.path_object->text = &text;
        text.AsText()->SetPathObject(shape->decorations.path_object.get());
    }
    text.AddChild(std::move(glyph));
    if (on_path) {
        SelectionAdd(page->selection, *shape);
        const ObjectColor own = shape->appearance.fill_color;
        PageGroupSelection(*page, true);  // in the colour of the text
        shape->SetFillColor(own);
    }
    return true;
}

std::unique_ptr<CRV_VexoObject> CRV_VexoLayer::TakeObject(CRV_VexoObject& object) {
    const auto found = std::find_if(objects_.begin(), objects_.end(),
                                    [&](const auto& each) { return each.get() == &object; });
    if (found == objects_.end()) return nullptr;
    std::unique_ptr<CRV_VexoObject> taken = std::move(*found);
    objects_.erase(found);
    if (page) page->ObjectLeft(object);
    taken->SetLayer(nullptr);
    MarkChanged();
    return taken;
}

bool CRV_VexoLayer::DeleteObject(CRV_VexoObject& object) {
    const std::unique_ptr<CRV_VexoObject> taken = TakeObject(object);
    if (!taken) return false;
    if (page) page->Forget(*taken);
    if (taken->parent) taken->parent->DetachChild(taken.get());
    CountEdit();
    return true;
}

CRV_VexoObject* CRV_VexoLayer::GetObject(int index) const {
    if (index < 0 || static_cast<std::size_t>(index) >= objects_.size()) return nullptr;
    return objects_[static_cast<std::size_t>(index)].get();
}

CRV_VexoObject* CRV_VexoLayer::FindGroupWithChildren() const {
    for (const auto& object : objects_) {
        if (IsPlainGroup(*object) && !object->children.empty()) return object.get();
    }
    return nullptr;
}

CRV_VexoObject* CRV_VexoLayer::FindObjectById(int object_id) const {
    for (const auto& object : objects_) {
        if (object->id == object_id) return object.get();
    }
    for (const auto& child : children) {
        if (CRV_VexoObject* found = child->FindObjectById(object_id)) return found;
    }
    return nullptr;
}

// ---- the tree

CRV_VexoLayer* CRV_VexoLayer::InsertChild(std::unique_ptr<CRV_VexoLayer> child, int index) {
    return InsertChildBefore(std::move(child), children.At(index));
}

CRV_VexoLayer* CRV_VexoLayer::InsertChildAfter(std::unique_ptr<CRV_VexoLayer> child,
                                               const CRV_VexoLayer* ref) {
    return InsertChildBefore(std::move(child), ref ? children.After(*ref) : nullptr);
}

CRV_VexoLayer* CRV_VexoLayer::InsertChildBefore(std::unique_ptr<CRV_VexoLayer> child,
                                                const CRV_VexoLayer* ref) {
    if (!child || child.get() == this || IsDescendantOf(*child)) return nullptr;
    CRV_VexoLayer& layer = children.Insert(std::move(child), ref);
    layer.parent = this;
    MarkChanged();
    layer.SetPage(page);
    if (layer.stype == LayerStype::Folder) {
        if (CRV_VexoObjectGroup* group = GetGroupForChildren()) GroupAdoptLayer(*group, layer);
    }
    return &layer;
}

CRV_VexoLayer* CRV_VexoLayer::InsertChildAfterCurrent(std::unique_ptr<CRV_VexoLayer> child) {
    return InsertChildAfter(std::move(child), page ? page->current_layer : nullptr);
}

CRV_VexoObjectGroup* CRV_VexoLayer::GetGroupForChildren() const {
    for (const CRV_VexoLayer* layer = this; layer; layer = layer->parent) {
        if (CRV_VexoObject* group = layer->FindGroupWithChildren()) {
            return dynamic_cast<CRV_VexoObjectGroup*>(group);
        }
        if (!layer->IsPlainFolder()) return nullptr;
    }
    return nullptr;
}

void GroupAdoptLayer(CRV_VexoObjectGroup& group, const CRV_VexoLayer& layer) {
    std::vector<CRV_VexoObject*> objects;
    layer.CollectOwnObjects(objects);
    std::erase_if(objects, [&](const CRV_VexoObject* object) {
        return object->parent != nullptr || object == &group;
    });
    if (objects.empty()) return;
    // Without transforms around them the newcomers stay where they are.
    CRV_VexoObject* top = ObjectTopGroup(group);
    (top ? top : &group)->PushTransformToChildren();
    for (CRV_VexoObject* object : objects) group.ListChild(object);
    group.FollowLayerOrder();
    group.UpdateBoundsFlags(BoundsUpdate::GroupsAround);
}

void CRV_VexoLayer::CollectOwnObjects(std::vector<CRV_VexoObject*>& out) const {
    for (const auto& object : objects_) out.push_back(object.get());
    if (stype != LayerStype::Folder) return;
    for (const auto& child : children) child->CollectOwnObjects(out);
}

std::unique_ptr<CRV_VexoLayer> CRV_VexoLayer::Detach() {
    if (!parent)
        return page && page->layers.Contains(*this) ? PageRemoveLayer(*page, *this) : nullptr;
    std::unique_ptr<CRV_VexoLayer> taken = parent->children.Take(*this);
    if (!taken) return nullptr;
    parent->MarkChanged();
    parent = nullptr;
    return taken;
}

bool CRV_VexoLayer::HasChild(const CRV_VexoLayer& layer) const {
    return children.Contains(layer);
}

bool CRV_VexoLayer::IsDescendantOf(const CRV_VexoLayer& layer) const {
    for (const CRV_VexoLayer* around = parent; around; around = around->parent) {
        if (around == &layer) return true;
    }
    return false;
}

CRV_VexoLayer* CRV_VexoLayer::GetEnclosingFolder() const {
    CRV_VexoLayer* around = parent;
    while (around && !around->IsPlainFolder()) around = around->parent;
    return around;
}

int CRV_VexoLayer::GetDepth() const {
    int depth = 0;
    for (const CRV_VexoLayer* around = parent; around; around = around->parent) ++depth;
    return depth;
}

int CRV_VexoLayer::GetHeight() const {
    int height = 0;
    for (const auto& child : children) height = std::max(height, 1 + child->GetHeight());
    return height;
}

CRV_VexoLayer* CRV_VexoLayer::GetNextSibling() const {
    return list_ ? list_->After(*this) : nullptr;
}

CRV_VexoLayer* CRV_VexoLayer::GetPreviousSibling() const {
    return list_ ? list_->Before(*this) : nullptr;
}

CRV_VexoLayer* CRV_VexoLayer::FindByRow(int row, int& counter, bool include_collapsed) {
    if (row == counter) return this;
    ++counter;
    if (!expanded && !include_collapsed) return nullptr;
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        if (CRV_VexoLayer* found = (*child)->FindByRow(row, counter, include_collapsed)) {
            return found;
        }
    }
    return nullptr;
}

bool CRV_VexoLayer::IsEmptyFolder() const {
    return IsPlainFolder() && objects_.empty() &&
           std::all_of(children.begin(), children.end(),
                       [](const auto& child) { return child->IsEmptyFolder(); });
}

void CRV_VexoLayer::PruneEmptyFolders() {
    for (auto next = children.begin(); next != children.end();) {
        CRV_VexoLayer& child = **next++;
        if (child.IsEmptyFolder()) {
            child.Detach().reset();
            CountEdit();
        } else {
            child.PruneEmptyFolders();
        }
    }
}

namespace {

// Its own text stays as it is; only what is around it may tell the order.
void MarkMoved(const CRV_VexoLayer& layer) {
    if (layer.parent) layer.parent->MarkChanged();
}

}  // namespace

bool CRV_VexoLayer::MoveToFront() {
    if (!list_) return false;
    list_->MoveBefore(*this, nullptr);
    MarkMoved(*this);
    return true;
}

bool CRV_VexoLayer::MoveForward() {
    if (!list_) return false;
    if (const CRV_VexoLayer* next = list_->After(*this)) {
        list_->MoveBefore(*this, list_->After(*next));
        MarkMoved(*this);
    }
    return true;
}

bool CRV_VexoLayer::MoveBackward() {
    const CRV_VexoLayer* previous = GetPreviousSibling();
    if (!previous) return false;
    list_->MoveBefore(*this, previous);
    MarkMoved(*this);
    return true;
}

bool CRV_VexoLayer::MoveToBack() {
    if (!list_) return false;
    list_->MoveBefore(*this, list_->Front());
    MarkMoved(*this);
    return true;
}

// ---- flags and colour

void CRV_VexoLayer::SetVisible(bool value) {
    if (visible != value) CountEdit();
    visible = value;
    for (const auto& object : objects_) object->SetVisible(value, false);
    for (const auto& child : children) child->SetVisible(value);
}

void CRV_VexoLayer::SetLocked(bool value) {
    if (locked != value) CountEdit();
    locked = value;
    for (const auto& object : objects_) object->SetLocked(value, false);
    for (const auto& child : children) child->SetLocked(value);
}

void CRV_VexoLayer::SetColor(std::uint32_t value) {
    if (color != value) CountEdit();
    color = value;
    if (stype == LayerStype::Folder) return;
    for (const auto& child : children) child->SetColor(value);
}

void CRV_VexoLayer::SetSelected(bool value, bool recursive) {
    selected_ = value;
    if (page && value) page->selected_rows.insert(this);
    if (page && !value) page->selected_rows.erase(this);
    if (!recursive) return;
    for (const auto& child : children) child->SetSelected(value, true);
}

void CRV_VexoLayer::SetPage(CRV_VexoPage* owner) {
    if (page == owner) return;
    for (const auto& object : objects_) {
        if (page) page->ObjectLeft(*object);
        if (owner) owner->ObjectArrived(*object);
    }
    if (page) page->Forget(*this);
    page = owner;
    if (page) home_page_ = page;
    SetSelected(selected_, false);
    for (const auto& child : children) child->SetPage(owner);
}
