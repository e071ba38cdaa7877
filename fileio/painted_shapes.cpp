#include "fileio/painted_shapes.h"

#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "fileio/object_importer.h"
#include "fileio/svg/svg_outline.h"

PaintedShapes::PaintedShapes() : drawing_(std::make_unique<CRV_VexoObjectGroup>()) {}

PaintedShapes::~PaintedShapes() = default;

void PaintedShapes::Paint(PaintedPath path, std::optional<ObjectColor> fill,
                          std::optional<ObjectColor> stroke, bool even_odd) {
    if (!fill && fill_ && path_.TakeStroke(path)) {
        stroke_ = stroke;
        return;
    }
    if (!stroke && !fill_ && path.TakeStroke(path_)) {
        stroke = stroke_;
    } else {
        AddShape();
    }
    path_ = std::move(path);
    fill_ = fill;
    stroke_ = stroke;
    even_odd_ = even_odd;
}

std::unique_ptr<CRV_VexoObjectGroup> PaintedShapes::Finish(unsigned& notes) {
    AddShape();
    notes |= notes_;
    return std::move(drawing_);
}

void PaintedShapes::AddShape() {
    constexpr double kUnitsPerPoint = 96.0 / 72;
    constexpr CRV_Matrix3 kToUnits{{kUnitsPerPoint, 0, 0, 0, kUnitsPerPoint, 0, 0, 0, 1}};
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    // What is only filled looks closed, so it is cut closed.
    SvgOutline outline(*shape, kToUnits, !stroke_);
    path_.DrawInto(outline);
    if (!outline.Finish()) return;
    if (!stroke_ && !even_odd_) notes_ |= JoinFilledStrokes(*shape);
    ObjectAppearance& look = shape->appearance;
    look.fill_type = fill_ ? FillType::Color : FillType::None;
    look.fill_color = fill_.value_or(look.fill_color);
    look.stroke_type = stroke_ ? StrokeType::Color : StrokeType::None;
    look.stroke_color = stroke_.value_or(look.stroke_color);
    drawing_->AddChild(std::move(shape));
}
