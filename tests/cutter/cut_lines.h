#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

#include "foundation/point.h"

// What a played machine has cut, and how far that is from what was drawn. All in steps.

using CutLine = std::vector<CRV_Point>;
using CutLines = std::vector<CutLine>;

inline double DistanceToPiece(CRV_Point point, CRV_Point a, CRV_Point b) {
    const CRV_Point way = b - a;
    const double square = way.x * way.x + way.y * way.y;
    const CRV_Point from = point - a;
    const double t = square > 0 ? (from.x * way.x + from.y * way.y) / square : 0;
    const CRV_Point nearest = a + way * std::clamp(t, 0.0, 1.0);
    return std::hypot(point.x - nearest.x, point.y - nearest.y);
}

inline double DistanceToLine(CRV_Point point, const CutLine& line) {
    double least = line.empty() ? 1e9 : std::hypot(point.x - line[0].x, point.y - line[0].y);
    for (std::size_t i = 1; i < line.size(); ++i) {
        least = std::min(least, DistanceToPiece(point, line[i - 1], line[i]));
    }
    return least;
}

inline double DistanceToLines(CRV_Point point, const CutLines& lines) {
    double least = 1e9;
    for (const CutLine& line : lines) least = std::min(least, DistanceToLine(point, line));
    return least;
}

// Points along the line, no farther from each other than the step.
inline CutLine WalkAlong(const CutLine& line, double step) {
    CutLine points;
    for (std::size_t i = 1; i < line.size(); ++i) {
        const CRV_Point way = line[i] - line[i - 1];
        const double count = std::max(1.0, std::ceil(std::hypot(way.x, way.y) / step));
        for (double k = 0; k < count; ++k) points.push_back(line[i - 1] + way * (k / count));
    }
    if (!line.empty()) points.push_back(line.back());
    return points;
}

struct Deviation {
    double mean = 0;
    double most = 0;
};

inline Deviation DeviationFrom(const CutLine& points, const CutLine& line) {
    Deviation result;
    for (const CRV_Point point : points) {
        const double distance = DistanceToLine(point, line);
        result.mean += distance / static_cast<double>(points.size());
        result.most = std::max(result.most, distance);
    }
    return result;
}

// The tip of a blade that trails its holder like a castor, also while it is lifted.
class TrailingBlade {
public:
    static constexpr double kStep = 0.25;  // between two places of the tip

    explicit TrailingBlade(double offset, CRV_Point direction = {1, 0})
        : offset_(offset), trail_(direction * offset) {}

    // Where the tip cuts while the holder follows the line.
    CutLine Cut(const CutLine& holder) {
        CutLine cut;
        for (const CRV_Point point : WalkAlong(holder, kStep)) {
            const CRV_Point way = cut.empty() ? trail_ : point - cut.back();
            const double length = std::hypot(way.x, way.y);
            if (length > 0) trail_ = way * (offset_ / length);
            cut.push_back(point - trail_);
        }
        return cut;
    }

private:
    double offset_;
    CRV_Point trail_;  // from the tip to the holder
};
