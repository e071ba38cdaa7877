#include "foundation/matrix.h"

#include <cmath>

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

void MatrixTransformPoint(const CRV_Matrix3& matrix, double& x, double& y) {
    const CRV_Point moved = MatrixTransformPoint(matrix, {x, y});
    x = moved.x;
    y = moved.y;
}

CRV_Point MatrixTransformPoint(const CRV_Matrix3& matrix, CRV_Point point) {
    return {matrix[0] * point.x + matrix[3] * point.y + matrix[6],
            matrix[1] * point.x + matrix[4] * point.y + matrix[7]};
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
