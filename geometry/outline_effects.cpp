#include "geometry/outline_effects.h"

#include <algorithm>

#include "geometry/engine_object.h"
#include "geometry/shown_outline.h"

namespace {

JoinKind JoinFor(ShadowType corners) {
    switch (corners) {
        case ShadowType::Rounded:
            return JoinKind::Round;
        case ShadowType::Pointed:
            return JoinKind::Pointed;
        default:
            return JoinKind::Straight;
    }
}

// The engine is asked again with a coarser outline when it finds no result.
Shape GrownShape(Path outline, const OutlineGrowth& growth) {
    constexpr int kTries = 2;
    constexpr double kTolerance = 0.5, kIncrease = 0.1, kMiterLimit = 90;
    Shape raw, loaded, grown, result;
    for (int i = 0; i < kTries && result.points().empty(); i++) {
        outline.Flatten(kTolerance + i * kIncrease);
        outline.ToShape(&raw);
        if (loaded.ConvertToShape(raw, FillRule::OddEven) != EngineResult::Done ||
            grown.Offset(loaded, growth.distance, JoinFor(growth.corners), kMiterLimit) !=
                EngineResult::Done ||
            result.ConvertToShape(grown, FillRule::Positive) != EngineResult::Done) {
            result.Reset();
        }
    }
    return result;
}

std::unique_ptr<CRV_VexoObject> ToObject(const Path& path) {
    auto object = std::make_unique<CRV_VexoObjectEngine>();
    EnginePathToObject(path, *object);
    return object;
}

}  // namespace

std::unique_ptr<CRV_VexoObject> GrownOutline(const CRV_VexoObject& source,
                                             const OutlineGrowth& growth) {
    constexpr double kThinning = 0.05;
    std::vector<const CRV_VexoSubPath*> lines = GetShownOutline(source, 0);
    std::erase_if(lines, [](const CRV_VexoSubPath* line) { return !line->closed; });
    Path path;
    AddToEnginePath(lines, kThinning, path);
    Shape grown = GrownShape(std::move(path), growth);
    if (grown.points().empty()) return nullptr;
    Path outline;
    grown.ToPath(&outline);
    if (growth.smoothing > 0) {
        outline.Flatten(growth.smoothing);
        outline.Simplify(growth.smoothing);
    }
    return ToObject(outline);
}

std::unique_ptr<CRV_VexoObject> SimplifiedOutline(const CRV_VexoObject& source, double tolerance) {
    constexpr double kFlattening = 0.03, kThinning = 0.01;
    std::vector<const CRV_VexoSubPath*> lines = GetShownOutline(source, 0);
    // What encloses nothing would get lost among the areas.
    const auto open = std::ranges::stable_partition(
        lines, [](const CRV_VexoSubPath* line) { return !EnclosesNothing(*line); });
    Path open_lines;
    AddToEnginePath({open.begin(), open.end()}, kThinning, open_lines);
    lines.erase(open.begin(), open.end());

    Path path;
    if (!lines.empty()) {
        Shape shape;
        if (LinesToEngineShape(lines, shape) != EngineResult::Done) return nullptr;
        shape.ToPath(&path);
    }
    path.Flatten(kFlattening);
    open_lines.Flatten(kFlattening);
    for (const PathPoint& point : open_lines.points())
        path.AddPoint({point.x, point.y}, point.isMoveTo);
    path.Simplify(tolerance);
    return ToObject(path);
}
