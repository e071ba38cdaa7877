#include <algorithm>
#include <numeric>

#include "geometry/shape_sweep.h"

int ShapeSweep::NeighbourEdge(int edge, bool left) const {
    const int node = edge < 0 ? -1 : source_edges_[edge].node;
    if (node < 0) return -1;
    const int neighbour = left ? line_[node].left : line_[node].right;
    return neighbour < 0 ? -1 : line_[neighbour].edge;
}

void ShapeSweep::RecordChange(ChangeKind kind, int point, int edge, int other_edge) {
    changes_.push_back({kind, point, edge, other_edge, NeighbourEdge(edge, true),
                        NeighbourEdge(other_edge >= 0 ? other_edge : edge, false)});
    TouchEdge(edge, point);
    if (other_edge >= 0) TouchEdge(other_edge, point);
}

void ShapeSweep::TouchEdge(int edge, int point) {
    SourceEdge& e = source_edges_[edge];
    if (e.leftRound < row_start_) {
        e.leftRound = point;
        touched_.push_back(edge);
    } else if (points[point].x < points[e.leftRound].x) {
        e.leftRound = point;
    }
    if (e.rightRound < row_start_ || points[point].x > points[e.rightRound].x) {
        e.rightRound = point;
    }
}

void ShapeSweep::FinishRow() {
    AssemblePoints();
    for (int edge : touched_) {
        SourceEdge& e = source_edges_[edge];
        e.leftRound = new_index_[e.leftRound - row_start_];
        e.rightRound = new_index_[e.rightRound - row_start_];
    }
    for (Change& change : changes_) {
        change.point = new_index_[change.point - row_start_];
        SourceEdge& e = source_edges_[change.edge];
        const bool forward = e.start < e.end;
        if (change.kind == ChangeKind::Inserted) {
            (forward ? e.startPoint : e.endPoint) = change.point;
        } else if (change.kind == ChangeKind::Removed) {
            (forward ? e.endPoint : e.startPoint) = change.point;
        }
    }
    ExtendRowRanges();
    RouteEdges();
    for (int i = row_start_; i < PointCount(); i++) {
        if (points[i].askEdge < 0) continue;
        SourceEdge& asked = source_edges_[points[i].askEdge];
        points[i].askEdge = kNothingLeft;
        if (asked.leftRound >= row_start_) {
            // Bent through a point of this row, it may now stand on the other side of others there.
            if (i > row_start_) points[i].askEdge = kPointBefore;
            continue;
        }
        points[i].nextWaiting = asked.waitingPoints;
        asked.waitingPoints = i;
    }
    changes_.clear();
    touched_.clear();
    row_start_ = PointCount();
}

// Sorts the points of the row and makes one of those at the same place.
void ShapeSweep::AssemblePoints() {
    const int count = PointCount() - row_start_;
    row_order_.resize(count);
    std::iota(row_order_.begin(), row_order_.end(), row_start_);
    std::sort(row_order_.begin(), row_order_.end(), [this](int a, int b) {
        return points[a].x < points[b].x || (points[a].x == points[b].x && a < b);
    });
    new_index_.resize(count);
    std::vector<ResultPoint> merged;
    for (int old : row_order_) {
        const ResultPoint& point = points[old];
        if (merged.empty() || merged.back().x != point.x) {
            merged.push_back(point);
        } else if (merged.back().askEdge == kNotAsked) {
            merged.back().askEdge = point.askEdge;
        }
        new_index_[old - row_start_] = row_start_ + static_cast<int>(merged.size()) - 1;
    }
    std::copy(merged.begin(), merged.end(), points.begin() + row_start_);
    points.resize(row_start_ + merged.size());
}

// Whether the edge passes through the square whose points round to this one. Its upper left corner
// belongs to it, the other corners to its neighbours.
bool ShapeSweep::TestAdjacency(int point, const SourceEdge& edge) const {
    if (point == edge.startPoint || point == edge.endPoint) return false;
    const SourcePoint& from = source_points_[edge.start];
    const std::int64_t u = points[point].x - from.x;
    const std::int64_t w = points[point].y - from.y;
    auto side = [&](int a, int b) { return edge.dx * (2 * w + b) - edge.dy * (2 * u + a); };
    auto separates = [](std::int64_t a, std::int64_t b) {
        return (a < 0 && b > 0) || (a > 0 && b < 0);
    };
    const std::int64_t corner = side(-1, -1);
    if (corner != 0 && !separates(corner, side(1, 1)) && !separates(side(1, -1), side(-1, 1))) {
        return false;
    }
    const std::int64_t along = edge.dx * u + edge.dy * w;
    return along > 0 && along < edge.dx * edge.dx + edge.dy * edge.dy;
}

// An edge passes through a run of neighbouring points of the row; this finds the rest of it.
void ShapeSweep::ExtendRange(SourceEdge& edge) const {
    while (edge.leftRound > row_start_ && TestAdjacency(edge.leftRound - 1, edge)) edge.leftRound--;
    while (edge.rightRound + 1 < PointCount() && TestAdjacency(edge.rightRound + 1, edge)) {
        edge.rightRound++;
    }
}

void ShapeSweep::ExtendRowRanges() {
    for (int edge : touched_) ExtendRange(source_edges_[edge]);
    for (const Change& change : changes_) {
        int low = change.point;
        int high = change.point;
        for (int edge : {change.edge, change.otherEdge}) {
            if (edge < 0) continue;
            low = std::min(low, source_edges_[edge].leftRound);
            high = std::max(high, source_edges_[edge].rightRound);
        }
        ExtendToNeighbours(change.leftEdge, low, high, true);
        ExtendToNeighbours(change.rightEdge, low, high, false);
    }
}

// Walks from edge to edge away from the change, as long as they pass through points of the row.
void ShapeSweep::ExtendToNeighbours(int edge, int low, int high, bool to_left) {
    low = std::max(low - 1, row_start_);
    high = std::min(high + 1, PointCount() - 1);
    for (; edge >= 0 && source_edges_[edge].leftRound < row_start_;
         edge = NeighbourEdge(edge, to_left)) {
        SourceEdge& e = source_edges_[edge];
        int point = low;
        while (point <= high && !TestAdjacency(point, e)) point++;
        if (point > high) return;
        e.leftRound = e.rightRound = point;
        ExtendRange(e);
    }
}

void ShapeSweep::RouteEdges() {
    for (const Change& change : changes_) {
        if (change.kind == ChangeKind::Inserted) {
            source_edges_[change.edge].currentPoint = change.point;
        }
    }
    for (const Change& change : changes_) {
        RouteEdge(change.edge);
        if (change.otherEdge >= 0) RouteEdge(change.otherEdge);
        for (bool left : {true, false}) {
            int edge = left ? change.leftEdge : change.rightEdge;
            while (edge >= 0 && source_edges_[edge].leftRound >= row_start_) {
                RouteEdge(edge);
                edge = NeighbourEdge(edge, left);
            }
        }
    }
}

void ShapeSweep::RouteEdge(int edge) {
    SourceEdge& e = source_edges_[edge];
    const int row_end = PointCount();
    if (e.doneTo >= row_start_) {
        e.doneTo = row_end - 1;
        return;
    }
    const int low = e.leftRound;
    const int high = e.rightRound;
    const bool upwards = e.dy < 0;
    const bool forward = e.dy > 0 || (e.dy == 0 && e.dx >= 0);
    const bool rising = e.dy == 0 || ((e.dx >= 0) != upwards);

    // A step to the diagonal neighbour would cross others of its kind inside a grid cell: go down
    // first and then sideways where the row has the point between.
    const int current = e.currentPoint;
    if (e.dy != 0 && current >= 0 && points[current].y + 1 == points[row_start_].y) {
        const int first = rising ? low : high;
        const int between = rising ? low - 1 : high + 1;
        const int sideways = rising ? 1 : -1;
        if (points[first].x == points[current].x + sideways && between >= row_start_ &&
            between < row_end && points[between].x == points[current].x) {
            AddRoutedEdge(edge, between, forward);
        }
    }
    if (rising) {
        for (int point = low; point <= high; point++) AddRoutedEdge(edge, point, forward);
    } else {
        for (int point = high; point >= low; point--) AddRoutedEdge(edge, point, forward);
    }
    e.doneTo = row_end - 1;
}

void ShapeSweep::AddRoutedEdge(int edge, int point, bool forward) {
    SourceEdge& e = source_edges_[edge];
    const int from = forward ? e.currentPoint : point;
    const int to = forward ? point : e.currentPoint;
    e.currentPoint = point;
    if (from == to || from < 0 || to < 0) return;

    auto parameter_at = [&](const ResultPoint& p) {
        const SourcePoint& start = source_points_[e.start];
        const double s = static_cast<double>(e.dx * (p.x - start.x) + e.dy * (p.y - start.y)) /
                         static_cast<double>(e.dx * e.dx + e.dy * e.dy);
        return s * e.source.tEnd + (1 - s) * e.source.tStart;
    };
    edges.push_back({from,
                     to,
                     {e.source.pathId, e.source.pieceId, parameter_at(points[from]),
                      parameter_at(points[to])}});
    const int added = static_cast<int>(edges.size()) - 1;
    for (int waiting = e.waitingPoints; waiting >= 0; waiting = points[waiting].nextWaiting) {
        points[waiting].askEdge = added;
    }
    e.waitingPoints = -1;
}
