#include <algorithm>
#include <cmath>
#include <utility>

#include "document/outline/path_editing.h"

namespace {

using PathPen = CRV_VexoObject::PathPen;

CRV_VexoNodeRef CurrentNode(const CRV_VexoObject& object) {
    return {object.pen.sub_path, object.pen.current_node};
}

CRV_VexoNodeRef LastNode(const CRV_VexoObject& object) {
    return {object.pen.sub_path, object.pen.last_node};
}

void Deselect(CRV_VexoNodeRef node) {
    if (node) node->selected = false;
}

void MakeCurrent(CRV_VexoObject& object, CRV_VexoNodeRef node) {
    object.pen.current_node = node.index;
    if (node) node->selected = true;
}

CRV_VexoNodeRef AddNode(CRV_VexoObject& object, NodeKind kind, CRV_Point at) {
    return object.PathAddNode(kind, NodeSmoothness::Cusp, at.x, at.y);
}

// Takes out the first node, which all remembered places count from.
void RemoveLeadingHandle(PathPen& pen) {
    if (!NodeIsHandle(SubPathFirstNode(*pen.sub_path))) return;
    SubPathRemoveFirstNode(*pen.sub_path);
    for (int* const place : {&pen.current_node, &pen.last_node, &pen.start_node}) {
        *place = std::max(*place - 1, -1);
    }
}

// A line that was turned round gets its direction back: a text may run along it.
int FinishLine(CRV_VexoObject& object) {
    const PathPen pen = std::exchange(object.pen, {});
    if (pen.from_start) SubPathReverse(*pen.sub_path);
    object.UpdateGeometry();
    return static_cast<int>(pen.sub_path->nodes.size());
}

}  // namespace

void PenAddLineNode(CRV_VexoObject& object, double x, double y) {
    Deselect(CurrentNode(object));
    const CRV_VexoNodeRef last = LastNode(object);
    if (NodeIsHandle(last)) {
        last->kind = NodeKind::Line;
        MakeCurrent(object, last);
    } else {
        MakeCurrent(object, AddNode(object, NodeKind::Line, {x, y}));
    }
}

void PenAddCurveNode(CRV_VexoObject& object, bool may_end_at_last, double x, double y) {
    constexpr double kReach = 4.0;
    PathPen& pen = object.pen;
    const CRV_VexoNodeRef last = LastNode(object);
    if (!last) return;
    Deselect(CurrentNode(object));

    CRV_Point at{x, y};
    CRV_VexoNodeRef end;
    if (last->IsControl()) {
        const CRV_VexoNodeRef before = SubPathAnchorFromEnd(*pen.sub_path, 1);
        if (may_end_at_last && pen.sub_path->nodes.size() > 3 && before &&
            std::abs(x - before->x) < kReach && std::abs(y - before->y) < kReach) {
            SubPathTruncateAfter(*pen.sub_path, before.index);
            AddNode(object, NodeKind::Control, at);
        }
        AddNode(object, NodeKind::Control, at);
        end = AddNode(object, NodeKind::CurveEnd, at);
    } else {
        // The node is pulled out into a handle, and a new one takes its place.
        at = last->Position();
        last->kind = NodeKind::Control;
        end = AddNode(object, NodeKind::CurveEnd, at);
        if (last.index == pen.start_node) pen.start_node = end.index;
    }
    MakeCurrent(object, end);
    AddNode(object, NodeKind::Control, at);
}

void PenMakeCurveHandle(CRV_VexoObject& object) {
    const CRV_VexoNodeRef last = LastNode(object);
    const CRV_VexoNodeRef before = last.Prev();
    if (!last || last->IsControl() || !before) return;

    Deselect(CurrentNode(object));
    const CRV_Point at = last->Position();
    if (before->IsControl()) {
        const CRV_Point mirrored = at * 2 - before->Position();
        MakeCurrent(object, AddNode(object, NodeKind::Control, mirrored));
        return;
    }
    last->kind = NodeKind::Control;
    last->MoveTo(before->Position());
    AddNode(object, NodeKind::Control, at);
    MakeCurrent(object, AddNode(object, NodeKind::CurveEnd, at));
    AddNode(object, NodeKind::Control, at);
}

void PathOffsetCurrentHandle(CRV_VexoObject& object, double dx, double dy) {
    const CRV_VexoNodeRef handle = LastNode(object);
    if (!NodeIsHandle(handle)) return;
    const CRV_Point move = CRV_Point{dx, dy} * InternalUnitsPerInch;
    handle->MoveBy(move);
    const CRV_VexoNodeRef opposite = handle.Prev().Prev();
    if (NodeIsHandle(opposite)) opposite->MoveBy(move * -1);
}

void PathSetCurrentPoint(CRV_VexoObject& object, double x, double y) {
    const CRV_VexoNodeRef current = CurrentNode(object);
    if (!current) return;
    current->MoveTo({x, y});
    for (const CRV_VexoNodeRef neighbour : {current.Prev(), current.Next()}) {
        if (NodeIsHandle(neighbour)) neighbour->MoveTo({x, y});
    }
}

CRV_Point PathGetCurrentPoint(const CRV_VexoObject& object) {
    const CRV_VexoNodeRef current = CurrentNode(object);
    if (!current) return {};
    const CRV_VexoNodeRef anchor = NodePrevAnchor(current.Prev());
    return anchor ? anchor->Position() : current->Position();
}

int PenCloseAtStart(CRV_VexoObject& object) {
    PathPen& pen = object.pen;
    const CRV_VexoNodeRef current = CurrentNode(object);
    const CRV_VexoNodeRef start{pen.sub_path, pen.start_node};
    if (!current || !start) return 0;

    current->selected = false;
    if (NodeIsHandle(current.Prev()))
        current.Prev()->MoveBy(start->Position() - current->Position());
    current->MoveOnto(*start);
    if (current->kind != NodeKind::Line && NodeIsHandle(current.Next())) {
        pen.sub_path->nodes.erase(pen.sub_path->nodes.begin() + current.index + 1);
    }
    if (pen.sub_path->nodes.size() > 2) RemoveLeadingHandle(pen);
    if (SubPathIsStraight(*pen.sub_path)) return PathListFinish(object);
    pen.sub_path->closed = true;
    return FinishLine(object);
}

int PathListFinish(CRV_VexoObject& object) {
    PathPen& pen = object.pen;
    if (!pen.sub_path) return 0;
    RemoveLeadingHandle(pen);
    PenRemoveCurrentNode(object);
    return FinishLine(object);
}

void PenRemoveCurrentNode(CRV_VexoObject& object) {
    PathPen& pen = object.pen;
    const CRV_VexoNodeRef current = CurrentNode(object);
    if (!current) return;
    if (NodeIsHandle(current.Next())) {
        // The curve drawn last: its two handles, its end and the loose handle.
        std::vector<CRV_VexoPathNode>& nodes = pen.sub_path->nodes;
        nodes.resize(nodes.size() - std::min<std::size_t>(nodes.size(), 4));
    } else {
        static_cast<void>(SubPathDeleteNode(*pen.sub_path, current.index));
    }
    pen.current_node = -1;
    pen.last_node = static_cast<int>(pen.sub_path->nodes.size()) - 1;
}

bool PenResumeAt(CRV_VexoObject& object, CRV_VexoNodeRef node) {
    if (!node || node.sub_path->closed || (node.Prev() && node.Next())) return false;
    CRV_VexoSubPath& sub_path = *node.sub_path;
    PathPen& pen = object.pen;
    pen = {};
    pen.from_start = !node.Prev();
    if (pen.from_start) SubPathReverse(sub_path);
    pen.sub_path = &sub_path;
    pen.start_node = 0;
    pen.last_node = SubPathLastNode(sub_path).index;
    pen.start_x = sub_path.nodes.front().x;
    pen.start_y = sub_path.nodes.front().y;
    pen.x = sub_path.nodes.back().x;
    pen.y = sub_path.nodes.back().y;
    return true;
}
