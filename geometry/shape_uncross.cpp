/*
 * Turns the result of a sweep into a shape without crossings. Edges that join the same two points
 * are merged into one with a weight, then winding numbers are spread from edge to edge, and the
 * fill rule picks the edges that part filled from empty. ConvertToShape and Union differ in their
 * checks and share the last part, TakeOver. Rules other than OddEven and Positive skip the
 * windings and keep each merged edge.
 */
#include <algorithm>
#include <cstdlib>
#include <tuple>
#include <utility>

#include "geometry/engine_shape.h"
#include "geometry/shape_sweep.h"

namespace {

// An edge of the planar graph that the sweep leaves, with how often it counts and the winding
// numbers of the regions on its two sides.
struct WeightedEdge {
    int start;
    int end;
    int weight;
    EdgeSource source;
    int leftWinding = 0;
    int rightWinding = 0;
    bool visited = false;
};

bool ComesFromEarlier(const EdgeSource& a, const EdgeSource& b) {
    return std::tie(a.pathId, a.pieceId, a.tStart) < std::tie(b.pathId, b.pieceId, b.tStart);
}

// Makes one edge of those that join the same two points. Points that ask an edge for the winding
// to their left are turned over to the one that stays.
std::vector<WeightedEdge> AssembleEdges(ShapeSweep& sweep, bool by_origin) {
    const auto& edges = sweep.edges;
    auto key = [&](int edge) { return std::minmax(edges[edge].start, edges[edge].end); };
    // Edges around one lower point are few, so they are gathered there before they are compared.
    std::vector<int> first(sweep.points.size() + 1, 0);
    // A counting sort by lower point: edges 0-2, 2-0 and 1-2 among three points give the bounds 0,
    // 2, 3, 3, so point 0 has places 0 and 1 of the order.
    for (size_t i = 0; i < edges.size(); i++) first[key(static_cast<int>(i)).first + 1]++;
    for (size_t i = 1; i < first.size(); i++) first[i] += first[i - 1];
    std::vector<int> order(edges.size());
    std::vector<int> fill(first.begin(), first.end() - 1);
    for (size_t i = 0; i < edges.size(); i++) {
        order[fill[key(static_cast<int>(i)).first]++] = static_cast<int>(i);
    }

    std::vector<WeightedEdge> assembled;
    std::vector<int> place(edges.size());
    for (size_t p = 0; p + 1 < first.size(); p++) {
        auto begin = order.begin() + first[p];
        auto end = order.begin() + first[p + 1];
        std::stable_sort(begin, end, [&](int a, int b) { return key(a).second < key(b).second; });
        for (auto it = begin; it != end; ++it) {
            const auto& edge = edges[*it];
            const bool joins = it != begin && key(*it).second == key(*(it - 1)).second;
            if (!joins) {
                assembled.push_back({edge.start, edge.end, 1, edge.source});
            } else if (!by_origin) {
                // Opposite edges cancel out: 3-5, 5-3 and 5-3 add up to 1 - 1 - 1 = -1, which is
                // turned below into 5-3 with weight 1. An edge of weight 0 stays for now, since a
                // point may ask it for its winding.
                assembled.back().weight += edge.start == assembled.back().start ? 1 : -1;
            } else if (ComesFromEarlier(edge.source, assembled.back().source)) {
                assembled.back() = {edge.start, edge.end, 1, edge.source};
            }
            place[*it] = static_cast<int>(assembled.size()) - 1;
        }
    }
    for (auto& point : sweep.points) {
        if (point.askEdge >= 0) point.askEdge = place[point.askEdge];
    }
    for (WeightedEdge& edge : assembled) {
        if (edge.weight >= 0) continue;
        std::swap(edge.start, edge.end);
        std::swap(edge.source.tStart, edge.source.tEnd);
        edge.weight = -edge.weight;
    }
    return assembled;
}

}  // namespace

// Gives each edge the winding numbers of its sides, spreading from the topmost point of every
// connected part, which knows the edge to its left.
class ShapeWindings {
public:
    ShapeWindings(const ShapeSweep& sweep, std::vector<WeightedEdge>& edges) : edges_(edges) {
        graph_.Reserve(static_cast<int>(sweep.points.size()), static_cast<int>(edges.size()));
        for (const auto& point : sweep.points) {
            graph_.AddPoint(static_cast<double>(point.x), static_cast<double>(point.y));
        }
        // Added in the same order, so that one index holds for the graph's edges and for edges_,
        // which the rest of the class relies on.
        for (const WeightedEdge& edge : edges) graph_.AddEdge(edge.start, edge.end);
        graph_.SortEdgesAroundPoints();
        for (size_t i = 0; i < sweep.points.size(); i++) {
            const int edge = graph_.points()[i].firstEdge;
            if (edge < 0 || edges_[edge].visited) continue;
            // Points are numbered from the top down, so an edge asked here belongs to a part
            // already done. At a part's topmost point the region before its first edge is the one
            // to the left.
            Visit(edge, static_cast<int>(i),
                  WindingLeftOf(static_cast<int>(i), sweep.points[i].askEdge), true);
            Spread();
        }
    }

private:
    [[nodiscard]] int WindingLeftOf(int point, int ask_edge) const {
        if (ask_edge == ShapeSweep::kPointBefore) return WindingRightOf(point - 1);
        if (ask_edge < 0) return 0;
        const WeightedEdge& edge = edges_[ask_edge];
        // The point lies to the right of the asked edge on the page, and that is the left side of
        // an edge that runs down.
        return edge.start < edge.end ? edge.leftWinding : edge.rightWinding;
    }

    // The winding of the region that a level line to the right of the point runs into.
    [[nodiscard]] int WindingRightOf(int point) const {
        // When no edge goes straight up or up to the right, the region sought comes after the last
        // edge of the circle.
        int before = graph_.points()[point].lastEdge;
        for (int edge = graph_.points()[point].firstEdge; edge >= 0;
             edge = graph_.NextAt(edge, point)) {
            const ShapeEdge& e = graph_.edges()[edge];
            const double sign = e.start == point ? 1 : -1;
            if (sign * e.dy >= 0 || sign * e.dx < 0) break;
            before = edge;
        }
        if (before < 0) return 0;
        const WeightedEdge& edge = edges_[before];
        return edge.start == point ? edge.rightWinding : edge.leftWinding;
    }

    // `winding` is that of the region met just before the edge in clockwise order (its left side
    // seen from the point), or just after it.
    void Visit(int edge, int point, int winding, bool left_of_edge) {
        WeightedEdge& e = edges_[edge];
        e.visited = true;
        const bool leaves = e.start == point;
        // The winding falls by the weight from left to right. With 0 before it and weight 1, an
        // edge that leaves the point gets left 0 and right -1, one that arrives gets right 0 and
        // left 1.
        if (left_of_edge == leaves) {
            e.leftWinding = winding;
            e.rightWinding = winding - e.weight;
        } else {
            e.rightWinding = winding;
            e.leftWinding = winding + e.weight;
        }
        reached_.push_back(edge);
    }

    void Spread() {
        while (!reached_.empty()) {
            const int edge = reached_.back();
            reached_.pop_back();
            for (int point : {edges_[edge].start, edges_[edge].end}) SpreadAround(point, edge);
        }
    }

    void SpreadAround(int point, int known) {
        int from = known;
        for (int edge = graph_.CyclicPrevAt(from, point); edge != known;
             edge = graph_.CyclicPrevAt(edge, point)) {
            // This edge spreads around the point itself, or has done so, and the rest of the
            // circle is left to it.
            if (edges_[edge].visited) return;
            const WeightedEdge& f = edges_[from];
            Visit(edge, point, f.start == point ? f.leftWinding : f.rightWinding, false);
            from = edge;
        }
    }

    Shape graph_;
    std::vector<WeightedEdge>& edges_;
    std::vector<int> reached_;
};

namespace {

// Keeps the edges with something filled on exactly one side, and turns that side to their left.
void SelectEdges(std::vector<WeightedEdge>& edges, bool odd_even) {
    for (WeightedEdge& edge : edges) {
        // A remainder can be negative: -3 % 2 is -1, which counts as odd only after abs.
        const int left = odd_even ? std::abs(edge.leftWinding % 2) : edge.leftWinding;
        const int right = odd_even ? std::abs(edge.rightWinding % 2) : edge.rightWinding;
        // From here the flag says whether the edge stays. Weight 0 gives equal windings on both
        // sides, so such edges go.
        edge.visited = (left > 0) != (right > 0);
        if (edge.visited && right > 0) {
            std::swap(edge.start, edge.end);
            std::swap(edge.source.tStart, edge.source.tEnd);
        }
    }
    std::erase_if(edges, [](const WeightedEdge& edge) { return !edge.visited; });
}

void FillShape(Shape& shape, const ShapeSweep& sweep, const std::vector<WeightedEdge>& edges) {
    // -1 marks a point that no edge uses and 0 one to be added, until its number in the shape
    // takes that place.
    std::vector<int> place(sweep.points.size(), -1);
    for (const WeightedEdge& edge : edges) place[edge.start] = place[edge.end] = 0;
    shape.Reserve(static_cast<int>(edges.size()) + 1, static_cast<int>(edges.size()));
    for (size_t i = 0; i < place.size(); i++) {
        if (place[i] < 0) continue;
        const auto& point = sweep.points[i];
        place[i] = shape.AddPoint(sweep.PlaceX(point), sweep.PlaceY(point));
    }
    for (const WeightedEdge& edge : edges) {
        const int added = shape.AddEdge(place[edge.start], place[edge.end]);
        if (shape.hasEdgeSources()) shape.SetSource(added, edge.source);
    }
}

bool IsTooSmall(const Shape& shape) {
    return shape.points().size() < 2 || shape.edges().size() < 2;
}

}  // namespace

EngineResult Shape::ConvertToShape(const Shape& source, FillRule rule) {
    Reset();
    MakeEdgeSources(source.hasEdgeSources());
    if (IsTooSmall(source)) return EngineResult::Done;
    if (!source.HasBalancedDegrees()) return EngineResult::Unsuitable;

    ShapeSweep sweep;
    if (!sweep.Run({&source})) return EngineResult::SweepFailed;
    return TakeOver(&sweep, rule);
}

EngineResult Shape::Union(const Shape& a, const Shape& b) {
    // Comes before Reset, which would empty an operand that is also the target.
    if (&a == &b || this == &a || this == &b) return EngineResult::Unsuitable;
    Reset();
    MakeEdgeSources(a.hasEdgeSources() && b.hasEdgeSources());
    if (!a.IsUncrossed() || !b.IsUncrossed()) return EngineResult::Unsuitable;
    if (IsTooSmall(a) || IsTooSmall(b)) {
        // A union with nothing is the other shape.
        const bool sources = hasEdgeSources();
        *this = IsTooSmall(a) ? b : a;
        // The copy brings its own sources along, which go unless both shapes had them.
        if (!sources) MakeEdgeSources(false);
        return EngineResult::Done;
    }
    ShapeSweep sweep;
    if (!sweep.Run({&a, &b})) return EngineResult::SweepFailed;
    // Where the shapes overlap the windings add up, so an edge between 1 and 2 has filled regions
    // on both sides and goes.
    return TakeOver(&sweep, FillRule::Positive);
}

EngineResult Shape::TakeOver(ShapeSweep* sweep, FillRule rule) {
    const bool by_origin = rule == FillRule::KeepAllByOrigin && hasEdgeSources();
    std::vector<WeightedEdge> edges = AssembleEdges(*sweep, by_origin);
    if (rule == FillRule::OddEven || rule == FillRule::Positive) {
        ShapeWindings(*sweep, edges);
        SelectEdges(edges, rule == FillRule::OddEven);
    }
    FillShape(*this, *sweep, edges);
    uncrossed_ = true;
    // Keeping one edge by origin drops the count of the others, so the degrees may not balance and
    // aren't tested then.
    if (by_origin || HasBalancedDegrees()) return EngineResult::Done;
    Reset();
    return EngineResult::Unbalanced;
}
