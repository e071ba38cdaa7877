#include "fileio/svg/svg_window.h"

#include <algorithm>

void SvgWindow::Add(const PaintedPath& path, const SvgStyle& style, SvgBudget& budget) {
    if (kind != Kind::Clip) return AddToMask(path, style, budget);
    area_.Add(path);
    even_odd_ |= style.clip_even_odd;
}

void SvgWindow::AddToMask(const PaintedPath& path, const SvgStyle& style, SvgBudget& budget) {
    constexpr ObjectColor kWhite = 0xFFFFFF, kBlack = 0;
    std::optional<ObjectColor> fill = style.Fill(), stroke = style.Stroke();
    for (std::optional<ObjectColor>* const color : {&fill, &stroke}) {
        if (*color && kind == Kind::MaskByAlpha) *color = kWhite;
        is_known = is_known && (!*color || *color == kWhite || *color == kBlack);
    }
    if (!is_known) return;
    // What hides a part of the area is a hole, or a line on it. What is white there can't be seen.
    const bool hides = fill == kBlack || stroke == kBlack;
    const std::optional<Overlap> overlap = CompareWithArea(path, budget);
    if (!overlap && hides) is_known = false;
    const bool is_inside = overlap == Overlap::Whole;
    if (fill == kBlack && !is_inside) {
        is_known = is_known && area_.IsEmpty() && lines_.IsEmpty();
    } else if (stroke == kBlack && fill != kBlack &&
               (is_inside || (!fill && overlap == Overlap::Partly))) {
        gaps_.Add(path);
    } else if (fill == kBlack || (fill && !is_inside)) {
        area_.Add(path);
        parts_.emplace_back(path);
        even_odd_ |= style.even_odd;
    } else if (!fill && stroke == kWhite) {
        lines_.Add(path);
    }
}

// None for one that would take too long.
std::optional<SvgWindow::Overlap> SvgWindow::CompareWithArea(const PaintedPath& path,
                                                             SvgBudget& budget) {
    constexpr std::size_t kMostSteps = 10'000'000;
    if (steps_ > kMostSteps) return {};
    const std::size_t steps_before = steps_;
    const std::vector<CRV_Point> points = path.Points();
    std::size_t inside = 0;
    for (const CRV_Point point : points) {
        const auto holds = [&](const PaintedArea& part) { return part.Holds(point, steps_); };
        inside += static_cast<std::size_t>(std::ranges::count_if(parts_, holds) % 2);
        if (steps_ > kMostSteps) break;
    }
    budget.Spend(steps_ - steps_before);
    if (steps_ > kMostSteps) return {};
    return inside == 0 ? Overlap::None : inside < points.size() ? Overlap::Partly : Overlap::Whole;
}

bool SvgWindow::IsFrameFor(const SvgWindow& other, SvgBudget& budget) const {
    if (!area_.Surrounds(other.box_)) return false;
    if (area_.IsRectangle()) return true;
    budget.Spend(other.points_);
    return area_.Covers(other.area_, other.box_);
}

void SvgWindow::Measure() {
    PaintedPath all = area_;
    all.Add(lines_);
    box_ = all.Bounds();
    points_ = all.Points().size();
    parts_.clear();
    // What seems to hide all has a filter.
    is_known = is_known && points_ > 0;
}
