#include "foundation/polynomial.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr double kNoCoefficient = 1e-6;

// The roots of a t^2 + b t + c, a not 0: the one with the positive square root first. The larger
// numerator is computed without cancellation and gives the other root too.
std::vector<double> QuadraticRoots(double a, double b, double c) {
    const double discriminant = b * b - 4 * a * c;
    if (!(discriminant >= 0)) return {};
    if (discriminant == 0) return {-b / (2 * a)};
    const double root = std::sqrt(discriminant);
    if (b > 0) {
        const double far = -b - root;
        return {2 * c / far, far / (2 * a)};
    }
    const double far = root - b;
    return {far / (2 * a), 2 * c / far};
}

struct Cubic {
    double c0, c1, c2, c3;

    [[nodiscard]] double At(double t) const { return ((c3 * t + c2) * t + c1) * t + c0; }

    // At t the value is nothing but rounding.
    [[nodiscard]] bool TouchesZeroAt(double t) const {
        const double size =
            ((std::abs(c3 * t) + std::abs(c2)) * std::abs(t) + std::abs(c1)) * std::abs(t) +
            std::abs(c0);
        return std::abs(At(t)) <= 8 * std::numeric_limits<double>::epsilon() * size;
    }

    // The root between two places with values of different sign.
    [[nodiscard]] double RootBetween(double low, double high) const {
        const bool low_negative = At(low) < 0;
        double middle = low + (high - low) / 2;
        while (middle > low && middle < high && At(middle) != 0) {
            ((At(middle) < 0) == low_negative ? low : high) = middle;
            middle = low + (high - low) / 2;
        }
        return middle;
    }
};

// Looks between the places where the cubic turns round: that holds its accuracy even where the
// highest coefficient is tiny. The order is the largest root, the smallest, the middle one; of a
// double root and a single one, the single one comes first.
std::vector<double> CubicRoots(const Cubic& cubic) {
    const double reach =
        1 +
        std::max({std::abs(cubic.c0), std::abs(cubic.c1), std::abs(cubic.c2)}) / std::abs(cubic.c3);
    if (!std::isfinite(reach)) return {};
    std::vector<double> turns = QuadraticRoots(3 * cubic.c3, 2 * cubic.c2, cubic.c1);
    if (turns.size() < 2) return {cubic.RootBetween(-reach, reach)};
    std::sort(turns.begin(), turns.end());
    const auto [first, second] = std::pair(turns[0], turns[1]);

    if (cubic.TouchesZeroAt(first)) return {cubic.RootBetween(second, reach), first};
    if (cubic.TouchesZeroAt(second)) return {cubic.RootBetween(-reach, first), second};
    const bool rises = cubic.c3 > 0;
    const bool first_above = (cubic.At(first) > 0) == rises;
    const bool second_below = (cubic.At(second) < 0) == rises;
    if (!first_above) return {cubic.RootBetween(second, reach)};
    if (!second_below) return {cubic.RootBetween(-reach, first)};
    return {cubic.RootBetween(second, reach), cubic.RootBetween(-reach, first),
            cubic.RootBetween(first, second)};
}

}  // namespace

int QuadraticRootsInUnitInterval(double a, double b, double c, std::vector<double>& roots) {
    std::vector<double> found;
    if (a != 0) {
        found = QuadraticRoots(a, b, c);
    } else if (b != 0) {
        found = {-c / b};
    }
    std::erase_if(found, [](double t) { return !(t >= 0 && t <= 1); });
    roots.insert(roots.end(), found.begin(), found.end());
    return static_cast<int>(found.size());
}

int PolynomialRoots(std::vector<double> coefficients, std::vector<double>& roots) {
    while (!coefficients.empty() && std::abs(coefficients.back()) <= kNoCoefficient) {
        coefficients.pop_back();
    }
    const std::vector<double>& c = coefficients;
    if (c.size() == 5) return static_cast<int>(roots.size());
    roots.clear();
    if (c.size() == 2) roots = {-c[0] / c[1]};
    if (c.size() == 3) roots = QuadraticRoots(c[2], c[1], c[0]);
    if (c.size() == 4) roots = CubicRoots({c[0], c[1], c[2], c[3]});
    return static_cast<int>(roots.size());
}
