#include "fileio/svg/strokes_beneath.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <ranges>
#include <vector>

#include "document/object/group.h"

namespace {

// From node to node, whichever way.
using Side = std::array<double, 4>;

std::vector<Side> SidesOf(const CRV_VexoObject& shape) {
    std::vector<Side> sides;
    for (const auto& line : shape.sub_paths) {
        const CRV_VexoPathNode* last = nullptr;
        for (const CRV_VexoPathNode& node : line->nodes) {
            if (node.IsControl()) continue;
            if (last) {
                Side there{last->x, last->y, node.x, node.y},
                    back{node.x, node.y, last->x, last->y};
                for (Side* const side : {&there, &back})
                    for (double& place : *side) place = std::round(place * 1000);
                sides.push_back(std::min(there, back));
            }
            last = &node;
        }
    }
    return sides;
}

}  // namespace

void RemoveStrokesBeneath(CRV_VexoObjectGroup& drawing, std::span<CRV_VexoObject* const> strokes) {
    if (strokes.empty()) return;
    std::vector<CRV_VexoObject*> shapes;
    ObjectCollectLeaves(drawing, shapes);
    std::map<Side, int> areas;  // that have it
    for (const CRV_VexoObject* const shape : shapes)
        if (shape->appearance.fill_type != FillType::None)
            for (const Side& side : SidesOf(*shape)) ++areas[side];
    const auto lies_between = [&](const Side& side) {
        const auto found = areas.find(side);
        return found != areas.end() && found->second > 1;
    };
    // The last ones first: a list closes up behind what leaves it.
    for (CRV_VexoObject* gone : strokes | std::views::reverse) {
        if (gone->appearance.fill_type != FillType::None ||
            !std::ranges::all_of(SidesOf(*gone), lies_between))
            continue;
        // With its group, when that holds no more.
        while (gone != &drawing) {
            auto* const around = static_cast<CRV_VexoObjectGroup*>(gone->parent);
            std::unique_ptr<CRV_VexoObject> removed;
            around->RemoveChild(gone, &removed);
            if (!around->children.empty()) break;
            gone = around;
        }
    }
}
