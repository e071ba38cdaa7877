#pragma once

#include <array>
#include <cstddef>
#include <span>

class CRV_VexoObject;
struct CRV_VexoLineStyle;

// The dashes and gaps of a line by turns, as a drawing tells them; none for a whole line. Every
// line begins with the first dash here, also where the drawing has it begin farther on.
class PaintedDashes {
public:
    // False where there is no room for more: line styles only keep the first ones.
    bool Add(double length) {
        if (count_ == lengths_.size()) return false;
        lengths_[count_++] = length;
        return true;
    }
    [[nodiscard]] std::span<const double> Lengths() const {
        return std::span(lengths_).first(count_);
    }
    [[nodiscard]] PaintedDashes EnlargedBy(double factor) const {
        PaintedDashes enlarged;
        for (const double length : Lengths()) enlarged.Add(length * factor);
        return enlarged;
    }
    friend bool operator==(const PaintedDashes&, const PaintedDashes&) = default;

    // Their style in the library; none for a line without gaps. They and the line's width are in
    // internal units.
    [[nodiscard]] const CRV_VexoLineStyle* ShareStyle(double line_width) const;

private:
    std::array<double, 8> lengths_{};
    std::size_t count_ = 0;
};

// False as well where the first dash is longer than each of the shape's lines.
[[nodiscard]] bool IsCutInDashes(const CRV_VexoObject& shape);
