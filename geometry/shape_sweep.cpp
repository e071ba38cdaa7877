#include "geometry/shape_sweep.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <utility>

namespace {

constexpr double kGridSteps = 32;
// Within this width, in grid steps, all comparisons of the sweep are exact.
constexpr double kWidest = 1 << 23;

}  // namespace

// Counts from the middle of all sources, so that drawings far from the mat's corner do as well.
bool ShapeSweep::SetOrigin(std::initializer_list<const Shape*> sources) {
    constexpr double kNone = std::numeric_limits<double>::infinity();
    double left = kNone, top = kNone, right = -kNone, bottom = -kNone;
    for (const Shape* source : sources) {
        for (const ShapePoint& point : source->points()) {
            if (!std::isfinite(point.x) || !std::isfinite(point.y)) return false;
            left = std::min(left, point.x);
            right = std::max(right, point.x);
            top = std::min(top, point.y);
            bottom = std::max(bottom, point.y);
        }
    }
    const double middle_x = (left + right) / 2;
    const double middle_y = (top + bottom) / 2;
    constexpr double kFarthest = 1e9;
    if (std::abs(middle_x) > kFarthest || std::abs(middle_y) > kFarthest ||
        !(std::max(right - left, bottom - top) * kGridSteps < kWidest)) {
        return false;
    }
    origin_x_ = std::llround(middle_x * kGridSteps);
    origin_y_ = std::llround(middle_y * kGridSteps);
    return true;
}

double ShapeSweep::PlaceX(const ResultPoint& point) const {
    return static_cast<double>(point.x + origin_x_) / kGridSteps;
}

double ShapeSweep::PlaceY(const ResultPoint& point) const {
    return static_cast<double>(point.y + origin_y_) / kGridSteps;
}

void ShapeSweep::AddSource(const Shape& shape) {
    const int first = static_cast<int>(source_points_.size());
    auto steps = [](double value) {
        return static_cast<std::int64_t>(RoundToGrid(value) * kGridSteps);
    };
    for (const ShapePoint& point : shape.points()) {
        source_points_.push_back({steps(point.x) - origin_x_, steps(point.y) - origin_y_});
    }
    for (size_t i = 0; i < shape.edges().size(); i++) {
        const ShapeEdge& edge = shape.edges()[i];
        SourceEdge added{first + edge.start, first + edge.end};
        if (shape.hasEdgeSources()) added.source = shape.Source(static_cast<int>(i));
        source_edges_.push_back(added);
    }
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

// Whether two neighbours on the line change places further down, and where. An edge that only
// reaches the other with its lower end doesn't; one that starts on the other does so at once.
bool ShapeSweep::TestIntersection(int left_node, int right_node, ExactPlace* at) const {
    const SourceEdge& a = source_edges_[line_[left_node].edge];
    const SourceEdge& b = source_edges_[line_[right_node].edge];
    const SourcePoint& a_top = source_points_[a.top()];
    const SourcePoint& b_top = source_points_[b.top()];
    const SourcePoint& a_bottom = source_points_[a.bottom()];
    const SourcePoint& b_bottom = source_points_[b.bottom()];
    if (std::max(b_top.x, b_bottom.x) < std::min(a_top.x, a_bottom.x) ||
        std::min(b_top.x, b_bottom.x) > std::max(a_top.x, a_bottom.x)) {
        return false;
    }
    const Vector da = Downwards(a);
    const Vector db = Downwards(b);
    if (da.x * db.y - da.y * db.x <= 0) return false;
    if (a.top() == b.top()) {
        *at = {a_top.x, a_top.y, 1};
        return true;
    }
    if (a.bottom() == b.bottom()) return false;

    auto side_of = [](Vector along, const SourcePoint& of, const SourcePoint& from) {
        return along.x * (of.y - from.y) - along.y * (of.x - from.x);
    };
    const std::int64_t a_starts = side_of(db, a_top, b_top);
    const std::int64_t a_ends = side_of(db, a_bottom, b_top);
    const std::int64_t b_starts = side_of(da, b_top, a_top);
    const std::int64_t b_ends = side_of(da, b_bottom, a_top);
    if (a_starts == 0) {
        *at = {a_top.x, a_top.y, 1};
        return true;
    }
    if (b_starts == 0) {
        *at = {b_top.x, b_top.y, 1};
        return true;
    }
    if (a_ends == 0 || (a_starts > 0) == (a_ends > 0)) return false;
    if (b_ends == 0 || (b_starts > 0) == (b_ends > 0)) return false;

    const WideInteger sign = a_starts > a_ends ? 1 : -1;
    *at = {sign * (WideInteger{a_starts} * a_bottom.x - WideInteger{a_ends} * a_top.x),
           sign * (WideInteger{a_starts} * a_bottom.y - WideInteger{a_ends} * a_top.y),
           std::abs(a_starts - a_ends)};
    return true;
}

void ShapeSweep::QueueCrossing(int left_node, int right_node) {
    if (left_node < 0 || right_node < 0) return;
    ExactPlace at;
    if (!TestIntersection(left_node, right_node, &at)) return;
    const int event = events_.Add(left_node, right_node, at);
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
        std::int64_t side = (p.x - top.x) * d.y - (p.y - top.y) * d.x;
        // Through the same point, the one that turns to the left comes first.
        if (side == 0) side = d.y * direction.x - d.x * direction.y;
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

int ShapeSweep::AddResultPoint(std::int64_t x, std::int64_t y) {
    if (PointCount() > row_start_ && points[row_start_].y < y) FinishRow();
    points.push_back({x, y, kNotAsked, -1});
    return PointCount() - 1;
}

bool ShapeSweep::Run(std::initializer_list<const Shape*> sources) {
    if (!SetOrigin(sources)) return false;
    for (const Shape* source : sources) AddSource(*source);
    SortSources();
    const int count = static_cast<int>(source_points_.size());
    int next = 0;
    while (next < count || events_.First() >= 0) {
        const int event = events_.First();
        bool take_point = event < 0;
        if (event >= 0 && next < count && source_points_[next].pending < 1) {
            const SourcePoint& p = source_points_[next];
            take_point = CompareInSweep({p.x, p.y, 1}, events_[event].at) <= 0;
        }
        if (take_point) {
            const SourcePoint& p = source_points_[next];
            if (p.firstIncident < p.endIncident) ProcessPoint(next, AddResultPoint(p.x, p.y));
            next++;
        } else {
            const ExactPlace& at = events_[event].at;
            ProcessEvent(event, AddResultPoint(at.GridX(), at.GridY()));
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
