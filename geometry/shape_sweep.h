#pragma once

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
    // `askEdge` is the result edge to the left of the point, or one of the two marks.
    static constexpr int kNothingLeft = -1;
    static constexpr int kNotAsked = -2;
    struct ResultPoint {
        double x;
        double y;
        int askEdge;
        int nextWaiting;
    };

    // Shapes of different numbers may cross each other; edges of one shape only do with
    // `one_shape`.
    explicit ShapeSweep(bool one_shape) : one_shape_(one_shape) {}

    // False when a coordinate can't lie on the grid.
    [[nodiscard]] bool AddSource(const Shape& shape, int number);
    [[nodiscard]] bool Run();

    std::vector<ResultPoint> points;
    std::vector<ResultEdge> edges;

private:
    struct SourcePoint {
        double x;
        double y;
        int pending = 0;
        int firstIncident = 0;
        int endIncident = 0;
    };
    struct SourceEdge {
        int start;
        int end;
        int shape;
        double dx = 0;
        double dy = 0;
        double lengthSquared = 0;
        double steepness = 0;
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
        double x;
        double y;
    };
    struct Crossing {
        double x;
        double y;
    };

    void SortSources();
    [[nodiscard]] Vector Downwards(const SourceEdge& edge) const;
    [[nodiscard]] bool TestIntersection(int left_node, int right_node, Crossing* at) const;
    void QueueCrossing(int left_node, int right_node);
    void RemoveEvent(int event);
    void RemoveEventsOf(int node);
    void InsertNode(int edge, int result_point);
    void RemoveNode(int node);
    void ProcessEvent(int event, int result_point);
    void ProcessPoint(int point, int result_point);
    int AddResultPoint(double x, double y);

    void RecordChange(ChangeKind kind, int point, int edge, int other_edge = -1);
    void TouchEdge(int edge, int point);
    void FinishRow();
    void AssemblePoints();
    [[nodiscard]] bool TestAdjacency(int point, const SourceEdge& edge) const;
    void ExtendRowRanges();
    void ExtendToNeighbours(int edge, int low, int high, bool to_left);
    void RouteEdges();
    void RouteEdge(int edge);
    void AddRoutedEdge(int edge, int point, bool forward);
    [[nodiscard]] int NeighbourEdge(int edge, bool left) const;
    [[nodiscard]] int PointCount() const { return static_cast<int>(points.size()); }

    bool one_shape_;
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
