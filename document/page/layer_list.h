#pragma once

#include <cstddef>
#include <list>
#include <memory>

class CRV_VexoLayer;

// The layers that stand side by side in one folder, or at the top of a page: backmost first. It
// owns them; a layer always stands in one list at most, and knows its place there.
class CRV_VexoLayerList {
public:
    using Nodes = std::list<std::unique_ptr<CRV_VexoLayer>>;

    CRV_VexoLayerList();
    ~CRV_VexoLayerList();
    CRV_VexoLayerList(const CRV_VexoLayerList&) = delete;
    CRV_VexoLayerList& operator=(const CRV_VexoLayerList&) = delete;

    [[nodiscard]] Nodes::const_iterator begin() const { return nodes_.begin(); }
    [[nodiscard]] Nodes::const_iterator end() const { return nodes_.end(); }
    [[nodiscard]] Nodes::const_reverse_iterator rbegin() const { return nodes_.rbegin(); }
    [[nodiscard]] Nodes::const_reverse_iterator rend() const { return nodes_.rend(); }
    [[nodiscard]] bool empty() const { return nodes_.empty(); }
    [[nodiscard]] std::size_t size() const { return nodes_.size(); }

    // None outside the list. Walks: use the iterators in loops.
    [[nodiscard]] CRV_VexoLayer* At(int index) const;
    [[nodiscard]] int IndexOf(const CRV_VexoLayer& layer) const;
    [[nodiscard]] CRV_VexoLayer* Front() const;
    [[nodiscard]] CRV_VexoLayer* Back() const;

    [[nodiscard]] bool Contains(const CRV_VexoLayer& layer) const;
    [[nodiscard]] CRV_VexoLayer* After(const CRV_VexoLayer& layer) const;
    [[nodiscard]] CRV_VexoLayer* Before(const CRV_VexoLayer& layer) const;

    // These only keep the order; a layer's parent and page are its new owner's business.
    CRV_VexoLayer& Insert(std::unique_ptr<CRV_VexoLayer> layer, const CRV_VexoLayer* before);
    [[nodiscard]] std::unique_ptr<CRV_VexoLayer> Take(CRV_VexoLayer& layer);
    void MoveBefore(CRV_VexoLayer& layer, const CRV_VexoLayer* before);
    void Clear();

    // Set by every change of the order; the page's list is marked for its layers, too. Undo clears
    // it when it has written the page.
    bool changed = true;

private:
    Nodes nodes_;
};
