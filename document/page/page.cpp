#include "document/page/page.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "document/object/group.h"
#include "document/object/text_object.h"

int PageIdCounter = 1;

CRV_VexoPage::CRV_VexoPage() : id(PageIdCounter++) {}

CRV_VexoPage::~CRV_VexoPage() {
    selection.nodes.clear();
    selection.TakeAll();
    objects_by_id_.clear();
    layers.Clear();
}

void CRV_VexoPage::ObjectArrived(CRV_VexoObject& object) {
    objects_by_id_.emplace(object.id, &object);
}

void CRV_VexoPage::ObjectLeft(const CRV_VexoObject& object) {
    const auto found = objects_by_id_.find(object.id);
    if (found != objects_by_id_.end() && found->second == &object) objects_by_id_.erase(found);
}

void CRV_VexoPage::Forget(const CRV_VexoObject& object) {
    ObjectLeft(object);
    if (!selection.nodes.empty()) {
        std::erase_if(selection.nodes, [&](const CRV_VexoNodeSelectionEntry& entry) {
            return entry.object == &object;
        });
    }
    selection.Drop(object);
}

void CRV_VexoPage::Forget(CRV_VexoLayer& layer) {
    selected_rows.erase(&layer);
    if (current_layer == &layer) current_layer = nullptr;
}

CRV_VexoObject* CRV_VexoPage::FindObject(int object_id) const {
    const auto found = objects_by_id_.find(object_id);
    return found == objects_by_id_.end() ? nullptr : found->second;
}

void PageSetName(CRV_VexoPage& page, const std::string& name) {
    if (page.name == name) return;
    page.name = name;
    CountDocumentEdit();
}

void PageSetColor(CRV_VexoPage& page, ObjectColor color) {
    if (static_cast<ObjectColor>(page.color) == color) return;
    page.color = color;
    CountDocumentEdit();
}

// ---- layers

void PageClearCurrentLayerFlags(CRV_VexoPage& page) {
    const auto layers = std::exchange(page.selected_rows, {});
    for (CRV_VexoLayer* layer : layers) layer->SetSelected(false, false);
}

void PageMakeLayerCurrent(CRV_VexoPage& page, CRV_VexoLayer* layer) {
    PageClearCurrentLayerFlags(page);
    if (layer) layer->SetSelected(true, false);
    page.current_layer = layer;
}

void PageMarkSelected(CRV_VexoPage& page) {
    const ObjectList& selected = page.selection.Objects();
    if (!selected.empty()) PageMakeLayerCurrent(page, selected.back()->layer);
}

namespace {

CRV_VexoLayer* InsertAtTop(CRV_VexoPage& page, std::unique_ptr<CRV_VexoLayer> layer,
                           const CRV_VexoLayer* before) {
    if (!layer) return nullptr;
    layer->parent = nullptr;
    layer->SetPage(&page);
    CRV_VexoLayer& inserted = page.layers.Insert(std::move(layer), before);
    PageMakeLayerCurrent(page, &inserted);
    inserted.CountEdit();
    return &inserted;
}

// Below the layer of a group the objects become its members.
CRV_VexoLayer* InsertUnder(CRV_VexoPage& page, CRV_VexoLayer& parent,
                           std::unique_ptr<CRV_VexoLayer> layer, const CRV_VexoLayer* before) {
    CRV_VexoLayer* inserted = parent.InsertChildBefore(std::move(layer), before);
    if (!inserted) return nullptr;
    if (CRV_VexoObjectGroup* group = parent.GetGroupForChildren()) {
        GroupAdoptLayer(*group, *inserted);
    }
    PageMakeLayerCurrent(page, inserted);
    inserted->CountEdit();
    return inserted;
}

}  // namespace

CRV_VexoLayer* PageInsertLayer(CRV_VexoPage& page, std::unique_ptr<CRV_VexoLayer> layer,
                               int index) {
    return InsertAtTop(page, std::move(layer), page.layers.At(index));
}

CRV_VexoLayer* PageInsertLayerAfter(CRV_VexoPage& page, std::unique_ptr<CRV_VexoLayer> layer,
                                    CRV_VexoLayer* ref) {
    if (!layer || !ref) return InsertAtTop(page, std::move(layer), nullptr);
    CRV_VexoLayer* before = ref->GetNextSibling();
    return ref->parent ? InsertUnder(page, *ref->parent, std::move(layer), before)
                       : InsertAtTop(page, std::move(layer), before);
}

CRV_VexoLayer* PageInsertLayerBefore(CRV_VexoPage& page, std::unique_ptr<CRV_VexoLayer> layer,
                                     CRV_VexoLayer* ref) {
    if (!layer || !ref) return InsertAtTop(page, std::move(layer), nullptr);
    return ref->parent ? InsertUnder(page, *ref->parent, std::move(layer), ref)
                       : InsertAtTop(page, std::move(layer), ref);
}

CRV_VexoLayer* PageInsertLayerBehind(CRV_VexoPage& page, std::unique_ptr<CRV_VexoLayer> layer,
                                     const CRV_VexoObject& object) {
    const auto takes_layer = [&](const CRV_VexoLayer& around) {
        return around.stype != LayerStype::TextPath &&
               around.GetDepth() + 1 + layer->GetHeight() < MostLayersDeep;
    };
    CRV_VexoLayer* row = object.layer;
    while (row && row->parent && !takes_layer(*row->parent)) row = row->parent;
    return PageInsertLayerBefore(page, std::move(layer), row);
}

CRV_VexoLayer* PageAddLayerAfterCurrent(CRV_VexoPage& page, std::unique_ptr<CRV_VexoLayer> layer) {
    return PageInsertLayerAfter(page, std::move(layer), page.current_layer);
}

std::unique_ptr<CRV_VexoLayer> PageRemoveLayer(CRV_VexoPage& page, CRV_VexoLayer& layer) {
    CRV_VexoLayer* neighbour = page.layers.After(layer);
    if (!neighbour) neighbour = page.layers.Before(layer);
    std::unique_ptr<CRV_VexoLayer> taken = page.layers.Take(layer);
    if (!taken) return nullptr;
    PageMakeLayerCurrent(page, neighbour);
    CountDocumentEdit();
    return taken;
}

void PageClearLayers(CRV_VexoPage& page) {
    if (!page.layers.empty()) CountDocumentEdit();
    SelectionClear(page.selection, true);
    page.current_layer = nullptr;
    page.layers.Clear();
}

namespace {

// What still holds layers when its group is gone is a folder like any other.
void DropEmptyLayer(CRV_VexoLayer& layer) {
    if (!layer.Objects().empty()) return;
    if (layer.children.empty()) {
        layer.Detach().reset();
    } else {
        layer.stype = LayerStype::Folder;
        layer.MarkChanged();
    }
}

void PruneEmptyGroups(const CRV_VexoLayerList& layers) {
    for (auto next = layers.begin(); next != layers.end();) {
        CRV_VexoLayer& layer = **next++;
        PruneEmptyGroups(layer.children);
        if (layer.RemoveEmptyGroups() > 0) DropEmptyLayer(layer);
    }
}

}  // namespace

void PagePruneUpward(CRV_VexoLayer* layer) {
    while (layer) {
        CRV_VexoLayer* around = layer->parent;
        if (layer->stype != LayerStype::Folder) {
            layer->RemoveEmptyGroups();
            DropEmptyLayer(*layer);
        }
        layer = around;
    }
}

void PagePruneEmptyGroups(CRV_VexoPage& page) {
    PruneEmptyGroups(page.layers);
}

std::unordered_set<CRV_VexoLayer*> FoldersThatHold(const ObjectList& objects) {
    std::unordered_set<CRV_VexoLayer*> folders;
    for (const CRV_VexoObject* object : objects) {
        CRV_VexoLayer* layer = object->layer ? object->layer->GetEnclosingFolder() : nullptr;
        while (layer && folders.insert(layer).second) layer = layer->GetEnclosingFolder();
    }
    return folders;
}

void PageDeleteEmptyFolders(std::unordered_set<CRV_VexoLayer*> folders) {
    while (!folders.empty()) {
        CRV_VexoLayer* const layer = folders.extract(folders.begin()).value();
        if (!layer->IsPlainFolder() || !layer->Objects().empty() || !layer->children.empty())
            continue;
        if (layer->parent) folders.insert(layer->parent);
        layer->Detach().reset();
    }
}

// ---- objects

namespace {

// The new layer at the front or back of the page, or of the folder that the flags ask for.
CRV_VexoLayer* PlaceNewLayer(CRV_VexoPage& page, unsigned flags,
                             std::unique_ptr<CRV_VexoLayer> layer) {
    if (flags & PageAddBehindSelected && !page.selection.Objects().empty()) {
        return PageInsertLayerBehind(page, std::move(layer),
                                     *InStackOrder(page.selection.Objects()).front());
    }
    const int index = flags & PageAddAtBack ? 0 : -1;
    if (flags & PageAddToFolder) {
        CRV_VexoLayer* folder = SelectionGetTargetFolder(page.selection);
        if (!folder && page.current_layer && page.current_layer->IsPlainFolder()) {
            folder = page.current_layer;
        }
        // Nobody would see it in a hidden one, nor get hold of it in a locked one.
        for (const CRV_VexoLayer* around = folder; around; around = around->parent)
            if (!around->visible || around->locked) folder = nullptr;
        if (folder) {
            CRV_VexoLayer* const row = folder->InsertChild(std::move(layer), index);
            // More may come into the folder that the user chose.
            if (folder != page.current_layer) PageMakeLayerCurrent(page, row);
            return row;
        }
    }
    return PageInsertLayer(page, std::move(layer), index);
}

// Below the layer of a group the object becomes a member. A layer that stays empty goes away.
bool AddToLayer(CRV_VexoLayer& layer, std::unique_ptr<CRV_VexoObject> object) {
    if (!layer.AddObject(std::move(object))) {
        if (layer.Objects().empty()) layer.Detach().reset();
        return false;
    }
    CRV_VexoObjectGroup* group = layer.parent ? layer.parent->GetGroupForChildren() : nullptr;
    if (group) GroupAdoptLayer(*group, layer);
    return true;
}

bool HoldsNothing(const CRV_VexoLayer& layer) {
    return layer.Objects().empty() &&
           std::all_of(layer.children.begin(), layer.children.end(),
                       [](const auto& child) { return HoldsNothing(*child); });
}

// A group goes with all its members and the folders around them; layers that still hold something
// stay.
void DeleteFromRow(CRV_VexoObject& object) {
    CRV_VexoLayer& layer = *object.layer;
    const bool group = IsPlainGroup(object);
    if (group) {
        const ObjectList members(object.children.begin(), object.children.end());
        object.children.Clear();
        for (CRV_VexoObject* member : members) {
            member->SetParent(nullptr);
            CRV_VexoLayer* row = member->layer;
            if (!row || row == &layer) continue;
            DeleteFromRow(*member);
            DropEmptyLayer(*row);
        }
    }
    layer.DeleteObject(object);
    if (!group || !layer.Objects().empty()) return;
    for (auto next = layer.children.begin(); next != layer.children.end();) {
        CRV_VexoLayer& row = **next++;
        if (HoldsNothing(row)) row.Detach().reset();
    }
}

bool IsWrittenText(const CRV_VexoObject& object) {
    return object.kind == ObjectKind::Text && !object.children.empty();
}

std::unique_ptr<CRV_VexoLayer> MakeNewLayer(CRV_VexoPage& page, const CRV_VexoObject& object) {
    const bool is_text = IsWrittenText(object);
    auto layer = is_text || IsPlainGroup(object)
                     ? MakeLayerFor(page, object)
                     : std::make_unique<CRV_VexoLayer>(page, false, LayerStype::Shape);
    if (is_text) LayerPaletteAdvance(page);
    LayerSetName(*layer, object.name);
    return layer;
}

}  // namespace

CRV_VexoLayer* PageAddObject(CRV_VexoPage& page, std::unique_ptr<CRV_VexoObject> object,
                             unsigned flags) {
    if (!object) return nullptr;
    if (IsWrittenText(*object)) flags &= ~PageAddToFolder;
    CRV_VexoLayer* place = PlaceNewLayer(page, flags, MakeNewLayer(page, *object));
    return AddToLayer(*place, std::move(object)) ? place : nullptr;
}

CRV_VexoLayer* PageAddObjectBehind(CRV_VexoPage& page, std::unique_ptr<CRV_VexoObject> object,
                                   const CRV_VexoObject& other) {
    if (!object) return nullptr;
    auto layer = MakeNewLayer(page, *object);
    layer->AddObject(std::move(object));
    return PageInsertLayerBehind(page, std::move(layer), other);
}

namespace {

void SetColors(CRV_VexoObject& object, ObjectColor fill, ObjectColor stroke) {
    object.SetFillColor(fill);
    object.SetStrokeColor(stroke);
}

std::string TextRowName(const std::string& text) {
    return text + " <text>";
}

std::string GlyphRowName(CRV_VexoObject& glyph) {
    return TextRowName(LetterForName(glyph.AsGlyph()->GetCharacter()));
}

bool AddGlyphToText(CRV_VexoObject& text, std::unique_ptr<CRV_VexoObject> glyph) {
    CRV_VexoObject& character = *glyph;
    ObjectColor fill = text.appearance.fill_color;
    ObjectColor stroke = text.appearance.stroke_color;
    text.GetFillColor(fill);
    text.GetStrokeColor(stroke);
    if (!text.AddChild(std::move(glyph))) return false;
    SetColors(character, fill, stroke);
    text.AsText()->AttachToPath();
    if (text.layer) LayerSetName(*text.layer, TextRowName(text.AsText()->MakeNameFromText()));
    text.CountEdit();
    return true;
}

}  // namespace

bool PageAddObjectToCurrent(CRV_VexoPage& page, std::unique_ptr<CRV_VexoObject> object,
                            unsigned flags) {
    if (!object) return false;
    if (!object->AsGlyph()) {
        if (!page.current_layer) return false;
        CRV_VexoLayer* row = page.current_layer;
        SetColors(*object, row->color, row->color);
        if (row->IsPlainFolder()) {
            row = row->InsertChild(MakeLayerFor(page, *object));
        } else if (row->folder) {
            row = PageInsertLayerAfter(page, MakeLayerFor(page, *object), row);
        }
        return AddToLayer(*row, std::move(object));
    }
    if (CRV_VexoObject* text = PageGetSelectedText(page)) {
        return AddGlyphToText(*text, std::move(object));
    }

    const std::string name = GlyphRowName(*object);
    auto made = std::make_unique<CRV_VexoLayer>(page, false, LayerStype::Text);
    LayerPaletteAdvance(page);
    LayerSetName(*made, name);
    CRV_VexoLayer* layer = PlaceNewLayer(page, flags, std::move(made));
    SetColors(*object, layer->color, layer->color);
    if (!AddToLayer(*layer, std::move(object))) return false;
    LayerSetName(*layer, name);
    return true;
}

void PageDeleteObject(CRV_VexoPage& page, CRV_VexoObject& object) {
    if (object.parent) GroupsReleaseMembers({&object});
    if (CRV_VexoLayer* layer = object.layer) {
        if (page.current_layer == layer) page.current_layer = nullptr;
        DeleteFromRow(object);
        PagePruneUpward(layer);
    }
    CountDocumentEdit();
}

void PageDeleteObjects(CRV_VexoPage& page, const ObjectList& objects) {
    GroupsReleaseMembers(objects);
    for (CRV_VexoObject* object : objects) PageDeleteObject(page, *object);
}

void PageDeleteSelection(CRV_VexoPage& page) {
    const ObjectList objects = PageTopmostSelected(page);
    SelectionClear(page.selection, true);
    PageDeleteObjects(page, objects);
}

ObjectList PageTopmostSelected(const CRV_VexoPage& page) {
    ObjectList objects = page.selection.Objects();
    std::erase_if(objects, [&](const CRV_VexoObject* object) {
        for (const CRV_VexoObject* group = object->parent; group; group = group->parent) {
            if (page.selection.Contains(group)) return true;
        }
        return false;
    });
    return objects;
}

CRV_VexoObject* PageGetSelectedText(const CRV_VexoPage& page) {
    if (page.selection.Objects().size() != 1) return nullptr;
    CRV_VexoObject* object = page.selection.Objects().front();
    return object->AsText() ? object : GroupFindTextOnPathPair(*object).text;
}

namespace {

void TakeFromBack(const CRV_VexoLayerList& layers, std::unordered_set<CRV_VexoObject*>& wanted,
                  ObjectList& taken) {
    for (const auto& layer : layers) {
        if (wanted.empty()) return;
        for (const auto& object : layer->Objects()) {
            if (wanted.erase(object.get()) != 0) taken.push_back(object.get());
        }
        TakeFromBack(layer->children, wanted, taken);
    }
}

}  // namespace

ObjectList InStackOrder(const ObjectList& objects) {
    const auto placed = std::ranges::find_if(
        objects, [](const CRV_VexoObject* object) { return object->layer && object->layer->page; });
    if (objects.size() < 2 || placed == objects.end()) return objects;
    std::unordered_set<CRV_VexoObject*> wanted(objects.begin(), objects.end());
    ObjectList ordered;
    TakeFromBack((*placed)->layer->page->layers, wanted, ordered);
    std::ranges::copy_if(objects, std::back_inserter(ordered),
                         [&](CRV_VexoObject* object) { return wanted.contains(object); });
    return ordered;
}

CRV_VexoObject* PageFirstInStackOrder(CRV_VexoObject& a, CRV_VexoObject& b) {
    return InStackOrder({&a, &b}).front();
}

// ---- finding and selecting

int PageSelectIntersecting(CRV_VexoPage& page, double x, double y, double width, double height) {
    for (const auto& layer : page.layers) {
        layer->SelectIntersecting(page.selection, x, y, width, height);
    }
    return static_cast<int>(page.selection.Objects().size());
}

int PageSelectInside(CRV_VexoPage& page, CRV_VexoSelection& selection, Inside inside, double x,
                     double y, double width, double height) {
    for (const auto& layer : page.layers) {
        layer->SelectInside(selection, inside == Inside::Wholly, x, y, width, height);
    }
    return static_cast<int>(selection.Objects().size());
}

void PageSelectAll(CRV_VexoPage& page, bool select) {
    SelectionClear(page.selection);
    if (!select) return;
    for (const auto& layer : page.layers) layer->SelectAll(page.selection);
}

void PageDeselectAll(CRV_VexoPage& page) {
    SelectionClear(page.selection);
    if (page.current_layer) page.current_layer->SetSelected(false, true);
    page.current_layer = nullptr;
}

void PageCollectObjects(const CRV_VexoPage& page, std::vector<CRV_VexoObject*>& out) {
    for (const auto& layer : page.layers) layer->CollectOwnObjects(out);
}

std::vector<CRV_VexoObject*> PageCollectPrintObjects(const CRV_VexoPage& page) {
    std::vector<CRV_VexoObject*> objects;
    for (const auto& layer : page.layers) layer->CollectPrintObjects(objects);
    return objects;
}

std::vector<CRV_VexoObject*> PageCollectCutObjects(const CRV_VexoPage* page) {
    std::vector<CRV_VexoObject*> objects;
    if (!page) return objects;
    for (const auto& layer : page->layers) layer->CollectCutObjects(objects);
    return objects;
}

std::vector<CRV_VexoObject*> PageCollectHiddenCutObjects(const CRV_VexoPage* page) {
    std::vector<CRV_VexoObject*> objects;
    if (!page) return objects;
    for (const auto& layer : page->layers) layer->CollectHiddenCutObjects(objects);
    return objects;
}

void PageCollectContentIds(const CRV_VexoPage& page, std::vector<std::uint32_t>& out) {
    for (const auto& layer : page.layers) layer->CollectContentIds(out);
}

void PageCollectFonts(const CRV_VexoPage& page, std::vector<const CRV_VexoFont*>& out) {
    for (const auto& layer : page.layers) layer->CollectFonts(out);
}

void PageUpdateGeometry(CRV_VexoPage& page) {
    for (const auto& layer : page.layers) layer->UpdateGeometry();
}
