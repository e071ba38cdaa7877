#include "document/page/layer_list.h"

#include <iterator>

#include "document/page/layer.h"

CRV_VexoLayerList::CRV_VexoLayerList() = default;
CRV_VexoLayerList::~CRV_VexoLayerList() = default;

CRV_VexoLayer* CRV_VexoLayerList::At(int index) const {
    if (index < 0 || static_cast<std::size_t>(index) >= nodes_.size()) return nullptr;
    return std::next(nodes_.begin(), index)->get();
}

int CRV_VexoLayerList::IndexOf(const CRV_VexoLayer& node) const {
    int index = 0;
    for (const auto& each : nodes_) {
        if (each.get() == &node) return index;
        ++index;
    }
    return -1;
}

CRV_VexoLayer* CRV_VexoLayerList::Front() const {
    return nodes_.empty() ? nullptr : nodes_.front().get();
}

CRV_VexoLayer* CRV_VexoLayerList::Back() const {
    return nodes_.empty() ? nullptr : nodes_.back().get();
}

bool CRV_VexoLayerList::Contains(const CRV_VexoLayer& node) const {
    return node.list_ == this;
}

CRV_VexoLayer* CRV_VexoLayerList::After(const CRV_VexoLayer& node) const {
    if (!Contains(node)) return nullptr;
    const auto next = std::next(node.place_);
    return next == nodes_.end() ? nullptr : next->get();
}

CRV_VexoLayer* CRV_VexoLayerList::Before(const CRV_VexoLayer& node) const {
    if (!Contains(node) || node.place_ == nodes_.begin()) return nullptr;
    return std::prev(node.place_)->get();
}

CRV_VexoLayer& CRV_VexoLayerList::Insert(std::unique_ptr<CRV_VexoLayer> node,
                                         const CRV_VexoLayer* before) {
    const auto place = before && Contains(*before) ? before->place_ : nodes_.end();
    const auto inserted = nodes_.insert(place, std::move(node));
    changed = true;
    (*inserted)->list_ = this;
    (*inserted)->place_ = inserted;
    return **inserted;
}

std::unique_ptr<CRV_VexoLayer> CRV_VexoLayerList::Take(CRV_VexoLayer& node) {
    if (!Contains(node)) return nullptr;
    auto taken = std::move(*node.place_);
    nodes_.erase(node.place_);
    taken->list_ = nullptr;
    changed = true;
    return taken;
}

void CRV_VexoLayerList::MoveBefore(CRV_VexoLayer& node, const CRV_VexoLayer* before) {
    if (!Contains(node) || &node == before) return;
    changed = true;
    nodes_.splice(before && Contains(*before) ? before->place_ : nodes_.end(), nodes_, node.place_);
}

void CRV_VexoLayerList::Clear() {
    Nodes gone;
    gone.swap(nodes_);
    changed = true;
    for (const auto& node : gone) node->list_ = nullptr;
}
