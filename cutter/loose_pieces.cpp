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

// For each closed path what lies inside of it and still comes behind it.
CutSequence::Earlier FindInsideOfPaths(std::vector<CutPath>& paths, const CutSequence& sequence) {
    std::vector<CRV_Bounds> boxes;
    for (const CutPath& path : paths) boxes.push_back(path.measured.GetBounds());
    const BoxIndex index(boxes);
    const std::vector<int> places = sequence.GetPlaces();
    CutSequence::Earlier earlier(paths.size());
    for (const int inner : sequence.GetPaths()) {
        index.ForEachAround(BoundsGrown(boxes[At(inner)], -kOnOutline), [&](int outer) {
            if (places[At(outer)] < places[At(inner)] &&
                paths[At(outer)].measured.IsAround(paths[At(inner)].measured))
                earlier[At(outer)].push_back(inner);
        });
    }
    return earlier;
}

}  // namespace

void AvoidLoosePieces(std::vector<CutPath>& paths) {
    CutSequence sequence(paths.size());
    const bool drawn = std::ranges::all_of(
        paths, [](const CutPath& path) { return path.order.action == CutAction::Draw; });
    if (!drawn) {
        std::vector<const CRV_VexoSubPath*> lines;
        std::vector<PenWay> ways;
        for (const CutPath& path : paths) {
            lines.push_back(path.order.path);
            ways.push_back(GetPenWay(*path.order.path));
        }
        // Two millimetres, by which a hand misses corners, twelve tenths, and six, which hold
        // nothing.
        constexpr double kWidest = 8;
        for (const double pen : {kWidest, 4.8, 2.4}) {
            const std::vector<SheetPatch> patches = FindSheetPatches(ways, pen);
            if (pen == kWidest)
                sequence.Move(FindInsideOfLines(lines, patches, sequence.GetPlaces()));
            sequence.Move(FindHoldingOrder(patches, sequence.GetPlaces()));
        }
    }
    sequence.Move(FindInsideOfPaths(paths, sequence));
    std::vector<CutPath> moved;
    moved.reserve(paths.size());
    for (const int path : sequence.GetPaths()) moved.push_back(std::move(paths[At(path)]));
    paths = std::move(moved);
}
