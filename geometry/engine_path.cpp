/*
 * Collects an outline as drawing steps, flattens them into a polyline and turns that into the
 * edges of a Shape. Each flattening replaces the whole polyline, and ToShape reads nothing else,
 * so steps added later reach a shape only after flattening again. When sources are wanted, every
 * flattened point carries the index of its step and the parameter on it, and ToShape joins these
 * into the stretch that each edge covers.
 */
#include "geometry/engine_path.h"

#include <algorithm>
#include <cmath>
#include <ostream>

#include "geometry/engine_shape.h"

namespace {

constexpr double kSamePlace = 0.00001;
constexpr int kSplitDepth = 8;
// No outline needs finer steps; a tolerance of 0 would never end.
constexpr double kFinestTolerance = 0.001;

bool AreSamePlace(double ax, double ay, double bx, double by) {
    return std::max(std::abs(ax - bx), std::abs(ay - by)) < kSamePlace;
}

// Tangents are directions and are mapped with `move` off. Under the matrix (1, 0, 0, 1, 10, 0) the
// point (2, 0) goes to (12, 0), while a tangent (3, 0) stays as it is.
CRV_Point Mapped(const double (&m)[6], CRV_Point v, bool move) {
    return {m[0] * v.x + m[2] * v.y + (move ? m[4] : 0),
            m[1] * v.x + m[3] * v.y + (move ? m[5] : 0)};
}

double UsableTolerance(double tolerance) {
    // The comparison is also false for NaN, which therefore ends up as the finest tolerance.
    return tolerance > kFinestTolerance ? tolerance : kFinestTolerance;
}

}  // namespace

void PathDescr::Transform(const double (&matrix)[6]) {
    if (kind == PathDescrKind::Close) return;
    p = Mapped(matrix, p, true);
    start = Mapped(matrix, start, false);
    end = Mapped(matrix, end, false);
}

void PathDescr::Dump(std::ostream& stream) const {
    switch (kind) {
        case PathDescrKind::MoveTo:
            stream << "  m " << p.x << " " << p.y;
            break;
        case PathDescrKind::LineTo:
            stream << "  l " << p.x << " " << p.y;
            break;
        case PathDescrKind::CubicTo:
            stream << "  c ";
            for (double value : {p.x, p.y, start.x, start.y, end.x, end.y}) stream << value << " ";
            break;
        case PathDescrKind::Close:
            break;
    }
}

void Path::Reset() {
    descriptions_.clear();
    sub_path_open_ = false;
}

int Path::Append(const PathDescr& description) {
    descriptions_.push_back(description);
    return static_cast<int>(descriptions_.size()) - 1;
}

int Path::MoveTo(CRV_Point p) {
    sub_path_open_ = true;
    return Append({PathDescrKind::MoveTo, p, {}, {}});
}

int Path::LineTo(CRV_Point p) {
    // With no sub-path open there is nothing to draw from, so the step becomes a move to its end
    // point. After Close, too, the next line starts a new sub-path at its target. CubicTo does the
    // same and drops its tangents.
    if (!sub_path_open_) return MoveTo(p);
    return Append({PathDescrKind::LineTo, p, {}, {}});
}

int Path::CubicTo(CRV_Point p, CRV_Point start, CRV_Point end) {
    if (!sub_path_open_) return MoveTo(p);
    return Append({PathDescrKind::CubicTo, p, start, end});
}

int Path::Close() {
    if (!sub_path_open_) return -1;
    sub_path_open_ = false;
    return Append({PathDescrKind::Close, {}, {}, {}});
}

int Path::AddPoint(CRV_Point p, bool is_move_to) {
    return AddPoint(p, -1, 0, is_move_to);
}

int Path::AddPoint(CRV_Point p, int piece, double t, bool is_move_to) {
    // Only exact repeats are dropped, with -1 as the answer. A move is always kept, because
    // ToShape needs it to tell where a loop begins.
    if (!is_move_to && !points_.empty() && points_.back().x == p.x && points_.back().y == p.y) {
        return -1;
    }
    if (!has_sources_) {
        piece = -1;
        t = 0;
    }
    points_.push_back({is_move_to, p.x, p.y, piece, t});
    return static_cast<int>(points_.size()) - 1;
}

void Path::FlattenWithSources(double tolerance) {
    has_sources_ = true;
    FlattenAll(tolerance);
}

void Path::Flatten(double tolerance) {
    has_sources_ = false;
    FlattenAll(tolerance);
}

void Path::FlattenAll(double tolerance) {
    // A line or curve added after flattening thus begins with a move instead of extending the last
    // sub-path.
    sub_path_open_ = false;
    points_.clear();
    if (descriptions_.empty()) return;

    tolerance = UsableTolerance(tolerance);
    const bool starts_with_move = descriptions_.front().kind == PathDescrKind::MoveTo;
    CRV_Point current = starts_with_move ? descriptions_.front().p : CRV_Point{};
    CRV_Point sub_path_start = current;
    AddPoint(current, 0, 0, true);

    for (size_t i = starts_with_move ? 1 : 0; i < descriptions_.size(); i++) {
        const PathDescr& description = descriptions_[i];
        const int piece = static_cast<int>(i);
        CRV_Point to = description.p;
        switch (description.kind) {
            case PathDescrKind::MoveTo:
                AddPoint(to, piece, 0, true);
                sub_path_start = to;
                break;
            case PathDescrKind::Close:
                // Closing is a line back to the sub-path's start. If the outline already ended
                // exactly there, AddPoint drops the repeat.
                to = sub_path_start;
                [[fallthrough]];
            case PathDescrKind::LineTo:
                AddPoint(to, piece, 1, false);
                break;
            case PathDescrKind::CubicTo:
                // SplitCubic adds only the points between the ends, so the end point follows
                // separately with parameter 1.
                SplitCubic({current, description.start, to, description.end}, tolerance,
                           kSplitDepth, piece, 0, 1);
                AddPoint(to, piece, 1, false);
                break;
        }
        current = to;
    }
}

// Halves the curve until each piece is flat enough, adding the inner points in order from start to
// end. Every level of depth at most doubles the pieces, so a depth of 8 gives at most 255 inner
// points.
void Path::SplitCubic(const Cubic& c, double tolerance, int depth, int piece, double t0,
                      double t1) {
    const double dx = c.to.x - c.from.x;
    const double dy = c.to.y - c.from.y;
    const double length = std::hypot(dx, dy);
    // So short a chord gives no usable direction, and dividing by its length could mean dividing
    // by zero. The tangents decide instead, so a loop that returns to its start is still split.
    if (length < 0.01) {
        if (c.start.x * c.start.x + c.start.y * c.start.y < tolerance &&
            c.end.x * c.end.x + c.end.y * c.end.y < tolerance) {
            return;
        }
    } else {
        // The cross product divided by the chord's length is how far a tangent reaches sideways
        // from the chord. For the chord (10, 0) and the tangent (10, 1) that is 1. Tangents are
        // three times the arms, so each control point has to lie within a third of the tolerance.
        const bool flat = std::abs(c.start.x * dy - c.start.y * dx) / length < tolerance &&
                          std::abs(dx * c.end.y - dy * c.end.x) / length < tolerance;
        if (flat) return;
    }
    if (depth <= 0) return;

    // This is the curve's point at half its parameter. From (0, 0) to (8, 0) with tangents (0, 8)
    // and (0, -8) it is (4, 2).
    const CRV_Point middle = {(c.from.x + c.to.x) / 2 + (c.start.x - c.end.x) / 8,
                              (c.from.y + c.to.y) / 2 + (c.start.y - c.end.y) / 8};
    // The tangent at the middle is already halved, because each half curve runs over half the
    // parameter range. The outer tangents are halved below for the same reason.
    const CRV_Point tangent = {0.75 * dx - (c.start.x + c.end.x) / 8,
                               0.75 * dy - (c.start.y + c.end.y) / 8};
    const double tm = (t0 + t1) / 2;
    SplitCubic({c.from, {c.start.x / 2, c.start.y / 2}, middle, tangent}, tolerance, depth - 1,
               piece, t0, tm);
    // Adding the middle between the two calls keeps the points in drawing order.
    AddPoint(middle, piece, tm, false);
    SplitCubic({middle, tangent, c.to, {c.end.x / 2, c.end.y / 2}}, tolerance, depth - 1, piece, tm,
               t1);
}

// Turns each sub-path into a closed loop of edges. A null shape is ignored, and fewer than two
// points leave the shape empty.
void Path::ToShape(Shape* shape) const {
    if (!shape) return;
    shape->Reset();
    const int count = static_cast<int>(points_.size());
    if (count < 2) return;
    shape->Reserve(count, count);
    shape->MakeEdgeSources(has_sources_);
    // Every path point gets a shape point, even one that no edge will use, so that an index means
    // the same in both lists.
    for (const PathPoint& point : points_) shape->AddPoint(point.x, point.y);

    int start = 0;
    int last = 0;
    int last_edge = -1;
    bool snapped = false;
    auto same_place = [this](int a, int b) {
        return AreSamePlace(points_[a].x, points_[a].y, points_[b].x, points_[b].y);
    };
    auto finish_loop = [&] {
        // The last point lies on the start but has its own index. Its edge is hung onto the start
        // instead of adding a tiny closing edge: with points 0 to 3 and 3 on top of 0, the edge
        // from 2 to 3 becomes one from 2 to 0.
        if (snapped && last_edge >= 0) {
            shape->DetachEnd(last_edge);
            shape->AttachEnd(start, last_edge);
            return;
        }
        // A sub-path of a single point has `last` equal to `start`; AddEdge then answers -1 and no
        // source may be set.
        const int edge = shape->AddEdge(last, start);
        if (edge >= 0 && has_sources_) shape->SetSource(edge, {0, points_[start].piece, 0, 1});
    };

    for (int k = 1; k < count; k++) {
        const PathPoint& point = points_[k];
        if (point.isMoveTo) {
            finish_loop();
            start = last = k;
            last_edge = -1;
            snapped = false;
            continue;
        }
        // `last` stays put, so a chain of tiny steps is measured from the last point used and gets
        // an edge once it has gone far enough.
        if (same_place(k, last)) continue;
        last_edge = shape->AddEdge(last, k);
        if (has_sources_) {
            // A parameter counts only within its own step. A curve cut once at 0.5 gives the
            // stretches 0 to 0.5 and 0.5 to 1, the first from 0 because the point before belongs
            // to another step.
            const double from = points_[last].piece == point.piece ? points_[last].t : 0;
            shape->SetSource(last_edge, {0, point.piece, from, point.t});
        }
        last = k;
        snapped = same_place(k, start);
    }
    finish_loop();
}
