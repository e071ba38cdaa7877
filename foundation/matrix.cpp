#include "foundation/matrix.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "foundation/number_text.h"

namespace {

constexpr double kRadiansPerDegree = 0.017453292519943295;
constexpr double kSingular = 0.01;

}  // namespace

CRV_Matrix3& MatrixIdentity(CRV_Matrix3& matrix) {
    matrix = CRV_Matrix3{};
    return matrix;
}

void MatrixCopy(CRV_Matrix3& destination, const CRV_Matrix3& source) {
    destination = source;
}

void MatrixMultiplyInto(CRV_Matrix3& result, const CRV_Matrix3& first, const CRV_Matrix3& second) {
    CRV_Matrix3 product;
    for (std::size_t row = 0; row < 9; row += 3) {
        for (std::size_t column = 0; column < 3; ++column) {
            product[row + column] = first[row] * second[column] +
                                    first[row + 1] * second[column + 3] +
                                    first[row + 2] * second[column + 6];
        }
    }
    result = product;
}

CRV_Matrix3 MatrixMultiply3x3(const CRV_Matrix3& first, const CRV_Matrix3& second) {
    CRV_Matrix3 product;
    MatrixMultiplyInto(product, first, second);
    return product;
}

void MatrixConcat(CRV_Matrix3& matrix, const CRV_Matrix3& next) {
    MatrixMultiplyInto(matrix, matrix, next);
}

void MatrixTranslate(CRV_Matrix3& matrix, double tx, double ty) {
    MatrixConcat(matrix, {{1, 0, 0, 0, 1, 0, tx, ty, 1}});
}

void MatrixScale(CRV_Matrix3& matrix, double sx, double sy) {
    MatrixConcat(matrix, {{sx, 0, 0, 0, sy, 0, 0, 0, 1}});
}

void MatrixRotateDegrees(CRV_Matrix3& matrix, double degrees) {
    const double c = std::cos(degrees * kRadiansPerDegree);
    const double s = std::sin(degrees * kRadiansPerDegree);
    MatrixConcat(matrix, {{c, -s, 0, s, c, 0, 0, 0, 1}});
}

CRV_Matrix3 RotationAbout(CRV_Point centre, double rotate_degrees, double skew_degrees) {
    const double a = std::fmod(rotate_degrees, 360) * std::numbers::pi / 180;
    const double b = std::fmod(skew_degrees, 360) * std::numbers::pi / 180;
    const CRV_Point origin = centre * InternalUnitsPerInch;
    CRV_Matrix3 matrix;
    MatrixTranslate(matrix, -origin.x, -origin.y);
    MatrixConcat(matrix, {{std::cos(a), -std::sin(b), 0, std::sin(a), std::cos(b), 0, 0, 0, 1}});
    MatrixTranslate(matrix, origin.x, origin.y);
    return matrix;
}

void MatrixTransformPoint(const CRV_Matrix3& matrix, double& x, double& y) {
    const CRV_Point moved = MatrixTransformPoint(matrix, {x, y});
    x = moved.x;
    y = moved.y;
}

CRV_Point MatrixTransformPoint(const CRV_Matrix3& matrix, CRV_Point point) {
    return {matrix[0] * point.x + matrix[3] * point.y + matrix[6],
            matrix[1] * point.x + matrix[4] * point.y + matrix[7]};
}

bool IsIdentityMatrix(const CRV_Matrix3& matrix) {
    return matrix == CRV_Matrix3{};
}

double MatrixEnlargement(const CRV_Matrix3& matrix) {
    constexpr double kNone = 1e-9;
    const double factor = std::sqrt(std::abs(matrix[0] * matrix[4] - matrix[1] * matrix[3]));
    return std::abs(factor - 1) < kNone ? 1 : factor;
}

CRV_Matrix3 MatrixInverse(const CRV_Matrix3& m) {
    const double area = m[0] * m[4] - m[1] * m[3];
    if (!(std::abs(area) > 1e-12)) return {};
    const double a = m[4] / area, b = -m[1] / area, c = -m[3] / area, d = m[0] / area;
    return {{a, b, 0, c, d, 0, -m[6] * a - m[7] * c, -m[6] * b - m[7] * d, 1}};
}

bool MatrixInvert(CRV_Matrix3& matrix) {
    const auto& m = matrix.m;
    const double det = m[0] * (m[4] * m[8] - m[5] * m[7]) - m[1] * (m[3] * m[8] - m[5] * m[6]) +
                       m[2] * (m[3] * m[7] - m[4] * m[6]);
    if (!(std::abs(det) >= kSingular)) return false;

    matrix = {{(m[4] * m[8] - m[5] * m[7]) / det, (m[2] * m[7] - m[1] * m[8]) / det,
               (m[1] * m[5] - m[2] * m[4]) / det, (m[5] * m[6] - m[3] * m[8]) / det,
               (m[0] * m[8] - m[2] * m[6]) / det, (m[2] * m[3] - m[0] * m[5]) / det,
               (m[3] * m[7] - m[4] * m[6]) / det, (m[1] * m[6] - m[0] * m[7]) / det,
               (m[0] * m[4] - m[1] * m[3]) / det}};
    return true;
}

CRV_Matrix3 MatrixAsStored(const CRV_Matrix3& matrix) {
    CRV_Matrix3 stored;
    std::ranges::transform(matrix.m, stored.m.begin(), AsStored);
    return stored;
}
