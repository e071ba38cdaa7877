#include "fileio/spikes.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <span>
#include <utility>

#include "document/object/object.h"
#include "foundation/box_index.h"
#include "foundation/curve.h"

namespace {

constexpr double kNear = 0.01;

// Whether the line runs to the second of three nodes and straight back.
bool IsSpike(std::span<const CRV_VexoPathNode, 3> nodes) {
    constexpr double kShortest = 2;
    const CRV_Point from = nodes[0].Position(), tip = nodes[1].Position(), to = nodes[2].Position();
    return std::ranges::none_of(nodes, &CRV_VexoPathNode::IsControl) &&
           std::min(VectorLength(from - tip), VectorLength(to - tip)) > kShortest &&
           std::min(PointSegmentDistance(tip, to, from), PointSegmentDistance(tip, from, to)) <
               kNear;
}

// A part of a closed line, from one node to the next that is no handle.
struct Piece {
    std::span<const CRV_VexoPathNode> nodes;
    std::size_t next;
    bool is_seen = true;

    [[nodiscard]] CRV_Point Start() const { return nodes.front().Position(); }
    [[nodiscard]] CRV_Point End() const { return nodes.back().Position(); }
    [[nodiscard]] bool IsStraight(double near) const {
        return std::ranges::all_of(nodes, [&](const CRV_VexoPathNode& node) {
            return PointSegmentDistance(Start(), End(), node.Position()) < near;
        });
    }
    // What counts as the same point.
    [[nodiscard]] double Near() const {
        return kNear * std::min(1.0, VectorLength(End() - Start()));
    }
    [[nodiscard]] bool RunsBackAlong(const Piece& other) const {
        const double near = Near();
        const auto is_near = [near](const CRV_VexoPathNode& node, const CRV_VexoPathNode& back) {
            return VectorLength(node.Position() - back.Position()) < near;
        };
        return is_near(nodes.front(), other.nodes.back()) &&
               is_near(nodes.back(), other.nodes.front()) &&
               ((IsStraight(near) && other.IsStraight(near)) ||
                std::ranges::equal(nodes, other.nodes | std::views::reverse, is_near));
    }
};

std::vector<Piece> PiecesOf(std::span<const CRV_VexoPathNode> line) {
    std::vector<Piece> pieces;
    while (line.size() > 1) {
        const std::size_t end = line[1].IsControl() ? 3 : 1;
        pieces.push_back({line.first(end + 1), pieces.size() + 1});
        line = line.subspan(end);
    }
    if (!pieces.empty()) pieces.back().next = 0;
    return pieces;
}

// Where the line runs back along a piece of its own, it goes on behind the other.
void LeaveOutWaysBack(std::vector<Piece>& pieces) {
    // The first third of one is the last third of the other, but not of one that runs the same way.
    const auto third = [](CRV_Point from, CRV_Point to) {
        const auto [x, y] = from + (to - from) * (1. / 3);
        return CRV_Bounds{x, y, x, y};
    };
    std::vector<CRV_Bounds> thirds;
    for (const Piece& piece : pieces) thirds.push_back(third(piece.Start(), piece.End()));
    const BoxIndex index(thirds);
    for (Piece& piece : pieces) {
        const double near = piece.Near();
        if (near == 0) continue;
        const CRV_Bounds last_third = third(piece.End(), piece.Start());
        index.ForEachTouching(BoundsGrown(last_third, near), [&](int number) {
            Piece& other = pieces[At(number)];
            if (!piece.is_seen || !other.is_seen || !piece.RunsBackAlong(other)) return;
            piece.is_seen = other.is_seen = false;
            std::swap(piece.next, other.next);
        });
    }
}

// The closed lines that the pieces make now, but those around nothing.
SubPathList MakeLines(std::vector<Piece>& pieces) {
    constexpr std::size_t kDone = -1;
    SubPathList lines;
    for (std::size_t first = 0; first < pieces.size(); ++first) {
        auto line = std::make_unique<CRV_VexoSubPath>();
        std::vector<CRV_VexoPathNode>& nodes = line->nodes;
        for (std::size_t i = first; pieces[i].next != kDone;) {
            const Piece& piece = pieces[i];
            if (piece.is_seen)
                nodes.insert(nodes.end(), piece.nodes.begin() + 1, piece.nodes.end());
            i = std::exchange(pieces[i].next, kDone);
        }
        if (nodes.empty()) continue;
        nodes.insert(nodes.begin(), nodes.back());
        nodes.front().kind = NodeKind::Line;
        line->closed = true;
        if (!EnclosesNothing(*line)) lines.push_back(std::move(line));
    }
    return lines;
}

// Letters for a pen run there and back along all their lines, so that no fill shows them. The areas
// of mirrored halves cancel each other out, too, but not what they weigh on their sides.
bool IsDrawnInHairs(std::span<const std::unique_ptr<CRV_VexoSubPath>> lines) {
    constexpr double kThin = 5e-4;
    CRV_Bounds box = EmptyBounds;
    for (const auto& line : lines) BoundsExtend(box, SubPathGetBounds(*line));
    double area = 0, length = 0;
    CRV_Point weight;
    for (const auto& line : lines) {
        std::vector<CRV_Point> points;
        for (const CRV_VexoPathNode& node : line->nodes)
            points.push_back(node.Position() - CRV_Point{box.min_x, box.min_y});
        area += PolygonArea(points);
        length += PolylineLength(points);
        for (std::size_t i = 1; i < points.size(); ++i)
            weight =
                weight + (points[i - 1] + points[i]) * (VectorCross(points[i - 1], points[i]) / 6);
    }
    const double thin = kThin * length * length, count = static_cast<double>(lines.size());
    return std::abs(area) * count < thin &&
           VectorLength(weight) * count < thin * std::max(box.Width(), box.Height());
}

}  // namespace

void LeaveOutSpikes(CRV_VexoObject& shape) {
    if (IsDrawnInHairs(shape.sub_paths)) return;
    SubPathList seen;
    for (auto& line : shape.sub_paths) {
        if (IsDrawnInHairs({&line, 1})) {
            seen.push_back(std::move(line));
            continue;
        }
        std::vector<CRV_VexoPathNode> nodes;
        for (const CRV_VexoPathNode& node : line->nodes) {
            nodes.push_back(node);
            while (nodes.size() > 2 && IsSpike(std::span(nodes).last<3>())) {
                nodes.erase(nodes.end() - 2);
                if (VectorLength(nodes.back().Position() - nodes.end()[-2].Position()) < kNear)
                    nodes.pop_back();
            }
        }
        std::vector<Piece> pieces = PiecesOf(nodes);
        LeaveOutWaysBack(pieces);
        SubPathList lines = MakeLines(pieces);
        // What is nothing but a line stays one.
        if (lines.empty()) lines.push_back(std::move(line));
        std::ranges::move(lines, std::back_inserter(seen));
    }
    shape.sub_paths = std::move(seen);
}
