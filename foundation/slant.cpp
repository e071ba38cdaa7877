#include "foundation/slant.h"

#include <cmath>

std::optional<CRV_Matrix3> MatrixWithoutSlant(const CRV_Matrix3& m, CRV_Point around) {
    constexpr double kHorizon = 1e-9;
    const double w = m[2] * around.x + m[5] * around.y + m[8];
    if (!(std::abs(w) > kHorizon)) return std::nullopt;
    const CRV_Point to = MatrixTransformPoint(m, around) * (1 / w);
    const double a = (m[0] - to.x * m[2]) / w, b = (m[1] - to.y * m[2]) / w;
    const double c = (m[3] - to.x * m[5]) / w, d = (m[4] - to.y * m[5]) / w;
    return CRV_Matrix3{{a, b, 0, c, d, 0, to.x - a * around.x - c * around.y,
                        to.y - b * around.x - d * around.y, 1}};
}
