#pragma once

#include <podofo/podofo.h>

#include <algorithm>
#include <set>
#include <string_view>

// The layers of a PDF file, and which of them are off when it is opened.
class PdfLayers {
public:
    explicit PdfLayers(const PoDoFo::PdfMemDocument& document) {
        const Object* const catalog = document.GetCatalog();
        const Object* const all = catalog ? catalog->GetIndirectKey("OCProperties") : nullptr;
        const Object* const usual = all ? all->GetIndirectKey("D") : nullptr;
        if (!usual) return;
        if (IsName(usual->GetIndirectKey("BaseState"), "OFF")) {
            off_ = LayersIn(all->GetIndirectKey("OCGs"));
            for (const Layer& layer : LayersIn(usual->GetIndirectKey("ON"))) off_.erase(layer);
        }
        off_.merge(LayersIn(usual->GetIndirectKey("OFF")));
    }

    // What belongs to a layer, or to several under a condition; null for what belongs to none.
    [[nodiscard]] bool Show(const PoDoFo::PdfObject* content) const {
        if (!content || !content->IsDictionary()) return true;
        const auto is_off = [this](const Layer& layer) { return off_.contains(layer); };
        if (!IsName(content->GetIndirectKey("Type"), "OCMD")) return !is_off(content->Reference());
        const std::set<Layer> layers = LayersIn(content->GetIndirectKey("OCGs"));
        const Object* const condition = content->GetIndirectKey("P");
        if (layers.empty()) return true;
        if (IsName(condition, "AllOn")) return std::ranges::none_of(layers, is_off);
        if (IsName(condition, "AnyOff")) return std::ranges::any_of(layers, is_off);
        if (IsName(condition, "AllOff")) return std::ranges::all_of(layers, is_off);
        return !std::ranges::all_of(layers, is_off);
    }

private:
    using Object = PoDoFo::PdfObject;
    using Layer = PoDoFo::PdfReference;

    // A single one needs no list.
    static std::set<Layer> LayersIn(const Object* list) {
        std::set<Layer> layers;
        if (list && list->IsArray()) {
            for (const Object& layer : list->GetArray())
                if (layer.IsReference()) layers.insert(layer.GetReference());
        } else if (list && list->IsDictionary()) {
            layers.insert(list->Reference());
        }
        return layers;
    }
    static bool IsName(const Object* object, std::string_view name) {
        return object && object->IsName() && object->GetName().GetName() == name;
    }

    std::set<Layer> off_;
};
