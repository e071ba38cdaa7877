#include "geometry/shape_sweep.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

constexpr double kGridStep = 1.0 / 32;
// Beyond this, products of grid coordinates would no longer be exact.
constexpr double kLargestCoordinate = 1000000;

}  // namespace

bool ShapeSweep::AddSource(const Shape& shape, int number) {
    const int first = static_cast<int>(source_points_.size());
    for (const ShapePoint& point : shape.points()) {
        if (!(std::abs(point.x) <= kLargestCoordinate && std::abs(point.y) <= kLargestCoordinate)) {
            return false;
        }
        source_points_.push_back({RoundToGrid(point.x), RoundToGrid(point.y)});
    }
    for (size_t i = 0; i < shape.edges().size(); i++) {
        const ShapeEdge& edge = shape.edges()[i];
        SourceEdge added{first + edge.start, first + edge.end, number};
        if (shape.hasEdgeSources()) added.source = shape.Source(static_cast<int>(i));
        source_edges_.push_back(added);
    }
    return true;
}

// Orders the points by the sweep, makes one of those that share a grid place, drops edges without
// a length, and lists the edges around each point.
void ShapeSweep::SortSources() {
    std::vector<int> order(source_points_.size());
    std::iota(order.begin(), order.end(), 0);
    std::sort(order.begin(), order.end(), [this](int a, int b) {
        const SourcePoint& p = source_points_[a];
        const SourcePoint& q = source_points_[b];
        return p.y < q.y || (p.y == q.y && p.x < q.x);
    });
    std::vector<SourcePoint> sorted;
    sorted.reserve(order.size());
    std::vector<int> place(order.size());
    for (int old : order) {
        const SourcePoint& p = source_points_[old];
        if (sorted.empty() || sorted.back().x != p.x || sorted.back().y != p.y) sorted.push_back(p);
        place[old] = static_cast<int>(sorted.size()) - 1;
    }
    source_points_ = std::move(sorted);

    for (SourceEdge& edge : source_edges_) {
        edge.start = place[edge.start];
        edge.end = place[edge.end];
    }
    std::erase_if(source_edges_, [](const SourceEdge& edge) { return edge.start == edge.end; });
    for (SourceEdge& edge : source_edges_) {
        edge.dx = source_points_[edge.end].x - source_points_[edge.start].x;
        edge.dy = source_points_[edge.end].y - source_points_[edge.start].y;
        edge.lengthSquared = edge.dx * edge.dx + edge.dy * edge.dy;
        edge.steepness = std::abs(edge.dy) / std::sqrt(edge.lengthSquared);
        source_points_[edge.start].endIncident++;
        source_points_[edge.end].endIncident++;
    }
    int total = 0;
    for (SourcePoint& point : source_points_) {
        const int count = point.endIncident;
        point.firstIncident = point.endIncident = total;
        total += count;
    }
    incident_.resize(total);
    for (int edge = 0; edge < static_cast<int>(source_edges_.size()); edge++) {
        for (int end : {source_edges_[edge].start, source_edges_[edge].end}) {
            incident_[source_points_[end].endIncident++] = edge;
        }
    }
}

ShapeSweep::Vector ShapeSweep::Downwards(const SourceEdge& edge) const {
    return edge.start < edge.end ? Vector{edge.dx, edge.dy} : Vector{-edge.dx, -edge.dy};
}

bool ShapeSweep::TestIntersection(int left_node, int right_node, Crossing* at) const {
    const SourceEdge& a = source_edges_[line_[left_node].edge];
    const SourceEdge& b = source_edges_[line_[right_node].edge];
    const SourcePoint& i = source_points_[a.start];
    const SourcePoint& j = source_points_[a.end];
    const SourcePoint& k = source_points_[b.start];
    const SourcePoint& l = source_points_[b.end];
    if (std::max(k.x, l.x) < std::min(i.x, j.x) || std::min(k.x, l.x) > std::max(i.x, j.x)) {
        return false;
    }
    const Vector da = Downwards(a);
    const Vector db = Downwards(b);
    if (da.x * db.y - da.y * db.x <= 0) return false;

    auto cross_at = [at](const SourcePoint& p) {
        *at = {p.x, p.y};
        return true;
    };
    if (a.top() == b.top()) return a.bottom() != b.bottom() && cross_at(source_points_[a.top()]);
    if (a.bottom() == b.bottom()) return false;
    if (!one_shape_ && a.shape == b.shape) return false;

    auto side_of = [](Vector along, const SourcePoint& of, const SourcePoint& from) {
        return along.x * (of.y - from.y) - along.y * (of.x - from.x);
    };
    const double m = side_of(db, i, k);
    const double r = side_of(db, j, k);
    const double n = side_of(da, k, i);
    const double w = side_of(da, l, i);

    // Where one edge only reaches the other's line with an end, the crossing is at that end, if it
    // is the upper one.
    if ((m >= 0 && r >= 0) || (m <= 0 && r <= 0)) {
        const bool i_on_top = a.start < a.end;
        if (m == 0) return i_on_top && cross_at(i);
        if (r == 0) return !i_on_top && cross_at(j);
        if (m > 0 && r > 0 && b.end < b.start) {
            return m < r ? i_on_top && cross_at(i) : !i_on_top && cross_at(j);
        }
        if (m < 0 && r < 0 && b.start < b.end) {
            return m <= r ? !i_on_top && cross_at(j) : i_on_top && cross_at(i);
        }
        return false;
    }
    if ((n >= 0 && w >= 0) || (n <= 0 && w <= 0)) {
        const bool k_on_top = b.start < b.end;
        if (n == 0) return k_on_top && cross_at(k);
        if (w == 0) return !k_on_top && cross_at(l);
        if (n > 0 && w > 0 && a.start < a.end) {
            return w > n ? k_on_top && cross_at(k) : !k_on_top && cross_at(l);
        }
        if (n < 0 && w < 0 && a.end < a.start) {
            return n <= w ? !k_on_top && cross_at(l) : k_on_top && cross_at(k);
        }
        return false;
    }
    if (a.steepness <= b.steepness) {
        *at = {(m * j.x - r * i.x) / (m - r), (m * j.y - r * i.y) / (m - r)};
    } else {
        *at = {(n * l.x - w * k.x) / (n - w), (n * l.y - w * k.y) / (n - w)};
    }
    return true;
}

void ShapeSweep::QueueCrossing(int left_node, int right_node) {
    if (left_node < 0 || right_node < 0) return;
    Crossing at{};
    if (!TestIntersection(left_node, right_node, &at)) return;
    const int event = events_.Add(left_node, right_node, at.x, at.y);
    line_[left_node].rightEvent = event;
    line_[right_node].leftEvent = event;
    for (int node : {left_node, right_node}) {
        source_points_[source_edges_[line_[node].edge].bottom()].pending++;
    }
}

void ShapeSweep::RemoveEvent(int event) {
    if (event < 0) return;
    const SweepEvent& e = events_[event];
    line_[e.leftNode].rightEvent = -1;
    line_[e.rightNode].leftEvent = -1;
    for (int node : {e.leftNode, e.rightNode}) {
        source_points_[source_edges_[line_[node].edge].bottom()].pending--;
    }
    events_.Remove(event);
}

void ShapeSweep::RemoveEventsOf(int node) {
    RemoveEvent(line_[node].leftEvent);
    RemoveEvent(line_[node].rightEvent);
}

// Finds the place of an edge that starts at the result point, and puts it on the line there.
void ShapeSweep::InsertNode(int edge, int result_point) {
    const Vector direction = Downwards(source_edges_[edge]);
    const ResultPoint& p = points[result_point];
    int node = line_.root();
    int left = -1;
    while (node >= 0) {
        const SourceEdge& other = source_edges_[line_[node].edge];
        const SourcePoint& top = source_points_[other.top()];
        const Vector d = Downwards(other);
        double side = (p.x - top.x) * d.y - (p.y - top.y) * d.x;
        if (std::abs(side) < 0.000001) {
            side = d.x * direction.y - d.y * direction.x;
            side = side == 0 ? d.x * direction.x + d.y * direction.y : -side;
        }
        if (side < 0) {
            node = line_[node].leftChild;
        } else {
            left = node;
            node = line_[node].rightChild;
        }
    }
    if (left >= 0) RemoveEvent(line_[left].rightEvent);
    const int added = line_.InsertAfter(left, edge);
    source_edges_[edge].node = added;
    if (points[result_point].askEdge == kNotAsked) {
        points[result_point].askEdge = left >= 0 ? line_[left].edge : kNothingLeft;
    }
    QueueCrossing(line_[added].left, added);
    QueueCrossing(added, line_[added].right);
}

void ShapeSweep::RemoveNode(int node) {
    RemoveEventsOf(node);
    const int left = line_[node].left;
    const int right = line_[node].right;
    source_edges_[line_[node].edge].node = -1;
    line_.Remove(node);
    QueueCrossing(left, right);
}

int ShapeSweep::AddResultPoint(double x, double y) {
    const double grid_x = RoundToGrid(x);
    const double grid_y = RoundToGrid(y);
    if (PointCount() > row_start_ && points[row_start_].y < grid_y) FinishRow();
    points.push_back({grid_x, grid_y, kNotAsked, -1});
    return PointCount() - 1;
}

bool ShapeSweep::Run() {
    SortSources();
    const int count = static_cast<int>(source_points_.size());
    int next = 0;
    while (next < count || events_.First() >= 0) {
        const int event = events_.First();
        bool take_point = event < 0;
        if (event >= 0 && next < count && source_points_[next].pending < 1) {
            const SourcePoint& p = source_points_[next];
            const SweepEvent& e = events_[event];
            take_point = p.y < e.y || (p.y == e.y && p.x <= e.x);
        }
        if (take_point) {
            const SourcePoint& p = source_points_[next];
            if (p.firstIncident < p.endIncident) ProcessPoint(next, AddResultPoint(p.x, p.y));
            next++;
        } else {
            ProcessEvent(event, AddResultPoint(events_[event].x, events_[event].y));
        }
    }
    if (PointCount() > row_start_) FinishRow();
    return line_.root() < 0;
}

void ShapeSweep::ProcessEvent(int event, int result_point) {
    const int left = events_[event].leftNode;
    const int right = events_[event].rightNode;
    RemoveEvent(event);
    RemoveEvent(line_[left].leftEvent);
    RemoveEvent(line_[right].rightEvent);
    RecordChange(ChangeKind::Crossed, result_point, line_[left].edge, line_[right].edge);
    std::swap(line_[left].edge, line_[right].edge);
    source_edges_[line_[left].edge].node = left;
    source_edges_[line_[right].edge].node = right;
    QueueCrossing(line_[left].left, left);
    QueueCrossing(right, line_[right].right);
}

void ShapeSweep::ProcessPoint(int point, int result_point) {
    const SourcePoint& p = source_points_[point];
    int reused = -1;
    int down = -1;
    arriving_.clear();
    for (int i = p.firstIncident; i < p.endIncident; i++) {
        const int edge = incident_[i];
        if (source_edges_[edge].top() == point) {
            down = edge;
        } else if (source_edges_[edge].node >= 0) {
            arriving_.push_back(edge);
        }
    }
    if (down >= 0 && !arriving_.empty()) {
        reused = arriving_.back();
        arriving_.pop_back();
    }
    for (int edge : arriving_) {
        RecordChange(ChangeKind::Removed, result_point, edge);
        RemoveNode(source_edges_[edge].node);
    }
    if (reused >= 0) {
        // The edge that goes on takes over the place of one that ends here.
        const int node = source_edges_[reused].node;
        RecordChange(ChangeKind::Removed, result_point, reused);
        RemoveEventsOf(node);
        source_edges_[reused].node = -1;
        line_[node].edge = down;
        source_edges_[down].node = node;
        QueueCrossing(line_[node].left, node);
        QueueCrossing(node, line_[node].right);
        RecordChange(ChangeKind::Inserted, result_point, down);
    }
    for (int i = p.firstIncident; i < p.endIncident; i++) {
        const int edge = incident_[i];
        if (source_edges_[edge].top() != point || (reused >= 0 && edge == down)) continue;
        InsertNode(edge, result_point);
        RecordChange(ChangeKind::Inserted, result_point, edge);
    }
}
