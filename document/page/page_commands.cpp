#include "document/page/page_commands.h"

#include <algorithm>
#include <set>

#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "document/object/text_object.h"
#include "document/page/page.h"

namespace {

std::string WithoutSuffix(std::string text, std::string_view suffix) {
    if (text.ends_with(suffix)) text.resize(text.size() - suffix.size());
    return text;
}

}  // namespace

// ---- arranging

namespace {

// The layers that a command moves, backmost first: those of the selected objects, else the
// current one.
std::vector<CRV_VexoLayer*> LayersToMove(const CRV_VexoPage& page) {
    std::vector<CRV_VexoLayer*> layers;
    for (const CRV_VexoObject* object : InStackOrder(page.selection.Objects())) {
        if (object->layer && (layers.empty() || layers.back() != object->layer))
            layers.push_back(object->layer);
    }
    if (page.selection.Objects().empty() && page.current_layer)
        layers.push_back(page.current_layer);
    return layers;
}

template <class Move>
void Arrange(const std::vector<CRV_VexoLayer*>& layers, Move&& move) {
    std::vector<const CRV_VexoLayer*> next;
    for (const CRV_VexoLayer* layer : layers) next.push_back(layer->GetNextSibling());
    for (CRV_VexoLayer* layer : layers) move(*layer);

    // Layers may pass each other and end where they were.
    std::set<CRV_VexoObjectGroup*> groups;
    bool moved = false;
    for (std::size_t i = 0; i < layers.size(); ++i) {
        const CRV_VexoLayer& layer = *layers[i];
        if (layer.GetNextSibling() == next[i]) continue;
        moved = true;
        if (layer.parent) groups.insert(layer.parent->GetGroupForChildren());
    }
    if (moved) CountDocumentEdit();
    for (CRV_VexoObjectGroup* group : groups)
        if (group) group->FollowLayerOrder();
}

// Neighbours go together: the first in the direction makes room, and none passes another.
void ArrangeByOnePlace(CRV_VexoPage& page, bool forward) {
    std::vector<CRV_VexoLayer*> layers = LayersToMove(page);
    const std::set<CRV_VexoLayer*> moving(layers.begin(), layers.end());
    if (forward) std::ranges::reverse(layers);
    Arrange(layers, [&](CRV_VexoLayer& layer) {
        if (moving.contains(forward ? layer.GetNextSibling() : layer.GetPreviousSibling())) return;
        forward ? layer.MoveForward() : layer.MoveBackward();
    });
}

}  // namespace

void PageBringToFront(CRV_VexoPage& page) {
    Arrange(LayersToMove(page), [](CRV_VexoLayer& layer) { layer.MoveToFront(); });
}

void PageBringForward(CRV_VexoPage& page) {
    ArrangeByOnePlace(page, true);
}

void PageSendBackward(CRV_VexoPage& page) {
    ArrangeByOnePlace(page, false);
}

void PageSendToBack(CRV_VexoPage& page) {
    std::vector<CRV_VexoLayer*> layers = LayersToMove(page);
    std::ranges::reverse(layers);
    Arrange(layers, [](CRV_VexoLayer& layer) { layer.MoveToBack(); });
}

namespace {

// The layers that lie in these rows, with a folder in place of all that it holds. False when
// something else is left in the rows.
bool AddWholeFolders(const CRV_VexoLayerList& rows, const std::set<CRV_VexoLayer*>& layers,
                     std::vector<CRV_VexoLayer*>& out) {
    bool all = true;
    for (const auto& row : rows) {
        const std::size_t before = out.size();
        if (!layers.contains(row.get())) {
            const bool whole = AddWholeFolders(row->children, layers, out) && row->IsPlainFolder();
            all &= whole;
            if (!whole || out.size() == before) continue;
            out.resize(before);
        }
        out.push_back(row.get());
    }
    return all;
}

}  // namespace

void PageSendLayersTo(CRV_VexoPage& page, CRV_VexoPage& target) {
    std::vector<CRV_VexoLayer*> layers = LayersToMove(page);
    if (!page.selection.Objects().empty()) {
        const std::set<CRV_VexoLayer*> selected(layers.begin(), layers.end());
        layers.clear();
        AddWholeFolders(page.layers, selected, layers);
    }
    SelectionClear(target.selection);
    for (CRV_VexoLayer* layer : layers)
        if (layer->MoveToPage(target)) layer->SelectAll(target.selection);
}

// ---- grouping

bool PageGroupSelection(CRV_VexoPage& page, bool permanent) {
    const ObjectList objects = PageTopmostSelected(page);
    if (objects.size() < 2 || !objects.front()->layer) return false;
    const int depth = objects.front()->layer->GetDepth() + 1;
    const bool too_deep = std::ranges::any_of(objects, [&](const CRV_VexoObject* object) {
        return object->layer && depth + object->layer->GetHeight() >= MostLayersDeep;
    });
    if (too_deep) return false;
    SelectionNotifyParentsMoved(page.selection);

    const ObjectList from_back = InStackOrder(objects);
    CRV_VexoLayer& first = *objects.front()->layer;
    const std::uint32_t color = first.color;
    ObjectColor fill = objects.front()->appearance.fill_color;
    objects.front()->GetFillColor(fill);
    CRV_VexoObjectGroup* outer = first.parent ? first.parent->GetGroupForChildren() : nullptr;

    CRV_VexoLayer& layer =
        *PageInsertLayerAfter(page,
                              std::make_unique<CRV_VexoLayer>(
                                  page, true, permanent ? LayerStype::TextPath : LayerStype::Group),
                              &first);
    std::unordered_set<CRV_VexoLayer*> folders = FoldersThatHold(objects);
    GroupsReleaseMembers(objects);
    SelectionClear(page.selection);

    std::unique_ptr<CRV_VexoObjectGroup> group;
    if (permanent) {
        group = std::make_unique<CRV_VexoObjectGroupPath>();
        group->perm_group = true;
    } else {
        group = std::make_unique<CRV_VexoObjectGroup>();
    }
    for (CRV_VexoObject* object : from_back) group->ListChild(object);
    CRV_VexoObjectGroup& made = *group;
    layer.AddObject(std::move(group));
    layer.SetColor(color);
    LayerSetName(layer, "<Group>");
    if (permanent) made.SetFillColor(fill);
    if (outer) GroupAdoptLayer(*outer, layer);

    SelectionAdd(page.selection, made);
    made.SetSelected(true);
    PagePruneEmptyGroups(page);
    PageDeleteEmptyFolders(std::move(folders));
    PageMakeLayerCurrent(page, &layer);
    return true;
}

namespace {

void UngroupObject(CRV_VexoPage& page, CRV_VexoObjectGroup& group) {
    CRV_VexoLayer& layer = *group.layer;
    std::vector<std::unique_ptr<CRV_VexoObject>> owned;
    group.UngroupInto(owned);
    for (auto& object : owned)
        layer.InsertChild(MakeLayerFor(page, *object))->AddObject(std::move(object));
    while (CRV_VexoLayer* last = layer.children.Back()) {
        PageInsertLayerAfter(page, last->Detach(), &layer);
    }
    CRV_VexoLayer* current = page.current_layer;
    PageDeleteObject(page, group);
    PageMakeLayerCurrent(page, current);
}

bool IsBlank(const CRV_VexoObject* letter) {
    return letter->sub_paths.empty();
}

// A text falls into one text for each character that shows, all in a folder of their own.
void UngroupText(CRV_VexoPage& page, CRV_VexoObject& text) {
    CRV_VexoLayer& layer = *text.layer;
    ObjectColor fill = text.appearance.fill_color;
    text.GetFillColor(fill);
    CRV_VexoLayer& folder = *PageInsertLayerAfter(
        page, std::make_unique<CRV_VexoLayer>(page, true, LayerStype::Folder), &layer);
    LayerSetName(folder, WithoutSuffix(layer.name, "<text>") + " <Folder>");

    for (auto& letter : text.AsText()->SplitIntoGlyphTexts()) {
        if (std::ranges::all_of(letter->children, IsBlank)) continue;
        letter->SetFillColor(fill);
        auto row = std::make_unique<CRV_VexoLayer>(page, false, LayerStype::Text);
        LayerSetName(*row, letter->AsText()->MakeNameFromText() + " <text>");
        row->color = layer.color;
        row->AddObject(std::move(letter));
        folder.InsertChild(std::move(row));
    }
    if (CRV_VexoObjectGroup* group = folder.GetGroupForChildren()) GroupAdoptLayer(*group, folder);
    PageDeleteObject(page, text);
    PageMakeLayerCurrent(page, &folder);
}

}  // namespace

void PageUngroupSelection(CRV_VexoPage& page) {
    SelectionNotifyParentsMoved(page.selection);
    const ObjectList objects = PageTopmostSelected(page);
    SelectionClear(page.selection);
    for (CRV_VexoObject* object : objects) {
        if (!object->layer || object->children.empty() || object->perm_group) continue;
        if (object->AsText()) {
            if (objects.size() == 1 && object->children.size() >= 2 &&
                !std::ranges::all_of(object->children, IsBlank))
                UngroupText(page, *object);
        } else if (auto* group = dynamic_cast<CRV_VexoObjectGroup*>(object)) {
            UngroupObject(page, *group);
        }
    }
}

bool PageDissolveGroup(CRV_VexoPage& page, CRV_VexoObject& object, bool recursive) {
    auto* group = dynamic_cast<CRV_VexoObjectGroup*>(&object);
    if (!group || group->AsText() || group->children.empty() || !group->layer) return false;
    if (recursive) {
        const ObjectList members(group->children.begin(), group->children.end());
        for (CRV_VexoObject* member : members) {
            if (!member->perm_group) PageDissolveGroup(page, *member, true);
        }
    }
    if (group->perm_group) return false;
    if (CRV_VexoObject* top = ObjectTopGroup(*group)) top->PushTransformToChildren();

    std::vector<std::unique_ptr<CRV_VexoObject>> owned;
    group->UngroupInto(owned);
    CRV_VexoLayer& layer = *group->layer;
    CRV_VexoObjectGroup* outer = layer.parent ? layer.parent->GetGroupForChildren() : nullptr;
    layer.DeleteObject(*group);
    if (layer.Objects().empty()) layer.stype = LayerStype::Folder;
    layer.MarkChanged();
    if (outer) GroupAdoptLayer(*outer, layer);
    return true;
}

// ---- text to path

namespace {

// With a text on a path, `whole` is the group of both.
void ConvertText(CRV_VexoPage& page, CRV_VexoObject& text, CRV_VexoObject& whole) {
    if (!ObjectIsShown(text)) return;
    auto shapes = text.AsText()->CollectGlyphShapes();
    if (shapes.empty()) return;
    auto group = std::make_unique<CRV_VexoObjectGroup>();
    for (auto& shape : shapes) group->AddChild(std::move(shape));
    CRV_VexoLayer* layer = PageAddObjectBehind(page, std::move(group), whole);
    LayerSetName(*layer, WithoutSuffix(text.layer->name, "<text>") + "<group>");
    layer->SetColor(text.layer->color);
    PageDeleteObject(page, whole);
    PageMakeLayerCurrent(page, layer);
}

void ConvertTextToPaths(CRV_VexoPage& page, CRV_VexoObject& object) {
    if (object.children.empty()) return;
    if (object.AsText()) return ConvertText(page, object, object);
    if (const TextOnPathPair pair = GroupFindTextOnPathPair(object))
        return ConvertText(page, *pair.text, object);
    const ObjectList members(object.children.begin(), object.children.end());
    for (CRV_VexoObject* member : members) ConvertTextToPaths(page, *member);
}

}  // namespace

void PageSelectionTextToPath(CRV_VexoPage& page) {
    SelectionNotifyParentsMoved(page.selection);
    const ObjectList objects = InStackOrder(PageTopmostSelected(page));
    SelectionClear(page.selection);
    for (CRV_VexoObject* object : objects) ConvertTextToPaths(page, *object);
}
