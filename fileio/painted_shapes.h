#pragma once

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "document/object/object_appearance.h"
#include "foundation/point.h"

class CRV_VexoObjectGroup;

// Makes shapes of the paths that a page description paints. Places are points of the page, y
// upwards. Many programs fill a path and then stroke the same one: this is one shape, which is cut
// once.
class PaintedShapes {
public:
    PaintedShapes();
    ~PaintedShapes();

    void MoveTo(CRV_Point to);
    void LineTo(CRV_Point to);
    void CurveTo(CRV_Point handle1, CRV_Point handle2, CRV_Point to);
    void Close();
    // Ends the path. Without a colour it isn't filled or not stroked.
    void Paint(std::optional<ObjectColor> fill, std::optional<ObjectColor> stroke);

    // A group with the shapes, in the order in which they were painted first.
    [[nodiscard]] std::unique_ptr<CRV_VexoObjectGroup> Finish();

private:
    // From one end to the other; a straight one has its handles at its ends.
    using Piece = std::array<CRV_Point, 4>;

    struct Line {
        std::vector<Piece> pieces;
        bool closed = false;

        [[nodiscard]] CRV_Point Start() const { return pieces.front().front(); }
        [[nodiscard]] CRV_Point End() const { return pieces.back().back(); }
        // Whichever way they go, and wherever they begin. An open line is taken with the way back
        // to its start, which many programs leave out when they fill it.
        [[nodiscard]] bool IsSameAs(const Line& other) const;
        [[nodiscard]] std::vector<Piece> WithWayBack() const;
    };

    struct Painting {
        std::vector<Line> lines;
        std::optional<ObjectColor> fill, stroke;
        std::size_t next = 0;  // some programs stroke one line after another

        // False unless the other's lines are here, too. They are closed where either is.
        [[nodiscard]] bool TakeIn(const Painting& other);
    };

    void EndLine();
    void AddShape();

    std::unique_ptr<CRV_VexoObjectGroup> drawing_;
    std::optional<CRV_Point> pen_;
    Line line_;
    std::vector<Line> lines_;
    Painting last_;  // perhaps it is still stroked
};
