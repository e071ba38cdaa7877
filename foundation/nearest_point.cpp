// The nearest point of a curve: where the line from the query point meets the curve at a right
// angle. That condition is a polynomial of degree five, held by its Bezier control values.

#include <array>
#include <cmath>
#include <cstddef>
#include <vector>

#include "foundation/curve.h"

namespace {

constexpr std::size_t kDegree = 5;
constexpr int kMaxDepth = 64;
const double kFlat = std::ldexp(1.0, -kMaxDepth - 1);

// Control values over the stretch of the curve from `from` to `to`.
struct Quintic {
    std::array<double, kDegree + 1> y{};
    double from = 0;
    double to = 1;
};

Quintic RightAngleCondition(const std::array<CRV_Point, 4>& p, CRV_Point query) {
    static constexpr double kWeights[3][4] = {
        {1.0, 0.6, 0.3, 0.1}, {0.4, 0.6, 0.6, 0.4}, {0.1, 0.3, 0.6, 1.0}};
    Quintic condition;
    for (std::size_t i = 0; i < 4; ++i) {
        const CRV_Point c = p[i] - query;
        for (std::size_t j = 0; j < 3; ++j) {
            const CRV_Point d = (p[j + 1] - p[j]) * 3;
            condition.y[i + j] += VectorDot(c, d) * kWeights[j][i];
        }
    }
    return condition;
}

int SignChanges(const Quintic& condition) {
    int changes = 0;
    for (std::size_t k = 1; k <= kDegree; ++k) {
        if ((condition.y[k - 1] < 0) != (condition.y[k] < 0)) ++changes;
    }
    return changes;
}

// The control values lie so close to their chord that its zero is the root.
bool IsFlat(const Quintic& q) {
    const double slope = q.y[kDegree] - q.y[0];
    if (slope == 0) return false;
    double above = 0;
    double below = 0;
    for (std::size_t k = 1; k < kDegree; ++k) {
        const double off = q.y[k] - (q.y[0] + slope * static_cast<double>(k) / kDegree);
        above = std::max(above, off);
        below = std::min(below, off);
    }
    return (above - below) / std::abs(slope) * (q.to - q.from) < kFlat;
}

void Halve(const Quintic& whole, Quintic& left, Quintic& right) {
    std::array<double, kDegree + 1> y = whole.y;
    for (std::size_t level = 0; level <= kDegree; ++level) {
        left.y[level] = y[0];
        right.y[kDegree - level] = y[kDegree - level];
        for (std::size_t k = 0; k + level < kDegree; ++k) y[k] = (y[k] + y[k + 1]) / 2;
    }
    const double middle = (whole.from + whole.to) / 2;
    left.from = whole.from;
    left.to = right.from = middle;
    right.to = whole.to;
}

void FindRoots(const Quintic& condition, int depth, std::vector<double>& roots) {
    const int changes = SignChanges(condition);
    if (changes == 0 || roots.size() >= kDegree) return;
    const double middle = (condition.from + condition.to) / 2;
    if (depth >= kMaxDepth || middle <= condition.from || middle >= condition.to) {
        roots.push_back(middle);
        return;
    }
    if (changes == 1 && IsFlat(condition)) {
        const double part = condition.y[0] / (condition.y[0] - condition.y[kDegree]);
        roots.push_back(condition.from + part * (condition.to - condition.from));
        return;
    }
    Quintic left;
    Quintic right;
    Halve(condition, left, right);
    FindRoots(left, depth + 1, roots);
    FindRoots(right, depth + 1, roots);
}

CRV_Point PointOn(const std::array<CRV_Point, 4>& p, double t) {
    const double s = 1 - t;
    return p[0] * (s * s * s) + p[1] * (3 * t * s * s) + p[2] * (3 * t * t * s) +
           p[3] * (t * t * t);
}

}  // namespace

CRV_Point BezierNearestPoint(CRV_Point p0, CRV_Point p1, CRV_Point p2, CRV_Point p3,
                             CRV_Point query, double* t) {
    const std::array<CRV_Point, 4> p{p0, p1, p2, p3};
    std::vector<double> candidates;
    FindRoots(RightAngleCondition(p, query), 0, candidates);
    candidates.push_back(1);

    const auto squared_distance = [query](CRV_Point point) {
        const CRV_Point step = point - query;
        return VectorDot(step, step);
    };
    double best_t = 0;
    CRV_Point best = p0;
    for (const double candidate : candidates) {
        const CRV_Point point = PointOn(p, candidate);
        if (squared_distance(point) >= squared_distance(best)) continue;
        best = point;
        best_t = candidate;
    }
    if (t != nullptr) *t = best_t;
    return best;
}
