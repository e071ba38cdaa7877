#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "document/page/layer.h"
#include "document/page/layer_text.h"

class CRV_VexoPage;

// A page at some moment is its own values, what was selected, and a text for each layer, which
// states share as long as the layer doesn't change. A group with all its members is one text; a
// folder's text tells only of the folder itself.
struct PageLayers {
    struct Row {
        LayerTextFile* file = nullptr;  // one of `files`
        std::uint64_t place = 0;
        std::uint64_t hash = 0;
        std::uint32_t size = 0;
        std::uint16_t depth = 0;  // the number of folders around it
        bool folder = false;

        bool operator==(const Row&) const = default;
    };

    std::vector<Row> rows;  // backmost first, a folder before what lies in it
    std::vector<std::shared_ptr<LayerTextFile>> files;
};

struct PageState {
    int id = 0;
    std::string name;
    std::uint32_t color = 0;
    std::vector<int> selected;    // ids of objects
    int current_layer = 0;        // its id
    std::size_t current_row = 0;  // where its text is; past the end without a current layer
    NextLayer next_layer;
    std::shared_ptr<const PageLayers> layers;
};

// Ends a step: makes anew what is derived from the outlines of changed layers, and writes these
// layers to a file at the path, which isn't made when there are none. None when that fails.
[[nodiscard]] std::shared_ptr<const PageState> PageKeepState(CRV_VexoPage& page,
                                                             const std::string& path);

// The files of its states are gone: the next state writes all layers again.
void PageForgetStates(CRV_VexoPage& page);

// Layers that were read and took the place of others. A view that shows one of these must forget
// it.
using ExchangedLayers = std::vector<CRV_VexoLayer*>;

// Brings a page back to a state. Layers that are as they were then stay, with their objects; the
// others are read. What is hidden, locked or unfolded now stays so.
class PageRestoring {
public:
    // The state must outlive this.
    PageRestoring(CRV_VexoPage& page, const PageState& state);
    ~PageRestoring();
    PageRestoring(PageRestoring&&) noexcept;

    // Reads the texts, and changes nothing; false when one can't be read.
    [[nodiscard]] bool Read();
    ExchangedLayers Finish();

private:
    class Work;
    std::unique_ptr<Work> work_;
};
