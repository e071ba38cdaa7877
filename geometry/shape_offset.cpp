#include <algorithm>
#include <cmath>
#include <vector>

#include "foundation/point.h"
#include "geometry/engine_shape.h"

namespace {

using Vector = CRV_Point;

Vector operator*(double s, Vector v) {
    return {s * v.x, s * v.y};
}
double Dot(Vector a, Vector b) {
    return a.x * b.x + a.y * b.y;
}
double Cross(Vector a, Vector b) {
    return a.x * b.y - a.y * b.x;
}

Vector Normalised(Vector v) {
    const double length = std::hypot(v.x, v.y);
    return length < 0.0000001 ? Vector{} : (1 / length) * v;
}

// Copies a polygon's edges sideways and joins the copies at every point.
class OffsetBuilder {
public:
    OffsetBuilder(const Shape& source, Shape& result, double distance, JoinKind join,
                  double miter_limit)
        : source_(source),
          result_(result),
          distance_(distance),
          join_(join),
          miter_limit_(miter_limit),
          offset_start_(source.edges().size(), -1),
          offset_end_(source.edges().size(), -1) {}

    void Build() {
        const int count = static_cast<int>(source_.edges().size());
        for (int edge = 0; edge < count; edge++) {
            const int point = source_.edges()[edge].start;
            const int previous = distance_ > 0 ? source_.CyclicNextAt(edge, point)
                                               : source_.CyclicPrevAt(edge, point);
            JoinAt(previous, edge);
        }
        for (int edge = 0; edge < count; edge++) {
            if (offset_start_[edge] < 0 || offset_end_[edge] < 0) continue;
            const int copy = result_.AddEdge(offset_start_[edge], offset_end_[edge]);
            if (copy >= 0 && source_.hasEdgeSources())
                result_.SetSource(copy, source_.Source(edge));
        }
    }

private:
    void JoinAt(int arriving, int leaving) {
        const ShapeEdge& in = source_.edges()[arriving];
        const ShapeEdge& out = source_.edges()[leaving];
        const ShapePoint& at = source_.points()[out.start];
        const Vector v = {at.x, at.y};
        const Vector a = Normalised({in.dx, in.dy});
        const Vector b = Normalised({out.dx, out.dy});
        const Vector na = {a.y, -a.x};
        const Vector nb = {b.y, -b.x};
        const double turn = Cross(a, b);
        join_source_ = JoinSource(arriving, leaving);

        const int first = Add(v - distance_ * na);
        offset_end_[arriving] = first;
        if (std::abs(turn) < 0.0001) {
            offset_start_[leaving] =
                Dot(a, b) > 0.9999 ? first : Connect(first, v + distance_ * na);
            return;
        }
        if (distance_ * turn > 0) {
            offset_start_[leaving] = Connect(Connect(first, v), v - distance_ * nb);
            return;
        }
        int last = first;
        if (join_ == JoinKind::Round) last = RoundCorner(first, v, na, nb);
        if (join_ == JoinKind::Pointed) last = PointedCorner(first, v, na, nb);
        offset_start_[leaving] = Connect(last, v - distance_ * nb);
    }

    int RoundCorner(int last, Vector v, Vector na, Vector nb) {
        const double radius = std::abs(static_cast<float>(distance_));
        const Vector from = -distance_ * na;
        const Vector to = -distance_ * nb;
        const Vector chord = to - from;
        if (radius < 0.5 || Dot(chord, chord) / radius < 2) return last;

        const double angle = std::acos(std::clamp(Dot(na, nb), -1.0, 1.0));
        const double step = 10 / (radius + 10) + 0.02;
        const int steps = static_cast<int>(std::ceil(angle / step));
        const double direction = Cross(from, to) > 0 ? step : -step;
        for (int k = 1; k < steps; k++) {
            const double c = std::cos(k * direction);
            const double s = std::sin(k * direction);
            last = Connect(last, v + Vector{c * from.x - s * from.y, s * from.x + c * from.y},
                           EdgeSource{});
        }
        return last;
    }

    int PointedCorner(int last, Vector v, Vector na, Vector nb) {
        const double sign = distance_ < 0 ? -1 : 1;
        const Vector w = Normalised(na + nb);
        const double half_turn = Dot(w, nb);
        const double to_tip = std::abs(distance_) / half_turn;
        const double limit = std::max(miter_limit_, half_turn * std::abs(distance_));
        if (to_tip <= limit) return Connect(last, v - sign * to_tip * w);

        // The tip is cut off across; the first of the two points lies on the arriving edge's copy.
        const Vector across = {w.y, -w.x};
        const double half_width = half_turn * (to_tip - limit) / Cross(nb, w);
        last = Connect(last, v - sign * (limit * w - half_width * across));
        return Connect(last, v - sign * (limit * w + half_width * across));
    }

    int Add(Vector p) { return result_.AddPoint(p.x, p.y); }

    int Connect(int from, Vector to) { return Connect(from, to, join_source_); }

    int Connect(int from, Vector to, const EdgeSource& source) {
        const int added = Add(to);
        const int edge = result_.AddEdge(from, added);
        if (source_.hasEdgeSources()) result_.SetSource(edge, source);
        return added;
    }

    [[nodiscard]] EdgeSource JoinSource(int arriving, int leaving) const {
        if (!source_.hasEdgeSources()) return {};
        const EdgeSource& in = source_.Source(arriving);
        const EdgeSource& out = source_.Source(leaving);
        const bool goes_on = out.pathId >= 0 && in.pathId == out.pathId &&
                             in.pieceId == out.pieceId && in.tEnd == out.tStart;
        if (!goes_on) return {out.pathId, 0, 0, 0};
        return {out.pathId, out.pieceId, out.tStart, out.tStart};
    }

    const Shape& source_;
    Shape& result_;
    double distance_;
    JoinKind join_;
    double miter_limit_;
    EdgeSource join_source_;
    std::vector<int> offset_start_;
    std::vector<int> offset_end_;
};

}  // namespace

EngineResult Shape::Offset(const Shape& source, double distance, JoinKind join,
                           double miter_limit) {
    if (distance == 0) {
        *this = source;
        return EngineResult::Done;
    }
    Reset();
    MakeEdgeSources(source.hasEdgeSources());
    if (source.points().size() < 2 || source.edges().size() < 2 || !source.IsUncrossed() ||
        !std::isfinite(distance)) {
        return EngineResult::Unsuitable;
    }
    Shape sorted = source;
    sorted.SortEdgesAroundPoints();
    OffsetBuilder(sorted, *this, distance, join, miter_limit).Build();
    return EngineResult::Done;
}
