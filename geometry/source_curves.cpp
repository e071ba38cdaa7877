/*
 * Gives clipped polygons back the Bezier curves their points came from. Add notes the curve of a
 * point and the place on it, and must be called before Draw, which sorts these notes and goes
 * polygon by polygon. Runs of points that still follow one curve become pieces, drawn as a part of
 * that curve; what lies between is smoothed. Pieces that meet are first moved to where their
 * curves cross.
 */
#include "geometry/source_curves.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

#include "geometry/clipping.h"

namespace {

CRV_Point PlaceAt(const CRV_CubicBezier& curve, double t) {
    return BezierEvaluate(curve, static_cast<float>(t));
}

CRV_Point SlopeAt(const CRV_CubicBezier& curve, double t) {
    const double s = 1 - t;
    return ((curve.p1 - curve.p0) * (s * s) + (curve.p2 - curve.p1) * (2 * s * t) +
            (curve.p3 - curve.p2) * (t * t)) *
           3;
}

// Goes there from a place nearby.
double NearestTo(const CRV_CubicBezier& curve, CRV_Point point, double t) {
    constexpr int kRounds = 8;
    constexpr double kNone = 1e-9, kNear = 1e-6, kAway = 0.01;
    for (int round = 0; round < kRounds; ++round) {
        const CRV_Point slope = SlopeAt(curve, t);
        const double square = VectorDot(slope, slope);
        // At its ends a curve may stand still.
        const double step = square > kNone ? VectorDot(point - PlaceAt(curve, t), slope) / square
                            : t < 0.5      ? kAway
                                           : -kAway;
        t = std::clamp(t + step, 0.0, 1.0);
        if (std::abs(step) < kNear) break;
    }
    return t;
}

// Moves a place on each curve to where the two cross nearby, if they do.
void MoveToCrossing(const CRV_CubicBezier& curve, double& t, const CRV_CubicBezier& other,
                    double& other_t) {
    constexpr int kRounds = 3;
    constexpr double kNear = 0.1, kSame = 0.01, kLeastSine = 0.001;
    double at = t, other_at = other_t;
    for (int round = 0; round < kRounds; ++round) {
        const CRV_Point slope = SlopeAt(curve, at), other_slope = SlopeAt(other, other_at);
        const CRV_Point way = PlaceAt(other, other_at) - PlaceAt(curve, at);
        const double cross = VectorCross(slope, other_slope);
        // Nearly parallel slopes give no usable crossing. The negated test also returns when a
        // curve stands still and both sides are 0, before the division below.
        if (!(std::abs(cross) > kLeastSine * VectorLength(slope) * VectorLength(other_slope)))
            return;
        // Steps to where the tangents meet: slopes 10, 0 and 0, 10 with the other place 1, -2 away
        // give steps of 0.1 and 0.2.
        at = std::clamp(at + VectorCross(way, other_slope) / cross, 0.0, 1.0);
        other_at = std::clamp(other_at + VectorCross(way, slope) / cross, 0.0, 1.0);
    }
    const CRV_Point crossing = PlaceAt(curve, at);
    if (VectorLength(crossing - PlaceAt(curve, t)) > kNear) return;
    // One may end before.
    if (VectorLength(crossing - PlaceAt(other, other_at)) > kSame) return;
    t = at;
    other_t = other_at;
}

// Draws the line as few curves: a closed one, or one that goes on where the path is.
void AddSmooth(std::span<const CRV_Point> line, double tolerance, bool closed, Path& path) {
    Path smooth;
    for (const CRV_Point& point : line) smooth.AddPoint(point, &point == line.data());
    smooth.Simplify(tolerance, closed);
    for (const PathDescr& step : smooth.descriptions()) {
        switch (step.kind) {
            case PathDescrKind::MoveTo:
                // An open stretch goes on from the path's last point; a move would split the
                // outline.
                if (closed) path.MoveTo(step.p);
                break;
            case PathDescrKind::LineTo:
                path.LineTo(step.p);
                break;
            case PathDescrKind::CubicTo:
                path.CubicTo(step.p, step.start, step.end);
                break;
            case PathDescrKind::Close:
                path.Close();
                break;
        }
    }
}

std::pair<ClipperLib::cInt, ClipperLib::cInt> InOrder(const ClipperLib::IntPoint& point) {
    return {point.X, point.Y};
}

std::vector<CRV_Point> ClosedLine(const ClipperLib::Path& polygon) {
    std::vector<CRV_Point> line;
    for (const ClipperLib::IntPoint& point : polygon) line.push_back(MatPlaceOf(point));
    // The first point comes again at the end, so that side i runs from line[i] to line[i + 1]. The
    // polygon mustn't be empty.
    line.push_back(line.front());
    return line;
}

}  // namespace

void SourceCurves::Add(const ClipperLib::IntPoint& point, const FlatPoint& source) {
    const CRV_VexoPathNode* const end = source.end;
    if (!end) return;
    // Points of one curve that come in a row share its entry. The three nodes before `end` must
    // exist.
    if (std::exchange(last_end_, end) != end)
        curves_.push_back(
            {end[-3].Position(), end[-2].Position(), end[-1].Position(), end->Position()});
    places_.push_back({point, curves_.size() - 1, source.t});
}

void SourceCurves::Follow(const Line& line, std::size_t end, int way, Piece& piece) const {
    constexpr double kBeside = 0.03;
    const CRV_CubicBezier& curve = curves_[piece.curve];
    std::size_t& at = way > 0 ? piece.last : piece.first;
    double& t = way > 0 ? piece.to : piece.from;
    while (at != end) {
        const CRV_Point next = way > 0 ? line[at + 1] : line[at - 1];
        const double span = piece.to - piece.from, before = t;
        t = NearestTo(curve, next, t);
        const double longer = piece.to - piece.from;
        const CRV_Point between = PlaceAt(curve, (before + t) / 2);
        // The run ends when t turns back or stands still, or when the curve strays from the next
        // point or, halfway, from the side. If t goes from 0.2 to 0.3 and then to 0.25, the length
        // falls from 0.1 to 0.05. At first it is 0, so t may go either way.
        if (longer * span < 0 || std::abs(longer) <= std::abs(span) ||
            VectorLength(PlaceAt(curve, t) - next) > kBeside ||
            PointSegmentDistance(line[at], next, between) > kBeside) {
            t = before;
            return;
        }
        way > 0 ? ++at : --at;
    }
}

SourceCurves::Piece SourceCurves::FindPiece(const ClipperLib::Path& polygon, const Line& line,
                                            std::size_t at, std::size_t first) const {
    Piece longest;
    for (const Place& place :
         std::ranges::equal_range(places_, InOrder(polygon[at]), {},
                                  [](const Place& other) { return InOrder(other.point); })) {
        Piece piece{place.curve, at, at, place.t, place.t};
        Follow(line, polygon.size(), 1, piece);
        Follow(line, first, -1, piece);
        // A corner can lie on several curves; the longest run wins, and the earlier one if they
        // are equal.
        if (piece.CountSides() > longest.CountSides()) longest = piece;
    }
    return longest;
}

std::vector<SourceCurves::Piece> SourceCurves::FindPieces(const ClipperLib::Path& polygon,
                                                          const Line& line,
                                                          std::size_t most) const {
    constexpr std::size_t kFewestSides = 3;
    std::vector<Piece> pieces;
    std::size_t first = 0;
    for (std::size_t i = 0; i < polygon.size() && pieces.size() < most;) {
        const Piece piece = FindPiece(polygon, line, i, first);
        if (piece.CountSides() < kFewestSides) {
            ++i;
            continue;
        }
        pieces.push_back(piece);
        // The next piece may start at the corner where this one ends but can't reach behind it. If
        // this one ended at i itself, that limit also keeps it from being found again.
        first = i = piece.last;
    }
    return pieces;
}

void SourceCurves::DrawPolygon(ClipperLib::Path polygon, double tolerance, Path& path) const {
    Line line = ClosedLine(polygon);
    std::vector<Piece> pieces = FindPieces(polygon, line, 1);
    if (!pieces.empty()) {
        // It begins at the end of one, so that none is cut in two.
        const Piece& any = pieces.front();
        // With ten points, a piece from 2 to 6 makes point 6 the first and then runs from 6 to 10.
        // A piece that ends at the closing point is turned to its beginning instead.
        const std::size_t start = any.last < polygon.size() ? any.last : any.first;
        std::ranges::rotate(polygon, polygon.begin() + static_cast<std::ptrdiff_t>(start));
        line = ClosedLine(polygon);
        pieces = FindPieces(polygon, line, polygon.size());
    }
    if (pieces.empty()) return AddSmooth(line, tolerance, true, path);

    for (std::size_t i = 0; i < pieces.size(); ++i) {
        Piece &piece = pieces[i], &next = pieces[(i + 1) % pieces.size()];
        // The last piece may end at the closing point, which is point 0, where the first one can
        // begin.
        if (piece.last % polygon.size() == next.first)
            MoveToCrossing(curves_[piece.curve], piece.to, curves_[next.curve], next.from);
    }
    for (const Piece& piece : pieces) {
        // Drawn curves and smoothed stretches meet in these points, so both use the exact place on
        // the curve.
        line[piece.first] = PlaceAt(curves_[piece.curve], piece.from);
        line[piece.last] = PlaceAt(curves_[piece.curve], piece.to);
    }
    line.back() = line.front();

    path.MoveTo(line.front());
    std::size_t at = 0;
    const auto smooth_until = [&](std::size_t end) {
        if (end > at) AddSmooth(std::span(line).subspan(at, end - at + 1), tolerance, false, path);
    };
    for (const Piece& piece : pieces) {
        smooth_until(piece.first);
        const CRV_CubicBezier& curve = curves_[piece.curve];
        const double share = piece.to - piece.from;
        // The slopes are scaled to the part drawn: from 0.8 to 0.3 the share is -0.5, which halves
        // them and turns them round.
        path.CubicTo(line[piece.last], SlopeAt(curve, piece.from) * share,
                     SlopeAt(curve, piece.to) * share);
        at = piece.last;
    }
    smooth_until(polygon.size());
    path.Close();
}

Path SourceCurves::Draw(const ClipperLib::Paths& polygons, double tolerance) {
    // FindPiece searches by halves and needs the notes in this same order.
    std::ranges::sort(places_, {}, [](const Place& place) { return InOrder(place.point); });
    Path path;
    for (const ClipperLib::Path& polygon : polygons)
        if (!polygon.empty()) DrawPolygon(polygon, tolerance, path);
    return path;
}
