/*
 * Finds the turn that a picture needs, from a number or from the matrix that places it, and makes
 * a matrix of a turn. Elements 0 and 3 of a matrix say how the old x and y go into the new x, 1
 * and 4 how they go into the new y.
 */
#include "raster/image_turn.h"

#include <array>
#include <cmath>
#include <utility>

ImageTurn ImageTurnFromNumber(int orientation) {
    static constexpr std::array<ImageTurn, 8> kTurns{{{false, false, false},
                                                      {false, true, false},
                                                      {false, true, true},
                                                      {false, false, true},
                                                      {true, false, false},
                                                      {true, true, false},
                                                      {true, true, true},
                                                      {true, false, true}}};
    // 6, for one, swaps the sides and mirrors x: a quarter turn clockwise.
    const bool known = orientation >= 1 && orientation <= std::ssize(kTurns);
    return known ? kTurns[static_cast<std::size_t>(orientation - 1)] : ImageTurn{};
}

ImageTurn ImageTurnNearest(const CRV_Matrix3& placement) {
    const CRV_Matrix3& m = placement;
    // Compares how much x and y go into each other with how much they go into themselves; a tie
    // swaps nothing.
    const bool swaps = std::abs(m[1]) + std::abs(m[3]) > std::abs(m[0]) + std::abs(m[4]);
    return {swaps, m[swaps ? 3 : 0] < 0, m[swaps ? 1 : 4] < 0};
}

CRV_Matrix3 ImageTurnMatrix(const ImageTurn& turn, double width, double height) {
    CRV_Matrix3 matrix;
    if (turn.swaps_sides) {
        matrix = {{0, 1, 0, 1, 0, 0, 0, 0, 1}};
        // The mirrors come after the swap and so need the new sides.
        std::swap(width, height);
    }
    if (turn.mirrors_x) MatrixConcat(matrix, {{-1, 0, 0, 0, 1, 0, width, 0, 1}});
    if (turn.mirrors_y) MatrixConcat(matrix, {{1, 0, 0, 0, -1, 0, 0, height, 1}});
    return matrix;
}
