#pragma once

#include <cstdint>

// Objects keep their outlines in 1/96 inch; positions and sizes are asked and given in inches.
inline constexpr double InternalUnitsPerInch = 96.0;

// A place on the mat, or a direction from one place to another.
struct CRV_Point {
    double x = 0;
    double y = 0;

    friend bool operator==(const CRV_Point&, const CRV_Point&) = default;
    friend CRV_Point operator+(CRV_Point a, CRV_Point b) { return {a.x + b.x, a.y + b.y}; }
    friend CRV_Point operator-(CRV_Point a, CRV_Point b) { return {a.x - b.x, a.y - b.y}; }
    friend CRV_Point operator*(CRV_Point a, double factor) { return {a.x * factor, a.y * factor}; }
};

// A pixel, or any place that counts in whole steps.
struct CRV_IntPoint {
    std::int32_t x = 0;
    std::int32_t y = 0;

    friend bool operator==(const CRV_IntPoint&, const CRV_IntPoint&) = default;
};

// The upright rectangle around something drawn.
struct CRV_Bounds {
    double min_x = 0;
    double min_y = 0;
    double max_x = 0;
    double max_y = 0;

    [[nodiscard]] double Width() const { return max_x - min_x; }
    [[nodiscard]] double Height() const { return max_y - min_y; }
    friend bool operator==(const CRV_Bounds&, const CRV_Bounds&) = default;
};

// A rectangle of pixels; right and bottom lie just outside. Takes any other record with the same
// four edges.
struct CRV_IntRect {
    std::int32_t left = 0;
    std::int32_t top = 0;
    std::int32_t right = 0;
    std::int32_t bottom = 0;

    CRV_IntRect() = default;
    CRV_IntRect(std::int32_t l, std::int32_t t, std::int32_t r, std::int32_t b)
        : left(l), top(t), right(r), bottom(b) {}

    template <class Rect>
    requires requires(const Rect& r) { r.left + r.top + r.right + r.bottom; }
    CRV_IntRect(const Rect& r)
        : left(static_cast<std::int32_t>(r.left)),
          top(static_cast<std::int32_t>(r.top)),
          right(static_cast<std::int32_t>(r.right)),
          bottom(static_cast<std::int32_t>(r.bottom)) {}

    [[nodiscard]] std::int32_t Width() const { return right - left; }
    [[nodiscard]] std::int32_t Height() const { return bottom - top; }
    friend bool operator==(const CRV_IntRect&, const CRV_IntRect&) = default;
};
