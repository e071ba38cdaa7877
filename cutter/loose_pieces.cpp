#include "cutter/loose_pieces.h"

#include <algorithm>
#include <utility>

#include "cutter/cut_sequence.h"
#include "cutter/holding_order.h"
#include "cutter/outer_lines.h"
#include "cutter/sheet_patches.h"
#include "foundation/at.h"
#include "foundation/box_index.h"

namespace {

// A pen may begin inside of a path and go on beyond its edge: the spots where its line ends tell
// what it lies in, too.
std::vector<CRV_VexoSubPath> GetSpotsOn(const CRV_VexoSubPath& line) {
    constexpr double kReach = 3 * kOnOutline;
    std::vector<CRV_VexoSubPath> spots;
    if (line.closed) return spots;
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

// What lies inside of closed paths comes before them, open lines only for pens. Paths that came
// before others in the places known so far aren't around these.
void MoveInsideOfPaths(std::vector<CutPath>& paths, CutSequence& sequence, bool drawn,
                       const std::vector<int>& known = {}) {
    std::vector<CRV_Bounds> boxes;
    for (const int path : sequence.GetPaths())
        boxes.push_back(paths[At(path)].measured.GetBounds());
    BoxIndex index(boxes);
    CutSequence::Earlier earlier(paths.size());
    for (int i = static_cast<int>(paths.size()) - 1; i >= 0; --i) {
        index.Remove(i);  // only those before it are left
        const int inner = sequence.GetPaths()[At(i)];
        const CRV_VexoSubPath& path = *paths[At(inner)].order.path;
        if (!drawn && !path.closed) continue;
        const auto find = [&](MeasuredSubPath& part) {
            index.ForEachAround(BoundsGrown(part.GetBounds(), -kOnOutline), [&](int other) {
                const int outer = sequence.GetPaths()[At(other)];
                if (!known.empty() && known[At(outer)] < known[At(inner)]) return;
                if (paths[At(outer)].measured.IsAround(part)) earlier[At(outer)].push_back(inner);
            });
        };
        find(paths[At(inner)].measured);
        for (const CRV_VexoSubPath& spot : GetSpotsOn(path)) {
            MeasuredSubPath measured(spot);
            find(measured);
        }
    }
    for (std::vector<int>& inside : earlier) std::ranges::reverse(inside);
    sequence.Move(earlier);
}

}  // namespace

void AvoidLoosePieces(std::vector<CutPath>& paths) {
    CutSequence sequence(paths.size());
    const bool drawn = std::ranges::all_of(
        paths, [](const CutPath& path) { return path.order.action == CutAction::Draw; });
    MoveInsideOfPaths(paths, sequence, drawn);
    if (!drawn) {
        std::vector<const CRV_VexoSubPath*> lines;
        for (const CutPath& path : paths) lines.push_back(path.order.path);
        const std::vector<int> known = sequence.GetPlaces();
        const std::vector<SheetPatch> patches = FindSheetPatches(lines);
        sequence.Move(FindInsideOfLines(lines, patches, sequence.GetPlaces()));
        sequence.Move(FindHoldingOrder(patches, sequence.GetPlaces()));
        MoveInsideOfPaths(paths, sequence, false, known);
    }
    std::vector<CutPath> moved;
    moved.reserve(paths.size());
    for (const int path : sequence.GetPaths()) moved.push_back(std::move(paths[At(path)]));
    paths = std::move(moved);
}
