#pragma once

#include <array>
#include <cstddef>

#include "foundation/point.h"

// How an object is moved, scaled, turned and skewed: nine numbers row by row. Points are rows that
// stand left of the matrix: (x, y) goes to (m0 x + m3 y + m6, m1 x + m4 y + m7).
struct CRV_Matrix3 {
    std::array<double, 9> m{1, 0, 0, 0, 1, 0, 0, 0, 1};

    double& operator[](std::size_t i) { return m[i]; }
    double operator[](std::size_t i) const { return m[i]; }
    friend bool operator==(const CRV_Matrix3&, const CRV_Matrix3&) = default;
};

CRV_Matrix3& MatrixIdentity(CRV_Matrix3& matrix);
void MatrixCopy(CRV_Matrix3& destination, const CRV_Matrix3& source);

// result = first x second: `first` acts on a point before `second`. The operands may be the result.
void MatrixMultiplyInto(CRV_Matrix3& result, const CRV_Matrix3& first, const CRV_Matrix3& second);
[[nodiscard]] CRV_Matrix3 MatrixMultiply3x3(const CRV_Matrix3& first, const CRV_Matrix3& second);

// These add a step that acts after what the matrix already does.
void MatrixConcat(CRV_Matrix3& matrix, const CRV_Matrix3& next);
void MatrixTranslate(CRV_Matrix3& matrix, double tx, double ty);
void MatrixScale(CRV_Matrix3& matrix, double sx, double sy);
// A positive angle turns the x axis towards negative y.
void MatrixRotateDegrees(CRV_Matrix3& matrix, double degrees);

// Equal angles turn about the centre (inches), a second angle of 0 skews. A positive angle turns
// the x axis upwards.
[[nodiscard]] CRV_Matrix3 RotationAbout(CRV_Point centre, double rotate_degrees,
                                        double skew_degrees);

void MatrixTransformPoint(const CRV_Matrix3& matrix, double& x, double& y);
[[nodiscard]] CRV_Point MatrixTransformPoint(const CRV_Matrix3& matrix, CRV_Point point);

[[nodiscard]] bool IsIdentityMatrix(const CRV_Matrix3& matrix);
// How much larger it makes things, the root of how their areas grow.
[[nodiscard]] double MatrixEnlargement(const CRV_Matrix3& matrix);

// Undoes the matrix; the identity for one that flattens everything.
[[nodiscard]] CRV_Matrix3 MatrixInverse(const CRV_Matrix3& matrix);
// With the digits that files keep.
[[nodiscard]] CRV_Matrix3 MatrixAsStored(const CRV_Matrix3& matrix);
// Refuses what MatrixInverse still undoes, such as a scale below a tenth: false, and the matrix as
// it was, when its determinant is below 0.01.
[[nodiscard]] bool MatrixInvert(CRV_Matrix3& matrix);
