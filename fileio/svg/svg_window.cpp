#include "fileio/svg/svg_window.h"

#include <algorithm>

void SvgWindow::Add(const PaintedPath& path, const SvgStyle& style) {
    if (kind != Kind::Clip) return AddToMask(path, style);
    area_.Add(path);
    even_odd_ |= style.clip_even_odd;
}

void SvgWindow::AddToMask(const PaintedPath& path, const SvgStyle& style) {
    constexpr ObjectColor kWhite = 0xFFFFFF, kBlack = 0;
    std::optional<ObjectColor> fill = style.Fill(), stroke = style.Stroke();
    for (std::optional<ObjectColor>* const color : {&fill, &stroke}) {
        if (*color && kind == Kind::MaskByAlpha) *color = kWhite;
        is_known = is_known && (!*color || *color == kWhite || *color == kBlack);
    }
    if (!is_known) return;
    // What hides a part of the area is a hole, or a line on it. What is white there can't be seen.
    const bool hides = fill == kBlack || stroke == kBlack;
    bool is_inside = false, is_partly_inside = false;
    constexpr std::size_t kMostWork = 10'000'000;
    const std::vector<CRV_Point> points = path.Points();
    work_ += points.size() * points_;
    if (work_ <= kMostWork) {
        const auto is_on_area = [&](CRV_Point point) { return area_.Holds(point); };
        is_inside = std::ranges::all_of(points, is_on_area);
        is_partly_inside = std::ranges::any_of(points, is_on_area);
    } else if (hides) {
        is_known = false;
    }
    if (fill == kBlack && !is_inside) {
        is_known = is_known && area_.IsEmpty() && lines_.IsEmpty();
    } else if (stroke == kBlack && fill != kBlack && (fill ? is_inside : is_partly_inside)) {
        gaps_.Add(path);
    } else if (fill == kBlack || (fill && !is_inside)) {
        area_.Add(path);
        points_ += points.size();
        even_odd_ |= style.even_odd;
    } else if (!fill && stroke == kWhite) {
        lines_.Add(path);
    }
}

void SvgWindow::Measure() {
    PaintedPath all = area_;
    all.Add(lines_);
    box_ = all.Bounds();
    points_ = all.Points().size();
}
