/*
 * Carries outlines between the document's sub-paths and the path engine. Sub-paths are walked into
 * drawing steps, which can be flattened and handed to a Shape that resolves their crossings; the
 * way back replays drawing steps into an object's outline. Engine tangents are three times the
 * control arms, so curves are multiplied by 3 going in and by a third coming out.
 */
#include "geometry/engine_object.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "geometry/polyline.h"

namespace {

// Curves that shrink to a point would only make the engine stumble.
bool IsDot(CRV_Point from, CRV_Point c1, CRV_Point c2, CRV_Point end) {
    constexpr double kDot = 0.1;
    // The start and both control points are measured against the end, so a curve that returns to
    // its start with long arms is no dot.
    return std::ranges::all_of(std::initializer_list<CRV_Point>{from, c1, c2}, [&](CRV_Point p) {
        return std::abs(p.x - end.x) < kDot && std::abs(p.y - end.y) < kDot;
    });
}

}  // namespace

CRV_VexoObjectEngine::CRV_VexoObjectEngine() {
    kind = ObjectKind::Engine;
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectEngine::CreateEmpty() const {
    return std::make_unique<CRV_VexoObjectEngine>();
}

void AddToEnginePath(const std::vector<const CRV_VexoSubPath*>& lines, double tolerance,
                     Path& path) {
    for (const CRV_VexoSubPath* const line : lines) {
        // `before` is the point ahead of `at` on the current run of lines. It is read only while
        // `waits` is set, and the line that sets `waits` sets it too.
        CRV_Point at, before;
        LineThinner thinner({}, tolerance);
        bool waits = false;  // `at` isn't in the path yet
        // Writes the held end of a straight run, if there is one, and starts thinning afresh from
        // `at`. The exchange clears the flag, so a second call in a row adds no step.
        const auto finish_side = [&] {
            if (std::exchange(waits, false)) path.LineTo(at);
            thinner = LineThinner(at, tolerance);
        };
        SubPathWalk(
            *line,
            [&](const CRV_VexoPathNode& node) {
                path.MoveTo(at = node.Position());
                finish_side();
            },
            [&](const CRV_VexoPathNode& node) {
                const CRV_Point to = node.Position();
                // A corner must survive the thinning, so the held point is written before the new
                // one reaches the thinner.
                if (waits && IsSharpTurn(at - before, to - at)) finish_side();
                if (const auto stays = thinner.Add(to)) path.LineTo(*stays);
                before = std::exchange(at, to);
                waits = true;
            },
            [&](const CRV_VexoPathNode& first, const CRV_VexoPathNode& second,
                const CRV_VexoPathNode& node) {
                finish_side();
                const CRV_Point c1 = first.Position(), c2 = second.Position();
                const CRV_Point end = node.Position();
                // With `at` (0, 0) and c1 (1, 0) the start tangent is (3, 0). A skipped dot still
                // moves `at`, so the next turn is measured from the dot's end.
                if (!IsDot(at, c1, c2, end)) path.CubicTo(end, (c1 - at) * 3, (end - c2) * 3);
                at = end;
                finish_side();
            });
        finish_side();
    }
}

EngineResult LinesToEngineShape(const std::vector<const CRV_VexoSubPath*>& lines, Shape& shape) {
    constexpr double kTolerance = 0.03, kThinning = 0.01;
    Path path;
    AddToEnginePath(lines, kThinning, path);
    // ToShape reads only the polyline, so flattening has to come first. Under the odd-even rule a
    // loop inside another one becomes a hole.
    path.Flatten(kTolerance);
    Shape raw;
    path.ToShape(&raw);
    return shape.ConvertToShape(raw, FillRule::OddEven);
}

void EnginePathToObject(const Path& path, CRV_VexoObject& target) {
    target.sub_paths.clear();
    target.PathReset();
    bool open = false;
    for (const PathDescr& step : path.descriptions()) {
        const CRV_Point p = step.p;
        switch (step.kind) {
            case PathDescrKind::MoveTo: {
                // The bounds are saved and merged back so that they cover the earlier sub-paths
                // too, even if beginning a new one starts them afresh.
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
                // The pen still stands at the curve's start here, so this must precede the call
                // that adds the curve. A start tangent of (3, 0) from pen (0, 0) gives c1 (1, 0).
                const CRV_Point c1 = CRV_Point{target.pen.x, target.pen.y} + step.start * (1.0 / 3);
                const CRV_Point c2 = p - step.end * (1.0 / 3);
                target.PathCurveToDeferred(c1.x, c1.y, c2.x, c2.y, p.x, p.y);
                break;
            }
            case PathDescrKind::Close:
                // An outline that already ended exactly on its start gets no extra line of zero
                // length.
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
