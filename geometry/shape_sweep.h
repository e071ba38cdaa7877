#pragma once

#include <cstdint>
#include <initializer_list>
#include <vector>

#include "geometry/engine_shape.h"
#include "geometry/sweep_line.h"

// The sweep behind uncrossing and union. It goes down the rows of the grid, turns every point and
// crossing into a grid point of the result, and when a row is complete bends all edges that pass
// within rounding distance through the row's points.
class ShapeSweep {
public:
    // An edge of the result before coinciding ones are merged.
    struct ResultEdge {
        int start;
        int end;
        EdgeSource source;
    };
    // Counted in grid steps from the origin below; `askEdge` is the result edge to the left of the
    // point, or one of the marks.
    static constexpr int kNothingLeft = -1;
    static constexpr int kNotAsked = -2;
    static constexpr int kPointBefore = -3;
    struct ResultPoint {
        std::int64_t x;
        std::int64_t y;
        int askEdge;
        int nextWaiting;
    };

    // Does nothing and answers false when the sources are too wide for the grid.
    [[nodiscard]] bool Run(std::initializer_list<const Shape*> sources);

    [[nodiscard]] double PlaceX(const ResultPoint& point) const;
    [[nodiscard]] double PlaceY(const ResultPoint& point) const;

    std::vector<ResultPoint> points;
    std::vector<ResultEdge> edges;

private:
    struct SourcePoint {
        std::int64_t x;
        std::int64_t y;
        int pending = 0;
        int firstIncident = 0;
        int endIncident = 0;
    };
    struct SourceEdge {
        int start;
        int end;
        std::int64_t dx = 0;
        std::int64_t dy = 0;
        EdgeSource source{};
        int node = -1;
        int waitingPoints = -1;
        int startPoint = -1;
        int endPoint = -1;
        int leftRound = -1;
        int rightRound = -1;
        int currentPoint = -1;
        int doneTo = -1;

        [[nodiscard]] int top() const { return start < end ? start : end; }
        [[nodiscard]] int bottom() const { return start < end ? end : start; }
    };
    enum class ChangeKind { Inserted, Removed, Crossed };
    struct Change {
        ChangeKind kind;
        int point;
        int edge;
        int otherEdge;
        int leftEdge;
        int rightEdge;
    };
    struct Vector {
        std::int64_t x;
        std::int64_t y;
    };

    [[nodiscard]] bool SetOrigin(std::initializer_list<const Shape*> sources);
    void AddSource(const Shape& shape);
    void SortSources();
    [[nodiscard]] Vector Downwards(const SourceEdge& edge) const;
    [[nodiscard]] bool TestIntersection(int left_node, int right_node, ExactPlace* at) const;
    void QueueCrossing(int left_node, int right_node);
    void RemoveEvent(int event);
    void RemoveEventsOf(int node);
    void InsertNode(int edge, int result_point);
    void RemoveNode(int node);
    void ProcessEvent(int event, int result_point);
    void ProcessPoint(int point, int result_point);
    int AddResultPoint(std::int64_t x, std::int64_t y);

    void RecordChange(ChangeKind kind, int point, int edge, int other_edge = -1);
    void TouchEdge(int edge, int point);
    void FinishRow();
    void AssemblePoints();
    [[nodiscard]] bool TestAdjacency(int point, const SourceEdge& edge) const;
    void ExtendRange(SourceEdge& edge) const;
    void ExtendRowRanges();
    void ExtendToNeighbours(int edge, int low, int high, bool to_left);
    void RouteEdges();
    void RouteEdge(int edge);
    void AddRoutedEdge(int edge, int point, bool forward);
    [[nodiscard]] int NeighbourEdge(int edge, bool left) const;
    [[nodiscard]] int PointCount() const { return static_cast<int>(points.size()); }

    std::int64_t origin_x_ = 0;
    std::int64_t origin_y_ = 0;
    std::vector<SourcePoint> source_points_;
    std::vector<SourceEdge> source_edges_;
    std::vector<int> incident_;
    std::vector<int> arriving_;
    SweepLine line_;
    SweepEventQueue events_;
    std::vector<Change> changes_;
    std::vector<int> touched_;
    std::vector<int> new_index_;
    std::vector<int> row_order_;
    int row_start_ = 0;
};
