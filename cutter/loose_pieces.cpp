#include "cutter/loose_pieces.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

#include "cutter/crossing_lines.h"
#include "cutter/crossing_order.h"
#include "cutter/cut_sequence.h"
#include "cutter/outline_of_lines.h"
#include "cutter/tile_order.h"
#include "foundation/box_index.h"
#include "foundation/curve.h"

namespace {

constexpr int kNone = -1;

std::size_t At(int i) {
    return static_cast<std::size_t>(i);
}

// ---- single lines

// For each outline the lines that are a side of it, not those that only hang on it.
std::vector<std::vector<int>> GetSides(const OutlinesOfLines& found) {
    std::vector<std::vector<int>> sides(found.outlines.size());
    for (const OutlinesOfLines::Seam& seam : found.seams) {
        if (seam.Hangs()) continue;
        for (const int outline : seam.outlines) {
            std::vector<int>& there = sides[At(outline)];
            there.insert(there.end(), seam.lines.begin(), seam.lines.end());
        }
    }
    for (std::vector<int>& lines : sides) std::ranges::sort(lines);
    return sides;
}

// Either the outlines around all lines that hang together, or the areas between them.
class SurroundingOutlines {
public:
    SurroundingOutlines(const OutlinesOfLines& found, const std::vector<std::vector<int>>& sides,
                        bool areas)
        : sides_(sides), numbers_(GetNumbers(found, areas)) {
        for (const int number : numbers_) {
            measured_.emplace_back(found.outlines[At(number)].path, kOnOutline);
            boxes_.push_back(measured_.back().GetBounds());
        }
    }

    // For each path the smallest one around it; none that it is a side of.
    [[nodiscard]] std::vector<int> FindInnermost(std::vector<CutPath>& paths) {
        const BoxIndex index(boxes_);
        std::vector<int> innermost(paths.size(), kNone);
        std::vector<int> around;
        for (int path = 0; path < static_cast<int>(paths.size()); ++path) {
            MeasuredSubPath& inner = paths[At(path)].measured;
            around.clear();
            index.ForEachAround(BoundsGrown(inner.GetBounds(), -kOnOutline), [&](int i) {
                if (!std::ranges::binary_search(sides_[At(numbers_[At(i)])], path))
                    around.push_back(i);
            });
            std::ranges::sort(around, {}, [&](int i) {
                return std::pair(boxes_[At(i)].Width() * boxes_[At(i)].Height(), i);
            });
            const auto found = std::ranges::find_if(
                around, [&](int i) { return measured_[At(i)].IsAround(inner); });
            if (found != around.end()) innermost[At(path)] = numbers_[At(*found)];
        }
        return innermost;
    }

private:
    [[nodiscard]] static std::vector<int> GetNumbers(const OutlinesOfLines& found, bool areas) {
        std::vector<int> numbers;
        for (int i = 0; i < static_cast<int>(found.outlines.size()); ++i)
            if (found.outlines[At(i)].is_area == areas) numbers.push_back(i);
        return numbers;
    }

    const std::vector<std::vector<int>>& sides_;  // of each outline
    std::vector<int> numbers_;
    std::vector<MeasuredSubPath> measured_;
    std::vector<CRV_Bounds> boxes_;
};

// What lines enclose comes before the first of them, and before the one that sets it loose.
void MoveInsideOfLines(std::span<const CRV_VexoSubPath* const> lines, std::vector<CutPath>& paths,
                       CutSequence& sequence) {
    const OutlinesOfLines found = FindOutlinesOfLines(lines);
    if (found.outlines.empty()) return;
    const std::vector<std::vector<int>> sides = GetSides(found);

    const auto move = [&](bool areas, const std::vector<int>& before) {
        const std::vector<int> innermost =
            SurroundingOutlines(found, sides, areas).FindInnermost(paths);
        CutSequence::Earlier earlier(paths.size());
        for (const int path : sequence.GetPaths()) {
            const int outline = innermost[At(path)];
            if (outline != kNone && before[At(outline)] != kNone)
                earlier[At(before[At(outline)])].push_back(path);
        }
        sequence.Move(std::move(earlier));
    };
    const std::vector<int> places = sequence.GetPlaces();
    std::vector<int> first;
    for (const std::vector<int>& of_outline : sides) {
        const auto side =
            std::ranges::min_element(of_outline, {}, [&](int line) { return places[At(line)]; });
        // Closed ones may be tiles, which keep their order as long as each holds.
        first.push_back(side != of_outline.end() && !lines[At(*side)]->closed ? *side : kNone);
    }
    move(false, first);

    const auto [order, freed_by] = FindCrossingOrder(found, sequence.GetPlaces());
    sequence.MoveInto(order);
    move(true, freed_by);
}

// ---- closed paths

// Half of a strip's width, or of a round one's radius. Curves count as if they ran along their
// handles.
double GetWidth(const CRV_VexoSubPath& closed) {
    std::vector<CRV_Point> corners;
    for (const CRV_VexoPathNode& node : closed.nodes) corners.push_back(node.Position());
    corners.push_back(corners.front());
    const double length = PolylineLength(corners);
    return length > 0 ? std::abs(PolygonArea(corners)) / length : 0;
}

// Whichever is cut first, what the other one has in it is cut in a loose piece.
bool LeavesLessLoose(MeasuredSubPath& first, MeasuredSubPath& other) {
    constexpr double kLess = 0.9;
    const double inside = first.LengthIn(other);
    return inside > 0 && other.LengthIn(first) < kLess * inside;
}

// Of two that lie over each other's edge the narrower one comes first, as a notch for the thumb
// before its card, unless that leaves more loose: an arrow's head is as narrow as its shaft.
void MoveOverEdges(std::vector<CutPath>& paths, CutSequence& sequence) {
    constexpr double kNarrower = 0.95;  // scales and confetti of one size keep their order
    std::vector<CRV_Bounds> boxes;
    std::vector<double> widths;
    for (const CutPath& path : paths) {
        boxes.push_back(path.measured.GetBounds());
        widths.push_back(path.order.path->closed ? GetWidth(*path.order.path) : 0);
    }
    BoxIndex left(boxes);
    for (int i = 0; i < static_cast<int>(paths.size()); ++i)
        if (!paths[At(i)].order.path->closed) left.Remove(i);
    const std::vector<int> places = sequence.GetPlaces();
    sequence.Move([&](int path) {
        std::vector<int> earlier;
        if (!paths[At(path)].order.path->closed) return earlier;
        left.Remove(path);  // it is done, or waits only for narrower ones
        left.ForEachTouching(BoundsGrown(boxes[At(path)], -kOnOutline), [&](int other) {
            if (widths[At(other)] < kNarrower * widths[At(path)] &&
                !BoundsInsideBounds(boxes[At(path)], boxes[At(other)]) &&
                LeavesLessLoose(paths[At(other)].measured, paths[At(path)].measured))
                earlier.push_back(other);
        });
        std::ranges::sort(earlier, {}, [&](int other) { return places[At(other)]; });
        return earlier;
    });
}

// An open line may begin inside of a path and go on beyond its edge: the spots where it ends tell
// what it lies in, too. One that only ends on the edge has them on both sides of it, unless they
// reach less than half a unit: `SubPathClose` takes a corner from such small squares.
std::vector<CRV_VexoSubPath> GetSpotsOn(const CRV_VexoSubPath& line, double reach) {
    std::vector<CRV_VexoSubPath> spots;
    if (line.closed) return spots;
    for (const CRV_VexoPathNode* const end : {&line.nodes.front(), &line.nodes.back()}) {
        const auto [x, y] = end->Position();
        CRV_VexoSubPath& square = spots.emplace_back();
        for (const CRV_Point corner : {CRV_Point{x - reach, y - reach},
                                       {x + reach, y - reach},
                                       {x + reach, y + reach},
                                       {x - reach, y + reach}})
            square.nodes.push_back(MakePathNode(corner, NodeKind::Line));
        SubPathClose(square);
    }
    return spots;
}

void MoveInsideOfPaths(std::vector<CutPath>& paths, CutSequence& sequence, double spot_reach) {
    std::vector<CRV_Bounds> boxes;
    for (const int path : sequence.GetPaths())
        boxes.push_back(paths[At(path)].measured.GetBounds());
    BoxIndex index(boxes);
    CutSequence::Earlier earlier(paths.size());
    for (int i = static_cast<int>(paths.size()) - 1; i >= 0; --i) {
        index.Remove(i);  // only those before it are left
        const int inner = sequence.GetPaths()[At(i)];
        const auto find = [&](MeasuredSubPath& part) {
            index.ForEachAround(BoundsGrown(part.GetBounds(), -kOnOutline), [&](int other) {
                const int outer = sequence.GetPaths()[At(other)];
                if (paths[At(outer)].measured.IsAround(part)) earlier[At(outer)].push_back(inner);
            });
        };
        find(paths[At(inner)].measured);
        for (const CRV_VexoSubPath& spot : GetSpotsOn(*paths[At(inner)].order.path, spot_reach)) {
            MeasuredSubPath measured(spot);
            find(measured);
        }
    }
    for (std::vector<int>& inside : earlier) std::ranges::reverse(inside);
    sequence.Move(std::move(earlier));
}

}  // namespace

void AvoidLoosePieces(std::vector<CutPath>& paths) {
    CutSequence sequence(paths.size());
    const auto is_drawn = [](const CutPath& path) { return path.order.action == CutAction::Draw; };
    const bool sets_loose = !std::ranges::all_of(paths, is_drawn);  // pens don't
    if (sets_loose) {
        std::vector<const CRV_VexoSubPath*> lines;
        for (const CutPath& path : paths) lines.push_back(path.order.path);
        sequence.MoveInto(FindTileOrder(lines, sequence.GetPlaces()));
        MoveInsideOfLines(lines, paths, sequence);
        MoveOverEdges(paths, sequence);
    }
    // Single lines may cross in a way that no order does justice to; closed ones have the last
    // word. What pens draw keeps the order that it always had, and with it the small spots.
    MoveInsideOfPaths(paths, sequence, sets_loose ? 2 * kLinesMeet : 3 * kOnOutline);
    std::vector<CutPath> moved;
    moved.reserve(paths.size());
    for (const int path : sequence.GetPaths()) moved.push_back(std::move(paths[At(path)]));
    paths = std::move(moved);
}
