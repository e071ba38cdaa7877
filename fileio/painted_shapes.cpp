#include "fileio/painted_shapes.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "fileio/svg/svg_outline.h"

namespace {

constexpr double kUnitsPerPoint = 96.0 / 72;
constexpr CRV_Matrix3 kToUnits{{kUnitsPerPoint, 0, 0, 0, kUnitsPerPoint, 0, 0, 0, 1}};

// Programs don't always write a place with the same digits.
bool IsSamePlace(CRV_Point a, CRV_Point b) {
    constexpr double kNear = 0.05;
    return std::abs(a.x - b.x) <= kNear && std::abs(a.y - b.y) <= kNear;
}

}  // namespace

PaintedShapes::PaintedShapes() : drawing_(std::make_unique<CRV_VexoObjectGroup>()) {}

PaintedShapes::~PaintedShapes() = default;

void PaintedShapes::MoveTo(CRV_Point to) {
    EndLine();
    pen_ = to;
}

void PaintedShapes::LineTo(CRV_Point to) {
    if (pen_) CurveTo(*pen_, to, to);
}

void PaintedShapes::CurveTo(CRV_Point handle1, CRV_Point handle2, CRV_Point to) {
    if (!pen_) return;
    line_.pieces.push_back({*pen_, handle1, handle2, to});
    pen_ = to;
}

void PaintedShapes::Close() {
    if (line_.pieces.empty()) return;
    pen_ = line_.Start();
    line_.closed = true;
    EndLine();
}

void PaintedShapes::EndLine() {
    if (line_.pieces.empty()) return;
    line_.closed |= line_.Start() == line_.End();
    lines_.push_back(std::move(line_));
    line_ = {};
}

void PaintedShapes::Paint(std::optional<ObjectColor> fill, std::optional<ObjectColor> stroke) {
    EndLine();
    pen_.reset();
    Painting painting{std::move(lines_), fill, stroke};
    lines_.clear();
    if (!fill && last_.fill && last_.TakeIn(painting)) {
        last_.stroke = stroke;
    } else if (!stroke && !last_.fill && painting.TakeIn(last_)) {
        painting.stroke = last_.stroke;
        last_ = std::move(painting);
    } else {
        AddShape();
        last_ = std::move(painting);
    }
}

std::unique_ptr<CRV_VexoObjectGroup> PaintedShapes::Finish() {
    AddShape();
    return std::move(drawing_);
}

void PaintedShapes::AddShape() {
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    // What is only filled looks closed, so it is cut closed.
    SvgOutline outline(*shape, kToUnits, !last_.stroke);
    for (const Line& line : last_.lines) {
        outline.MoveTo(line.Start());
        for (const auto& [from, handle1, handle2, to] : line.pieces) {
            if (handle1 == from && handle2 == to)
                outline.LineTo(to);
            else
                outline.CurveTo(handle1, handle2, to);
        }
        if (line.closed) outline.Close();
    }
    if (!outline.Finish()) return;
    ObjectAppearance& look = shape->appearance;
    look.fill_type = last_.fill ? FillType::Color : FillType::None;
    look.fill_color = last_.fill.value_or(look.fill_color);
    look.stroke_type = last_.stroke ? StrokeType::Color : StrokeType::None;
    look.stroke_color = last_.stroke.value_or(look.stroke_color);
    drawing_->AddChild(std::move(shape));
}

std::vector<PaintedShapes::Piece> PaintedShapes::Line::WithWayBack() const {
    std::vector<Piece> all = pieces;
    if (!IsSamePlace(End(), Start())) all.push_back({End(), End(), Start(), Start()});
    return all;
}

bool PaintedShapes::Line::IsSameAs(const Line& other) const {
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

bool PaintedShapes::Painting::TakeIn(const Painting& other) {
    if (other.lines.empty() || other.lines.size() > lines.size()) return false;
    const auto own = [&](std::size_t i) -> Line& { return lines[(next + i) % lines.size()]; };
    for (std::size_t i = 0; i < other.lines.size(); ++i)
        if (!own(i).IsSameAs(other.lines[i])) return false;
    for (std::size_t i = 0; i < other.lines.size(); ++i) own(i).closed |= other.lines[i].closed;
    next += other.lines.size();
    return true;
}
