#include "geometry/engine_object.h"

#include <algorithm>
#include <cmath>

#include "geometry/shown_outline.h"

namespace {

constexpr double kLoadTolerance = 0.03;
constexpr double kLeastSimplifying = 0.01;

// Curves that shrink to a point before the transform would only make the engine stumble.
bool IsDot(CRV_Point from, CRV_Point c1, CRV_Point c2, CRV_Point end) {
    constexpr double kDot = 0.1;
    return std::ranges::all_of(std::initializer_list<CRV_Point>{from, c1, c2}, [&](CRV_Point p) {
        return std::abs(p.x - end.x) < kDot && std::abs(p.y - end.y) < kDot;
    });
}

void AppendSubPathToEnginePath(const CRV_VexoSubPath& sub_path, bool drawn, Path& path) {
    CRV_Point from;
    const auto place = [drawn](const CRV_VexoPathNode& node) {
        return drawn ? node.Source() : node.Position();
    };
    SubPathWalk(
        sub_path, [&](const CRV_VexoPathNode& node) { path.MoveTo(from = place(node)); },
        [&](const CRV_VexoPathNode& node) { path.LineTo(from = place(node)); },
        [&](const CRV_VexoPathNode& c1, const CRV_VexoPathNode& c2, const CRV_VexoPathNode& node) {
            const CRV_Point end = place(node);
            if (!drawn || !IsDot(from, place(c1), place(c2), end)) {
                path.CubicTo(end, (place(c1) - from) * 3, (end - place(c2)) * 3);
            }
            from = end;
        });
}

}  // namespace

CRV_VexoObjectEngine::CRV_VexoObjectEngine() {
    kind = ObjectKind::Engine;
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectEngine::CreateEmpty() const {
    return std::make_unique<CRV_VexoObjectEngine>();
}

EngineResult ObjectToEngineShape(const CRV_VexoObject& source, EngineSource which, Path& path,
                                 Shape& shape) {
    path.Reset();
    const auto outline =
        which == EngineSource::Cut ? GetCutOutline(source) : GetShownOutline(source, 0);
    for (const CRV_VexoSubPath* const sub_path : outline) {
        AppendSubPathToEnginePath(*sub_path, which == EngineSource::Drawn, path);
    }
    path.Close();
    path.FlattenWithSources(kLoadTolerance);
    Shape raw;
    path.ToShape(&raw);
    return shape.ConvertToShape(raw, FillRule::OddEven);
}

bool CRV_VexoObjectEngine::LoadFromObject(const CRV_VexoObject& source, EngineSource which) {
    content_ids = source.content_ids;
    Shape outline;
    if (ObjectToEngineShape(source, which, engine_path_, outline) != EngineResult::Done) {
        return false;
    }
    EngineShapeToObject(outline, *this);
    return true;
}

bool CRV_VexoObjectEngine::LoadSimplified(const CRV_VexoObject& source, EngineSource which,
                                          double tolerance) {
    if (!(tolerance > 0)) tolerance = kLeastSimplifying;
    Path path;
    Shape shape;
    if (ObjectToEngineShape(source, which, path, shape) != EngineResult::Done) return false;
    path.Reset();
    shape.ToPath(&path);
    path.FlattenEvenly(tolerance);
    path.Simplify(tolerance);
    EnginePathToObject(path, *this);
    return true;
}

void EngineShapeToObject(Shape& shape, CRV_VexoObject& target) {
    Path path;
    shape.ToPath(&path);
    EnginePathToObject(path, target);
}

void EnginePathToObject(const Path& path, CRV_VexoObject& target) {
    target.sub_paths.clear();
    target.PathReset();
    bool open = false;
    for (const PathDescr& step : path.descriptions()) {
        const CRV_Point p = step.p;
        switch (step.kind) {
            case PathDescrKind::MoveTo: {
                const CRV_Bounds so_far = target.bounds;
                target.PathBeginAt(p.x, p.y);
                BoundsExtend(target.bounds, so_far);
                open = true;
                break;
            }
            case PathDescrKind::LineTo:
                target.PathLineToDeferred(p.x, p.y);
                break;
            case PathDescrKind::CubicTo: {
                const CRV_Point c1 = CRV_Point{target.pen.x, target.pen.y} + step.start * (1.0 / 3);
                const CRV_Point c2 = p - step.end * (1.0 / 3);
                target.PathCurveToDeferred(c1.x, c1.y, c2.x, c2.y, p.x, p.y);
                break;
            }
            case PathDescrKind::Close:
                if (open &&
                    (target.pen.x != target.pen.start_x || target.pen.y != target.pen.start_y)) {
                    target.PathLineToDeferred(target.pen.start_x, target.pen.start_y);
                }
                open = false;
                break;
        }
    }
    target.pen = {};
    ObjectFinishPaths(target);
}

namespace {

struct OffsetTries {
    double tolerance;
    double increase;
    int count;
    double miter_limit;
};

Shape GrownOutline(const Path& outline, JoinKind join, double distance, const OffsetTries& tries) {
    Path path = outline;
    Shape raw, loaded, grown, result;
    for (int i = 0; i < tries.count; i++) {
        path.Flatten(tries.tolerance + i * tries.increase);
        path.ToShape(&raw);
        if (loaded.ConvertToShape(raw, FillRule::OddEven) != EngineResult::Done) continue;
        const auto width = static_cast<float>(distance);
        if (grown.Offset(loaded, width, join, tries.miter_limit) != EngineResult::Done) continue;
        if (result.ConvertToShape(grown, FillRule::Positive) != EngineResult::Done) continue;
        if (!result.points().empty()) break;
    }
    return result;
}

}  // namespace

Shape CRV_VexoObjectEngine::EngineOffset(JoinKind join, double distance) const {
    return GrownOutline(engine_path_, join, distance, {0.5, 0.1, 2, 90});
}

Shape CRV_VexoObjectEngine::EngineOffsetStepwise(JoinKind join, double distance) const {
    Shape grown = GrownOutline(engine_path_, join, distance, {kLoadTolerance, 0.05, 10, 160});
    if (grown.points().empty()) return grown;
    const double tolerance = std::clamp(distance, kLeastSimplifying, 1.0);
    Path path;
    grown.ToPath(&path);
    path.FlattenEvenly(tolerance);
    path.Simplify(tolerance);
    path.Flatten(1);
    Shape smoothed;
    path.ToShape(&smoothed);
    return smoothed;
}
