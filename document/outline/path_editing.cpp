/*
 * Finds, drags and splits the pieces of an outline and looks up its nodes. Places come in as
 * inches and are converted, whereas reach and known distances are already in internal units.
 * Searches go through the displayed outline, which ObjectTakeShownOutline can make the object's
 * own before it is edited. A drag goes from SegmentDragBegin through SegmentDragMove to
 * SegmentDragFree. Pieces are named by node indices, so inserting or deleting nodes changes what
 * an older reference means.
 */
#include "document/outline/path_editing.h"

#include <algorithm>
#include <cmath>

#include "foundation/segment.h"

namespace {

// Start and end must be three apart with a handle next to each, as in nodes 4, 5, 6, 7. CurveOf
// relies on this.
bool IsCurve(const PathSegment& segment) {
    return NodeIsHandle(segment.start.Next()) && NodeIsHandle(segment.end.Prev()) &&
           segment.end.index == segment.start.index + 3;
}

CRV_CubicBezier CurveOf(const PathSegment& segment) {
    return {segment.start->Position(), segment.start.Next()->Position(),
            segment.end.Prev()->Position(), segment.end->Position()};
}

// How far the second handle takes part when the curve is dragged at t; the first takes the rest.
double SecondHandleShare(double t) {
    // Rises from 0 at 1/6 to 0.5 in the middle; at 1/3 it is 0.0625. The other half mirrors it, so
    // 2/3 gives 0.9375 and the shares of t and 1 - t add up to 1.
    const auto ease = [](double s) { return 0.5 * std::pow((6 * s - 1) * 0.5, 3); };
    if (t <= 1.0 / 6) return 0;
    if (t <= 0.5) return ease(t);
    return t <= 5.0 / 6 ? 1 - ease(1 - t) : 1;
}

void DragCurve(const CRV_VexoSegmentDrag& drag, CRV_Point move) {
    const double t = drag.t;
    const double share = SecondHandleShare(t);
    // Moving the handles shifts the point at t by 3t(1-t)² of the first move plus 3t²(1-t) of the
    // second. Dividing by these weights keeps the grabbed point under the pointer: at t = 0.5 both
    // handles go 4/3 of the way, and 0.375 · 4/3 · 2 = 1. t must lie strictly between 0 and 1.
    const CRV_Point first = move * ((1 - share) / (3 * t * (1 - t) * (1 - t)));
    const CRV_Point second = move * (share / (3 * t * t * (1 - t)));
    // Starts from the saved curve, so `move` is the whole way since the press and no rounding adds
    // up.
    drag.segment.start.Next()->MoveTo(drag.saved_curve->p1 + first);
    drag.segment.end.Prev()->MoveTo(drag.saved_curve->p2 + second);
}

void DragLine(const PathSegment& segment, CRV_Point move) {
    CRV_VexoSubPath& sub_path = *segment.start.sub_path;
    segment.start->MoveTo(segment.start->Position() + move);
    segment.end->MoveTo(segment.end->Position() + move);
    if (!sub_path.closed) return;
    // The start and the closing node stay together.
    if (!segment.start.Prev()) {
        SubPathAnchorFromEnd(sub_path, 0)->MoveTo(segment.start->Position());
    }
    if (!segment.end.Next()) SubPathFirstAnchor(sub_path)->MoveTo(segment.end->Position());
}

template <class Visit>
void ForEachEditableNode(CRV_VexoObject& object, Visit&& visit) {
    for (const auto& sub_path : object.DisplayedOutline()) {
        if (IsFilledHole(object, *sub_path)) continue;
        const int count = static_cast<int>(sub_path->nodes.size());
        // Node 0 of a closed outline lies on the closing node. Leaving it out keeps one place from
        // being found twice.
        for (int i = sub_path->closed ? 1 : 0; i < count; ++i)
            visit(CRV_VexoNodeRef{sub_path.get(), i});
    }
}

// Whether a piece with these ends and handles can come nearer than that.
bool MayBeNear(CRV_Point point, std::initializer_list<CRV_Point> corners, double reach) {
    // A Bézier curve never leaves the box around its four points, so this cheap test can't rule
    // out a piece that is near enough.
    CRV_Bounds box = EmptyBounds;
    for (const CRV_Point corner : corners) BoundsExtend(box, corner.x, corner.y);
    return point.x > box.min_x - reach && point.x < box.max_x + reach &&
           point.y > box.min_y - reach && point.y < box.max_y + reach;
}

double DistanceToLine(CRV_Point point, CRV_Point from, CRV_Point to, double known) {
    // Gives `known` back when the piece is too far off to matter. FindSegment accepts only what is
    // strictly less, so that counts as no find.
    return MayBeNear(point, {from, to}, known) ? PointSegmentDistance(from, to, point) : known;
}

double DistanceToCurve(CRV_Point point, const CRV_CubicBezier& curve, double known) {
    if (!MayBeNear(point, {curve.p0, curve.p1, curve.p2, curve.p3}, known)) return known;
    return VectorLength(point - BezierNearestPoint(curve.p0, curve.p1, curve.p2, curve.p3, point));
}

// Remembers the piece of the sub-path that lies closer than `nearest` (internal units), if any
// does.
void FindSegment(const CRV_VexoSubPath& sub_path, CRV_Point point, double& nearest,
                 std::pair<int, int>& segment) {
    const CRV_VexoPathNode* const first = sub_path.nodes.data();
    const CRV_VexoPathNode* from = nullptr;
    const auto take = [&](const CRV_VexoPathNode& node, double distance) {
        // Of pieces at equal distance the first is kept. Each find lowers `nearest`, so the box
        // test spares more of the later pieces.
        if (distance < nearest) {
            nearest = distance;
            // Subtracting the address of the first node gives the index.
            segment = {static_cast<int>(from - first), static_cast<int>(&node - first)};
        }
        // Moves on even without a find, as the next piece starts at this node.
        from = &node;
    };
    SubPathWalk(
        sub_path, [&](const CRV_VexoPathNode& node) { from = &node; },
        [&](const CRV_VexoPathNode& node) {
            take(node, DistanceToLine(point, from->Position(), node.Position(), nearest));
        },
        [&](const CRV_VexoPathNode& c1, const CRV_VexoPathNode& c2, const CRV_VexoPathNode& node) {
            take(node, DistanceToCurve(
                           point, {from->Position(), c1.Position(), c2.Position(), node.Position()},
                           nearest));
        });
}

}  // namespace

bool PathInsertNodeOnSegment(const PathSegment& segment, double x, double y) {
    const CRV_VexoNodeRef start = segment.start;
    if (!start || !segment.end) return false;
    std::vector<CRV_VexoPathNode>& nodes = start.sub_path->nodes;
    const CRV_Point point = CRV_Point{x, y} * InternalUnitsPerInch;
    if (!IsCurve(segment)) {
        // The new node goes on the side itself, not where the pointer was, so the shape stays the
        // same.
        const CRV_Point foot =
            ClosestPointOnSegment(point, start->Position(), segment.end->Position());
        nodes.insert(nodes.begin() + start.index + 1, MakePathNode(foot, NodeKind::Line));
        return true;
    }
    const CRV_CubicBezier curve = CurveOf(segment);
    double t = 0;
    static_cast<void>(BezierNearestPoint(curve.p0, curve.p1, curve.p2, curve.p3, point, &t));
    CRV_CubicBezier first, second;
    BezierSplit(curve, t, first, second);
    // The old handles become the outer ones of the two halves. They are moved before the
    // insertion, which shifts the nodes behind it.
    start.Next()->MoveTo(first.p1);
    segment.end.Prev()->MoveTo(second.p2);
    // Goes between the old handles. With the curve on nodes 4 to 7 the new ones are 6, 7 and 8,
    // and the old end becomes 10. Index 7 in `segment` then names the new anchor.
    nodes.insert(nodes.begin() + start.index + 2, {MakePathNode(first.p2, NodeKind::Control),
                                                   MakePathNode(first.p3, NodeKind::CurveEnd),
                                                   MakePathNode(second.p1, NodeKind::Control)});
    return true;
}

void SegmentDragBegin(CRV_VexoSegmentDrag& drag, double x, double y) {
    // At the very ends no handle could move the curve.
    constexpr double kFromEnds = 0.01;
    drag.press_x = x;
    drag.press_y = y;
    // A straight side keeps no curve, and that makes SegmentDragMove shift it as a line.
    drag.saved_curve.reset();
    if (!drag.segment.start || !drag.segment.end || !IsCurve(drag.segment)) return;
    const CRV_CubicBezier curve = CurveOf(drag.segment);
    static_cast<void>(BezierNearestPoint(curve.p0, curve.p1, curve.p2, curve.p3,
                                         CRV_Point{x, y} * InternalUnitsPerInch, &drag.t));
    // Near an end the handle would have to move very far: at t = 0.01 it already goes about 34
    // times as far as the pointer.
    drag.t = std::clamp(drag.t, kFromEnds, 1 - kFromEnds);
    drag.saved_curve = curve;
}

void SegmentDragMove(CRV_VexoSegmentDrag& drag, double x, double y) {
    if (!drag.segment.start || !drag.segment.end) return;
    const CRV_Point move = CRV_Point{x - drag.press_x, y - drag.press_y} * InternalUnitsPerInch;
    if (drag.saved_curve && IsCurve(drag.segment)) {
        DragCurve(drag, move);
        return;
    }
    DragLine(drag.segment, move);
    // A line moves step by step, a curve by the whole way since the press. As the pointer goes
    // from 1.0 to 1.2 and 1.5, a line gets 0.2 and 0.3, a curve 0.2 and 0.5. So only here does the
    // press point follow.
    drag.press_x = x;
    drag.press_y = y;
}

void SegmentDragFree(CRV_VexoSegmentDrag& drag) {
    // Without it a further move would shift the segment as a line, so a new drag has to begin with
    // SegmentDragBegin.
    drag.saved_curve.reset();
}

CRV_VexoObject* EditedOutlineOf(CRV_VexoObject* object) {
    if (object == nullptr) return nullptr;
    const TextOnPathPair pair = GroupFindTextOnPathPair(*object);
    return pair ? pair.companion : object;
}

// Makes the displayed outline the object's own. Does nothing if it already is, so it may be called
// before each edit.
void ObjectTakeShownOutline(CRV_VexoObject& object) {
    SubPathList& shown = object.DisplayedOutline();
    if (&shown == &object.sub_paths) return;
    object.CountEdit();
    // The pen may point into the old sub-paths, which the move below destroys.
    object.pen = {};
    object.appearance.style = FillsHoles(object) ? ObjectStyle::Blackout : ObjectStyle::Normal;
    // Sub-paths change owner but not address, so references to nodes of the displayed outline stay
    // good. Those into the former list are lost.
    object.sub_paths = std::move(shown);
    object.decorations.shadow_outline.reset();
    object.decorations.digest = 0;
}

void ObjectSettleOutline(CRV_VexoObject& object) {
    ObjectTakeShownOutline(object);
    // The group hands its transform down before the object bakes, so that the bake finds it there.
    if (CRV_VexoObject* const top = ObjectTopGroup(object)) top->PushTransformToChildren();
    object.BakeTransform();
}

bool ObjectDeleteSubPath(CRV_VexoObject& object, const CRV_VexoSubPath* sub_path) {
    // Both entries may be the same list; the second look then finds nothing.
    for (SubPathList* const list : {&object.sub_paths, &object.DisplayedOutline()}) {
        const auto found =
            std::ranges::find(*list, sub_path, &std::unique_ptr<CRV_VexoSubPath>::get);
        if (found == list->end()) continue;
        // Has to happen before the sub-path is freed.
        if (object.pen.sub_path == sub_path) object.pen = {};
        list->erase(found);
        return true;
    }
    return false;
}

void ObjectShowNodeHandles(CRV_VexoNodeRef node) {
    if (node) node->handles_shown = true;
}

void ObjectClearShownHandles(CRV_VexoObject& object) {
    for (SubPathList* const list : {&object.sub_paths, &object.DisplayedOutline()}) {
        for (const auto& sub_path : *list) {
            for (CRV_VexoPathNode& node : sub_path->nodes) node.handles_shown = false;
        }
    }
}

bool SubPathHitTestOutline(const CRV_VexoSubPath& sub_path, double x, double y, double reach) {
    // Starts at the reach, so only a piece that is closer can lower it. One exactly at that
    // distance is a miss.
    double nearest = reach;
    std::pair<int, int> segment;
    FindSegment(sub_path, CRV_Point{x, y} * InternalUnitsPerInch, nearest, segment);
    return nearest < reach;
}

// Gives `known` back, and leaves `segment` as it was, if nothing is closer. A caller can thus pass
// the best distance so far from object to object.
double ObjectOutlineDistance(CRV_VexoObject& object, double x, double y, double known,
                             PathSegment* segment) {
    const CRV_Point point = CRV_Point{x, y} * InternalUnitsPerInch;
    for (const auto& sub_path : object.DisplayedOutline()) {
        if (IsFilledHole(object, *sub_path)) continue;
        // Reset for each sub-path, because FindSegment leaves it alone without a find. `known`
        // carries over, so a later sub-path replaces the segment only by being closer.
        std::pair<int, int> ends{-1, -1};
        FindSegment(*sub_path, point, known, ends);
        if (segment && ends.first >= 0)
            *segment = {{sub_path.get(), ends.first}, {sub_path.get(), ends.second}};
    }
    return known;
}

bool ObjectFindSegmentNear(CRV_VexoObject& object, PathSegment& segment, double x, double y,
                           double reach) {
    return ObjectOutlineDistance(object, x, y, reach, &segment) < reach;
}

// Adds to `nodes` without emptying it. The borders belong to the rectangle, and a negative width
// or height finds nothing.
void ObjectCollectNodesInRect(CRV_VexoObject& object, std::vector<CRV_VexoNodeRef>& nodes, double x,
                              double y, double width, double height) {
    const CRV_Point low = CRV_Point{x, y} * InternalUnitsPerInch;
    const CRV_Point high = CRV_Point{x + width, y + height} * InternalUnitsPerInch;
    ForEachEditableNode(object, [&](CRV_VexoNodeRef node) {
        if (!node->IsControl() && node->x >= low.x && node->x <= high.x && node->y >= low.y &&
            node->y <= high.y) {
            nodes.push_back(node);
        }
    });
}

CRV_VexoNodeRef PathFindNodeNear(CRV_VexoObject& object, int flags, double x, double y,
                                 double reach) {
    const CRV_Point point = CRV_Point{x, y} * InternalUnitsPerInch;
    // Whoever presses on an end means the end, and no handle that is too short to be told from it.
    const auto is_end = [&](CRV_VexoNodeRef node) {
        return node && !node->IsControl() && NodeIsNear(*node, point.x, point.y, reach / 2);
    };
    const auto accepts = [&](CRV_VexoNodeRef node) {
        if ((flags & NodeSearch::SkipSelected) && node->selected) return false;
        if (!node->IsControl()) return true;
        // With a reach of 8, a press 3 units from an anchor and 1 from its handle takes the
        // anchor, since 3 is within 4. At 5 units from the anchor the handle wins.
        if ((flags & NodeSearch::SkipHandles) || is_end(node.Prev()) || is_end(node.Next()))
            return false;
        // SkipSelected outweighs ShownHandlesOnly: with it, handles that aren't shown are found
        // too.
        return (flags & NodeSearch::SkipSelected) || !(flags & NodeSearch::ShownHandlesOnly) ||
               node->handles_shown;
    };
    CRV_VexoNodeRef found;
    double nearest = 0;
    ForEachEditableNode(object, [&](CRV_VexoNodeRef node) {
        if (!node->handle_enabled || !NodeIsNear(*node, point.x, point.y, reach)) return;
        const double distance = VectorLength(node->Position() - point);
        // The first of two equally near nodes stays. The neighbours are looked at only for a node
        // that would win.
        if ((found && distance >= nearest) || !accepts(node)) return;
        found = node;
        nearest = distance;
    });
    return found;
}
