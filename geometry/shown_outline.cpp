/*
 * Chooses the lines of an object that are seen or cut, and tells those that enclose an area from
 * mere lines. The lists hold plain pointers into the object, so they last only as long as its sub
 * paths.
 */
#include "geometry/shown_outline.h"

#include <algorithm>

std::vector<const CRV_VexoSubPath*> GetShownOutline(const CRV_VexoObject& object,
                                                    int path_list_flags) {
    const SubPathList& list = ObjectGetPathList(object, path_list_flags);
    // Stones and strips may have holes of their own, which stay.
    const bool is_decoration = &list != &object.DisplayedOutline();
    std::vector<const CRV_VexoSubPath*> shown;
    for (const auto& sub_path : list) {
        if (is_decoration || !IsFilledHole(object, *sub_path)) shown.push_back(sub_path.get());
    }
    return shown;
}

std::vector<const CRV_VexoSubPath*> GetCutOutline(const CRV_VexoObject& object) {
    return GetShownOutline(object, PathListFlags::Stones | PathListFlags::Lattice);
}

bool HasArea(const CRV_VexoObject& object) {
    // An object without lines has no area, since all_of holds for an empty list.
    return !std::ranges::all_of(GetCutOutline(object),
                                [](const auto* line) { return EnclosesNothing(*line); });
}

void AppendLinesWithoutArea(const CRV_VexoObject& source, CRV_VexoObject& target) {
    for (const CRV_VexoSubPath* const sub_path : GetCutOutline(source)) {
        // A single node makes no line.
        if (sub_path->nodes.size() < 2 || !EnclosesNothing(*sub_path)) continue;
        auto line = std::make_unique<CRV_VexoSubPath>();
        for (const CRV_VexoPathNode& node : sub_path->nodes) {
            line->nodes.push_back(MakePathNode(node.Position(), node.kind, node.smoothness));
        }
        SubPathUpdateClosed(*line);
        target.sub_paths.push_back(std::move(line));
    }
}
