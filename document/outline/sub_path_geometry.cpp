#include <algorithm>
#include <cmath>

#include "document/object/object.h"
#include "document/outline/flat_point.h"
#include "document/outline/measured_sub_path.h"
#include "document/outline/sub_path.h"
#include "foundation/box_index.h"

CRV_Bounds SubPathSourceBounds(const CRV_VexoSubPath& sub_path) {
    if (sub_path.nodes.empty()) return {999999.0, 999999.0, 0.0, 0.0};
    CRV_Bounds bounds = EmptyBounds;
    for (const CRV_VexoPathNode& node : sub_path.nodes) {
        BoundsExtend(bounds, node.source_x, node.source_y);
    }
    return bounds;
}

CRV_Bounds OutlineNodeBounds(const SubPathList& outline) {
    CRV_Bounds bounds = EmptyBounds;
    for (const auto& sub_path : outline) {
        for (const CRV_VexoPathNode& node : sub_path->nodes) BoundsExtend(bounds, node.x, node.y);
    }
    return bounds;
}

namespace {

void ExtendByAnchors(CRV_Bounds& bounds, const CRV_VexoSubPath& sub_path) {
    const auto extend = [&](const CRV_VexoPathNode& node) { BoundsExtend(bounds, node.x, node.y); };
    SubPathWalk(sub_path, extend, extend,
                [&](const auto&, const auto&, const CRV_VexoPathNode& end) { extend(end); });
}

void ExtendByCurves(CRV_Bounds& bounds, const CRV_VexoSubPath& sub_path) {
    SubPathForEachSegment(
        sub_path, [](CRV_Point, CRV_Point) {},
        [&](const CRV_CubicBezier& curve) { BoundsExtendByCurve(bounds, curve); });
}

}  // namespace

void BoundsExtendByCurve(CRV_Bounds& bounds, const CRV_CubicBezier& curve) {
    const auto holds = [&](CRV_Point point) {
        return point.x >= bounds.min_x && point.x <= bounds.max_x && point.y >= bounds.min_y &&
               point.y <= bounds.max_y;
    };
    BoundsExtend(bounds, curve.p3.x, curve.p3.y);
    // A curve stays between its ends and handles.
    if (!holds(curve.p1) || !holds(curve.p2)) BoundsExtend(bounds, BezierBounds(curve));
}

void BoundsExtendByOutline(CRV_Bounds& bounds, const SubPathList& outline) {
    // With all anchors in them few curves are left to look at.
    for (const auto& sub_path : outline) ExtendByAnchors(bounds, *sub_path);
    for (const auto& sub_path : outline) ExtendByCurves(bounds, *sub_path);
}

CRV_Bounds SubPathGetBounds(const CRV_VexoSubPath& sub_path) {
    CRV_Bounds bounds = EmptyBounds;
    ExtendByAnchors(bounds, sub_path);
    ExtendByCurves(bounds, sub_path);
    return bounds == EmptyBounds ? CRV_Bounds{0, 0, 1, 1} : bounds;
}

namespace {

// add(point, end of its curve or null, place along that).
template <class Add>
void Flatten(const CRV_VexoSubPath& sub_path, double step, double scale, Add&& add) {
    constexpr double kLeastMove = 2.0;
    constexpr int kMostSteps = 1'000'000;
    CRV_Point from, last;
    const auto corner = [&](const CRV_VexoPathNode& node) {
        from = node.Position();
        add(last = from * scale, nullptr, 0.0F);
    };
    SubPathWalk(
        sub_path, corner, corner,
        [&](const CRV_VexoPathNode& c1, const CRV_VexoPathNode& c2, const CRV_VexoPathNode& end) {
            CRV_CubicBezier curve{from, c1.Position(), c2.Position(), end.Position()};
            from = end.Position();
            const double pieces = BezierLength(curve) / step;
            const int count =
                pieces >= 1 ? static_cast<int>(std::min<double>(pieces, kMostSteps)) : 1;
            for (int i = 1; i <= count; ++i) {
                const float t = static_cast<float>(i) / static_cast<float>(count);
                const CRV_Point point = BezierEvaluate(curve, t) * scale;
                const CRV_Point move = point - last;
                if (std::abs(move.x) > kLeastMove || std::abs(move.y) > kLeastMove)
                    add(last = point, &end, t);
            }
        });
}

}  // namespace

std::vector<CRV_Point> SubPathFlatten(const CRV_VexoSubPath& sub_path, double step, double scale) {
    std::vector<CRV_Point> points;
    Flatten(sub_path, step, scale,
            [&](CRV_Point point, const CRV_VexoPathNode*, float) { points.push_back(point); });
    return points;
}

std::vector<FlatPoint> SubPathFlattenWithCurves(const CRV_VexoSubPath& sub_path, double step,
                                                double scale) {
    std::vector<FlatPoint> points;
    Flatten(sub_path, step, scale, [&](CRV_Point point, const CRV_VexoPathNode* end, float t) {
        points.push_back({point, end, t});
    });
    return points;
}

// Handles beside the line bend it.
bool SubPathIsStraight(const CRV_VexoSubPath& sub_path) {
    constexpr double kFlat = 0.01;
    const std::vector<CRV_VexoPathNode>& nodes = sub_path.nodes;
    if (nodes.empty()) return false;
    const auto way_to = [&](const CRV_VexoPathNode& node) {
        return node.Position() - nodes.front().Position();
    };
    const CRV_Point farthest = way_to(*std::ranges::max_element(
        nodes, {}, [&](const auto& node) { return VectorDot(way_to(node), way_to(node)); }));
    return std::ranges::all_of(nodes, [&](const CRV_VexoPathNode& node) {
        return std::abs(VectorCross(way_to(node), farthest)) <= kFlat * VectorLength(farthest);
    });
}

bool EnclosesNothing(const CRV_VexoSubPath& line) {
    return !line.closed || SubPathIsStraight(line);
}

bool SubPathContains(const CRV_VexoSubPath& container, CRV_VexoSubPath& candidate) {
    MeasuredSubPath outer(container);
    MeasuredSubPath inner(candidate);
    if (!outer.Contains(inner)) return false;
    candidate.kind = SubPathKind::Interior;
    return true;
}

void ClassifySubPaths(const SubPathList& list) {
    constexpr double kOnOutline = 0.1;  // a hole may reach up to there, and files round both
    std::vector<MeasuredSubPath> measured;
    std::vector<CRV_Bounds> boxes;
    measured.reserve(list.size());
    boxes.reserve(list.size());
    for (const auto& sub_path : list) {
        boxes.push_back(measured.emplace_back(*sub_path, kOnOutline).GetBounds());
    }
    const BoxIndex index(boxes);
    for (std::size_t i = 0; i < list.size(); ++i) {
        bool is_hole = false;
        index.ForEachAround(BoundsGrown(boxes[i], -kOnOutline), [&](int number) {
            const auto other = static_cast<std::size_t>(number);
            is_hole = is_hole || (other != i && measured[other].IsAround(measured[i]));
        });
        list[i]->kind = is_hole ? SubPathKind::Interior : SubPathKind::Exterior;
    }
}

void RemoveInnerSubPaths(SubPathList& list) {
    std::erase_if(list,
                  [](const auto& sub_path) { return sub_path->kind == SubPathKind::Interior; });
}
