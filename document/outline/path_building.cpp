/*
 * Builds outlines node by node. The object's `pen` holds the sub-path being written, the current
 * point and the last node; without a sub-path, lines and curves do nothing. ObjectMoveTo places
 * the first node at once, while PathBeginAt leaves it open until the first deferred line or curve
 * settles its kind. The ready shapes are made of the same steps.
 */
#include "document/outline/path_editing.h"

namespace {

// Handles of this share of the radius make a quarter circle.
constexpr double kCircleHandle = 0.5522847498;

void StartSubPath(CRV_VexoObject& object, double x, double y) {
    object.sub_paths.push_back(std::make_unique<CRV_VexoSubPath>());
    object.pen = {};
    // The sub-path is held by a unique_ptr, so this pointer stays good when the list grows.
    object.pen.sub_path = object.sub_paths.back().get();
    object.pen.x = object.pen.start_x = x;
    object.pen.y = object.pen.start_y = y;
    object.ExtendBounds(x, y);
}

// Four quarter curves from the leftmost point by way of the top, ending where they began. Around
// (0, 0) with both radii 10, the first has its handles at about (-10, -5.52) and (-5.52, -10).
void AddOval(CRV_VexoObject& object, CRV_Point centre, double rx, double ry) {
    const double left = centre.x - rx, right = centre.x + rx;
    const double top = centre.y - ry, bottom = centre.y + ry;
    const double kx = kCircleHandle * rx, ky = kCircleHandle * ry;
    ObjectMoveTo(object, left, centre.y);
    object.PathCurveTo(left, centre.y - ky, centre.x - kx, top, centre.x, top);
    object.PathCurveTo(centre.x + kx, top, right, centre.y - ky, right, centre.y);
    object.PathCurveTo(right, centre.y + ky, centre.x + kx, bottom, centre.x, bottom);
    object.PathCurveTo(centre.x - kx, bottom, left, centre.y + ky, left, centre.y);
}

CRV_Point CentreOf(const CRV_Bounds& rect) {
    return {rect.min_x + rect.Width() / 2, rect.min_y + rect.Height() / 2};
}

}  // namespace

CRV_VexoNodeRef CRV_VexoObject::PathAddNode(NodeKind node_kind, NodeSmoothness smoothness, double x,
                                            double y) {
    if (!pen.sub_path) return {};
    const CRV_VexoNodeRef node = SubPathAppendNode(*pen.sub_path, MakePathNode({x, y}, node_kind));
    NodeSetSmoothness(node, smoothness);
    const CRV_VexoNodeRef before = node.Prev();
    // Concerns only the first control node after an anchor: behind a corner node its handle is
    // switched off.
    if (node->IsControl() && before && !before->IsControl()) {
        node->handle_enabled = before->smoothness != NodeSmoothness::Corner;
    }
    pen.last_node = node.index;
    return node;
}

// Leaves the sub-paths alone but lets go of the current one, so nothing is added until another is
// started.
void CRV_VexoObject::PathReset() {
    bounds = EmptyBounds;
    pen = {};
    pen.pending_start = true;
}

void ObjectMoveTo(CRV_VexoObject& object, double x, double y) {
    // The sub-path before is finished now, so whether it is closed can be settled.
    if (object.pen.sub_path) SubPathUpdateClosed(*object.pen.sub_path);
    StartSubPath(object, x, y);
    object.PathAddNode(NodeKind::Line, NodeSmoothness::Cusp, x, y);
}

void CRV_VexoObject::PathLineTo(double x, double y) {
    if (!pen.sub_path) return;
    PathAddNode(NodeKind::Line, NodeSmoothness::Cusp, x, y);
    ExtendBounds(x, y);
    pen.x = x;
    pen.y = y;
}

void CRV_VexoObject::PathCurveTo(double x1, double y1, double x2, double y2, double x3, double y3) {
    if (!pen.sub_path) return;
    // Takes in the curve itself, not its handles, and needs the pen still at the curve's start.
    BoundsExtendByCurve(bounds, CRV_CubicBezier{{pen.x, pen.y}, {x1, y1}, {x2, y2}, {x3, y3}});
    PathAddNode(NodeKind::Control, NodeSmoothness::Cusp, x1, y1);
    PathAddNode(NodeKind::Control, NodeSmoothness::Cusp, x2, y2);
    PathAddNode(NodeKind::CurveEnd, NodeSmoothness::Cusp, x3, y3);
    pen.x = x3;
    pen.y = y3;
}

void CRV_VexoObject::PathBeginAt(double x, double y) {
    bounds = EmptyBounds;
    StartSubPath(*this, x, y);
    // Must follow StartSubPath, which resets the pen.
    pen.pending_start = true;
}

void CRV_VexoObject::PathLineToDeferred(double x, double y) {
    if (!pen.sub_path) return;
    if (pen.pending_start) {
        pen.pending_start = false;
        PathAddNode(NodeKind::Line, NodeSmoothness::Cusp, pen.start_x, pen.start_y);
    } else if (const CRV_VexoNodeRef last{pen.sub_path, pen.last_node}) {
        // In deferred paths a node's kind tells what leaves it, so a curve's end turns into a line
        // node when a line follows.
        last->kind = NodeKind::Line;
    }
    PathLineTo(x, y);
}

// Raises the quadratic curve to a cubic one of the same shape. From (0, 0) by way of (3, 6) to (6,
// 0) the handles become (2, 4) and (4, 4).
void CRV_VexoObject::PathQuadToDeferred(double qx, double qy, double x, double y) {
    const double x1 = pen.x + (qx - pen.x) * 2 / 3;
    const double y1 = pen.y + (qy - pen.y) * 2 / 3;
    PathCurveToDeferred(x1, y1, x1 + (x - pen.x) / 3, y1 + (y - pen.y) / 3, x, y);
}

void CRV_VexoObject::PathCurveToDeferred(double x1, double y1, double x2, double y2, double x3,
                                         double y3) {
    if (!pen.sub_path) return;
    if (pen.pending_start) {
        pen.pending_start = false;
        PathAddNode(NodeKind::CurveEnd, NodeSmoothness::Cusp, pen.start_x, pen.start_y);
    }
    PathCurveTo(x1, y1, x2, y2, x3, y3);
}

// Unlike ObjectMoveTo, this leaves the sub-path before as it is and notes the index of the first
// node in the pen.
void ObjectBeginPath(CRV_VexoObject& object, double x, double y) {
    StartSubPath(object, x, y);
    object.pen.start_node = object.PathAddNode(NodeKind::Line, NodeSmoothness::Cusp, x, y).index;
}

void ObjectAddRectangle(CRV_VexoObject& object, const CRV_Bounds& rect) {
    ObjectMoveTo(object, rect.min_x, rect.min_y);
    object.PathLineTo(rect.max_x, rect.min_y);
    object.PathLineTo(rect.max_x, rect.max_y);
    object.PathLineTo(rect.min_x, rect.max_y);
    // A fifth node on the first corner brings the outline back to its start.
    object.PathLineTo(rect.min_x, rect.min_y);
}

void ObjectAddCircle(CRV_VexoObject& object, const CRV_Bounds& rect) {
    // Only the width counts. In a rectangle of 60 by 40 the circle has radius 30 and reaches 10
    // beyond the top and the bottom.
    const double radius = rect.Width() / 2;
    AddOval(object, CentreOf(rect), radius, radius);
}

void ObjectAddEllipse(CRV_VexoObject& object, const CRV_Bounds& rect) {
    AddOval(object, CentreOf(rect), rect.Width() / 2, rect.Height() / 2);
}

void CRV_VexoObject::ClosePaths() {
    for (CRV_VexoObject* const member : children) member->ClosePaths();
    for (const auto& sub_path : sub_paths) {
        // A straight sub-path would enclose nothing.
        if (sub_path->closed || SubPathIsStraight(*sub_path)) continue;
        CountEdit();
        SubPathClose(*sub_path);
    }
}

void CRV_VexoObject::ReversePaths() {
    // Comes before the test below, so that members are reversed even if this object has no outline
    // of its own.
    for (CRV_VexoObject* const member : children) member->ReversePaths();
    if (!HasOutline() || sub_paths.empty()) return;
    // The indices in the pen would name other nodes after the reversal.
    pen = {};
    for (const auto& sub_path : sub_paths) {
        CountEdit();
        SubPathReverse(*sub_path);
    }
}

// Counts control nodes too but leaves out children; CountAnchorNodes does the opposite in both.
int CRV_VexoObject::CountNodes() const {
    std::size_t count = 0;
    for (const auto& sub_path : DisplayedOutline()) count += sub_path->nodes.size();
    return static_cast<int>(count);
}

int CRV_VexoObject::CountAnchorNodes() const {
    int count = 0;
    for (const auto& sub_path : DisplayedOutline()) count += SubPathCountAnchors(*sub_path);
    for (const CRV_VexoObject* const member : children) count += member->CountAnchorNodes();
    return count;
}
