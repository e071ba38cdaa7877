#include "geometry/taken_area.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <iterator>
#include <limits>
#include <utility>

#include "geometry/shown_outline.h"

namespace {

constexpr double kScale = 100;  // of the polygons: else the ends of curves are rounded off
// Internal units. What runs along an edge doesn't reach in. It is divided where it comes as near.
constexpr double kOnEdge = 0.2;

std::vector<CRV_Bounds> BoxesOf(const std::vector<const CRV_VexoSubPath*>& lines) {
    std::vector<CRV_Bounds> boxes;
    for (const CRV_VexoSubPath* const line : lines) boxes.push_back(SubPathGetBounds(*line));
    return boxes;
}

CRV_Bounds BoxAround(CRV_Point point) {
    return {point.x, point.y, point.x, point.y};
}

// Without what would close an open line.
int CountPieces(const CRV_VexoSubPath& line, const LineTree& tree) {
    if (line.closed) return tree.Count();
    int count = 0;
    SubPathForEachSegment(
        line, [&](CRV_Point, CRV_Point) { ++count; }, [&](const CRV_CubicBezier&) { ++count; });
    return count;
}

}  // namespace

TakenArea::Lines TakenArea::GetAreas(const CRV_VexoObject& object) {
    Lines lines = GetCutOutline(object);
    std::erase_if(lines, [](const auto* line) { return EnclosesNothing(*line); });
    return lines;
}

TakenArea::TakenArea(const Lines& lines) : boxes_(BoxesOf(lines)), index_(boxes_) {
    constexpr double kCurveStep = 0.5;
    for (const CRV_VexoSubPath* const line : lines) {
        edges_.emplace_back(*line);
        polygons_.emplace_back(SubPathFlatten(*line, kCurveStep, kScale));
    }
}

bool TakenArea::IsNearEdge(CRV_Point point, double distance) const {
    bool is_near = false;
    index_.ForEachTouching(BoundsGrown(BoxAround(point), distance), [&](int number) {
        is_near = is_near || polygons_[At(number)].IsOnEdge(point * kScale, distance * kScale);
    });
    return is_near;
}

TakenArea::Side TakenArea::SideOf(CRV_Point point) const {
    if (IsNearEdge(point, kOnEdge)) return Side::Edge;
    int around = 0;
    index_.ForEachTouching(BoxAround(point), [&](int number) {
        around += polygons_[At(number)].Contains(point * kScale);
    });
    return around % 2 != 0 ? Side::Inside : Side::Outside;
}

std::vector<TakenArea::Stretch> TakenArea::Divide(const CRV_VexoSubPath& line,
                                                  const LineTree& tree) const {
    const double end = CountPieces(line, tree);
    std::vector<LineTree::Meeting> meetings;
    index_.ForEachTouching(BoundsGrown(tree.Box(), kOnEdge), [&](int number) {
        tree.FindMeetings(edges_[At(number)], kOnEdge, std::numeric_limits<std::int64_t>::max(),
                          meetings);
    });
    std::vector<double> places{0, end};
    for (const LineTree::Meeting& meeting : meetings)
        if (meeting.place < end) places.push_back(meeting.place);
    std::ranges::sort(places);

    std::vector<Stretch> stretches;
    for (std::size_t i = 1; i < places.size(); ++i) {
        const double from = places[i - 1], to = places[i];
        if (from != to) stretches.push_back({from, to, SideOf(tree.At((from + to) / 2))});
    }
    return stretches;
}

bool TakenArea::Covers(const CRV_VexoSubPath& line) const {
    if (line.nodes.size() < 2) return false;
    return std::ranges::none_of(Divide(line, LineTree(line)), [](const Stretch& stretch) {
        return stretch.side == Side::Outside;
    });
}

bool TakenArea::Covers(const CRV_VexoObject& part) const {
    return std::ranges::all_of(GetCutOutline(part),
                               [&](const auto* line) { return Covers(*line); });
}

bool TakenArea::StaysNearEdge(const Stretch& stretch, const LineTree& tree, double distance) const {
    const auto is_near = [&](double place) { return IsNearEdge(tree.At(place), distance); };
    if (!is_near((stretch.from + stretch.to) / 2)) return false;
    // The nodes, and the middles of the pieces.
    for (double twice = std::ceil(2 * stretch.from); twice < 2 * stretch.to; ++twice)
        if (!is_near(twice / 2)) return false;
    return true;
}

TakenArea::Sides TakenArea::SidesOf(const CRV_VexoObject& part, double by_eye) const {
    Sides sides;
    for (const CRV_VexoSubPath* const line : GetCutOutline(part)) {
        if (line->nodes.size() < 2) continue;
        const LineTree tree(*line);
        for (const Stretch& stretch : Divide(*line, tree)) {
            if (stretch.side == Side::Inside)
                sides.inside = true;
            else if (stretch.side == Side::Edge || StaysNearEdge(stretch, tree, by_eye))
                sides.on_edge = true;
            else
                sides.outside = true;
        }
    }
    return sides;
}

SubPathList TakenArea::Keep(const CRV_VexoSubPath& line) const {
    if (line.nodes.size() < 2) return {};
    const LineTree tree(line);
    std::vector<Stretch> inside;
    for (const Stretch& stretch : Divide(line, tree)) {
        if (stretch.side != Side::Inside) continue;
        if (!inside.empty() && inside.back().to == stretch.from)
            inside.back().to = stretch.to;
        else
            inside.push_back(stretch);
    }
    SubPathList pieces;
    for (const Stretch& stretch : inside)
        if (auto piece = CutPiece(tree, stretch.from, stretch.to))
            pieces.push_back(std::move(piece));
    return pieces;
}

std::optional<SubPathList> TakenArea::CutOff(const CRV_VexoSubPath& line,
                                             const LaidDashes& dashes) const {
    if (line.nodes.size() < 2) return std::nullopt;
    const LineTree tree(line);
    const double end = CountPieces(line, tree);
    std::vector<Stretch> outside;
    bool reaches_in = false;
    for (const Stretch& stretch : Divide(line, tree)) {
        if (stretch.side == Side::Inside)
            reaches_in = true;
        else if (!outside.empty() && outside.back().to == stretch.from)
            outside.back().to = stretch.to;
        else
            outside.push_back(stretch);
    }
    if (!reaches_in) return std::nullopt;
    // A closed line goes on where it began, other than its dashes.
    if (!dashes.all && line.closed && outside.size() > 1 && outside.front().from == 0 &&
        outside.back().to == end) {
        outside.back().to += outside.front().to;
        outside.erase(outside.begin());
    }
    SubPathList pieces;
    for (const Stretch& stretch : outside) {
        if (dashes.all)
            std::ranges::move(KeepDashes(tree, stretch.from, stretch.to, dashes),
                              std::back_inserter(pieces));
        else if (auto piece = CutPiece(tree, stretch.from, stretch.to))
            pieces.push_back(std::move(piece));
    }
    return pieces;
}
