/*
 * Keeps the current point and the path in step while a program draws, and turns arcs into curves.
 * Both are stored in page coordinates, so a later change of the matrix doesn't move what is
 * already drawn; user coordinates are worked out by inverting the matrix when asked for.
 */
#include "postscript/graphics/graphics_state.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "foundation/curve.h"

namespace {

constexpr double kRadians = std::numbers::pi / 180;

// An arc runs on to its end however the angle is told, but at most twice around.
double ArcSweep(double degrees) {
    // -90 becomes 270, -360 becomes 0, 720 stays as it is, and 800 becomes 440.
    const double part = std::fmod(degrees, 360);
    if (degrees < 0) return part < 0 ? part + 360 : 0;
    return degrees > 720 ? part + 360 : degrees;
}

}  // namespace

bool PsInvert(CRV_Matrix3& matrix) {
    const double a = matrix[0], b = matrix[1], c = matrix[3], d = matrix[4];
    const double x = matrix[6], y = matrix[7];
    const double determinant = a * d - b * c;
    const CRV_Matrix3 inverse{{d / determinant, -b / determinant, 0, -c / determinant,
                               a / determinant, 0, (c * y - d * x) / determinant,
                               (b * x - a * y) / determinant, 1}};
    // A determinant of 0 shows up here as infinities or NaN. Testing the results instead of
    // comparing the determinant with a limit lets very small scales through.
    if (!std::ranges::all_of(inverse.m, [](double value) { return std::isfinite(value); })) {
        return false;
    }
    matrix = inverse;
    return true;
}

// An offset is a direction, so the matrix's translation, elements 6 and 7, is left out.
CRV_Point PsGState::OnPageFromPoint(CRV_Point offset) const {
    return point +
           CRV_Point{offset.x * ctm[0] + offset.y * ctm[3], offset.x * ctm[1] + offset.y * ctm[4]};
}

std::optional<CRV_Point> PsGState::UserPoint() const {
    CRV_Matrix3 inverse = ctm;
    if (!PsInvert(inverse)) return std::nullopt;
    return MatrixTransformPoint(inverse, point);
}

void PsGState::MoveTo(CRV_Point to) {
    point = to;
    path.MoveTo(to);
}

void PsGState::LineTo(CRV_Point to) {
    point = to;
    path.LineTo(to);
}

void PsGState::CurveTo(CRV_Point handle1, CRV_Point handle2, CRV_Point to) {
    point = to;
    path.CurveTo(handle1, handle2, to);
}

void PsGState::Arc(CRV_Point centre, double radius, double from, double to, bool backwards) {
    const double sweep = ArcSweep(backwards ? from - to : to - from) * (backwards ? -1 : 1);
    // A NaN must not reach the conversion to int below, which is undefined for it.
    if (!std::isfinite(sweep)) return;

    const auto on_circle = [&](double degrees) {
        return CRV_Point{radius * std::cos(degrees * kRadians),
                         radius * std::sin(degrees * kRadians)};
    };
    const CRV_Point start = OnPage(centre + on_circle(from));
    if (!path.HasPen()) {
        MoveTo(start);
    } else if (VectorLength(start - path.Pen()) > 1e-9) {
        LineTo(start);
    }
    // One curve covers at most 90 degrees: 100 makes two of 50. The small subtraction keeps a
    // rounding error just above 90 from adding a piece. A sweep of 0 makes none, and only the
    // start is placed.
    const int pieces = static_cast<int>(std::ceil(std::abs(sweep) / 90 - 1e-9));
    const double step = sweep / std::max(pieces, 1);
    // The length of a handle relative to the radius, about 0.5523 for 90 degrees. It is negative
    // when going backwards, which turns the handles round as well.
    const double handle = 4.0 / 3 * std::tan(step * kRadians / 4);
    for (int i = 0; i < pieces; ++i) {
        const CRV_Point a = on_circle(from + i * step), b = on_circle(from + (i + 1) * step);
        CurveTo(OnPage(centre + a + CRV_Point{-a.y, a.x} * handle),
                OnPage(centre + b - CRV_Point{-b.y, b.x} * handle), OnPage(centre + b));
    }
}
