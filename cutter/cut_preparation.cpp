#include "cutter/cut_preparation.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "document/object/object.h"
#include "geometry/knife.h"
#include "geometry/overlap_clusters.h"
#include "geometry/shown_outline.h"
#include "geometry/weld.h"

namespace {

bool HasWeld(const CRV_VexoObject& object) {
    bool weld = false;
    object.GetWeld(weld);
    return weld;
}

void CutByItself(CRV_VexoObject& object, PreparedObjects& results) {
    object.SetWeld(false);
    results.weldRestoreList.push_back(&object);
}

// An open line, or one that only runs there and back.
bool EnclosesNothing(const CRV_VexoSubPath& sub_path) {
    if (!sub_path.closed) return true;
    constexpr double kCurveStep = 0.1;
    constexpr double kScale = 1000;  // small details count as well
    constexpr double kFlat = 10;
    const std::vector<CRV_Point> points = SubPathFlatten(sub_path, kCurveStep, kScale);
    if (points.empty()) return false;
    const auto way_to = [&](CRV_Point point) { return point - points.front(); };
    const CRV_Point farthest = way_to(*std::ranges::max_element(
        points, {}, [&](CRV_Point point) { return VectorLength(way_to(point)); }));
    return std::ranges::all_of(points, [&](CRV_Point point) {
        const CRV_Point way = way_to(point);
        return std::abs(way.x * farthest.y - way.y * farthest.x) <= kFlat * VectorLength(farthest);
    });
}

// Lines that enclose nothing have no part in a common outline, and are cut as they are.
void AppendOpenLines(const CRV_VexoObject& source, CRV_VexoObject& target) {
    for (const CRV_VexoSubPath* const sub_path : GetCutOutline(source)) {
        if (sub_path->nodes.size() < 2 || !EnclosesNothing(*sub_path)) continue;
        auto line = std::make_unique<CRV_VexoSubPath>();
        for (const CRV_VexoPathNode& node : sub_path->nodes) {
            line->nodes.push_back(MakePathNode(node.Position(), node.kind, node.smoothness));
        }
        target.sub_paths.push_back(std::move(line));
    }
}

std::shared_ptr<CRV_VexoObject> JoinCluster(const ObjectCluster& cluster,
                                            const OutlineSmoothing& smoothing) {
    std::shared_ptr<CRV_VexoObject> joined = UnionObjects(cluster.objects, smoothing);
    if (!joined) joined = WeldObjects(cluster.objects, smoothing);
    if (!joined) return nullptr;
    for (const CRV_VexoObject* const object : cluster.objects) AppendOpenLines(*object, *joined);
    if (joined->sub_paths.empty()) return nullptr;
    ObjectRecomputeBoundsFromNodes(*joined);
    ObjectCopyAppearance(*cluster.objects.front(), *joined);
    return joined;
}

void WeldMarkedObjects(const CutObjectList& objects, const OutlineSmoothing& smoothing,
                       PreparedObjects& results) {
    CutObjectList marked;
    for (CRV_VexoObject* const object : objects) {
        if (HasWeld(*object)) marked.push_back(object);
    }
    for (const ObjectCluster& cluster : ClusterOverlappingObjects(marked)) {
        auto joined = cluster.objects.size() < 2 ? nullptr : JoinCluster(cluster, smoothing);
        if (joined) {
            cluster.objects.front()->weld_result = joined;
            results.weldResults.push_back(std::move(joined));
        } else {
            for (CRV_VexoObject* const object : cluster.objects) CutByItself(*object, results);
        }
    }
}

void ClipToMaterial(const CutObjectList& objects, const CRV_VexoCutPathSetOptions& options,
                    PreparedObjects& results) {
    CutObjectList beyond;
    const auto collect = [&](CRV_VexoObject& object) {
        object.MarkOutsideRectangle(options.clipLeft, options.clipRight, options.clipTop,
                                    options.clipBottom, beyond);
    };
    for (CRV_VexoObject* const object : objects) collect(*object);
    for (const auto& welded : results.weldResults) collect(*welded);

    const CRV_Bounds material{
        options.clipLeft * InternalUnitsPerInch, options.clipTop * InternalUnitsPerInch,
        options.clipRight * InternalUnitsPerInch, options.clipBottom * InternalUnitsPerInch};
    for (CRV_VexoObject* const object : beyond) {
        std::shared_ptr<CRV_VexoObject> clipped = ClipObjectToRectangle(*object, material);
        object->clip_result = clipped;
        results.clipResults.push_back(std::move(clipped));
    }
}

void BuildDashOutlines(const CutObjectList& objects, PreparedObjects& results) {
    for (const auto& welded : results.weldResults) {
        if (welded->clip_result.expired()) welded->BuildDashObject(&results.dashOutlines);
    }
    for (const auto& clipped : results.clipResults) clipped->BuildDashObject(&results.dashOutlines);
    for (CRV_VexoObject* const object : objects) object->BuildDashObject(&results.dashOutlines);
}

}  // namespace

void PrepareObjects(const CutObjectList& objects, const CRV_VexoCutPathSetOptions& options,
                    PreparedObjects& results) {
    RestoreWeldFlags(results);
    results = {};
    const UncountedEdits preparing;
    for (CRV_VexoObject* const object : objects) {
        object->weld_result.reset();
        object->clip_result.reset();
        object->outside = false;
    }
    if (options.weld) {
        WeldMarkedObjects(objects, {options.simplify, options.tolerance}, results);
    } else {
        for (CRV_VexoObject* const object : objects) {
            if (HasWeld(*object)) CutByItself(*object, results);
        }
    }
    if (options.clip) ClipToMaterial(objects, options, results);
    if (options.dashedOutlines) BuildDashOutlines(objects, results);
}

void RestoreWeldFlags(PreparedObjects& results) {
    const UncountedEdits preparing;
    for (CRV_VexoObject* const object : results.weldRestoreList) object->SetWeld(true);
    results.weldRestoreList.clear();
}
