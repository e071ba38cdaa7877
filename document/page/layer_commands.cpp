#include "document/page/layer_commands.h"

#include <algorithm>
#include <unordered_set>

#include "document/object/group.h"
#include "document/page/page.h"

// ---- moving layers

namespace {

// Selected layers that lie in no other selected one, topmost first. Their contents move along.
void CollectSelected(const CRV_VexoLayerList& layers, std::vector<CRV_VexoLayer*>& selected) {
    for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer) {
        if ((*layer)->IsSelected()) {
            selected.push_back(layer->get());
        } else {
            CollectSelected((*layer)->children, selected);
        }
    }
}

// Only folders and groups take layers in; a text and its path stay alone.
bool TakesLayers(const CRV_VexoLayer& layer) {
    return layer.folder && layer.stype != LayerStype::TextPath;
}

struct DropPlace {
    CRV_VexoLayer* parent = nullptr;  // none at the top level
    CRV_VexoLayer* before = nullptr;  // none in front of all
};

DropPlace FindDropPlace(CRV_VexoLayer* target, int drop_depth) {
    if (!target) return {};
    int depth = target->GetDepth();
    if (depth < drop_depth && TakesLayers(*target)) return {target, nullptr};
    while (target->parent && (depth > drop_depth || !TakesLayers(*target->parent))) {
        target = target->parent;
        --depth;
    }
    return {target->parent, target};
}

}  // namespace

void PageMoveSelectedLayers(CRV_VexoPage& page, CRV_VexoLayer* target, int drop_depth) {
    std::vector<CRV_VexoLayer*> layers;
    CollectSelected(page.layers, layers);
    const DropPlace place = FindDropPlace(target, drop_depth);
    const bool into_itself =
        std::any_of(layers.begin(), layers.end(), [&](const CRV_VexoLayer* layer) {
            return layer == place.before || layer == place.parent ||
                   (place.parent && place.parent->IsDescendantOf(*layer));
        });
    const int depth = place.parent ? place.parent->GetDepth() + 1 : 0;
    const bool too_deep = std::ranges::any_of(layers, [&](const CRV_VexoLayer* layer) {
        return depth + layer->GetHeight() >= MostLayersDeep;
    });
    if (layers.empty() || into_itself || too_deep) return;

    // Objects that stay in their group keep their membership.
    CRV_VexoObjectGroup* group = place.parent ? place.parent->GetGroupForChildren() : nullptr;
    ObjectList leaving;
    for (const CRV_VexoLayer* layer : layers) layer->CollectOwnObjects(leaving);
    std::erase_if(leaving, [&](const CRV_VexoObject* object) { return object->parent == group; });
    GroupsReleaseMembers(leaving);

    CRV_VexoLayer* current = page.current_layer;
    for (CRV_VexoLayer* layer : layers) {
        std::unique_ptr<CRV_VexoLayer> taken = layer->Detach();
        if (place.before) {
            PageInsertLayerBefore(page, std::move(taken), place.before);
        } else if (place.parent) {
            place.parent->InsertChild(std::move(taken));
            PageMakeLayerCurrent(page, current);
        } else {
            PageInsertLayer(page, std::move(taken));
        }
    }
    if (group) {
        for (const CRV_VexoLayer* layer : layers) GroupAdoptLayer(*group, *layer);
        group->FollowLayerOrder();
    }
    PagePruneEmptyGroups(page);
    CountDocumentEdit();
}

// ---- other commands

bool PageDuplicateLayer(CRV_VexoPage& page, CRV_VexoLayer& layer) {
    CRV_VexoLayer* copy = PageInsertLayer(page, layer.Duplicate());
    if (!copy) return false;
    LayerPaletteAdvance(page);
    SelectionClear(page.selection);
    if (!copy->visible) return true;
    for (const auto& object : copy->Objects()) {
        SelectionAdd(page.selection, *object);
        object->SetSelected(true);
    }
    return true;
}

bool PageDeleteCurrentLayer(CRV_VexoPage& page) {
    CRV_VexoLayer* layer = page.current_layer;
    if (!layer) return false;
    SelectionClear(page.selection);
    ObjectList objects;
    layer->CollectOwnObjects(objects);
    GroupsReleaseMembers(objects);
    CRV_VexoLayer* around = layer->parent;
    layer->Detach().reset();
    PagePruneUpward(around);
    // A group that fell apart may have left another layer the current one.
    PageMakeLayerCurrent(page, nullptr);
    CountDocumentEdit();
    return true;
}

void PageRemoveEmptyLayers(CRV_VexoPage& page) {
    for (auto next = page.layers.begin(); next != page.layers.end();) {
        CRV_VexoLayer& layer = **next++;
        if (layer.IsEmptyFolder()) {
            page.layers.Take(layer).reset();
            CountDocumentEdit();
        } else {
            layer.PruneEmptyFolders();
        }
    }
}

void PageSetAllLayersVisible(CRV_VexoPage& page, bool visible) {
    for (const auto& layer : page.layers) layer->SetVisible(visible);
    if (!visible) SelectionClear(page.selection);
}

void PageSetAllLayersLocked(CRV_VexoPage& page, bool locked) {
    for (const auto& layer : page.layers) layer->SetLocked(locked);
    if (locked) SelectionClear(page.selection);
}

void PageToggleAllLayersVisible(CRV_VexoPage& page) {
    for (const auto& layer : page.layers) layer->SetVisible(!layer->visible);
    SelectionClear(page.selection);
}

void PageToggleAllLayersLocked(CRV_VexoPage& page) {
    for (const auto& layer : page.layers) layer->SetLocked(!layer->locked);
    SelectionClear(page.selection);
}

void PageUnlockAllLayers(CRV_VexoPage& page) {
    PageSetAllLayersLocked(page, false);
}

CRV_VexoLayer* PageFindLayerByRow(const CRV_VexoPage& page, int row) {
    int counter = 0;
    for (auto node = page.layers.rbegin(); node != page.layers.rend(); ++node) {
        if (CRV_VexoLayer* found = (*node)->FindByRow(row, counter, false)) return found;
    }
    return nullptr;
}

bool IsSelectedLayer(const CRV_VexoLayer& layer) {
    return layer.IsSelected();
}
