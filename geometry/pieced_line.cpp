#include "geometry/pieced_line.h"

#include <algorithm>
#include <cmath>
#include <utility>

double HairWidth(double near) {
    constexpr double kWidth = 0.1, kShare = 100;  // of small outlines it may be less
    return std::min(kWidth, kShare * near);
}

void PiecedLine::Add(const LineTree& line, double from, double to, bool backwards) {
    const auto at = [&](double place) { return line.At(std::fmod(place, line.Count())); };
    // A stretch that ends beside a node ends at it.
    const auto settle = [&](double place) {
        const double node = std::round(place);
        return VectorLength(at(place) - at(node)) <= 2 * near_ ? node : place;
    };
    from = settle(from);
    to = settle(to);
    const std::size_t first = pieces_.size();
    for (double place = from; place < to;) {
        const double start = std::floor(place), end = std::min(start + 1, to);
        const int number = static_cast<int>(start) % line.Count();
        Piece piece{line.Piece(number), line.IsStraight(number), place == start, end == start + 1,
                    false};
        CRV_CubicBezier rest;
        if (!piece.ends_at_node) BezierSplit(piece.curve, end - start, piece.curve, rest);
        if (!piece.starts_at_node)
            BezierSplit(piece.curve, (place - start) / (end - start), rest, piece.curve);
        pieces_.push_back(piece);
        place = end;
    }
    if (first == pieces_.size()) return;
    if (backwards) {
        std::reverse(pieces_.begin() + static_cast<std::ptrdiff_t>(first), pieces_.end());
        for (std::size_t i = first; i < pieces_.size(); ++i) {
            CRV_CubicBezier& curve = pieces_[i].curve;
            std::swap(curve.p0, curve.p3);
            std::swap(curve.p1, curve.p2);
            std::swap(pieces_[i].starts_at_node, pieces_[i].ends_at_node);
        }
    }
    pieces_[first].takes_over = true;
}

void PiecedLine::JoinEnds(Piece& before, Piece& behind) const {
    CRV_Point& end = before.curve.p3;
    CRV_Point& start = behind.curve.p0;
    if (before.ends_at_node) {
        behind.curve.p1 = behind.curve.p1 + (end - start);
        start = end;
    } else {
        before.curve.p2 = before.curve.p2 + (start - end);
        end = start;
    }
}

bool PiecedLine::IsHair() const {
    double area = 0, around = 0;
    for (const Piece& piece : pieces_) {
        CRV_Point from = piece.curve.p0;
        for (const double t : {0.25, 0.5, 0.75, 1.0}) {
            const CRV_Point to = BezierEvaluate(piece.curve, static_cast<float>(t));
            area += VectorCross(from - pieces_.front().curve.p0, to - from) / 2;
            around += VectorLength(to - from);
            from = to;
        }
    }
    return std::abs(area) < HairWidth(near_) * around / 2;
}

// A straight side may go on in the next stretch.
bool PiecedLine::GoesOn(const Piece& before, const Piece& behind) const {
    if (!behind.takes_over || !before.is_straight || !behind.is_straight) return false;
    const CRV_Point way = before.curve.p3 - before.curve.p0;
    const CRV_Point all = behind.curve.p3 - before.curve.p0;
    return std::abs(VectorCross(way, all)) <= near_ * VectorLength(all) &&
           VectorDot(way, behind.curve.p3 - behind.curve.p0) > 0;
}

std::unique_ptr<CRV_VexoSubPath> PiecedLine::Finish() {
    if (pieces_.empty() || IsHair()) return nullptr;
    std::vector<Piece> pieces;
    for (std::size_t i = 0; i < pieces_.size(); ++i) {
        JoinEnds(pieces_[i > 0 ? i - 1 : pieces_.size() - 1], pieces_[i]);
    }
    for (const Piece& piece : pieces_) {
        if (!pieces.empty() && GoesOn(pieces.back(), piece))
            pieces.back().curve.p3 = piece.curve.p3;
        else
            pieces.push_back(piece);
    }
    if (pieces.size() > 2 && GoesOn(pieces.back(), pieces.front())) {
        pieces.front().curve.p0 = pieces.back().curve.p0;
        pieces.pop_back();
    }
    return MakeLine(pieces);
}

std::unique_ptr<CRV_VexoSubPath> PiecedLine::FinishOpen() const {
    return pieces_.empty() ? nullptr : MakeLine(pieces_);
}

std::unique_ptr<CRV_VexoSubPath> PiecedLine::MakeLine(const std::vector<Piece>& pieces) {
    auto line = std::make_unique<CRV_VexoSubPath>();
    line->nodes.push_back(MakePathNode(pieces.front().curve.p0, NodeKind::Line));
    for (const Piece& piece : pieces) {
        if (!piece.is_straight) {
            line->nodes.push_back(MakePathNode(piece.curve.p1, NodeKind::Control));
            line->nodes.push_back(MakePathNode(piece.curve.p2, NodeKind::Control));
        }
        line->nodes.push_back(
            MakePathNode(piece.curve.p3, piece.is_straight ? NodeKind::Line : NodeKind::CurveEnd));
    }
    SubPathUpdateClosed(*line);
    return line;
}
