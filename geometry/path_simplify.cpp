#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "foundation/curve.h"
#include "geometry/engine_path.h"
#include "geometry/polyline.h"

namespace {

using Line = std::span<const CRV_Point>;

struct Tangents {
    CRV_Point start;
    CRV_Point end;
};

struct Controls {
    CRV_Point p0, c1, c2, p3;

    [[nodiscard]] CRV_Point At(double t) const {
        const double s = 1 - t;
        return p0 * (s * s * s) + c1 * (3 * t * s * s) + c2 * (3 * t * t * s) + p3 * (t * t * t);
    }
};

double SquaredLength(CRV_Point v) {
    return VectorDot(v, v);
}

// Fits one cubic to the points of a line.
class CurveFitter {
public:
    explicit CurveFitter(double tolerance) : limit_(tolerance * tolerance) {}

    // None when the curve would pass a point farther off than the tolerance.
    [[nodiscard]] std::optional<Tangents> Fit(Line points) {
        constexpr int kRounds = 3;
        constexpr double kHopeless = 100;
        if (!SetParameters(points)) return std::nullopt;
        for (int round = 0; round < kRounds; ++round) {
            if (!FitCubic(points)) return std::nullopt;
            const Controls curve = CurveOf(points);
            const double error = ErrorOf(curve, points);
            if (error <= limit_) return tangents_;
            if (!(error <= kHopeless * limit_)) return std::nullopt;
            for (std::size_t i = 1; i + 1 < points.size(); ++i) {
                parameters_[i] = std::clamp(ReparameterizeStep(curve, points[i], parameters_[i]),
                                            parameters_[i - 1], 1.0);
            }
        }
        return std::nullopt;
    }

private:
    // False when the line is too short to tell a direction.
    bool SetParameters(Line points) {
        constexpr double kShortest = 0.0001;
        parameters_.assign(points.size(), 0);
        for (std::size_t i = 1; i < points.size(); ++i) {
            parameters_[i] =
                parameters_[i - 1] + std::sqrt(SquaredLength(points[i] - points[i - 1]));
        }
        const double length = parameters_.back();
        if (!(length >= kShortest)) return false;
        for (double& t : parameters_) t /= length;
        return true;
    }

    [[nodiscard]] Controls CurveOf(Line points) const {
        return {points.front(), points.front() + tangents_.start * (1.0 / 3),
                points.back() - tangents_.end * (1.0 / 3), points.back()};
    }

    // Least squares for the two inner control points.
    bool FitCubic(Line points) {
        const CRV_Point p0 = points.front(), p3 = points.back();
        double a11 = 0, a12 = 0, a22 = 0;
        CRV_Point s1, s2;
        for (std::size_t i = 1; i + 1 < points.size(); ++i) {
            const double t = parameters_[i], s = 1 - t;
            const double b1 = 3 * t * s * s, b2 = 3 * t * t * s;
            const CRV_Point q = points[i] - p0 * (s * s * (s + 3 * t)) - p3 * (t * t * (t + 3 * s));
            a11 += b1 * b1;
            a12 += b1 * b2;
            a22 += b2 * b2;
            s1 = s1 + q * b1;
            s2 = s2 + q * b2;
        }
        const double det = a11 * a22 - a12 * a12;
        if (!(std::abs(det) >= 0.000001)) return false;
        // How far the controls lie from the ends.
        const CRV_Point c1 = (s1 * a22 - s2 * a12) * (1 / det);
        const CRV_Point c2 = (s2 * a11 - s1 * a12) * (1 / det);
        tangents_ = {c1 * 3, c2 * -3};
        return true;
    }

    // At the points and, between them, half way.
    [[nodiscard]] double ErrorOf(const Controls& curve, Line points) const {
        double error = 0;
        for (std::size_t i = 1; i < points.size(); ++i) {
            const CRV_Point middle = (points[i - 1] + points[i]) * 0.5;
            error = std::max(
                {error, SquaredLength(curve.At(parameters_[i]) - points[i]),
                 SquaredLength(curve.At((parameters_[i - 1] + parameters_[i]) / 2) - middle)});
        }
        return error;
    }

    // One Newton step towards the place of the curve that is nearest to the point.
    static double ReparameterizeStep(const Controls& c, CRV_Point point, double t) {
        const double s = 1 - t;
        const CRV_Point away = c.At(t) - point;
        const CRV_Point speed =
            ((c.c1 - c.p0) * (s * s) + (c.c2 - c.c1) * (2 * s * t) + (c.p3 - c.c2) * (t * t)) * 3;
        const CRV_Point bend = ((c.c2 - c.c1 * 2 + c.p0) * s + (c.p3 - c.c2 * 2 + c.c1) * t) * 6;
        const double slope = VectorDot(speed, speed) + VectorDot(away, bend);
        return std::abs(slope) > 0.0000001 ? t - VectorDot(away, speed) / slope : t;
    }

    double limit_;
    std::vector<double> parameters_;
    Tangents tangents_;
};

struct Corner {
    std::size_t place;    // among the points of its line
    double straightness;  // the sharper the corner, the less
};

// Finds the places of a line that a smooth curve must not run across.
class CornerFinder {
public:
    CornerFinder(Line line, bool closed, double tolerance)
        : line_(line), closed_(closed), tolerance_(tolerance) {}

    [[nodiscard]] std::vector<Corner> Find() const {
        std::vector<Corner> corners;
        for (std::size_t i = closed_ ? 0 : 1; i + 1 < line_.size(); ++i) {
            const CRV_Point in = line_[i] - line_[Next(i, -1)], out = line_[i + 1] - line_[i];
            if ((IsSharpTurn(in, out) && IsSharpFromAfar(i)) || IsEndOfSide(i, in, out, 1) ||
                IsEndOfSide(i, out, in, -1)) {
                const auto [from, to] = WayPast(i);
                corners.push_back({i, VectorDot(from, to)});
            }
        }
        return corners;
    }

private:
    // Of a closed line the last point is the first one again.
    [[nodiscard]] std::size_t Next(std::size_t i, int way) const {
        if (way < 0) return i > 0 ? i - 1 : line_.size() - 2;
        return i + 1 < line_.size() ? i + 1 : 1;
    }
    [[nodiscard]] bool IsEnd(std::size_t i, int way) const {
        return !closed_ && i == (way < 0 ? 0 : line_.size() - 1);
    }

    // How the line comes to the point and goes on from it, seen from afar.
    [[nodiscard]] std::pair<CRV_Point, CRV_Point> WayPast(std::size_t i) const {
        const double reach = 2 * tolerance_;
        return {line_[i] - PlaceFrom(i, reach, -1), PlaceFrom(i, reach, 1) - line_[i]};
    }

    // The teeth of a rough line are no corners when the line goes on in its direction.
    [[nodiscard]] bool IsSharpFromAfar(std::size_t i) const {
        const auto [in, out] = WayPast(i);
        return IsSharpTurn(in, out);
    }

    // A long straight side, with the short steps of a curve that begins at the point and leaves the
    // side's direction.
    [[nodiscard]] bool IsEndOfSide(std::size_t i, CRV_Point side, CRV_Point step, int way) const {
        constexpr double kLong = 10, kLeaves = 0.5;  // times the tolerance
        constexpr double kLonger = 5;                // than the step
        const double square = SquaredLength(side);
        if (square < kLong * kLong * tolerance_ * tolerance_ ||
            square < kLonger * kLonger * SquaredLength(step)) {
            return false;
        }
        const double length = std::sqrt(square);
        const CRV_Point beyond = PlaceFrom(i, length / 2, way) - line_[i];
        return std::abs(VectorCross(side, beyond)) > kLeaves * tolerance_ * length;
    }

    // The place at that distance along the line, or its end.
    [[nodiscard]] CRV_Point PlaceFrom(std::size_t i, double distance, int way) const {
        for (std::size_t steps = 0; steps < line_.size() && !IsEnd(i, way); ++steps) {
            const std::size_t next = Next(i, way);
            const CRV_Point step = line_[next] - line_[i];
            const double length = VectorLength(step);
            if (length >= distance) return line_[i] + step * (distance / length);
            distance -= length;
            i = next;
        }
        return line_[i];
    }

    Line line_;
    bool closed_;
    double tolerance_;
};

// Of corners closer together than the tolerance only the sharpest stays, and none of the small
// steps between them. The ends stay.
void JoinCorners(std::vector<CRV_Point>& line, std::vector<Corner>& corners, double tolerance) {
    std::vector<double> way{0};  // from the start to each point
    for (std::size_t i = 1; i < line.size(); ++i)
        way.push_back(way.back() + VectorLength(line[i] - line[i - 1]));
    std::vector<std::size_t> sharpest_first(corners.size());
    std::iota(sharpest_first.begin(), sharpest_first.end(), std::size_t{0});
    std::ranges::stable_sort(sharpest_first, {},
                             [&](std::size_t i) { return corners[i].straightness; });

    std::vector<bool> gone(line.size());
    for (const std::size_t i : sharpest_first) {
        const std::size_t place = corners[i].place;
        if (gone[place]) continue;
        for (std::size_t k = i + 1; k + 1 < corners.size(); ++k) {
            if (way[corners[k].place] - way[place] >= tolerance) break;
            std::fill(gone.begin() + place + 1, gone.begin() + corners[k].place + 1, true);
        }
        for (std::size_t k = i; k-- > 1;) {
            if (way[place] - way[corners[k].place] >= tolerance) break;
            std::fill(gone.begin() + corners[k].place, gone.begin() + place, true);
        }
    }

    // A small shape stays one.
    constexpr std::ptrdiff_t kTriangle = 4;
    if (line.front() == line.back() && std::ranges::count(gone, false) < kTriangle) return;
    std::erase_if(corners, [&](const Corner& corner) { return gone[corner.place]; });
    auto corner = corners.begin();
    std::size_t left = 0;
    for (std::size_t i = 0; i < line.size(); ++i) {
        if (gone[i]) continue;
        if (corner->place == i) (corner++)->place = left;
        line[left++] = line[i];
    }
    line.resize(left);
}

// Draws a line without corners as few curves.
void AddSmooth(Line line, double tolerance, Path& path) {
    constexpr double kShareOfThinning = 0.1;
    constexpr std::size_t kPieces = 3;  // of each straight piece, so that curves keep to it
    const std::vector<CRV_Point> thin = ThinnedPolyline(line, tolerance * kShareOfThinning);
    if (thin.size() <= 2) {
        path.LineTo(thin.back());
        return;
    }
    std::vector<CRV_Point> points{thin.front()};
    for (std::size_t i = 1; i < thin.size(); ++i) {
        const CRV_Point way = thin[i] - thin[i - 1];
        for (std::size_t k = 1; k < kPieces; ++k)
            points.push_back(thin[i - 1] + way * (static_cast<double>(k) / kPieces));
        points.push_back(thin[i]);
    }

    CurveFitter fitter(tolerance * (1 - kShareOfThinning));
    const std::size_t end = points.size() - 1;
    for (std::size_t from = 0; from < end;) {
        std::size_t to = std::min(end, (from / kPieces + 1) * kPieces);
        std::optional<Tangents> curve;
        for (std::size_t step = 64; step >= 1; step /= 2) {
            while (to + step <= end) {
                const auto longer = fitter.Fit(Line(points).subspan(from, to + step - from + 1));
                if (!longer) break;
                curve = longer;
                to += step;
            }
        }
        if (curve)
            path.CubicTo(points[to], curve->start, curve->end);
        else
            path.LineTo(points[to]);
        from = to;
    }
}

}  // namespace

void Path::Simplify(double tolerance, bool close) {
    constexpr double kFinest = 0.01;
    tolerance = std::max(tolerance, kFinest);
    Reset();
    std::vector<CRV_Point> line;
    for (std::size_t i = 0; i < points_.size();) {
        line.clear();
        do {
            const CRV_Point place{points_[i].x, points_[i].y};
            if (line.empty() || place != line.back()) line.push_back(place);
        } while (++i < points_.size() && !points_[i].isMoveTo);
        if (line.size() > 1) SimplifyLine(line, tolerance, close);
    }
}

void Path::SimplifyLine(std::vector<CRV_Point>& line, double tolerance, bool close) {
    const bool closed = close && line.size() > 3 && line.front() == line.back();
    std::vector<Corner> corners = CornerFinder(line, closed, tolerance).Find();
    if (closed && !corners.empty()) {
        // It begins at its sharpest corner, so that no curve is cut in two.
        const auto sharpest = std::ranges::min_element(corners, {}, &Corner::straightness);
        const std::size_t first = sharpest->place, count = line.size() - 1;
        line.pop_back();
        std::ranges::rotate(line, line.begin() + static_cast<std::ptrdiff_t>(first));
        line.push_back(line.front());
        std::ranges::rotate(corners, sharpest);
        corners.erase(corners.begin());
        for (Corner& corner : corners) corner.place = (corner.place + count - first) % count;
    }
    // The ends stay, whatever is near them.
    constexpr double kEnd = -std::numeric_limits<double>::infinity();
    corners.insert(corners.begin(), {0, kEnd});
    corners.push_back({line.size() - 1, kEnd});
    JoinCorners(line, corners, tolerance);
    MoveTo(line.front());
    for (std::size_t i = 1; i < corners.size(); ++i) {
        const std::size_t from = corners[i - 1].place, to = corners[i].place;
        AddSmooth(std::span(line).subspan(from, to - from + 1), tolerance, *this);
    }
    if (closed) Close();
}
