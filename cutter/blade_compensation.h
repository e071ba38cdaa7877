#pragma once

#include <vector>

#include "foundation/point.h"

// How the path of the holder differs from that of the blade, which trails behind it. Lengths are
// steps of the machine.
struct BladeCompensation {
    double offset = 28.0;   // of the blade's tip
    double overcut = 56.0;  // how far a closed path is cut on beyond its start
    bool active = true;     // off for a pen
};

// Degrees from 0 up to 360.
[[nodiscard]] double FullDirection(CRV_Point from, CRV_Point to);
// The shorter way round between two of them.
[[nodiscard]] double TurnBetween(double direction, double other);

// Lets a closed path begin where it runs most nearly as the blade already points. Unless it
// `wraps`, 359 degrees lie far from 1.
void RestartAlongDirection(std::vector<CRV_Point>& path, double direction, bool wraps);

// Appends to `points` where the holder goes so that the blade cuts the path. A closed path grows by
// its overcut.
void CompensatePath(std::vector<CRV_Point>& path, bool closed,
                    const BladeCompensation& compensation, std::vector<CRV_Point>& points);

// Turns the blade in the material before a path that leaves in another direction: the holder goes
// around the blade's tip.
struct BladeSwivel {
    CRV_Point start, end, centre;
    double radius = 0;
    std::vector<CRV_Point> points;
};
// From the piece that was cut last to the first piece of the next compensated path.
[[nodiscard]] BladeSwivel MakeSwivel(CRV_Point lastStart, CRV_Point lastEnd, CRV_Point first,
                                     CRV_Point second, double offset);
