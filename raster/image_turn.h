#pragma once

#include "foundation/matrix.h"

// What brings a picture upright: a camera stores the pixels as it was held. The rows become columns
// first, if at all; then the picture is mirrored.
struct ImageTurn {
    bool swaps_sides = false;
    bool mirrors_x = false;
    bool mirrors_y = false;

    friend bool operator==(const ImageTurn&, const ImageTurn&) = default;
};

// By the number from 1 to 8 that picture files have for it; others turn nothing.
[[nodiscard]] ImageTurn ImageTurnFromNumber(int orientation);
// The one that comes nearest to how a matrix places a picture.
[[nodiscard]] ImageTurn ImageTurnNearest(const CRV_Matrix3& placement);

// Where the turn puts the points of a picture of this size. It stays in the same corner.
[[nodiscard]] CRV_Matrix3 ImageTurnMatrix(const ImageTurn& turn, double width, double height);
