#pragma once

#include <memory>
#include <random>

#include "document/object/shape_object.h"
#include "document/outline/path_editing.h"

// Small outlines for the tests, in internal units.

inline std::unique_ptr<CRV_VexoObjectShape> MakeBox(double x, double y, double width,
                                                    double height) {
    auto box = std::make_unique<CRV_VexoObjectShape>();
    box->PathReset();
    ObjectAddRectangle(*box, {x, y, x + width, y + height});
    ObjectFinishPaths(*box);
    return box;
}

// A closed outline of lines and curves, and an open line beside it.
inline std::unique_ptr<CRV_VexoObjectShape> MakeRandomShape(std::mt19937& random) {
    std::uniform_real_distribution<double> place(-300, 500);
    const auto at = [&] { return place(random); };
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    shape->PathReset();
    const double x = at(), y = at();
    ObjectMoveTo(*shape, x, y);
    for (int i = 0; i < 4; ++i) {
        shape->PathLineTo(at(), at());
        const double x1 = at(), y1 = at(), x2 = at(), y2 = at();
        shape->PathCurveTo(x1, y1, x2, y2, at(), at());
    }
    shape->PathLineTo(x, y);
    ObjectMoveTo(*shape, at(), at());
    shape->PathLineTo(at(), at());
    ObjectFinishPaths(*shape);
    return shape;
}

inline CRV_Point Mapped(const CRV_Matrix3& m, CRV_Point p) {
    return {m[0] * p.x + m[3] * p.y + m[6], m[1] * p.x + m[4] * p.y + m[7]};
}

inline std::vector<CRV_Point> Places(const CRV_VexoObject& object) {
    std::vector<CRV_Point> places;
    for (const auto& sub_path : object.sub_paths) {
        for (const CRV_VexoPathNode& node : sub_path->nodes) places.push_back(node.Position());
    }
    return places;
}

// The box around what is drawn, from many points of each curve: some thousandths too small.
inline CRV_Bounds DrawnBox(const CRV_VexoObject& object) {
    constexpr int kPoints = 1000;
    CRV_Bounds box = EmptyBounds;
    const auto add = [&](CRV_Point point) { BoundsExtend(box, point.x, point.y); };
    for (const auto& sub_path : object.sub_paths) {
        SubPathForEachSegment(
            *sub_path, [&](CRV_Point from, CRV_Point to) { add(from), add(to); },
            [&](const CRV_CubicBezier& curve) {
                for (int i = 0; i <= kPoints; ++i)
                    add(BezierEvaluate(curve, static_cast<float>(i) / kPoints));
            });
    }
    return box;
}

// How far the outline lies from the given places; huge when the numbers of nodes differ.
inline double FarthestFrom(const CRV_VexoObject& object, const std::vector<CRV_Point>& expected) {
    const std::vector<CRV_Point> places = Places(object);
    if (places.size() != expected.size()) return 1e300;
    double farthest = 0;
    for (std::size_t i = 0; i < places.size(); ++i) {
        farthest = std::max(farthest, VectorLength(places[i] - expected[i]));
    }
    return farthest;
}
