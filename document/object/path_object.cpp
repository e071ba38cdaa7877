#include "document/object/path_object.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "document/object/draw_flags.h"
#include "document/object/text_object.h"
#include "document/outline/path_editing.h"
#include "foundation/number_text.h"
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

// Moves the start of a closed polyline to where the line is nearest to the point on the mat.
void BeginNear(CRV_VexoSubPath& line, CRV_Point point, const CRV_Matrix3& to_mat) {
    std::vector<CRV_VexoPathNode>& nodes = line.nodes;
    double least = std::numeric_limits<double>::infinity();
    CRV_Point start;
    std::size_t behind = 0;
    point = MatrixTransformPoint(to_mat, point);
    for (std::size_t i = 1; i < nodes.size(); ++i) {
        const CRV_Point foot =
            ClosestPointOnSegment(point, MatrixTransformPoint(to_mat, nodes[i - 1].Source()),
                                  MatrixTransformPoint(to_mat, nodes[i].Source()));
        const double way = VectorLength(point - foot);
        if (way >= least) continue;
        least = way;
        start = foot;
        behind = i;
    }
    if (behind == 0) return;
    start = MatrixTransformPoint(MatrixInverse(to_mat), start);
    nodes.pop_back();  // the first once more
    const auto first = nodes.insert(nodes.begin() + static_cast<std::ptrdiff_t>(behind),
                                    MakePathNode(start, NodeKind::Line));
    std::rotate(nodes.begin(), first, nodes.end());
    nodes.push_back(nodes.front());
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
    // the groups around both. With the digits that files keep, so that letters are turned alike
    // when they are read again.
    const CRV_Matrix3 placed = MatrixAsStored(object.transform);
    const auto place = [&](const CRV_VexoPathNode& node) {
        return MatrixTransformPoint(placed,
                                    CRV_Point{AsStored(node.source_x), AsStored(node.source_y)});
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
    ObjectFinishPaths(path);
    // An offset curve starts at another place for each distance. Its text must not jump, so the
    // curve is made to start beside the start of the object's own outline. That is measured a
    // little behind the first corner: the rounded arc around the corner itself is equally near
    // everywhere.
    if (&outline != &object.sub_paths && path.sub_paths.front()->closed) {
        const std::vector<CRV_VexoPathNode>& nodes = object.sub_paths.front()->nodes;
        constexpr double kBehind = 0.1;
        const CRV_Point corner = place(nodes[0]);
        BeginNear(*path.sub_paths.front(), corner + (place(nodes[1]) - corner) * kBehind,
                  ObjectGetParentMatrix(object));
    }
    path.UpdateGeometry();
    CRV_VexoTextInterface* const text = path.text ? path.text->AsText() : nullptr;
    if (text) text->AttachToPath();
    return true;
}

MeasuredLine::MeasuredLine(const CRV_VexoObject& path, const CRV_Matrix3& placed) {
    const CRV_VexoSubPath* const sub_path = SingleSubPath(path);
    if (!sub_path) return;
    constexpr double kStep = 0.5;
    closed_ = sub_path->closed;
    const auto add = [&](CRV_Point point) {
        point = MatrixTransformPoint(placed, point);
        const double way = points_.empty() ? 0 : VectorLength(point - points_.back());
        if (!std::isfinite(way) || (way == 0 && !points_.empty())) return;
        distances_.push_back(points_.empty() ? 0 : distances_.back() + way);
        points_.push_back(point);
    };
    std::ranges::for_each(SubPathFlatten(*sub_path, kStep, 1), add);
}

MeasuredLine::Place MeasuredLine::At(double distance) const {
    if (empty()) return {{}, {1, 0}};
    if (closed_) distance = FloatRemainder(distance, distances_.back());
    const auto beyond = std::upper_bound(distances_.begin() + 1, distances_.end() - 1, distance);
    const auto end = static_cast<std::size_t>(beyond - distances_.begin());
    const CRV_Point direction = VectorNormalize(points_[end] - points_[end - 1]);
    return {points_[end - 1] + direction * (distance - distances_[end - 1]), direction};
}

double MeasuredLine::NearestTo(CRV_Point point) const {
    double nearest = std::numeric_limits<double>::infinity();
    double distance = 0;
    for (std::size_t i = 1; i < points_.size(); ++i) {
        const CRV_Point foot = ClosestPointOnSegment(point, points_[i - 1], points_[i]);
        const double off = VectorLength(point - foot);
        if (off >= nearest) continue;
        nearest = off;
        distance = distances_[i - 1] + VectorLength(foot - points_[i - 1]);
    }
    return distance;
}

bool ObjectMakePathObject(CRV_VexoObject& object, bool force) {
    // A border may have come later, with a hole.
    const bool is_line = ObjectHasSingleSubPath(object) || object.sub_paths.size() == 1;
    if (!is_line || !object.HasOutline()) return false;
    if (object.decorations.path_object && !force) return true;
    object.decorations.path_object = std::make_unique<CRV_VexoObjectPath>();
    // The new path is built along with the object's geometry.
    object.UpdateGeometry();
    if (!object.decorations.path_object->sub_paths.empty()) return true;
    object.decorations.path_object = nullptr;
    return false;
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
