#pragma once

#include <vector>

class Path;
class ShapeSweep;

// The engine's results lie on a grid of 1/32: the nearest step, halves going up.
[[nodiscard]] double RoundToGrid(double value);

enum class FillRule {
    OddEven = 0,
    KeepAll = 1,
    Positive = 2,
    KeepAllByOrigin = 3,
};

enum class JoinKind { Straight = 0, Round = 1, Pointed = 2 };

// What became of an engine operation. Anything but Done leaves an empty result.
enum class EngineResult {
    Done = 0,
    SweepFailed = 1,
    Unbalanced = 4,
    Unsuitable = 5,
};

struct ShapePoint {
    double x = 0;
    double y = 0;
    int inDegree = 0;
    int outDegree = 0;
    int firstEdge = -1;
    int lastEdge = -1;
};

struct ShapeEdge {
    double dx = 0;
    double dy = 0;
    int start = -1;
    int end = -1;
    int nextAtStart = -1;
    int prevAtStart = -1;
    int nextAtEnd = -1;
    int prevAtEnd = -1;
};

// Where an edge came from: the path, its drawing step, and the stretch of that step.
struct EdgeSource {
    int pathId = -1;
    int pieceId = -1;
    double tStart = 0;
    double tEnd = 0;
};

// A polygon as a graph of points and directed straight edges; every point knows its edges in a
// linked list that runs through the edges themselves.
class Shape {
public:
    void Reset();
    void Reserve(int points, int edges);

    int AddPoint(double x, double y);
    // Answers -1 and adds nothing when both ends are the same point.
    int AddEdge(int start, int end);
    // The last edge takes the index of the removed one.
    void RemoveEdge(int edge);
    void AttachStart(int point, int edge);
    void AttachEnd(int point, int edge);
    void DetachStart(int edge);
    void DetachEnd(int edge);
    void Reverse(int edge);

    // Orders the edges around every point by angle, from upwards on and clockwise.
    void SortEdgesAroundPoints();
    [[nodiscard]] int NextAt(int edge, int point) const;
    [[nodiscard]] int PrevAt(int edge, int point) const;
    [[nodiscard]] int CyclicNextAt(int edge, int point) const;
    [[nodiscard]] int CyclicPrevAt(int edge, int point) const;
    [[nodiscard]] int OtherEnd(int edge, int point) const;

    [[nodiscard]] bool HasBalancedDegrees() const;
    [[nodiscard]] bool IsUncrossed() const { return uncrossed_; }

    void MakeEdgeSources(bool on);
    [[nodiscard]] bool hasEdgeSources() const { return has_sources_; }
    [[nodiscard]] const EdgeSource& Source(int edge) const { return edge_sources_[edge]; }
    void SetSource(int edge, const EdgeSource& source) { edge_sources_[edge] = source; }

    [[nodiscard]] const std::vector<ShapePoint>& points() const { return points_; }
    [[nodiscard]] const std::vector<ShapeEdge>& edges() const { return edges_; }

    // Makes this shape the source without crossings: what the rule fills, with the filled side on
    // the left of every edge.
    [[nodiscard]] EngineResult ConvertToShape(const Shape& source, FillRule rule);

    // Makes this shape the union of two uncrossed ones.
    [[nodiscard]] EngineResult Union(const Shape& a, const Shape& b);

    // Makes this shape the raw outline of an uncrossed polygon moved sideways. It overlaps itself
    // at concave corners and wants uncrossing with FillRule::Positive.
    [[nodiscard]] EngineResult Offset(const Shape& source, double distance, JoinKind join,
                                      double miter_limit);

    // Writes the edges as closed outlines. A shape with fewer than two edges leaves the path alone.
    void ToPath(Path* path);

private:
    struct EdgeEnd;
    static const EdgeEnd kStart, kEnd;

    // Makes the result of a finished sweep this shape.
    [[nodiscard]] EngineResult TakeOver(ShapeSweep* sweep, FillRule rule);
    void SetNextAt(int edge, int point, int next);
    void SetPrevAt(int edge, int point, int previous);
    void Attach(int point, int edge, const EdgeEnd& end);
    void Detach(int edge, const EdgeEnd& end);

    std::vector<ShapePoint> points_;
    std::vector<ShapeEdge> edges_;
    std::vector<EdgeSource> edge_sources_;
    bool has_sources_ = false;
    bool uncrossed_ = true;
    bool edges_changed_ = false;
};
