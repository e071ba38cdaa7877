#include "fileio/painted_thing.h"

#include <utility>

#include "document/object/object.h"
#include "fileio/drawn_outline.h"
#include "fileio/scan_codes.h"

void PaintedThing::AddStroke(ObjectColor color, const PaintedDashes& stroke_dashes) {
    dashes = stroke && dashes != stroke_dashes ? PaintedDashes() : stroke_dashes;
    stroke = color;
}

bool PaintedThing::ShowsThrough(const PaintedPath& clip, const CRV_Bounds& box, bool by_even_odd) {
    // A rectangle is mostly the edge of the page, which other things go beyond.
    if (!fill || stroke || (clip.IsRectangle() && !is_faded) || !path.Covers(clip, box))
        return false;
    path = clip;
    even_odd = by_even_odd;
    is_seen_through = true;
    return true;
}

bool PaintedThing::FillsCode() {
    if (!stroke || is_special || !dashes.Lengths().empty()) return false;
    std::optional<PaintedPath> boxes = FillScanCode(path, stroke_width);
    if (!boxes) return false;
    path = std::move(*boxes);
    fill = std::exchange(stroke, std::nullopt);
    even_odd = false;
    hides_strokes = true;
    return true;
}

bool PaintedThing::IsStrokeFor(const PaintedThing& shape) const {
    return stroke && !fill && !is_special && shape.fill && (name.empty() || name == shape.name);
}

// Some programs draw a border wholly within a shape. The knife would cut off a strip that is half
// as narrow.
bool PaintedThing::IsBorderInside(const PaintedThing& shape) const {
    constexpr double kMostOfInch = 1 / 25.4;
    const double half = stroke_width / 2;
    return IsStrokeFor(shape) && name.empty() && !shape.stroke && half > 0 &&
           half < kMostOfInch * inch && shape.path.IsAround(path, half);
}

bool PaintedThing::Takes(PaintedThing& next) {
    if (next.IsStrokeFor(*this) && path.TakeStroke(next.path)) {
        AddStroke(*next.stroke, next.dashes);
        return true;
    }
    if (next.IsBorderInside(*this)) {
        stroke = next.stroke;
        return true;
    }
    if (IsStrokeFor(next) && !next.stroke && next.path.TakeStroke(path)) {
        next.AddStroke(*stroke, dashes);
        *this = std::move(next);
        return true;
    }
    // A shadow, or a gloss.
    const bool are_layers = has_own_name && next.has_own_name && name != next.name;
    if (knows_layers && !are_layers && fill && next.fill && !is_special && !next.is_special &&
        path.HasSameLines(next.path)) {
        if (!next.is_clear) {
            fill = next.fill;
            hides_strokes = next.hides_strokes;
        }
        if (next.stroke) {
            stroke = next.stroke;
            hides_strokes = hides_strokes && next.stroke == next.fill;
        }
        even_odd |= next.even_odd;
        return true;
    }
    return false;
}

bool PaintedThing::DrawInto(CRV_VexoObject& shape, const CRV_Matrix3& to_units) const {
    shape.sub_paths.clear();
    shape.PathReset();
    // What is only filled looks closed, so it is cut closed.
    DrawnOutline outline(shape, to_units, !stroke);
    path.DrawInto(outline);
    ColorShape(shape);
    const double enlargement = MatrixEnlargement(to_units);
    if (const auto* const style =
            dashes.EnlargedBy(enlargement).ShareStyle(stroke_width * enlargement))
        shape.SetDashPattern(style);
    return outline.Finish();
}

void PaintedThing::ColorShape(CRV_VexoObject& shape) const {
    ObjectAppearance& look = shape.appearance;
    look.fill_type = fill ? FillType::Color : FillType::None;
    look.fill_color = fill.value_or(look.fill_color);
    look.stroke_type = stroke ? StrokeType::Color : StrokeType::None;
    look.stroke_color = stroke.value_or(look.stroke_color);
}

bool PaintedThing::IsOneArea() const {
    return fill && !even_odd && (!stroke || (stroke == fill && hides_strokes));
}
