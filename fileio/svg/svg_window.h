#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "fileio/painted_area.h"
#include "fileio/painted_path.h"
#include "fileio/svg/svg_budget.h"
#include "fileio/svg/svg_style.h"

// What shows through a clip or a mask, in the units of the mat.
class SvgWindow {
public:
    enum class Kind { Clip, Mask, MaskByAlpha };

    // Its next shape. What is white in a mask shows, and what is black hides what lies below it.
    void Add(const PaintedPath& path, const SvgStyle& style, SvgBudget& budget);
    // After the last one.
    void Measure();

    Kind kind = Kind::Clip;
    bool is_known = true;        // otherwise parts of it are grey, or no shapes
    std::string_view name = {};  // of its last shape, which is often stroked, too

    [[nodiscard]] const PaintedPath& Area() const { return area_; }
    [[nodiscard]] bool IsEvenOdd() const { return even_odd_; }
    // Strokes that aren't around the area, and those that hide a part of it.
    [[nodiscard]] const PaintedPath& Lines() const { return lines_; }
    [[nodiscard]] const PaintedPath& Gaps() const { return gaps_; }
    [[nodiscard]] const CRV_Bounds& Box() const { return box_; }
    [[nodiscard]] std::size_t CountPoints() const { return points_; }
    // Whether it lies in this one, which has only four edges around it.
    [[nodiscard]] bool IsFrameFor(const SvgWindow& other, SvgBudget& budget) const;

private:
    enum class Overlap { None, Partly, Whole };

    void AddToMask(const PaintedPath& path, const SvgStyle& style, SvgBudget& budget);
    [[nodiscard]] std::optional<Overlap> CompareWithArea(const PaintedPath& path,
                                                         SvgBudget& budget);

    PaintedPath area_, lines_, gaps_;
    std::vector<PaintedArea> parts_;  // of the area, while a mask is read
    bool even_odd_ = false;
    CRV_Bounds box_;
    std::size_t points_ = 0;  // of the area and the lines
    std::size_t steps_ = 0;   // that the mask took so far
};
