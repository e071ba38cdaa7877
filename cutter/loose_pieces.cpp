#include "cutter/loose_pieces.h"

#include <algorithm>
#include <utility>

#include "cutter/cut_sequence.h"
#include "cutter/holding_order.h"
#include "cutter/inside_of_lines.h"
#include "cutter/sheet_patches.h"
#include "foundation/at.h"
#include "foundation/box_index.h"

namespace {

// A pen may begin inside of a path and go on beyond its edge: the spots where its line ends tell
// what it lies in, too.
std::vector<CRV_VexoSubPath> GetSpotsOn(const OrderedCutPath& path) {
    constexpr double kReach = 3 * kOnOutline;
    const CRV_VexoSubPath& line = *path.path;
    std::vector<CRV_VexoSubPath> spots;
    if (line.closed || path.action != CutAction::Draw) return spots;
    for (const CRV_VexoPathNode* const end : {&line.nodes.front(), &line.nodes.back()}) {
        const auto [x, y] = end->Position();
        CRV_VexoSubPath& square = spots.emplace_back();
        for (const CRV_Point corner : {CRV_Point{x - kReach, y - kReach},
                                       {x + kReach, y - kReach},
                                       {x + kReach, y + kReach},
                                       {x - kReach, y + kReach}})
            square.nodes.push_back(MakePathNode(corner, NodeKind::Line));
        SubPathClose(square);
    }
    return spots;
}

// For each closed path what lies inside of it and still comes behind it.
CutSequence::Earlier FindInsideOfPaths(std::vector<CutPath>& paths, const CutSequence& sequence,
                                       bool with_lines) {
    std::vector<CRV_Bounds> boxes;
    for (const CutPath& path : paths) boxes.push_back(path.measured.GetBounds());
    const BoxIndex index(boxes);
    const std::vector<int> places = sequence.GetPlaces();
    CutSequence::Earlier earlier(paths.size());
    for (const int inner : sequence.GetPaths()) {
        const OrderedCutPath& path = paths[At(inner)].order;
        if (!with_lines && !path.path->closed) continue;
        const auto find = [&](MeasuredSubPath& part) {
            index.ForEachAround(BoundsGrown(part.GetBounds(), -kOnOutline), [&](int outer) {
                if (places[At(outer)] < places[At(inner)] &&
                    paths[At(outer)].measured.IsAround(part))
                    earlier[At(outer)].push_back(inner);
            });
        };
        find(paths[At(inner)].measured);
        for (const CRV_VexoSubPath& spot : GetSpotsOn(path)) {
            MeasuredSubPath measured(spot);
            find(measured);
        }
    }
    return earlier;
}

}  // namespace

void AvoidLoosePieces(std::vector<CutPath>& paths) {
    CutSequence sequence(paths.size());
    const bool drawn = std::ranges::all_of(
        paths, [](const CutPath& path) { return path.order.action == CutAction::Draw; });
    if (!drawn) {
        sequence.Move(FindInsideOfPaths(paths, sequence, false));
        std::vector<const CRV_VexoSubPath*> lines;
        for (const CutPath& path : paths) lines.push_back(path.order.path);
        const std::vector<SheetPatch> patches = FindSheetPatches(lines);
        sequence.Move(FindInsideOfLines(lines, patches, sequence.GetPlaces()));
        sequence.Move(FindHoldingOrder(patches, sequence.GetPlaces()));
    }
    sequence.Move(FindInsideOfPaths(paths, sequence, true));
    std::vector<CutPath> moved;
    moved.reserve(paths.size());
    for (const int path : sequence.GetPaths()) moved.push_back(std::move(paths[At(path)]));
    paths = std::move(moved);
}
