#include "fileio/painted_path.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <utility>

#include "document/object/object.h"
#include "fileio/drawn_outline.h"
#include "foundation/box_index.h"
#include "foundation/curve.h"

namespace {

// Programs don't always write a place with the same digits.
bool IsSamePlace(CRV_Point a, CRV_Point b) {
    constexpr double kNear = 0.1;
    return std::abs(a.x - b.x) <= kNear && std::abs(a.y - b.y) <= kNear;
}

bool IsStraight(const std::array<CRV_Point, 4>& piece) {
    return piece[1] == piece[0] && piece[2] == piece[3];
}

// Whether both are parts of one straight line.
bool LeadsOn(const std::array<CRV_Point, 4>& a, const std::array<CRV_Point, 4>& b) {
    const CRV_Point first = a[3] - a[0], second = b[3] - b[0];
    constexpr double kNear = 1e-3;
    const double lengths = std::hypot(first.x, first.y) * std::hypot(second.x, second.y);
    return IsStraight(a) && IsStraight(b) &&
           std::abs(first.x * second.y - first.y * second.x) <= kNear * lengths &&
           first.x * second.x + first.y * second.y > 0;
}

// Of a curve the box around it counts.
bool ComesInto(const CRV_Bounds& box, const std::array<CRV_Point, 4>& piece) {
    const CRV_Point from = piece.front(), way = piece.back() - from;
    CRV_Bounds own{from.x, from.y, from.x, from.y};
    BoundsExtendByCurve(own, {from, piece[1], piece[2], piece.back()});
    if (!IsStraight(piece) || !BoundsTouchBounds(own, box)) return BoundsTouchBounds(own, box);
    const auto [right, left] =
        std::minmax({VectorCross(way, CRV_Point{box.min_x, box.min_y} - from),
                     VectorCross(way, CRV_Point{box.max_x, box.min_y} - from),
                     VectorCross(way, CRV_Point{box.max_x, box.max_y} - from),
                     VectorCross(way, CRV_Point{box.min_x, box.max_y} - from)});
    return right <= 0 && left >= 0;
}

CRV_Bounds BoundsOf(const std::vector<CRV_Point>& points) {
    if (points.empty()) return {};
    const auto [left, right] = std::ranges::minmax(points, {}, &CRV_Point::x);
    const auto [low, high] = std::ranges::minmax(points, {}, &CRV_Point::y);
    return {left.x, low.y, right.x, high.y};
}

}  // namespace

PaintedPath::PaintedPath(const CRV_VexoObject& shape) {
    for (const auto& line : shape.sub_paths) {
        MoveTo(line->nodes.front().Position());
        SubPathForEachSegment(
            *line, [this](CRV_Point, CRV_Point to) { LineTo(to); },
            [this](const CRV_CubicBezier& curve) { CurveTo(curve.p1, curve.p2, curve.p3); });
    }
}

void PaintedPath::MoveTo(CRV_Point to) {
    pen_ = to;
    draws_ = false;
}

void PaintedPath::LineTo(CRV_Point to) {
    if (pen_) CurveTo(*pen_, to, to);
}

void PaintedPath::CurveTo(CRV_Point handle1, CRV_Point handle2, CRV_Point to) {
    if (!pen_) return;
    if (!std::exchange(draws_, true)) lines_.emplace_back();
    lines_.back().pieces.push_back({*pen_, handle1, handle2, to});
    pen_ = to;
}

void PaintedPath::Close() {
    if (!draws_) return;
    lines_.back().closed = true;
    MoveTo(lines_.back().Start());
}

void PaintedPath::AddBox(const CRV_Bounds& box) {
    MoveTo({box.min_x, box.min_y});
    LineTo({box.max_x, box.min_y});
    LineTo({box.max_x, box.max_y});
    LineTo({box.min_x, box.max_y});
    Close();
}

void PaintedPath::DrawInto(DrawnOutline& outline) const {
    for (const Line& line : lines_) {
        outline.MoveTo(line.Start());
        for (const auto& [from, handle1, handle2, to] : line.pieces) {
            if (handle1 == from && handle2 == to)
                outline.LineTo(to);
            else
                outline.CurveTo(handle1, handle2, to);
        }
        if (line.closed) outline.Close();
    }
}

bool PaintedPath::TakeStroke(const PaintedPath& stroke) {
    const std::size_t count = stroke.lines_.size();
    if (count == 0 || count > lines_.size()) return false;
    const auto own = [&](std::size_t i) -> Line& {
        return lines_[(next_stroked_ + i) % lines_.size()];
    };
    for (std::size_t i = 0; i < count; ++i)
        if (!own(i).IsSameAs(stroke.lines_[i]) && !own(i).Approximates(stroke.lines_[i]))
            return false;
    for (std::size_t i = 0; i < count; ++i) {
        const Line& line = stroke.lines_[i];
        own(i).closed |= line.IsClosed();
        // A gradient may show in a line of many corners where the stroke has curves.
        if (own(i).pieces.size() > line.pieces.size() + 1) own(i).pieces = line.pieces;
    }
    next_stroked_ += count;
    return true;
}

std::vector<CRV_Point> PaintedPath::Points() const {
    std::vector<CRV_Point> points;
    for (const Line& line : lines_)
        for (const Piece& piece : line.pieces)
            points.insert(points.end(), piece.begin(), piece.end());
    return points;
}

CRV_Bounds PaintedPath::Bounds() const {
    if (lines_.empty()) return {};
    const CRV_Point start = lines_.front().Start();
    CRV_Bounds box{start.x, start.y, start.x, start.y};
    for (const Line& line : lines_) {
        BoundsExtend(box, line.Start().x, line.Start().y);
        for (const auto& [from, handle1, handle2, to] : line.pieces)
            BoundsExtendByCurve(box, {from, handle1, handle2, to});
    }
    return box;
}

bool PaintedPath::Surrounds(const CRV_Bounds& box) const {
    constexpr double kNear = .5;
    const CRV_Bounds own = Bounds();
    return own.min_x <= box.min_x + kNear && own.min_y <= box.min_y + kNear &&
           own.max_x >= box.max_x - kNear && own.max_y >= box.max_y - kNear;
}

bool PaintedPath::Reaches(const CRV_Bounds& box, bool is_filled) const {
    const CRV_Bounds own = Bounds();
    if (BoundsInsideBounds(own, box) || !BoundsTouchBounds(own, box))
        return BoundsTouchBounds(own, box);
    const bool is_larger = BoundsInsideBounds(box, own);
    const auto comes_in = [&](const Piece& piece) { return ComesInto(box, piece); };
    const auto reaches = [&](const Line& line) {
        const CRV_Point end = line.End(), start = line.Start();
        return std::ranges::any_of(line.pieces, comes_in) ||
               ((is_filled || line.closed) && (is_larger || comes_in({end, end, start, start})));
    };
    return std::ranges::any_of(lines_, reaches);
}

bool PaintedPath::HasFourCorners() const {
    constexpr std::size_t kMostPieces = 5;
    return lines_.size() == 1 && lines_.front().pieces.size() <= kMostPieces &&
           std::ranges::all_of(lines_.front().pieces, IsStraight);
}

std::vector<CRV_Point> PaintedPath::Corners(const CRV_Bounds& bounds) const {
    if (HasFourCorners()) return Points();
    const auto& [left, low, right, high] = bounds;
    return {{left, low}, {right, low}, {right, high}, {left, high}};
}

bool PaintedPath::Covers(const PaintedPath& other, const CRV_Bounds& box) const {
    if (!HasFourCorners() || !Surrounds(box)) return false;
    if (IsRectangle() && BoundsInsideBounds(box, Bounds())) return !other.lines_.empty();
    const CRV_Point centre((box.min_x + box.max_x) / 2, (box.min_y + box.max_y) / 2);
    const auto is_inside = [&](CRV_Point point) {
        constexpr double kNear = .5;
        const CRV_Point way = centre - point;
        return Holds(point + way * std::min(1.0, kNear / VectorLength(way)));
    };
    return !other.lines_.empty() && std::ranges::all_of(other.lines_, [&](const Line& line) {
        return std::ranges::all_of(line.Flatten(4), is_inside);
    });
}

bool PaintedPath::IsAround(const PaintedPath& other, double distance) const {
    if (lines_.size() != 1 || other.lines_.size() != 1) return false;
    constexpr double kSlack = .1;
    const auto is_near = [&](CRV_Point a, CRV_Point b) {
        const double most = distance * (1 + kSlack);
        return std::abs(a.x - b.x) <= most && std::abs(a.y - b.y) <= most;
    };
    const auto is_apart = [&](double apart) {
        return std::abs(apart - distance) <= distance * kSlack;
    };
    const CRV_Bounds box = Bounds(), inner = other.Bounds();
    return is_apart(inner.min_x - box.min_x) && is_apart(inner.min_y - box.min_y) &&
           is_apart(box.max_x - inner.max_x) && is_apart(box.max_y - inner.max_y) &&
           std::ranges::equal(Points(), other.Points(), is_near);
}

bool PaintedPath::IsInRows() const {
    constexpr std::size_t kLeast = 20;
    constexpr double kDot = .5;
    const auto is_low = [](const Line& line) { return line.Bounds().Height() <= kDot; };
    const auto is_apart = [](const Line& a, const Line& b) {
        constexpr double kNear = .1;
        const CRV_Bounds last = a.Bounds(), next = b.Bounds();
        return next.min_y > last.max_y + kNear || next.max_y < last.min_y - kNear;
    };
    return lines_.size() >= kLeast && std::ranges::all_of(lines_, &Line::IsBox) &&
           static_cast<std::size_t>(std::ranges::count_if(lines_, is_low)) * 2 >= lines_.size() &&
           std::ranges::adjacent_find(lines_, is_apart) == lines_.end();
}

void PaintedPath::JoinRows() {
    std::vector<CRV_Bounds> rows;
    for (const Line& line : lines_) rows.push_back(line.Bounds());
    *this = {};
    const bool goes_up = rows.back().min_y > rows.front().min_y;
    const auto is_beside = [goes_up](const CRV_Bounds& a, const CRV_Bounds& b) {
        return goes_up ? b.min_y <= a.max_y : b.max_y >= a.min_y;
    };
    if (std::ranges::adjacent_find(rows, is_beside) != rows.end()) {
        constexpr double kOverlap = .05;
        for (const CRV_Bounds& row : rows) AddBox(BoundsGrown(row, kOverlap));
        return;
    }
    std::vector<CRV_Point> right_side, left_side;
    const auto add = [](std::vector<CRV_Point>& side, CRV_Point place) {
        constexpr double kLeastStep = .1;
        if (side.empty() || VectorLength(place - side.back()) >= kLeastStep) side.push_back(place);
    };
    for (const auto& [left, low, right, high] : rows) {
        for (const double y : {goes_up ? low : high, goes_up ? high : low}) {
            add(right_side, {right, y});
            add(left_side, {left, y});
        }
    }
    MoveTo(right_side.front());
    for (const CRV_Point place : right_side) LineTo(place);
    for (const CRV_Point place : left_side | std::views::reverse) LineTo(place);
    Close();
}

std::vector<CRV_Bounds> PaintedPath::Boxes() const {
    if (!std::ranges::all_of(lines_, &Line::IsBox)) return {};
    std::vector<CRV_Bounds> boxes;
    for (const Line& line : lines_) boxes.push_back(line.Bounds());
    return boxes;
}

template <class Visit>
void PaintedPath::VisitEdges(Visit&& visit) const {
    for (const Line& line : lines_) {
        CRV_Point last = line.End();
        const auto go_to = [&](CRV_Point next) { visit(Edge{std::exchange(last, next), next}); };
        go_to(line.Start());
        for (const Piece& piece : line.pieces) {
            const auto& [from, handle1, handle2, to] = piece;
            if (!IsStraight(piece))
                for (const float part : {.25F, .5F, .75F})
                    go_to(BezierPointAt(from, handle1, handle2, to, part));
            go_to(to);
        }
    }
}

bool PaintedPath::Holds(CRV_Point place) const {
    bool is_inside = false;
    VisitEdges([&](const Edge& edge) { is_inside ^= edge.IsRightOf(place); });
    return is_inside;
}

std::vector<PaintedPath::Edge> PaintedPath::Edges() const {
    std::vector<Edge> edges;
    VisitEdges([&](const Edge& edge) { edges.push_back(edge); });
    return edges;
}

std::vector<PaintedPath::Piece> PaintedPath::Line::WithWayBack() const {
    std::vector<Piece> all = pieces;
    if (!IsSamePlace(End(), Start())) all.push_back({End(), End(), Start(), Start()});
    // Some take a last step of no length.
    if (all.size() > 1 && IsStraight(all.back()) && IsSamePlace(all.back()[0], all.back()[3]))
        all.pop_back();
    // A line that begins in the middle of a side comes back along it.
    if (all.size() > 1 && LeadsOn(all.back(), all.front())) {
        all.front() = {all.back().front(), all.back().front(), all.front().back(),
                       all.front().back()};
        all.pop_back();
    }
    return all;
}

bool PaintedPath::Line::IsBox() const {
    constexpr std::size_t kMostPieces = 5;  // many begin in the middle of a side
    if (pieces.size() > kMostPieces) return false;
    const auto is_upright = [](const Piece& piece) {
        const CRV_Point from = piece.front(), to = piece.back();
        return IsStraight(piece) &&
               (IsSamePlace(from, {from.x, to.y}) || IsSamePlace(from, {to.x, from.y}));
    };
    const std::vector<Piece> sides = WithWayBack();  // an angle has six
    return sides.size() <= kMostPieces && std::ranges::all_of(sides, is_upright);
}

CRV_Bounds PaintedPath::Line::Bounds() const {
    return BoundsOf(Flatten(1));
}

std::vector<CRV_Point> PaintedPath::Line::Flatten(int steps) const {
    std::vector<CRV_Point> points;
    for (const auto& [from, handle1, handle2, to] : WithWayBack())
        for (int i = 0; i <= steps; ++i)
            points.push_back(BezierPointAt(from, handle1, handle2, to,
                                           static_cast<float>(i) / static_cast<float>(steps)));
    return points;
}

bool PaintedPath::Line::Approximates(const Line& other) const {
    constexpr double kNear = .3;
    constexpr std::size_t kMostPairs = 1'000'000;
    constexpr int kSteps = 16;
    if (pieces.size() <= other.pieces.size() + 1 ||
        pieces.size() * other.pieces.size() * kSteps > kMostPairs)
        return false;
    const auto lie_on = [](const std::vector<CRV_Point>& points,
                           const std::vector<CRV_Point>& line) {
        // Each lies near the one before, so the search goes on from there to both sides.
        std::size_t place = 0;
        return std::ranges::all_of(points, [&](CRV_Point point) {
            const std::size_t count = line.size() - 1;
            for (std::size_t i = 0; i <= count; ++i) {
                const std::size_t way = (i + 1) / 2;
                const std::size_t now = (place + (i % 2 == 0 ? way : count - way)) % count;
                if (PointSegmentDistance(line[now], line[now + 1], point) > kNear) continue;
                place = now;
                return true;
            }
            return false;
        });
    };
    const std::vector<CRV_Point> corners = Flatten(1), curves = other.Flatten(kSteps);
    return lie_on(corners, curves) && lie_on(curves, corners);
}

bool PaintedPath::Line::IsSameAs(const Line& other) const {
    const std::vector<Piece> a = WithWayBack(), b = other.WithWayBack();
    const std::size_t count = a.size();
    if (b.size() != count) return false;
    constexpr std::size_t kMostStarts = 100;  // lines of many pieces could take for ever
    for (std::size_t first = 0; first < std::min(count, kMostStarts); ++first) {
        const auto forth = [&](std::size_t i) {
            return std::ranges::equal(a[i], b[(first + i) % count], IsSamePlace);
        };
        const auto back = [&](std::size_t i) {
            const Piece& piece = b[(first + count - i) % count];
            return std::equal(a[i].begin(), a[i].end(), piece.rbegin(), IsSamePlace);
        };
        const auto all = std::views::iota(std::size_t{0}, count);
        if (std::ranges::all_of(all, forth) || std::ranges::all_of(all, back)) return true;
    }
    return false;
}
