#include "document/object/path_object.h"

#include "document/object/draw_flags.h"
#include "document/object/text_object.h"
#include "document/outline/path_editing.h"
#include "foundation/segment.h"

namespace {

// The only sub-path of an outline that a text can run along; none for other outlines.
const CRV_VexoSubPath* SingleSubPath(const CRV_VexoObject& object) {
    const SubPathList& outline = object.DisplayedOutline();
    return outline.size() == 1 ? outline.front().get() : nullptr;
}

void AddCurveInSteps(CRV_VexoObject& path, const CRV_CubicBezier& curve) {
    constexpr int kSteps = 100;
    for (int i = 1; i <= kSteps; ++i) {
        const CRV_Point point = BezierEvaluate(curve, static_cast<float>(i) / kSteps);
        path.PathLineToDeferred(point.x, point.y);
    }
}

}  // namespace

CRV_VexoObjectPath::CRV_VexoObjectPath() {
    kind = ObjectKind::Path;
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectPath::CreateEmpty() const {
    return std::make_unique<CRV_VexoObjectPath>();
}

void CRV_VexoObjectPath::Draw(CRV_DrawSurface& surface, std::uint32_t flags, ObjectColor color_a,
                              ObjectColor color_b) {
    const std::uint32_t unfilled = flags & ~std::uint32_t{DrawFlags::Fill};
    CRV_VexoObjectShape::Draw(surface, unfilled, color_a, color_b);
}

bool PathBuildFromObject(CRV_VexoObjectPath& path, CRV_VexoObject& object) {
    path.Clear();
    path.source = &object;
    const SubPathList& outline = object.DisplayedOutline();
    if (outline.empty()) return false;

    // In the space that the object shares with its text: after its own transform, before those of
    // the groups around both.
    const auto place = [&](const CRV_VexoPathNode& node) {
        return MatrixTransformPoint(object.transform, node.Source());
    };
    CRV_Point from;
    SubPathWalk(
        *outline.front(),
        [&](const CRV_VexoPathNode& node) {
            from = place(node);
            ObjectBeginPath(path, from.x, from.y);
        },
        [&](const CRV_VexoPathNode& node) {
            from = place(node);
            path.PathLineToDeferred(from.x, from.y);
        },
        [&](const CRV_VexoPathNode& c1, const CRV_VexoPathNode& c2, const CRV_VexoPathNode& node) {
            AddCurveInSteps(path, {from, place(c1), place(c2), place(node)});
            from = place(node);
        });
    path.pen = {};
    path.UpdateGeometry();
    CRV_VexoTextInterface* const text = path.text ? path.text->AsText() : nullptr;
    if (text) text->AttachToPath();
    return true;
}

bool ShapePointAtDistance(const CRV_VexoObject& path, double distance, PointOnPath& place) {
    const CRV_VexoSubPath* const sub_path = SingleSubPath(path);
    if (!sub_path || sub_path->nodes.size() < 2) return false;

    double sum = 0;
    CRV_Point last_from = sub_path->nodes.front().Position();
    for (std::size_t i = 1; i < sub_path->nodes.size(); ++i) {
        const CRV_Point from = sub_path->nodes[i - 1].Position();
        const CRV_Point to = sub_path->nodes[i].Position();
        const double length = VectorLength(to - from);
        if (length == 0) continue;
        if (sum + length > distance) {
            place = {PointAlongSegment(distance - sum, from, to), to};
            return true;
        }
        sum += length;
        last_from = from;
    }
    const CRV_Point end = sub_path->nodes.back().Position();
    place = {PointAlongSegment(1.0, end, last_from), end};
    return true;
}

bool PathFindNearest(const CRV_VexoObject& path, double x, double y, double& distance) {
    constexpr double kPixels = 4.0;
    distance = 0;
    const CRV_VexoSubPath* const sub_path = SingleSubPath(path);
    if (!sub_path) return false;

    const CRV_Point point = CRV_Point{x, y} * InternalUnitsPerInch;
    const CRV_VexoPathNode* from = nullptr;
    for (const CRV_VexoPathNode& node : sub_path->nodes) {
        if (node.IsControl()) continue;
        if (from) {
            const CRV_Point a = from->Position();
            const CRV_Point b = node.Position();
            double off = 0;
            if (PointSegmentFootDistance(point, a, b, off) && off * ZoomFactor < kPixels) {
                distance += VectorLength(ClosestPointOnSegment(point, a, b) - a);
                return true;
            }
            distance += VectorLength(b - a);
        }
        from = &node;
    }
    return false;
}

bool ObjectMakePathObject(CRV_VexoObject& object, bool force) {
    if (!ObjectHasSingleSubPath(object)) return false;
    if (object.decorations.path_object && !force) return true;
    object.decorations.path_object = std::make_unique<CRV_VexoObjectPath>();
    // The new path is built along with the object's geometry.
    object.BakeTransform();
    return !object.decorations.path_object->sub_paths.empty();
}

bool ObjectHasSingleSubPath(const CRV_VexoObject& object) {
    return SingleSubPath(object) != nullptr;
}

void ObjectFinishPaths(CRV_VexoObject& object) {
    for (const auto& sub_path : object.DisplayedOutline()) {
        SubPathUpdateClosed(*sub_path);
        sub_path->nodes.shrink_to_fit();
    }
}
