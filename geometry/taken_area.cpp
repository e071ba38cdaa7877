#include "geometry/taken_area.h"

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <limits>
#include <utility>

#include "geometry/shown_outline.h"

namespace {

constexpr double kScale = 100;   // of the polygons: else the ends of curves are rounded off
constexpr double kOnEdge = 0.2;  // internal units; what runs along an edge doesn't reach in
constexpr double kNear = 1e-4;

// Without what would close an open line.
int CountPieces(const CRV_VexoSubPath& line, const LineTree& tree) {
    if (line.closed) return tree.Count();
    int count = 0;
    SubPathForEachSegment(
        line, [&](CRV_Point, CRV_Point) { ++count; }, [&](const CRV_CubicBezier&) { ++count; });
    return count;
}

}  // namespace

TakenArea::TakenArea(const CRV_VexoObject& object) {
    constexpr double kCurveStep = 0.5;
    for (const CRV_VexoSubPath* const line : GetCutOutline(object)) {
        if (EnclosesNothing(*line)) continue;
        edges_.emplace_back(*line);
        polygons_.emplace_back(SubPathFlatten(*line, kCurveStep, kScale));
    }
}

TakenArea::Side TakenArea::SideOf(CRV_Point point) const {
    point = point * kScale;
    if (std::ranges::any_of(polygons_, [&](const PolygonRows& area) {
            return area.IsOnEdge(point, kOnEdge * kScale);
        }))
        return Side::Edge;
    const auto around = std::ranges::count_if(
        polygons_, [&](const PolygonRows& area) { return area.Contains(point); });
    return around % 2 != 0 ? Side::Inside : Side::Outside;
}

std::vector<TakenArea::Stretch> TakenArea::Divide(const CRV_VexoSubPath& line,
                                                  const LineTree& tree) const {
    const double end = CountPieces(line, tree);
    std::vector<LineTree::Meeting> meetings;
    for (const LineTree& edge : edges_)
        tree.FindMeetings(edge, kNear, std::numeric_limits<std::int64_t>::max(), meetings);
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
