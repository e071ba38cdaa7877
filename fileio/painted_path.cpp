#include "fileio/painted_path.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <utility>

#include "document/object/object.h"
#include "fileio/svg/svg_outline.h"

namespace {

// Programs don't always write a place with the same digits.
bool IsSamePlace(CRV_Point a, CRV_Point b) {
    constexpr double kNear = 0.05;
    return std::abs(a.x - b.x) <= kNear && std::abs(a.y - b.y) <= kNear;
}

}  // namespace

PaintedPath::PaintedPath(const CRV_VexoObject& shape) {
    for (const auto& line : shape.sub_paths) {
        MoveTo(line->nodes.front().Position());
        SubPathForEachSegment(
            *line, [this](CRV_Point, CRV_Point to) { LineTo(to); },
            [this](const CRV_CubicBezier& curve) { CurveTo(curve.p1, curve.p2, curve.p3); });
    }
}

void PaintedPath::MoveTo(CRV_Point to) {
    pen_ = to;
    draws_ = false;
}

void PaintedPath::LineTo(CRV_Point to) {
    if (pen_) CurveTo(*pen_, to, to);
}

void PaintedPath::CurveTo(CRV_Point handle1, CRV_Point handle2, CRV_Point to) {
    if (!pen_) return;
    if (!std::exchange(draws_, true)) lines_.emplace_back();
    lines_.back().pieces.push_back({*pen_, handle1, handle2, to});
    pen_ = to;
}

void PaintedPath::Close() {
    if (!draws_) return;
    lines_.back().closed = true;
    MoveTo(lines_.back().Start());
}

void PaintedPath::DrawInto(SvgOutline& outline) const {
    for (const Line& line : lines_) {
        outline.MoveTo(line.Start());
        for (const auto& [from, handle1, handle2, to] : line.pieces) {
            if (handle1 == from && handle2 == to)
                outline.LineTo(to);
            else
                outline.CurveTo(handle1, handle2, to);
        }
        if (line.closed) outline.Close();
    }
}

bool PaintedPath::TakeStroke(const PaintedPath& stroke) {
    const std::size_t count = stroke.lines_.size();
    if (count == 0 || count > lines_.size()) return false;
    const auto own = [&](std::size_t i) -> Line& {
        return lines_[(next_stroked_ + i) % lines_.size()];
    };
    for (std::size_t i = 0; i < count; ++i)
        if (!own(i).IsSameAs(stroke.lines_[i])) return false;
    for (std::size_t i = 0; i < count; ++i) own(i).closed |= stroke.lines_[i].IsClosed();
    next_stroked_ += count;
    return true;
}

std::vector<PaintedPath::Piece> PaintedPath::Line::WithWayBack() const {
    std::vector<Piece> all = pieces;
    if (!IsSamePlace(End(), Start())) all.push_back({End(), End(), Start(), Start()});
    return all;
}

bool PaintedPath::Line::IsSameAs(const Line& other) const {
    const std::vector<Piece> a = WithWayBack(), b = other.WithWayBack();
    const std::size_t count = a.size();
    if (b.size() != count) return false;
    constexpr std::size_t kMostStarts = 100;  // lines of many pieces could take for ever
    for (std::size_t first = 0; first < std::min(count, kMostStarts); ++first) {
        const auto forth = [&](std::size_t i) {
            return std::ranges::equal(a[i], b[(first + i) % count], IsSamePlace);
        };
        const auto back = [&](std::size_t i) {
            const Piece& piece = b[(first + count - i) % count];
            return std::equal(a[i].begin(), a[i].end(), piece.rbegin(), IsSamePlace);
        };
        const auto all = std::views::iota(std::size_t{0}, count);
        if (std::ranges::all_of(all, forth) || std::ranges::all_of(all, back)) return true;
    }
    return false;
}
