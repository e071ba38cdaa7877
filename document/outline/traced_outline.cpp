#include "document/outline/traced_outline.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "document/object/group.h"
#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"

std::unique_ptr<CRV_VexoObject> ShapeFromTrace(const std::vector<TracedCurve>& curves) {
    if (curves.empty()) return nullptr;
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    shape->PathReset();
    for (const TracedCurve& curve : curves) {
        const CRV_Point start = curve.Start();
        ObjectMoveTo(*shape, start.x, start.y);
        for (const TracedCurve::Piece& piece : curve.pieces) {
            if (piece.corner) {
                shape->PathLineTo(piece.c1.x, piece.c1.y);
                shape->PathLineTo(piece.end.x, piece.end.y);
            } else {
                shape->PathCurveTo(piece.c0.x, piece.c0.y, piece.c1.x, piece.c1.y, piece.end.x,
                                   piece.end.y);
            }
        }
    }
    ObjectFinishPaths(*shape);
    return shape;
}

namespace {

double AreaOf(const CRV_VexoSubPath& line) {
    constexpr double kCurveStep = 0.5, kScale = 100;  // no point is too close to the next
    return std::abs(PolygonArea(SubPathFlatten(line, kCurveStep, kScale))) / (kScale * kScale);
}

double LengthOf(const SubPathList& lines) {
    double longest = 0;
    for (const auto& line : lines) {
        const CRV_Bounds box = SubPathGetBounds(*line);
        longest = std::max({longest, box.Width(), box.Height()});
    }
    return longest;
}

}  // namespace

void RemoveSpecks(CRV_VexoObject& outlines, double enlarged) {
    constexpr double kLarge = 150;  // millimetres
    const double millimetre = InternalUnitsPerInch / 25.4 / enlarged;
    for (CRV_VexoObject* const member : outlines.children) RemoveSpecks(*member, enlarged);
    SubPathList& lines = outlines.sub_paths;
    const double length = LengthOf(lines) / millimetre;
    const double least_area = std::min(1.0, length / kLarge) * millimetre * millimetre;
    const auto is_speck = [=](const auto& line) { return AreaOf(*line) < least_area; };
    if (std::ranges::all_of(lines, is_speck) || std::erase_if(lines, is_speck) == 0) return;
    outlines.pen = {};
    outlines.UpdateGeometry();
}

std::unique_ptr<CRV_VexoObject> GroupFromTrace(const CRV_TraceBitmapColor& trace) {
    if (trace.layers.empty()) return nullptr;
    auto group = std::make_unique<CRV_VexoObjectGroup>();
    for (const TraceColorLayer& layer : std::views::reverse(trace.layers)) {
        std::unique_ptr<CRV_VexoObject> shape = ShapeFromTrace(layer.curves);
        const ObjectColor color = layer.color.red | layer.color.green << 8 | layer.color.blue << 16;
        shape->SetFillColor(color);
        shape->SetStrokeColor(color);
        group->AddChild(std::move(shape));
    }
    return group;
}
