/*
 * Picks path nodes and moves, deletes or converts them. An entry names its node by sub-path
 * pointer and index, and the `selected` mark on the node goes along with the entry. Clearing,
 * moving, deleting and converting therefore first throw out entries whose outline is gone.
 * Deleting and converting shift indices: the one empties the selection, the other renumbers it.
 * Changes are made first, and then each changed object updates its geometry once.
 */
#include "document/outline/node_selection.h"

#include <algorithm>
#include <map>
#include <unordered_set>
#include <utility>

#include "document/object/object.h"
#include "document/outline/path_editing.h"

// A curve is stored as anchor, control, control, anchor, so a control node touches its own anchor
// on one side. With nodes 0 to 3, control 1 gives node 0 and control 2 gives node 3. A control
// node without an anchor beside it yields an entry that has no node.
CRV_VexoNodeSelectionEntry NodeSelectionEntryInit(CRV_VexoNodeRef node, CRV_VexoObject* object) {
    if (!node || !node->IsControl()) return {object, node, {}};
    const CRV_VexoNodeRef next = node.Next();
    const CRV_VexoNodeRef previous = node.Prev();
    if (next && !next->IsControl()) return {object, next, node};
    if (previous && !previous->IsControl()) return {object, previous, node};
    return {object, {}, node};
}

void NodeSelectionToggle(NodeSelection& nodes, CRV_VexoObject* object, CRV_VexoNodeRef node,
                         bool toggle) {
    if (!object || !node) return;
    const CRV_VexoNodeSelectionEntry entry = NodeSelectionEntryInit(node, object);
    if (!entry.node) return;
    const auto found = std::find_if(
        nodes.begin(), nodes.end(),
        [&](const CRV_VexoNodeSelectionEntry& each) { return each.node == entry.node; });
    if (found == nodes.end()) {
        entry.node->selected = true;
        nodes.push_back(entry);
    } else if (entry.handle) {
        // A node picked again through a handle stays picked, even with `toggle`; only the handle
        // changes. So a node has one entry at most.
        found->handle = entry.handle;
    } else if (toggle) {
        found->node->selected = false;
        nodes.erase(found);
    }
}

namespace {

// Outlines may have been replaced since their nodes were picked.
void DropLostNodes(NodeSelection& nodes) {
    // Nodes may have been picked on either list, so both are gathered. The entries' objects are
    // read here and must still exist.
    std::unordered_set<const CRV_VexoObject*> objects;
    std::unordered_set<const CRV_VexoSubPath*> outlines;
    for (const CRV_VexoNodeSelectionEntry& entry : nodes) {
        if (!objects.insert(entry.object).second) continue;
        for (const auto& sub_path : entry.object->sub_paths) outlines.insert(sub_path.get());
        for (const auto& sub_path : entry.object->DisplayedOutline()) {
            outlines.insert(sub_path.get());
        }
    }
    std::erase_if(nodes, [&](const CRV_VexoNodeSelectionEntry& entry) {
        // The address of a lost outline is only compared. The reference itself is tested after its
        // outline was found.
        return !outlines.contains(entry.node.sub_path) || !entry.node;
    });
}

}  // namespace

void NodeSelectionClear(NodeSelection& nodes) {
    // Without this the loop could write into outlines that are gone.
    DropLostNodes(nodes);
    const CRV_VexoObject* cleared = nullptr;
    for (const CRV_VexoNodeSelectionEntry& entry : nodes) {
        entry.node->selected = false;
        // Saves repeated work for neighbouring entries only: A, A, B, A clears A, B and A again,
        // which does no harm.
        if (std::exchange(cleared, entry.object) != entry.object)
            ObjectClearShownHandles(*entry.object);
    }
    nodes.clear();
}

void NodeSelectionDropHandles(NodeSelection& nodes) {
    for (CRV_VexoNodeSelectionEntry& entry : nodes) entry.handle = {};
}

bool NodeSelectionIsSingleCurveNode(const NodeSelection& nodes) {
    return nodes.size() == 1 && NodeAdjoinsCurve(nodes.front().node);
}

void AddUniqueObject(std::vector<CRV_VexoObject*>& list, CRV_VexoObject* object) {
    if (std::find(list.begin(), list.end(), object) == list.end()) list.push_back(object);
}

// ---- moving

namespace {

// Keeps the handle across a smooth or symmetric node on one line with the dragged one.
void AlignOppositeHandle(CRV_VexoNodeRef anchor, CRV_VexoNodeRef dragged, CRV_VexoNodeRef other) {
    if (!NodeIsHandle(other)) return;
    const CRV_Point at = anchor->Source();
    const CRV_Point from = dragged->Source();
    const double length = VectorLength(from - at);
    // A handle that lies on its anchor gives no direction.
    if (length == 0) return;
    const double across = anchor->smoothness == NodeSmoothness::Symmetric
                              ? length
                              : VectorLength(other->Source() - at);
    // Points away from the dragged handle. With the anchor at (0, 0), the dragged handle at (3, 4)
    // and the other 10 away, a smooth node puts the other at (-6, -8), a symmetric one at (-3,
    // -4).
    other->MoveTo(at + (at - from) * (across / length));
}

// Finds the anchor that the handle belongs to and the handle on its far side. Anchors that are
// neither smooth nor symmetric let their handles move independently.
void AlignHandles(CRV_VexoNodeRef handle) {
    CRV_VexoSubPath& sub_path = *handle.sub_path;
    const auto turns = [](CRV_VexoNodeRef anchor) {
        return anchor->smoothness == NodeSmoothness::Smooth ||
               anchor->smoothness == NodeSmoothness::Symmetric;
    };
    const CRV_VexoNodeRef previous = handle.Prev();
    const CRV_VexoNodeRef next = handle.Next();
    if (previous && !previous->IsControl()) {
        if (!turns(previous)) return;
        CRV_VexoNodeRef other = previous.Prev();
        // A closed outline holds its start twice, as first and as closing node. The handle
        // opposite the start's own therefore stands before the closing node.
        if (!other && sub_path.closed) other = SubPathAnchorFromEnd(sub_path, 0).Prev();
        AlignOppositeHandle(previous, handle, other);
    } else if (next && !next->IsControl()) {
        if (!turns(next)) return;
        CRV_VexoNodeRef other = next.Next();
        if (!other && sub_path.closed) other = SubPathFirstAnchor(sub_path).Next();
        AlignOppositeHandle(next, handle, other);
    }
}

void MoveNode(CRV_VexoNodeRef node, CRV_Point by) {
    CRV_VexoSubPath& sub_path = *node.sub_path;
    const CRV_VexoNodeRef first = SubPathFirstNode(sub_path);
    const CRV_VexoNodeRef last = SubPathLastNode(sub_path);
    node->MoveBy(by);
    if (sub_path.closed && node == last) {
        // Both copies of the start must stay on one place, or the outline would gape.
        first->MoveOnto(*node);
    } else if (sub_path.closed && node == first) {
        last->MoveOnto(*node);
    }
    if (node->IsControl()) {
        AlignHandles(node);
        return;
    }

    const bool closing = sub_path.closed && (node == first || node == last);
    // At the seam of a closed outline one handle stands after the first node and the other before
    // the last, whichever copy was moved.
    const CRV_VexoNodeRef next = closing ? first.Next() : node.Next();
    const CRV_VexoNodeRef previous = closing ? last.Prev() : node.Prev();
    if (NodeIsHandle(next)) next->MoveBy(by);
    // A single node on both sides must not be moved twice.
    if (NodeIsHandle(previous) && previous != next) previous->MoveBy(by);
}

}  // namespace

void NodeSelectionMove(NodeSelection& nodes, double dx, double dy) {
    DropLostNodes(nodes);
    const CRV_Point by = CRV_Point{dx, dy} * InternalUnitsPerInch;
    std::vector<CRV_VexoObject*> moved;
    for (const CRV_VexoNodeSelectionEntry& entry : nodes) {
        // A picked handle moves alone, while its node stays.
        const CRV_VexoNodeRef node = entry.handle ? entry.handle : entry.node;
        if (!node) continue;
        MoveNode(node, by);
        if (moved.empty() || moved.back() != entry.object) AddUniqueObject(moved, entry.object);
    }
    for (CRV_VexoObject* object : moved) {
        object->MarkChanged();
        object->UpdateGeometry();
    }
}

// ---- deleting and converting

namespace {

// The picked nodes of an outline. Changing a node can move those behind it, and changing an end
// also those behind the start.
struct PickedNodes {
    CRV_VexoObject* object = nullptr;
    std::vector<int> places;

    // Calls `change` from the back to the front, then for the end, then for the start, so places
    // still to come keep their meaning. `places` must be sorted and not empty.
    template <class Change>
    void ForEach(CRV_VexoSubPath& sub_path, Change&& change) const {
        const int last = static_cast<int>(sub_path.nodes.size()) - 1;
        for (auto place = places.rbegin(); place != places.rend(); ++place) {
            if (*place > 0 && *place < last) change(*place);
        }
        // The count is read again, as the changes before may have altered it. If 0, 3 and 6 of
        // seven nodes are picked and changing 3 removes two nodes, the end is now 4.
        if (places.back() == last) change(static_cast<int>(sub_path.nodes.size()) - 1);
        // In an outline of one node the end is also the start and has had its turn.
        if (places.front() == 0 && last > 0) change(0);
    }
};

std::vector<std::pair<CRV_VexoSubPath*, PickedNodes>> PickedByOutline(const NodeSelection& nodes) {
    std::vector<std::pair<CRV_VexoSubPath*, PickedNodes>> outlines;
    std::map<CRV_VexoSubPath*, std::size_t> known;
    for (const CRV_VexoNodeSelectionEntry& entry : nodes) {
        if (!entry.node) continue;
        CRV_VexoSubPath* sub_path = entry.node.sub_path;
        // The map holds each outline's place in the list, so the list keeps the order of picking.
        const auto [at, is_new] = known.emplace(sub_path, outlines.size());
        if (is_new) outlines.push_back({sub_path, {entry.object, {}}});
        outlines[at->second].second.places.push_back(entry.node.index);
    }
    for (auto& [sub_path, picked] : outlines) std::sort(picked.places.begin(), picked.places.end());
    return outlines;
}

}  // namespace

void NodeSelectionDeleteNodes(NodeSelection& nodes, std::vector<CRV_VexoObject*>& emptied) {
    DropLostNodes(nodes);
    std::vector<CRV_VexoObject*> changed;
    for (auto& [sub_path, picked] : PickedByOutline(nodes)) {
        // The nodes may lie on a displayed outline that isn't the object's own. It becomes so
        // first; the sub-paths keep their addresses.
        ObjectTakeShownOutline(*picked.object);
        picked.ForEach(*sub_path, [&](int place) {
            if (SubPathDeleteNode(*sub_path, place)) picked.object->CountEdit();
        });
        if (SubPathCountAnchors(*sub_path) < 2) {
            // Frees the sub-path, so `sub_path` must not be used after this.
            ObjectDeleteSubPath(*picked.object, sub_path);
            if (picked.object->DisplayedOutline().empty()) AddUniqueObject(emptied, picked.object);
        }
        if (changed.empty() || changed.back() != picked.object) {
            AddUniqueObject(changed, picked.object);
        }
    }
    // Indices and sub-paths may be gone by now, so no entry can be kept.
    nodes.clear();
    for (CRV_VexoObject* object : changed) {
        // The pen may still name a deleted node or sub-path.
        object->pen = {};
        for (const auto& sub_path : object->DisplayedOutline()) {
            for (CRV_VexoPathNode& node : sub_path->nodes) node.selected = false;
        }
        object->MarkChanged();
        object->UpdateGeometry();
    }
}

int NodeSelectionConvertNodes(NodeSelection& nodes, NodeSmoothness smoothness) {
    DropLostNodes(nodes);
    int converted = 0;
    std::vector<CRV_VexoObject*> changed;
    for (auto& [sub_path, picked] : PickedByOutline(nodes)) {
        picked.ForEach(*sub_path, [&](int place) {
            if (!SubPathConvertNode(*sub_path, place, smoothness)) return;
            picked.object->CountEdit();
            ++converted;
        });
        AddUniqueObject(changed, picked.object);
    }
    if (converted == 0) return 0;
    for (CRV_VexoObject* object : changed) object->UpdateGeometry();

    // New handles have moved the nodes on; their marks tell where they are.
    for (auto& [sub_path, picked] : PickedByOutline(nodes)) {
        // From old index to new. The order of the picked anchors is unchanged, so the first marked
        // anchor is the lowest old place, and so on. If 1 and 2 were picked and the marks now
        // stand at 3 and 6, 1 becomes 3 and 2 becomes 6. This needs the marks to match the
        // selection.
        std::map<int, int> moved;
        auto place = picked.places.begin();
        for (int i = 0; i < static_cast<int>(sub_path->nodes.size()); ++i) {
            const CRV_VexoPathNode& node = sub_path->nodes[static_cast<std::size_t>(i)];
            if (!node.selected || node.IsControl() || place == picked.places.end()) continue;
            moved[*place++] = i;
        }
        for (CRV_VexoNodeSelectionEntry& entry : nodes) {
            if (entry.node.sub_path != sub_path) continue;
            const auto now = moved.find(entry.node.index);
            if (now != moved.end()) entry.node.index = now->second;
            // The handle's index may name another node now.
            entry.handle = {};
        }
    }
    return converted;
}

void NodeSelectionRefreshObjects(NodeSelection& nodes) {
    DropLostNodes(nodes);
    std::vector<CRV_VexoObject*> objects;
    for (const CRV_VexoNodeSelectionEntry& entry : nodes) {
        if (objects.empty() || objects.back() != entry.object) {
            AddUniqueObject(objects, entry.object);
        }
    }
    // Runs after the entries have been read, because settling can replace an object's list of
    // sub-paths.
    for (CRV_VexoObject* object : objects) ObjectSettleOutline(*object);
}
