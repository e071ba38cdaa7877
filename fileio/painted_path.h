#pragma once

#include <array>
#include <optional>
#include <vector>

#include "foundation/point.h"

class CRV_VexoObject;
class SvgOutline;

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
    void DrawInto(SvgOutline& outline) const;

    // Many programs fill a path and then write the same one again to stroke it, some of them line
    // by line. True when the other is such a stroke; what it closes is closed here, too.
    [[nodiscard]] bool TakeStroke(const PaintedPath& stroke);

private:
    // From one end to the other; a straight one has its handles at its ends.
    using Piece = std::array<CRV_Point, 4>;

    struct Line {
        std::vector<Piece> pieces;
        bool closed = false;

        [[nodiscard]] CRV_Point Start() const { return pieces.front().front(); }
        [[nodiscard]] CRV_Point End() const { return pieces.back().back(); }
        [[nodiscard]] bool IsClosed() const { return closed || Start() == End(); }
        // Whichever way they go, and wherever they begin. An open line is taken with the way back
        // to its start, which many programs leave out when they fill it.
        [[nodiscard]] bool IsSameAs(const Line& other) const;
        [[nodiscard]] std::vector<Piece> WithWayBack() const;
    };

    std::vector<Line> lines_;
    std::optional<CRV_Point> pen_;
    bool draws_ = false;            // the last line goes on
    std::size_t next_stroked_ = 0;  // among the lines
};
