#include "foundation/matrix.h"

#include <gtest/gtest.h>

namespace {

void ExpectMapsTo(const CRV_Matrix3& matrix, CRV_Point from, CRV_Point to) {
    const CRV_Point moved = MatrixTransformPoint(matrix, from);
    EXPECT_NEAR(moved.x, to.x, 1e-9);
    EXPECT_NEAR(moved.y, to.y, 1e-9);
}

TEST(Matrix, NewStepsActAfterTheOldOnes) {
    CRV_Matrix3 matrix;
    MatrixTranslate(matrix, 5, 0);
    MatrixScale(matrix, 2, 2);
    ExpectMapsTo(matrix, {1, 0}, {12, 0});

    CRV_Matrix3 turn;
    MatrixRotateDegrees(turn, 90);
    ExpectMapsTo(turn, {1, 0}, {0, -1});

    MatrixConcat(matrix, turn);
    ExpectMapsTo(matrix, {1, 0}, {0, -12});

    MatrixConcat(turn, turn);
    ExpectMapsTo(turn, {1, 2}, {-1, -2});
}

TEST(Matrix, InverseUndoesTheMatrix) {
    CRV_Matrix3 matrix;
    MatrixScale(matrix, 3, 0.5);
    MatrixRotateDegrees(matrix, 33);
    MatrixTranslate(matrix, -7, 11);
    CRV_Matrix3 inverse = matrix;
    ASSERT_TRUE(MatrixInvert(inverse));
    for (const CRV_Point point : {CRV_Point{0, 0}, CRV_Point{10, -4}, CRV_Point{-3, 100}}) {
        ExpectMapsTo(inverse, MatrixTransformPoint(matrix, point), point);
    }
}

TEST(Matrix, RefusesToInvertWhatIsNearlyFlat) {
    CRV_Matrix3 small;
    MatrixScale(small, 0.1001, 0.1001);
    EXPECT_TRUE(MatrixInvert(small));

    CRV_Matrix3 flat;
    MatrixScale(flat, 0.09, 0.09);
    const CRV_Matrix3 before = flat;
    EXPECT_FALSE(MatrixInvert(flat));
    EXPECT_EQ(flat, before);
    ExpectMapsTo(MatrixMultiply3x3(flat, MatrixInverse(flat)), {5, 7}, {5, 7});
}

}  // namespace
