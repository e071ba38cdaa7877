#include "cutter/shared_sides.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <numeric>
#include <vector>

#include "document/outline/same_lines.h"
#include "foundation/box_index.h"

namespace {

constexpr double kMillimetre = InternalUnitsPerInch / 25.4;
// A knife can't follow two lines that are as close to each other.
constexpr double kApart = 0.1 * kMillimetre;

// A straight piece or a curve of an outline.
struct Piece {
    int outline;
    std::size_t side;
    CRV_Point from, to;

    [[nodiscard]] double Length() const { return VectorLength(to - from); }
};

bool IsCorner(CRV_Point arriving, CRV_Point leaving) {
    constexpr double kLeastTurn = 0.35;  // some twenty degrees
    return std::abs(std::atan2(VectorCross(arriving, leaving), VectorDot(arriving, leaving))) >
           kLeastTurn;
}

// How much of two straight pieces lies on each other.
double CommonLength(const Piece& longer, const Piece& shorter) {
    const double length = longer.Length();
    const CRV_Point along = (longer.to - longer.from) * (1 / length);
    const CRV_Point start = shorter.from - longer.from, end = shorter.to - longer.from;
    if (std::abs(VectorCross(along, start)) > kApart || std::abs(VectorCross(along, end)) > kApart)
        return 0;
    const auto [first, last] = std::minmax({VectorDot(along, start), VectorDot(along, end)});
    return std::max(0.0, std::min(last, length) - std::max(first, 0.0));
}

class SharedSides {
public:
    void Add(const CRV_VexoSubPath& outline) {
        const std::size_t first = sides_.size();
        CRV_Point first_way, way;
        const auto add = [&](std::vector<Piece>& pieces, const CRV_CubicBezier& curve) {
            const auto& [from, handle, other_handle, to, unmeasured] = curve;
            if (from == to) return false;
            const CRV_Point leaving = (handle != from ? handle : other_handle) - from;
            if (sides_.size() == first) first_way = leaving;
            if (sides_.size() == first || IsCorner(way, leaving)) sides_.push_back({sides_.size()});
            way = to - (other_handle != to ? other_handle : handle);
            const Piece piece{outlines_, sides_.size() - 1, from, to};
            sides_.back().length += piece.Length();
            const bool counts = piece.Length() >= kMillimetre;
            if (counts) pieces.push_back(piece);
            return counts;
        };
        SubPathForEachSegment(
            outline,
            [&](CRV_Point from, CRV_Point to) {
                add(straight_, {from, to, from, to});
            },
            [&](const CRV_CubicBezier& curve) {
                if (!add(curves_, curve)) return;
                curve_lines_.emplace_back().nodes = {MakePathNode(curve.p0, NodeKind::Line),
                                                     MakePathNode(curve.p1, NodeKind::Control),
                                                     MakePathNode(curve.p2, NodeKind::Control),
                                                     MakePathNode(curve.p3, NodeKind::CurveEnd)};
            });
        ++outlines_;
        // The outline may begin in the middle of a side.
        if (sides_.size() > first + 1 && !IsCorner(way, first_way)) {
            sides_.back().number = first;
            sides_[first].length += sides_.back().length;
        }
    }

    [[nodiscard]] int Count() {
        ShareStraight();
        ShareCurves();
        return static_cast<int>(std::ranges::count_if(sides_, [](const Side& side) {
            // Round shapes that touch may have a short piece in common.
            constexpr double kEnough = 10 * kMillimetre, kShare = 0.1;
            return side.shared > 0 && side.shared >= std::min(kEnough, kShare * side.length);
        }));
    }

private:
    // What lies between two corners of an outline.
    struct Side {
        std::size_t number;  // or that of the one it goes on with
        double length = 0;
        double shared = 0;
    };

    [[nodiscard]] Side& SideOf(const Piece& piece) { return sides_[sides_[piece.side].number]; }

    [[nodiscard]] const Piece& PieceAt(int number) const {
        return straight_[static_cast<std::size_t>(number)];
    }

    void ShareStraight() {
        std::vector<CRV_Bounds> boxes;
        for (const auto& [outline, side, from, to] : straight_)
            boxes.push_back(BoundsGrown({std::min(from.x, to.x), std::min(from.y, to.y),
                                         std::max(from.x, to.x), std::max(from.y, to.y)},
                                        kApart));
        BoxIndex index(boxes);
        std::vector<int> longest_first(straight_.size());
        std::iota(longest_first.begin(), longest_first.end(), 0);
        std::ranges::stable_sort(longest_first, std::greater(),
                                 [&](int number) { return PieceAt(number).Length(); });
        std::vector<char> is_covered(straight_.size());
        std::vector<int> covered;
        for (const int number : longest_first) {
            if (is_covered[static_cast<std::size_t>(number)]) continue;
            // What lies on one that it covers lies on itself, too.
            covered = {number};
            index.ForEachTouching(boxes[static_cast<std::size_t>(number)], [&](int other) {
                const Piece &piece = PieceAt(number), &shorter = PieceAt(other);
                if (piece.outline == shorter.outline) return;
                const double shared = CommonLength(piece, shorter);
                SideOf(shorter).shared += shared;
                if (shared > shorter.Length() - kApart) covered.push_back(other);
            });
            for (const int other : covered) {
                index.Remove(other);
                is_covered[static_cast<std::size_t>(other)] = 1;
            }
        }
    }

    void ShareCurves() {
        std::vector<const CRV_VexoSubPath*> lines;
        for (const CRV_VexoSubPath& line : curve_lines_) lines.push_back(&line);
        const std::vector<int> places = NumberByPlace(lines);
        std::map<int, int> found;  // the first outline in each place
        for (std::size_t i = 0; i < curves_.size(); ++i) {
            const Piece& piece = curves_[i];
            if (found.try_emplace(places[i], piece.outline).first->second != piece.outline)
                SideOf(piece).shared += piece.Length();
        }
    }

    int outlines_ = 0;
    std::vector<Side> sides_;
    std::vector<Piece> straight_, curves_;
    std::vector<CRV_VexoSubPath> curve_lines_;
};

}  // namespace

int CountSharedSides(std::span<const CRV_VexoSubPath* const> outlines) {
    SharedSides sides;
    for (const CRV_VexoSubPath* const outline : outlines) sides.Add(*outline);
    return sides.Count();
}
