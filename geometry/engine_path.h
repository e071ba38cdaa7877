#pragma once

#include <iosfwd>
#include <vector>

#include "foundation/point.h"

class Shape;

enum class PathDescrKind { MoveTo = 0, LineTo = 1, CubicTo = 2, Close = 5 };

// One step of an outline. A cubic is kept as its end point and its tangents at both ends, which
// are three times the arms of its control points.
struct PathDescr {
    PathDescrKind kind = PathDescrKind::MoveTo;
    CRV_Point p;
    CRV_Point start;
    CRV_Point end;

    // The matrix (a, b, c, d, e, f) takes a point to (a x + c y + e, b x + d y + f).
    void Transform(const double (&matrix)[6]);
    void Dump(std::ostream& stream) const;
};

// One vertex of the flattened outline, with the description and the parameter it came from.
struct PathPoint {
    bool isMoveTo = false;
    double x = 0;
    double y = 0;
    int piece = -1;
    double t = 0;
};

// An outline on its way through the engine: drawing steps, and the polyline made from them.
class Path {
public:
    // Drops the drawing steps; the polyline stays until the next flattening.
    void Reset();

    int MoveTo(CRV_Point p);
    int LineTo(CRV_Point p);
    int CubicTo(CRV_Point p, CRV_Point start, CRV_Point end);
    // Answers -1 when no sub-path is open.
    int Close();

    void FlattenWithSources(double tolerance);
    void Flatten(double tolerance);

    // Rebuilds the drawing steps from the polyline with few curves that keep within the tolerance.
    // Corners and long straight sides stay. Lines that come back to their start are closed, and may
    // begin elsewhere, unless they are parts of one.
    void Simplify(double tolerance, bool close = true);

    // Makes the edges of a polygon graph from the polyline; every sub-path becomes a closed loop.
    void ToShape(Shape* shape) const;

    [[nodiscard]] const std::vector<PathDescr>& descriptions() const { return descriptions_; }
    [[nodiscard]] const std::vector<PathPoint>& points() const { return points_; }
    [[nodiscard]] bool hasSources() const { return has_sources_; }

    void ClearPoints() { points_.clear(); }
    int AddPoint(CRV_Point p, bool is_move_to);
    int AddPoint(CRV_Point p, int piece, double t, bool is_move_to);

private:
    struct Cubic {
        CRV_Point from, start, to, end;
    };

    int Append(const PathDescr& description);
    void FlattenAll(double tolerance);
    void SplitCubic(const Cubic& cubic, double tolerance, int depth, int piece, double t0,
                    double t1);
    void SimplifyLine(std::vector<CRV_Point>& line, double tolerance, bool close);

    std::vector<PathDescr> descriptions_;
    std::vector<PathPoint> points_;
    bool sub_path_open_ = false;
    bool has_sources_ = false;
};
