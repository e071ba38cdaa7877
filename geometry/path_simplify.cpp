#include <algorithm>
#include <cmath>
#include <vector>

#include "geometry/engine_path.h"

namespace {

struct Tangents {
    CRV_Point start;
    CRV_Point end;
};

struct Controls {
    CRV_Point p0, c1, c2, p3;

    [[nodiscard]] CRV_Point At(double t) const {
        const double s = 1 - t;
        const double b0 = s * s * s, b1 = 3 * t * s * s, b2 = 3 * t * t * s, b3 = t * t * t;
        return {b0 * p0.x + b1 * c1.x + b2 * c2.x + b3 * p3.x,
                b0 * p0.y + b1 * c1.y + b2 * c2.y + b3 * p3.y};
    }
};

double SquaredDistance(CRV_Point a, CRV_Point b) {
    return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y);
}

CRV_Point PlaceOf(const PathPoint& point) {
    return {point.x, point.y};
}

CRV_Point Middle(CRV_Point a, CRV_Point b) {
    return {(a.x + b.x) / 2, (a.y + b.y) / 2};
}

// Fits one cubic to a growing run of polyline points.
class CurveFitter {
public:
    // `whole` is the number of points of the whole polyline.
    CurveFitter(int whole, double tolerance) : whole_(whole), limit_(tolerance * tolerance) {}

    void StartAt(const PathPoint* first) {
        first_ = first;
        chords_.assign(1, 0);
    }

    [[nodiscard]] bool AttemptFit(int count) {
        tangents_ = {};
        if (count <= 2) return true;
        if (!SetParameters(count, 0.0001)) return true;
        return FitWithReparameterization(count, false);
    }

    // Makes the result that of `count` points again after a longer run has failed.
    void Refit(int count) {
        if (count == 2) return;
        tangents_ = {};
        if (count == 3) {
            tangents_ = ThreePointTangents();
            return;
        }
        if (SetParameters(count, 0.00001)) (void)FitWithReparameterization(count, true);
    }

    [[nodiscard]] const Tangents& tangents() const { return tangents_; }

private:
    [[nodiscard]] Tangents ThreePointTangents() const {
        return {{first_[1].x - first_[0].x, first_[1].y - first_[0].y},
                {first_[2].x - first_[1].x, first_[2].y - first_[1].y}};
    }

    // False when the run is too short to tell a direction.
    bool SetParameters(int count, double shortest) {
        for (int i = static_cast<int>(chords_.size()); i < count; i++) {
            chords_.push_back(
                std::sqrt(SquaredDistance(PlaceOf(first_[i]), PlaceOf(first_[i - 1]))));
        }
        parameters_.resize(count);
        double length = 0;
        for (int i = 0; i < count; i++) parameters_[i] = length += chords_[i];
        total_ = length;
        if (!(total_ >= shortest)) return false;
        for (double& t : parameters_) t /= total_;
        return true;
    }

    bool FitWithReparameterization(int count, bool keep_first_fit) {
        if (whole_ == 2) return true;
        if (whole_ == 3) {
            tangents_ = ThreePointTangents();
            return true;
        }
        if (!FitCubic(count)) return false;
        const Tangents first_fit = tangents_;
        const Controls curve = CurveOf(count);
        const double first_error = ErrorOf(curve, count);
        if (!(first_error < limit_)) return keep_first_fit;

        for (int i = 1; i < count - 1; i++) {
            parameters_[i] = std::max(ReparameterizeStep(curve, PlaceOf(first_[i]), parameters_[i]),
                                      parameters_[i - 1]);
        }
        if (!FitCubic(count) || !(ErrorOf(curve, count) < first_error + 0.00001)) {
            tangents_ = first_fit;
        }
        return keep_first_fit || StaysNear(count);
    }

    // The error is one for the whole run, in which a single corner may go under.
    [[nodiscard]] bool StaysNear(int count) const {
        constexpr double kFarthest = 1.5;  // times the tolerance
        const Controls curve = CurveOf(count);
        for (int i = 1; i < count - 1; i++) {
            const double distance = SquaredDistance(curve.At(parameters_[i]), PlaceOf(first_[i]));
            if (distance > kFarthest * kFarthest * limit_) return false;
        }
        return true;
    }

    [[nodiscard]] Controls CurveOf(int count) const {
        const CRV_Point p0 = PlaceOf(first_[0]);
        const CRV_Point p3 = PlaceOf(first_[count - 1]);
        return {p0,
                {p0.x + tangents_.start.x / 3, p0.y + tangents_.start.y / 3},
                {p3.x - tangents_.end.x / 3, p3.y - tangents_.end.y / 3},
                p3};
    }

    // Least squares for the two inner control points.
    bool FitCubic(int count) {
        const CRV_Point p0 = PlaceOf(first_[0]);
        const CRV_Point p3 = PlaceOf(first_[count - 1]);
        double a11 = 0, a12 = 0, a22 = 0;
        CRV_Point s1, s2;
        for (int i = 1; i < count - 1; i++) {
            const double t = parameters_[i];
            const double s = 1 - t;
            const double b1 = 3 * t * s * s;
            const double b2 = 3 * t * t * s;
            const double qx = first_[i].x - s * s * s * p0.x - t * t * t * p3.x;
            const double qy = first_[i].y - s * s * s * p0.y - t * t * t * p3.y;
            a11 += b1 * b1;
            a12 += b1 * b2;
            a22 += b2 * b2;
            s1 = {s1.x + b1 * qx, s1.y + b1 * qy};
            s2 = {s2.x + b2 * qx, s2.y + b2 * qy};
        }
        tangents_ = {};
        const double det = a11 * a22 - a12 * a12;
        if (!(std::abs(det) >= 0.000001)) return false;
        const CRV_Point c1 = {(a22 * s1.x - a12 * s2.x) / det, (a22 * s1.y - a12 * s2.y) / det};
        const CRV_Point c2 = {(a11 * s2.x - a12 * s1.x) / det, (a11 * s2.y - a12 * s1.y) / det};
        tangents_ = {{3 * (c1.x - p0.x), 3 * (c1.y - p0.y)},
                     {3 * (p3.x - c2.x), 3 * (p3.y - c2.y)}};
        return true;
    }

    // Short runs are judged along the chords as well, long ones at the points alone.
    [[nodiscard]] double ErrorOf(const Controls& curve, int count) const {
        double error = 0;
        double previous = 0;
        for (int i = 1; i < count - 1; i++) {
            const CRV_Point p = PlaceOf(first_[i]);
            const double here = SquaredDistance(curve.At(parameters_[i]), p);
            if (count > 20) {
                error += here;
                continue;
            }
            const double between =
                SquaredDistance(curve.At((parameters_[i - 1] + parameters_[i]) / 2),
                                Middle(PlaceOf(first_[i - 1]), p));
            error += (previous + between + here) * 0.3333 * chords_[i];
            previous = here;
        }
        return count > 20 ? error : error / total_;
    }

    // One Newton step towards the place of the curve that is nearest to the point.
    static double ReparameterizeStep(const Controls& c, CRV_Point point, double t) {
        const double s = 1 - t;
        auto first = [&](double a, double b, double d, double e) {
            return 3 * (s * s * (b - a) + 2 * s * t * (d - b) + t * t * (e - d));
        };
        auto second = [&](double a, double b, double d, double e) {
            return 6 * (s * (d - 2 * b + a) + t * (e - 2 * d + b));
        };
        const CRV_Point at = c.At(t);
        const double dx = at.x - point.x;
        const double dy = at.y - point.y;
        const double vx = first(c.p0.x, c.c1.x, c.c2.x, c.p3.x);
        const double vy = first(c.p0.y, c.c1.y, c.c2.y, c.p3.y);
        const double ax = second(c.p0.x, c.c1.x, c.c2.x, c.p3.x);
        const double ay = second(c.p0.y, c.c1.y, c.c2.y, c.p3.y);
        const double f = dx * vx + dy * vy;
        const double slope = vx * vx + vy * vy + dx * ax + dy * ay;
        return std::abs(2 * slope) > 0.0000001 ? t - f / slope : t;
    }

    int whole_;
    double limit_;
    const PathPoint* first_ = nullptr;
    std::vector<double> chords_;
    std::vector<double> parameters_;
    double total_ = 0;
    Tangents tangents_;
};

}  // namespace

void Path::Simplify(double tolerance) {
    if (points_.size() < 2) return;
    Reset();
    const int count = static_cast<int>(points_.size());
    for (int first = 0; first < count;) {
        int end = first + 1;
        while (end < count && !points_[end].isMoveTo) end++;
        SimplifyRun(&points_[first], end - first, tolerance);
        first = end;
    }
}

void Path::SimplifyRun(const PathPoint* points, int count, double tolerance) {
    if (count < 2) return;
    CurveFitter fitter(static_cast<int>(points_.size()), tolerance);
    MoveTo(PlaceOf(points[0]));
    int current = 0;
    while (current < count - 1) {
        fitter.StartAt(points + current);
        int last = current + 1;
        for (int step = 64; step >= 1; step /= 2) {
            while (last + step < count) {
                if (!fitter.AttemptFit(last + step - current + 1)) {
                    fitter.Refit(last - current + 1);
                    break;
                }
                last += step;
            }
        }
        const CRV_Point end = PlaceOf(points[last]);
        if (last - current + 1 <= 2) {
            LineTo(end);
        } else {
            CubicTo(end, fitter.tangents().start, fitter.tangents().end);
        }
        current = last;
    }
    const PathPoint& end = points[count - 1];
    if (std::max(std::abs(end.x - points[0].x), std::abs(end.y - points[0].y)) < 0.00001) Close();
}
