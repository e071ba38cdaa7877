#include "document/page/layer_commands.h"

#include <algorithm>
#include <unordered_set>

#include "document/object/group.h"
#include "document/page/page.h"

// ---- moving rows

namespace {

// Selected rows that lie in no other selected one, topmost first. Their contents move along.
void CollectSelected(const CRV_VexoLayerList& rows, std::vector<CRV_VexoLayer*>& selected) {
    for (auto row = rows.rbegin(); row != rows.rend(); ++row) {
        if ((*row)->IsSelected()) {
            selected.push_back(row->get());
        } else {
            CollectSelected((*row)->children, selected);
        }
    }
}

// Only folders and groups take rows in; a text and its path stay alone.
bool TakesRows(const CRV_VexoLayer& layer) {
    return layer.folder && layer.stype != LayerStype::TextPath;
}

struct DropPlace {
    CRV_VexoLayer* parent = nullptr;  // none at the top level
    CRV_VexoLayer* before = nullptr;  // none in front of all
};

DropPlace FindDropPlace(CRV_VexoLayer* target, int drop_depth) {
    if (!target) return {};
    int depth = target->GetDepth();
    if (depth < drop_depth && TakesRows(*target)) return {target, nullptr};
    while (target->parent && (depth > drop_depth || !TakesRows(*target->parent))) {
        target = target->parent;
        --depth;
    }
    return {target->parent, target};
}

}  // namespace

void PageMoveSelectedLayers(CRV_VexoPage& page, CRV_VexoLayer* target, int drop_depth) {
    std::vector<CRV_VexoLayer*> rows;
    CollectSelected(page.layers, rows);
    const DropPlace place = FindDropPlace(target, drop_depth);
    const bool into_itself = std::any_of(rows.begin(), rows.end(), [&](const CRV_VexoLayer* row) {
        return row == place.before || row == place.parent ||
               (place.parent && place.parent->IsDescendantOf(*row));
    });
    const int depth = place.parent ? place.parent->GetDepth() + 1 : 0;
    const bool too_deep = std::ranges::any_of(
        rows, [&](const CRV_VexoLayer* row) { return depth + row->GetHeight() >= MostLayersDeep; });
    if (rows.empty() || into_itself || too_deep) return;

    // Objects that stay in their group keep their membership.
    CRV_VexoObjectGroup* group = place.parent ? place.parent->GetGroupForChildren() : nullptr;
    ObjectList leaving;
    for (const CRV_VexoLayer* row : rows) row->CollectOwnObjects(leaving);
    std::erase_if(leaving, [&](const CRV_VexoObject* object) { return object->parent == group; });
    GroupsReleaseMembers(leaving);

    CRV_VexoLayer* current = page.current_layer;
    for (CRV_VexoLayer* row : rows) {
        std::unique_ptr<CRV_VexoLayer> taken = row->Detach();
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
        for (const CRV_VexoLayer* row : rows) GroupAdoptLayer(*group, *row);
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
    // A group that fell apart may have left another row the current one.
    PageMakeLayerCurrent(page, nullptr);
    CountDocumentEdit();
    return true;
}

void PageRemoveEmptyLayers(CRV_VexoPage& page) {
    for (auto next = page.layers.begin(); next != page.layers.end();) {
        CRV_VexoLayer& row = **next++;
        if (row.IsEmptyFolder()) {
            page.layers.Take(row).reset();
            CountDocumentEdit();
        } else {
            row.PruneEmptyFolders();
        }
    }
}

void PageSetAllLayersVisible(CRV_VexoPage& page, bool visible) {
    for (const auto& row : page.layers) row->SetVisible(visible);
    if (!visible) SelectionClear(page.selection);
}

void PageSetAllLayersLocked(CRV_VexoPage& page, bool locked) {
    for (const auto& row : page.layers) row->SetLocked(locked);
    if (locked) SelectionClear(page.selection);
}

void PageToggleAllLayersVisible(CRV_VexoPage& page) {
    for (const auto& row : page.layers) row->SetVisible(!row->visible);
    SelectionClear(page.selection);
}

void PageToggleAllLayersLocked(CRV_VexoPage& page) {
    for (const auto& row : page.layers) row->SetLocked(!row->locked);
    SelectionClear(page.selection);
}

void PageUnlockAllLayers(CRV_VexoPage& page) {
    for (const auto& row : page.layers) row->Unlock();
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
