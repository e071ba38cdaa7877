#pragma once

#include <array>
#include <optional>
#include <vector>

#include "foundation/point.h"

class CRV_VexoObject;
class DrawnOutline;

// A path as a drawing paints it, in its points or pixels.
class PaintedPath {
public:
    PaintedPath() = default;
    // The outline of a shape.
    explicit PaintedPath(const CRV_VexoObject& shape);

    void MoveTo(CRV_Point to);
    void LineTo(CRV_Point to);
    void CurveTo(CRV_Point handle1, CRV_Point handle2, CRV_Point to);
    void Close();
    void AddBox(const CRV_Bounds& box);
    void DrawInto(DrawnOutline& outline) const;

    // Many programs fill a path and then write the same one again to stroke it, some of them line
    // by line. True when the other is such a stroke; what it closes is closed here, too. A gradient
    // may show in a line of many corners where the stroke has curves: it gets these.
    [[nodiscard]] bool TakeStroke(const PaintedPath& stroke);

    // The ends and handles of all its pieces.
    [[nodiscard]] std::vector<CRV_Point> Points() const;
    // Around them; empty at the origin for a path without lines.
    [[nodiscard]] CRV_Bounds Bounds() const;
    // The box isn't larger than the one around this path, as far as anybody can see.
    [[nodiscard]] bool Surrounds(const CRV_Bounds& box) const;
    // Whether any of its lines comes into the box, or perhaps goes around it.
    [[nodiscard]] bool Reaches(const CRV_Bounds& box, bool is_filled) const;
    [[nodiscard]] bool HasSameLines(const PaintedPath& other) const {
        return lines_ == other.lines_;
    }
    [[nodiscard]] bool IsEmpty() const { return lines_.empty(); }
    void Add(const PaintedPath& other) {
        lines_.insert(lines_.end(), other.lines_.begin(), other.lines_.end());
        draws_ = false;
    }
    // One line with at most that.
    [[nodiscard]] bool HasFourCorners() const;
    // Those, or the ones of its bounds, which take long to measure again for each shape in a clip.
    [[nodiscard]] std::vector<CRV_Point> Corners(const CRV_Bounds& bounds) const;
    // It has, and leaves nothing outside of what the other draws in that box.
    [[nodiscard]] bool Covers(const PaintedPath& other, const CRV_Bounds& box) const;
    // The other is the same line, but farther in everywhere.
    [[nodiscard]] bool IsAround(const PaintedPath& other, double distance) const;
    // One that stands upright.
    [[nodiscard]] bool IsRectangle() const { return lines_.size() == 1 && lines_.front().IsBox(); }
    // Some programs tell an outline by the rows of dots that it covers: each touches the one
    // before, and most are as low as a dot.
    [[nodiscard]] bool IsInRows() const;
    // Draws one line around them; where a row has gaps, they only run into each other.
    void JoinRows();
    // Its lines, when all are such rectangles; otherwise none.
    [[nodiscard]] std::vector<CRV_Bounds> Boxes() const;
    // Whether an even-odd fill covers the place, give or take a little beside curves.
    [[nodiscard]] bool Holds(CRV_Point place) const;

    struct Edge {
        CRV_Point from, to;

        // One that goes past it there.
        [[nodiscard]] bool IsRightOf(CRV_Point place) const {
            return (from.y > place.y) != (to.y > place.y) &&
                   place.x < from.x + (to.x - from.x) * (place.y - from.y) / (to.y - from.y);
        }
    };
    // Around what such a fill covers, with some steps along each curve.
    [[nodiscard]] std::vector<Edge> Edges() const;

private:
    // From one end to the other; a straight one has its handles at its ends.
    using Piece = std::array<CRV_Point, 4>;

    struct Line {
        std::vector<Piece> pieces;
        bool closed = false;

        friend bool operator==(const Line&, const Line&) = default;
        [[nodiscard]] CRV_Point Start() const { return pieces.front().front(); }
        [[nodiscard]] CRV_Point End() const { return pieces.back().back(); }
        [[nodiscard]] bool IsBox() const;
        [[nodiscard]] CRV_Bounds Bounds() const;
        [[nodiscard]] bool IsClosed() const { return closed || Start() == End(); }
        // Whichever way they go, and wherever they begin. An open line is taken with the way back
        // to its start, which many programs leave out when they fill it.
        [[nodiscard]] bool IsSameAs(const Line& other) const;
        // Whether it goes along the curves of the other in small steps.
        [[nodiscard]] bool Approximates(const Line& other) const;
        [[nodiscard]] std::vector<CRV_Point> Flatten(int steps) const;
        [[nodiscard]] std::vector<Piece> WithWayBack() const;
    };

    template <class Visit>
    void VisitEdges(Visit&& visit) const;

    std::vector<Line> lines_;
    std::optional<CRV_Point> pen_;
    bool draws_ = false;            // the last line goes on
    std::size_t next_stroked_ = 0;  // among the lines
};
