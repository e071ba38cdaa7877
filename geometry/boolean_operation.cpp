#include "geometry/boolean_operation.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <polyclipping/clipper.hpp>
#include <utility>

#include "document/object/shape_object.h"
#include "geometry/clipping.h"
#include "geometry/engine_object.h"
#include "geometry/joints.h"
#include "geometry/shared_corners.h"
#include "geometry/shown_outline.h"
#include "geometry/source_curves.h"
#include "geometry/twin_sides.h"

namespace {

using ClipperLib::ClipType;
using Polygons = ClipperLib::Paths;

constexpr double kCurveStep = 0.5;

// The curves are only asked for when the result is smoothed.
Polygons ObjectToPolygons(const CRV_VexoObject& object, SourceCurves* curves) {
    // Numbers beyond this can't be compared exactly by the library.
    constexpr double kFarthest = 1e9;
    Polygons polygons;
    for (const CRV_VexoSubPath* const sub_path : GetCutOutline(object)) {
        if (!sub_path->closed) continue;
        ClipperLib::Path polygon;
        for (const FlatPoint& point :
             SubPathFlattenWithCurves(*sub_path, kCurveStep, kClipperFactor)) {
            const auto [x, y] = point.place;
            if (!(std::abs(x) < kFarthest && std::abs(y) < kFarthest)) continue;
            polygon.emplace_back(std::llround(x), std::llround(y));
            if (curves) curves->Add(polygon.back(), point);
        }
        if (!polygon.empty()) polygons.push_back(std::move(polygon));
    }
    return polygons;
}

std::unique_ptr<CRV_VexoObject> PolygonsToShapeObject(const Polygons& polygons) {
    auto shape = std::make_unique<CRV_VexoObjectShape>();
    for (const ClipperLib::Path& polygon : polygons) {
        if (polygon.empty()) continue;
        auto sub_path = std::make_unique<CRV_VexoSubPath>();
        sub_path->nodes.reserve(polygon.size() + 1);
        for (const ClipperLib::IntPoint& point : polygon)
            sub_path->nodes.push_back(MakePathNode(MatPlaceOf(point), NodeKind::Line));
        sub_path->nodes.push_back(CRV_VexoPathNode(sub_path->nodes.front()));
        sub_path->closed = true;
        shape->sub_paths.push_back(std::move(sub_path));
    }
    shape->RecomputeBounds();
    return shape;
}

Polygons Execute(ClipType type, const Polygons& subject, const Polygons& clip) {
    return ClipPolygons(type, subject, clip, ClipperLib::pftEvenOdd);
}

Polygons Concat(Polygons polygons, const Polygons& others) {
    polygons.insert(polygons.end(), others.begin(), others.end());
    return polygons;
}

// Where one shape was cut along a curve of another, thousands of short sides lie on each other. The
// library outlines both sides of each, and takes seconds to join them. Fewer take a tenth of one.
constexpr std::size_t kManyTwins = 2000;

Polygons Clip(ClipType type, Polygons subject, Polygons clip) {
    AddSharedCorners(subject, clip);
    if (type == ClipperLib::ctIntersection || CountTwinSides(Concat(subject, clip)) < kManyTwins)
        return Execute(type, subject, clip);
    // By the even-odd rule these together are what is wanted, whichever way they run.
    Polygons all = Concat(subject, Execute(ClipperLib::ctIntersection, subject, clip)), none;
    if (type == ClipperLib::ctUnion) all = Concat(std::move(all), clip);
    AddSharedCorners(all, none);
    return Execute(ClipperLib::ctUnion, WithoutTwinSides(all), {});
}

// Where sides nearly meet, hairs of material or gaps remain that no knife can follow.
bool IsHair(const ClipperLib::Path& polygon) {
    constexpr double kWidth = 0.3 * kClipperFactor;
    return std::abs(ClipperLib::Area(polygon)) < kWidth * LengthAround(polygon) / 2;
}

// Parts may have been laid edge to edge by rounded numbers.
Polygons ClipLaid(ClipType type, const Polygons& subject, const Polygons& clip) {
    Polygons result = Clip(type, subject, clip);
    const bool leaves_hairs = type == ClipperLib::ctDifference;
    // Without its narrow ends one would no longer be known.
    if (leaves_hairs) std::erase_if(result, IsHair);
    Polygons joints = FindJoints(subject, clip, result, leaves_hairs);
    constexpr int kMostRounds = 10;
    for (int round = 1; !joints.empty(); ++round) {
        Polygons closed = Clip(type, result, joints);
        if (leaves_hairs || round == kMostRounds || !RemoveJointsOfGaps(closed, joints))
            return closed;
    }
    return result;
}

// Each without the other: along a common curve lie thousands of hairs, and the library takes its
// time to tell how all of them hang together.
Polygons Exclude(const Polygons& polygons, const Polygons& others) {
    Polygons result = Clip(ClipperLib::ctDifference, polygons, others);
    std::ranges::move(Clip(ClipperLib::ctDifference, others, polygons), std::back_inserter(result));
    std::erase_if(result, IsHair);
    return result;
}

// Where polygons of one list touch along a side, a clipping may keep that side inside its result.
Polygons WithoutInnerSides(Polygons polygons) {
    Polygons touching = polygons, others;
    AddSharedCorners(touching, others);
    const std::size_t common = CountTwinSides(touching);
    if (common == 0) return polygons;
    if (common >= kManyTwins) touching = WithoutTwinSides(touching);
    return Execute(ClipperLib::ctUnion, touching, {});
}

Polygons Combine(const CRV_VexoObject& object, const CRV_VexoObject& other, BooleanOp op,
                 SourceCurves* curves) {
    const Polygons a = WithoutInnerSides(ObjectToPolygons(object, curves));
    const Polygons b = WithoutInnerSides(ObjectToPolygons(other, curves));
    switch (op) {
        case BooleanOp::Union:
            return ClipLaid(ClipperLib::ctUnion, a, b);
        case BooleanOp::Intersection:
            return Clip(ClipperLib::ctIntersection, a, b);
        case BooleanOp::Difference:
            return ClipLaid(ClipperLib::ctDifference, a, b);
        case BooleanOp::ReverseDifference:
            return ClipLaid(ClipperLib::ctDifference, b, a);
        case BooleanOp::Exclusion:
            return Exclude(a, b);
    }
    return {};
}

std::unique_ptr<CRV_VexoObject> ToObject(Polygons polygons, SourceCurves& curves,
                                         OutlineSmoothing smoothing) {
    std::erase_if(polygons, IsHair);
    if (!smoothing.simplify) return PolygonsToShapeObject(polygons);
    // They have no crossings, so that curves can be fitted to them as they are.
    auto smooth = std::make_unique<CRV_VexoObjectEngine>();
    EnginePathToObject(curves.Draw(polygons, smoothing.tolerance), *smooth);
    return smooth;
}

}  // namespace

std::unique_ptr<CRV_VexoObject> BooleanOperation(const CRV_VexoObject& object,
                                                 const CRV_VexoObject& other, BooleanOp op,
                                                 OutlineSmoothing smoothing) {
    try {
        SourceCurves curves;
        SourceCurves* const kept = smoothing.simplify ? &curves : nullptr;
        return ToObject(WithoutInnerSides(Combine(object, other, op, kept)), curves, smoothing);
    } catch (const ClipperLib::clipperException&) {
        return std::make_unique<CRV_VexoObjectShape>();
    }
}

std::unique_ptr<CRV_VexoObject> UnionObjects(const std::vector<CRV_VexoObject*>& objects,
                                             OutlineSmoothing smoothing) {
    if (objects.size() < 2) return nullptr;
    try {
        SourceCurves curves;
        SourceCurves* const kept = smoothing.simplify ? &curves : nullptr;
        std::vector<Polygons> parts;
        for (const CRV_VexoObject* const object : objects)
            parts.push_back(WithoutInnerSides(ObjectToPolygons(*object, kept)));
        // Two and two: an outline that grows by one object after the other is worked out as often.
        for (size_t step = 1; step < parts.size(); step *= 2) {
            for (size_t i = 0; i + step < parts.size(); i += 2 * step) {
                parts[i] = ClipLaid(ClipperLib::ctUnion, parts[i], parts[i + step]);
            }
        }
        return ToObject(WithoutInnerSides(std::move(parts.front())), curves, smoothing);
    } catch (const ClipperLib::clipperException&) {
        return nullptr;
    }
}
