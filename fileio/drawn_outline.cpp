#include "fileio/drawn_outline.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "document/outline/path_editing.h"
#include "foundation/number_text.h"

bool DrawnOutline::Place(CRV_Point point, CRV_Point& on_mat) const {
    on_mat = MatrixTransformPoint(matrix_, point);
    return std::abs(on_mat.x) <= kLargestStoredNumber && std::abs(on_mat.y) <= kLargestStoredNumber;
}

void DrawnOutline::MoveTo(CRV_Point point) {
    EndLine();
    pen_ = start_ = point;
}

// Only what is drawn makes a line: many files move more than once.
bool DrawnOutline::StartLine() {
    CRV_Point at;
    if (started_) return true;
    if (!Place(pen_, at)) return false;
    ObjectMoveTo(object_, at.x, at.y);
    return started_ = true;
}

void DrawnOutline::LineTo(CRV_Point point) {
    CRV_Point at;
    if (!Place(point, at) || !StartLine()) return;
    object_.PathLineTo(at.x, at.y);
    pen_ = point;
}

void DrawnOutline::CurveTo(CRV_Point control1, CRV_Point control2, CRV_Point point) {
    CRV_Point at1, at2, at;
    if (!Place(control1, at1) || !Place(control2, at2) || !Place(point, at) || !StartLine()) return;
    object_.PathCurveTo(at1.x, at1.y, at2.x, at2.y, at.x, at.y);
    pen_ = point;
}

void DrawnOutline::QuadTo(CRV_Point control, CRV_Point point) {
    constexpr double kShare = 2.0 / 3;
    CurveTo(pen_ + (control - pen_) * kShare, point + (control - point) * kShare, point);
}

void DrawnOutline::ArcTo(const Arc& arc, CRV_Point point) {
    double rx = std::abs(arc.rx), ry = std::abs(arc.ry);
    if (point == pen_) return;
    if (rx == 0 || ry == 0) return LineTo(point);
    const double turn = arc.angle * std::numbers::pi / 180;
    const double c = std::cos(turn), s = std::sin(turn);
    // In a frame where the ellipse is a circle of radius 1.
    const auto to_circle = [&](CRV_Point p) {
        return CRV_Point{(c * p.x + s * p.y) / rx, (c * p.y - s * p.x) / ry};
    };
    // Radii that don't reach are enlarged until they do.
    const CRV_Point half = to_circle((point - pen_) * 0.5);
    const double reach = std::hypot(half.x, half.y);
    if (reach > 1) {
        rx *= reach;
        ry *= reach;
    }
    const CRV_Point from = to_circle(pen_), to = to_circle(point);
    const CRV_Point way = to - from;
    const double distance = way.x * way.x + way.y * way.y;
    if (!(distance > 0)) return LineTo(point);
    double beside = std::sqrt(std::max(0.0, 1 / distance - 0.25));
    if (arc.large == arc.sweep) beside = -beside;
    const CRV_Point centre{(from.x + to.x) / 2 - beside * way.y,
                           (from.y + to.y) / 2 + beside * way.x};
    const double start = std::atan2(from.y - centre.y, from.x - centre.x);
    double sweep = std::atan2(to.y - centre.y, to.x - centre.x) - start;
    if (arc.sweep && sweep < 0) sweep += 2 * std::numbers::pi;
    if (!arc.sweep && sweep > 0) sweep -= 2 * std::numbers::pi;
    if (!std::isfinite(sweep)) return LineTo(point);

    const auto from_circle = [&](CRV_Point p) {
        return CRV_Point{c * rx * p.x - s * ry * p.y, s * rx * p.x + c * ry * p.y};
    };
    constexpr double kQuarter = std::numbers::pi / 2 + 0.001;
    const int pieces = std::max(1, static_cast<int>(std::ceil(std::abs(sweep) / kQuarter)));
    const double step = sweep / pieces;
    const double handle = 4.0 / 3 * std::tan(step / 4);
    for (int i = 0; i < pieces; ++i) {
        const double a = start + i * step, b = a + step;
        const CRV_Point first{centre.x + std::cos(a) - handle * std::sin(a),
                              centre.y + std::sin(a) + handle * std::cos(a)};
        const CRV_Point last{centre.x + std::cos(b), centre.y + std::sin(b)};
        const CRV_Point second{last.x + handle * std::sin(b), last.y - handle * std::cos(b)};
        CurveTo(from_circle(first), from_circle(second),
                i + 1 == pieces ? point : from_circle(last));
    }
}

void DrawnOutline::Close() {
    if (started_ && pen_ != start_) LineTo(start_);
    EndLine();
    pen_ = start_;
}

void DrawnOutline::EndLine() {
    if (!started_) return;
    if (close_lines_ && pen_ != start_) LineTo(start_);
    started_ = false;
}

bool DrawnOutline::Finish() {
    EndLine();
    const auto is_point = [](const std::unique_ptr<CRV_VexoSubPath>& line) {
        const CRV_Point first = line->nodes.front().Position();
        return std::ranges::all_of(
            line->nodes, [&](const CRV_VexoPathNode& node) { return node.Position() == first; });
    };
    std::erase_if(object_.sub_paths, is_point);
    for (const auto& line : object_.sub_paths) SubPathUpdateClosed(*line);
    object_.pen = {};
    return !object_.sub_paths.empty();
}
