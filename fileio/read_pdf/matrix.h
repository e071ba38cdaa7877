#pragma once

#include <cmath>

struct Point {
    double x, y;
    friend bool operator==(const Point&, const Point&) = default;
};

struct Matrix {
    double a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;

    [[nodiscard]] Point Map(double x, double y) const {
        return {x * a + y * c + e, x * b + y * d + f};
    }
    // Of lengths, the same in all directions.
    [[nodiscard]] double Enlargement() const { return std::sqrt(std::abs(a * d - b * c)); }
};

// `first` acts on a point before `second`.
inline Matrix Multiply(const Matrix& first, const Matrix& second) {
    return {first.a * second.a + first.b * second.c,
            first.a * second.b + first.b * second.d,
            first.c * second.a + first.d * second.c,
            first.c * second.b + first.d * second.d,
            first.e * second.a + first.f * second.c + second.e,
            first.e * second.b + first.f * second.d + second.f};
}
