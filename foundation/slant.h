#pragma once

#include <optional>

#include "foundation/matrix.h"

// What a matrix that shows things at a slant does close around the point, for what can't be seen at
// a slant: a point (x, y) that the matrix sends to ((m0 x + m3 y + m6) / w, (m1 x + m4 y + m7) / w)
// with w = m2 x + m5 y + m8. None where w is 0.
[[nodiscard]] std::optional<CRV_Matrix3> MatrixWithoutSlant(const CRV_Matrix3& matrix,
                                                            CRV_Point around);
