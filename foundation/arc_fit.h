#pragma once

#include <vector>

#include "foundation/point.h"

// A straight line or a circular arc, for machines that cut arcs by themselves.
struct CRV_ArcFitPiece {
    enum class Kind { Line = 0, Arc = 1 };

    Kind kind = Kind::Line;
    CRV_Point start;
    CRV_Point end;
    CRV_Point centre;  // arcs only
    double sweep = 0;  // arcs only: signed radians from start to end
    bool negative_sweep = true;
};

struct CRV_ArcFitSettings {
    int max_depth = 4;
    bool short_arcs_as_lines = true;
    double tolerance = 0.001;
    double min_handle_length = 0.1;
    double arc_radius = 0.1;  // an arc's radius is at least the square of this
    double max_deviation = 1.0;
};

// Replaces `pieces` by lines and arcs that follow the curve. False when they would leave it by more
// than the settings allow: cut the curve as a curve then.
[[nodiscard]] bool FitArcsToBezier(CRV_Point p0, CRV_Point p1, CRV_Point p2, CRV_Point p3,
                                   std::vector<CRV_ArcFitPiece>& pieces,
                                   const CRV_ArcFitSettings& settings = {});

// The arc from start to end that touches the lines from both to `corner`; false when there is none
// of a usable size.
[[nodiscard]] bool ArcFromTangentPoints(CRV_Point start, CRV_Point corner, CRV_Point end,
                                        CRV_Point& centre, double& sweep,
                                        const CRV_ArcFitSettings& settings = {});

// The largest distance from the curve to the nearer of the two arcs.
[[nodiscard]] double BiarcDeviation(CRV_Point p0, CRV_Point p1, CRV_Point p2, CRV_Point p3,
                                    const CRV_ArcFitPiece& arc1, const CRV_ArcFitPiece& arc2,
                                    double settle_tolerance);

[[nodiscard]] double PointArcDistance(const CRV_ArcFitPiece& arc, CRV_Point point,
                                      CRV_Point& nearest);
