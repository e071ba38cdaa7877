#include "document/page/layer_list.h"

#include <iterator>

#include "document/page/layer.h"

CRV_VexoLayerList::CRV_VexoLayerList() = default;
CRV_VexoLayerList::~CRV_VexoLayerList() = default;

CRV_VexoLayer* CRV_VexoLayerList::At(int index) const {
    if (index < 0 || static_cast<std::size_t>(index) >= nodes_.size()) return nullptr;
    return std::next(nodes_.begin(), index)->get();
}

int CRV_VexoLayerList::IndexOf(const CRV_VexoLayer& layer) const {
    int index = 0;
    for (const auto& each : nodes_) {
        if (each.get() == &layer) return index;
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

bool CRV_VexoLayerList::Contains(const CRV_VexoLayer& layer) const {
    return layer.list_ == this;
}

CRV_VexoLayer* CRV_VexoLayerList::After(const CRV_VexoLayer& layer) const {
    if (!Contains(layer)) return nullptr;
    const auto next = std::next(layer.place_);
    return next == nodes_.end() ? nullptr : next->get();
}

CRV_VexoLayer* CRV_VexoLayerList::Before(const CRV_VexoLayer& layer) const {
    if (!Contains(layer) || layer.place_ == nodes_.begin()) return nullptr;
    return std::prev(layer.place_)->get();
}

CRV_VexoLayer& CRV_VexoLayerList::Insert(std::unique_ptr<CRV_VexoLayer> layer,
                                         const CRV_VexoLayer* before) {
    const auto place = before && Contains(*before) ? before->place_ : nodes_.end();
    const auto inserted = nodes_.insert(place, std::move(layer));
    changed = true;
    (*inserted)->list_ = this;
    (*inserted)->place_ = inserted;
    return **inserted;
}

std::unique_ptr<CRV_VexoLayer> CRV_VexoLayerList::Take(CRV_VexoLayer& layer) {
    if (!Contains(layer)) return nullptr;
    auto taken = std::move(*layer.place_);
    nodes_.erase(layer.place_);
    taken->list_ = nullptr;
    changed = true;
    return taken;
}

void CRV_VexoLayerList::MoveBefore(CRV_VexoLayer& layer, const CRV_VexoLayer* before) {
    if (!Contains(layer) || &layer == before) return;
    changed = true;
    nodes_.splice(before && Contains(*before) ? before->place_ : nodes_.end(), nodes_,
                  layer.place_);
}

void CRV_VexoLayerList::Clear() {
    Nodes gone;
    gone.swap(nodes_);
    changed = true;
    for (const auto& layer : gone) layer->list_ = nullptr;
}
