#include "fileio/painted_thing.h"

#include <utility>

#include "document/object/object.h"
#include "fileio/svg/svg_outline.h"

bool PaintedThing::IsStrokeFor(const PaintedThing& shape) const {
    return stroke && !fill && !is_dashed && shape.fill && (name.empty() || name == shape.name);
}

bool PaintedThing::Takes(PaintedThing& next) {
    if (next.IsStrokeFor(*this) && path.TakeStroke(next.path)) {
        stroke = next.stroke;
        return true;
    }
    if (IsStrokeFor(next) && !next.stroke && next.path.TakeStroke(path)) {
        next.stroke = stroke;
        *this = std::move(next);
        return true;
    }
    return false;
}

bool PaintedThing::DrawInto(CRV_VexoObject& shape, const CRV_Matrix3& to_units) const {
    shape.sub_paths.clear();
    // What is only filled looks closed, so it is cut closed.
    SvgOutline outline(shape, to_units, !stroke);
    path.DrawInto(outline);
    ObjectAppearance& look = shape.appearance;
    look.fill_type = fill ? FillType::Color : FillType::None;
    look.fill_color = fill.value_or(look.fill_color);
    look.stroke_type = stroke ? StrokeType::Color : StrokeType::None;
    look.stroke_color = stroke.value_or(look.stroke_color);
    return outline.Finish();
}
