#pragma once

#include <polyclipping/clipper.hpp>
#include <vector>

#include "document/outline/flat_point.h"
#include "foundation/curve.h"
#include "geometry/engine_path.h"

// The curves of the outlines that polygons were made of. What a clipping leaves of them is drawn as
// it was: an arc that is smoothed once more no longer lies on the edge that it was cut along.
class SourceCurves {
public:
    // The point of a polygon that was made of this one of an outline.
    void Add(const ClipperLib::IntPoint& point, const FlatPoint& source);

    // A line around each polygon. Where none of the curves lies it is smoothed.
    [[nodiscard]] Path Draw(const ClipperLib::Paths& polygons, double tolerance);

private:
    struct Place {
        ClipperLib::IntPoint point;
        std::size_t curve;
        double t;
    };
    // What runs along several sides of a polygon.
    struct Piece {
        std::size_t curve = 0;
        std::size_t first = 0, last = 0;  // points of the polygon
        double from = 0, to = 0;

        [[nodiscard]] std::size_t CountSides() const { return last - first; }
    };
    using Line = std::vector<CRV_Point>;

    void DrawPolygon(ClipperLib::Path polygon, double tolerance, Path& path) const;
    [[nodiscard]] std::vector<Piece> FindPieces(const ClipperLib::Path& polygon, const Line& line,
                                                std::size_t most) const;
    // The longest one that passes the point, and begins no earlier than `first`.
    [[nodiscard]] Piece FindPiece(const ClipperLib::Path& polygon, const Line& line, std::size_t at,
                                  std::size_t first) const;
    // Makes the piece longer at one end, as far as the polygon runs along its curve.
    void Follow(const Line& line, std::size_t end, int way, Piece& piece) const;

    std::vector<CRV_CubicBezier> curves_;
    const CRV_VexoPathNode* last_end_ = nullptr;  // of the curves
    std::vector<Place> places_;
};
