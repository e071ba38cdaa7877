#pragma once

#include <cmath>
#include <optional>
#include <span>
#include <vector>

#include "foundation/curve.h"

// Thins out a line while it is drawn, point by point: none of those left out lies farther from the
// line that remains than the tolerance.
class LineThinner {
public:
    LineThinner(CRV_Point start, double tolerance)
        : from_(start), last_(start), tolerance_(tolerance) {}

    // The point before this one when it has to stay. The last point of all always stays.
    std::optional<CRV_Point> Add(CRV_Point point) {
        const CRV_Point before = last_;
        last_ = point;
        if (Reaches(point)) return std::nullopt;
        *this = LineThinner(before, tolerance_);
        last_ = point;
        static_cast<void>(Reaches(point));
        return before;
    }

private:
    // Whether a straight line from the last place that stays passes all points since near enough.
    bool Reaches(CRV_Point point) {
        const CRV_Point way = point - from_;
        const double distance = std::sqrt(VectorDot(way, way));
        // A line that comes back would lose its far end.
        if (distance < farthest_ - tolerance_) return false;
        if (bounded_ && (VectorCross(right_, way) < 0 || VectorCross(way, left_) < 0)) return false;
        farthest_ = std::max(farthest_, distance);
        if (distance <= tolerance_) return true;

        const double sine = tolerance_ / distance, cosine = std::sqrt(1 - sine * sine);
        const CRV_Point left{way.x * cosine - way.y * sine, way.y * cosine + way.x * sine};
        const CRV_Point right{way.x * cosine + way.y * sine, way.y * cosine - way.x * sine};
        if (!bounded_ || VectorCross(left, left_) > 0) left_ = left;
        if (!bounded_ || VectorCross(right_, right) > 0) right_ = right;
        bounded_ = true;
        return true;
    }

    CRV_Point from_, last_;
    double tolerance_;
    double farthest_ = 0;
    bool bounded_ = false;
    CRV_Point left_, right_;  // the directions between which the line may go on
};

[[nodiscard]] std::vector<CRV_Point> ThinnedPolyline(std::span<const CRV_Point> line,
                                                     double tolerance);

// By more than some 25 degrees.
[[nodiscard]] inline bool IsSharpTurn(CRV_Point in, CRV_Point out) {
    constexpr double kCosine = 0.9;
    const double along = VectorDot(in, out);
    return along <= 0 ||
           along * along < kCosine * kCosine * VectorDot(in, in) * VectorDot(out, out);
}
