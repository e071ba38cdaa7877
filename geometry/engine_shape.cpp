/*
 * Keeps a polygon as points and directed edges and holds the links between them consistent. The
 * edges at a point form a doubly linked list whose links sit in the edges, in separate fields for
 * the start and the end, while the point holds the first and last edge and its degrees. Adding and
 * attaching append to these lists; sorting relinks them by angle, so that the cyclic steps then go
 * round a point in clockwise order. Sources, when kept, run parallel to the edges and share their
 * indices.
 */
#include "geometry/engine_shape.h"

#include <algorithm>
#include <cmath>
#include <utility>

// What an edge and its point know of each other at one end of the edge.
struct Shape::EdgeEnd {
    // Member pointers let Attach and Detach serve both ends of an edge with one body.
    int ShapeEdge::*point;
    int ShapeEdge::*next;
    int ShapeEdge::*previous;
    int ShapePoint::*degree;
};

const Shape::EdgeEnd Shape::kStart{&ShapeEdge::start, &ShapeEdge::nextAtStart,
                                   &ShapeEdge::prevAtStart, &ShapePoint::outDegree};
const Shape::EdgeEnd Shape::kEnd{&ShapeEdge::end, &ShapeEdge::nextAtEnd, &ShapeEdge::prevAtEnd,
                                 &ShapePoint::inDegree};

namespace {

// One edge as seen from the point being sorted: x and y lead away from that point, whichever way
// the edge runs.
struct EdgeDirection {
    double x;
    double y;
    int edge;
    bool ends_here;
    int sector;
};

// Eight sectors from upwards on and clockwise: each axis and each quarter between two of them.
int SectorOf(double x, double y) {
    // Upwards is negative y. The direction (1, -1) falls into sector 1, just clockwise of straight
    // up; an edge without length gets -1 and sorts first.
    if (x == 0) return y < 0 ? 0 : (y > 0 ? 4 : -1);
    if (x > 0) return y < 0 ? 1 : (y == 0 ? 2 : 3);
    return y > 0 ? 5 : (y == 0 ? 6 : 7);
}

bool ComesBefore(const EdgeDirection& a, const EdgeDirection& b) {
    constexpr double kParallel = 0.000001;
    if (a.sector != b.sector) return a.sector < b.sector;
    // Within a sector two directions differ by less than a quarter turn, so the sign of the cross
    // product settles their order. For (1, -2) and (2, -1) it is 3, so the steeper one comes
    // first.
    const double turn = a.x * b.y - a.y * b.x;
    if (std::abs(turn) > kParallel) return turn > 0;
    return a.ends_here && !b.ends_here;
}

}  // namespace

double RoundToGrid(double value) {
    // Adding a half before the floor sends -1/64 up to 0, where std::round would take it to -1/32.
    return std::floor(32 * value + 0.5) / 32;
}

// has_sources_ is left as it was, so a reused shape goes on keeping sources until MakeEdgeSources
// says otherwise.
void Shape::Reset() {
    points_.clear();
    edges_.clear();
    edge_sources_.clear();
    uncrossed_ = true;
    edges_changed_ = false;
}

void Shape::Reserve(int points, int edges) {
    points_.reserve(points);
    edges_.reserve(edges);
    if (has_sources_) edge_sources_.reserve(edges);
}

void Shape::MakeEdgeSources(bool on) {
    has_sources_ = on;
    // Sources set earlier are discarded; each existing edge starts again with a blank one.
    edge_sources_.assign(on ? edges_.size() : 0, EdgeSource{});
}

int Shape::AddPoint(double x, double y) {
    points_.push_back({x, y, 0, 0, -1, -1});
    return static_cast<int>(points_.size()) - 1;
}

int Shape::AddEdge(int start, int end) {
    if (start == end || start < 0 || end < 0) return -1;
    uncrossed_ = false;
    const int edge = static_cast<int>(edges_.size());
    ShapeEdge added;
    added.dx = points_[end].x - points_[start].x;
    added.dy = points_[end].y - points_[start].y;
    edges_.push_back(added);
    if (has_sources_) edge_sources_.emplace_back();
    AttachStart(start, edge);
    AttachEnd(end, edge);
    edges_changed_ = true;
    return edge;
}

void Shape::RemoveEdge(int edge) {
    const int last = static_cast<int>(edges_.size()) - 1;
    if (edge < 0 || edge > last) return;
    uncrossed_ = false;
    edges_changed_ = true;
    // The edge must leave both lists before its slot is filled again, or its neighbours would go
    // on pointing to the index that now holds another edge.
    DetachStart(edge);
    DetachEnd(edge);
    if (edge != last) {
        const ShapeEdge moved = edges_[last];
        // Whatever names the moved edge by its old index has to learn the new one. When edge 2 of
        // five is removed, edge 4 becomes 2, and its neighbours and points that said 4 now say 2.
        for (int point : {moved.start, moved.end}) {
            // An edge may be detached at one end, and then has no list to mend there.
            if (point < 0) continue;
            const int previous = PrevAt(last, point);
            const int next = NextAt(last, point);
            if (previous >= 0) SetNextAt(previous, point, edge);
            if (next >= 0) SetPrevAt(next, point, edge);
            if (points_[point].firstEdge == last) points_[point].firstEdge = edge;
            if (points_[point].lastEdge == last) points_[point].lastEdge = edge;
        }
        edges_[edge] = edges_[last];
        if (has_sources_) edge_sources_[edge] = edge_sources_[last];
    }
    edges_.pop_back();
    if (has_sources_) edge_sources_.pop_back();
}

void Shape::Attach(int point, int edge, const EdgeEnd& end) {
    // Leaving the old point first makes this a move for an attached edge. The edge then goes to
    // the end of the new point's list, whatever its angle.
    Detach(edge, end);
    ShapePoint& p = points_[point];
    edges_[edge].*end.point = point;
    edges_[edge].*end.next = -1;
    edges_[edge].*end.previous = p.lastEdge;
    if (p.lastEdge >= 0) SetNextAt(p.lastEdge, point, edge);
    p.lastEdge = edge;
    if (p.firstEdge < 0) p.firstEdge = edge;
    (p.*end.degree)++;
}

void Shape::Detach(int edge, const EdgeEnd& end) {
    ShapeEdge& e = edges_[edge];
    const int point = e.*end.point;
    if (point < 0) return;
    const int previous = e.*end.previous;
    const int next = e.*end.next;
    if (previous >= 0) SetNextAt(previous, point, next);
    if (next >= 0) SetPrevAt(next, point, previous);
    ShapePoint& p = points_[point];
    if (p.firstEdge == edge) p.firstEdge = next;
    if (p.lastEdge == edge) p.lastEdge = previous;
    (p.*end.degree)--;
    // The point alone marks the end as free, so detaching twice does nothing. The stale links are
    // overwritten by the next Attach.
    e.*end.point = -1;
}

void Shape::AttachStart(int point, int edge) {
    Attach(point, edge, kStart);
}

void Shape::AttachEnd(int point, int edge) {
    Attach(point, edge, kEnd);
}

void Shape::DetachStart(int edge) {
    Detach(edge, kStart);
}

void Shape::DetachEnd(int edge) {
    Detach(edge, kEnd);
}

// The lists stay valid without relinking, because neighbours refer to the edge by index and the
// links are looked up by point. Only the degrees change: what came in at a point now goes out.
void Shape::Reverse(int edge) {
    ShapeEdge& e = edges_[edge];
    std::swap(e.start, e.end);
    std::swap(e.nextAtStart, e.nextAtEnd);
    std::swap(e.prevAtStart, e.prevAtEnd);
    e.dx = -e.dx;
    e.dy = -e.dy;
    if (e.start >= 0) {
        points_[e.start].outDegree++;
        points_[e.start].inDegree--;
    }
    if (e.end >= 0) {
        points_[e.end].inDegree++;
        points_[e.end].outDegree--;
    }
    if (has_sources_) std::swap(edge_sources_[edge].tStart, edge_sources_[edge].tEnd);
}

void Shape::SetNextAt(int edge, int point, int next) {
    // A point that isn't the start is taken for the end, so callers must pass one of the edge's
    // own points. NextAt and PrevAt check both ends and answer -1 for a stranger.
    ShapeEdge& e = edges_[edge];
    (e.start == point ? e.nextAtStart : e.nextAtEnd) = next;
}

void Shape::SetPrevAt(int edge, int point, int previous) {
    ShapeEdge& e = edges_[edge];
    (e.start == point ? e.prevAtStart : e.prevAtEnd) = previous;
}

int Shape::NextAt(int edge, int point) const {
    const ShapeEdge& e = edges_[edge];
    if (e.start == point) return e.nextAtStart;
    return e.end == point ? e.nextAtEnd : -1;
}

int Shape::PrevAt(int edge, int point) const {
    const ShapeEdge& e = edges_[edge];
    if (e.start == point) return e.prevAtStart;
    return e.end == point ? e.prevAtEnd : -1;
}

int Shape::CyclicNextAt(int edge, int point) const {
    const int next = NextAt(edge, point);
    // Past the last edge it goes on with the first, so a point's only edge follows itself.
    return next >= 0 ? next : points_[point].firstEdge;
}

int Shape::CyclicPrevAt(int edge, int point) const {
    const int previous = PrevAt(edge, point);
    return previous >= 0 ? previous : points_[point].lastEdge;
}

int Shape::OtherEnd(int edge, int point) const {
    const ShapeEdge& e = edges_[edge];
    return e.start == point ? e.end : e.start;
}

void Shape::SortEdgesAroundPoints() {
    if (!edges_changed_) return;
    edges_changed_ = false;
    std::vector<EdgeDirection> around;
    for (int p = 0; p < static_cast<int>(points_.size()); p++) {
        if (points_[p].inDegree + points_[p].outDegree < 2) continue;
        around.clear();
        for (int edge = points_[p].firstEdge; edge >= 0; edge = NextAt(edge, p)) {
            const ShapeEdge& e = edges_[edge];
            // An edge that ends here is turned round: with the vector (0, 5) it leads away as (0,
            // -5), straight up.
            const double sign = e.start == p ? 1 : -1;
            const double x = sign * e.dx;
            const double y = sign * e.dy;
            around.push_back({x, y, edge, e.end == p, SectorOf(x, y)});
        }
        // The list has been copied out, so its links can be rewritten freely. Being stable, the
        // sort leaves edges that compare equal in their previous order.
        std::stable_sort(around.begin(), around.end(), ComesBefore);
        int previous = -1;
        for (const EdgeDirection& direction : around) {
            SetPrevAt(direction.edge, p, previous);
            if (previous >= 0) SetNextAt(previous, p, direction.edge);
            previous = direction.edge;
        }
        // The list must end here; the old link could still lead back into it and make a walk
        // endless.
        SetNextAt(previous, p, -1);
        points_[p].firstEdge = around.front().edge;
        points_[p].lastEdge = previous;
    }
}

// Closed loops leave a point as often as they enter it. Points without edges count as balanced,
// and so does an empty shape.
bool Shape::HasBalancedDegrees() const {
    return std::all_of(points_.begin(), points_.end(),
                       [](const ShapePoint& p) { return p.inDegree == p.outDegree; });
}
