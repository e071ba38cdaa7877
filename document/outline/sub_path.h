#pragma once

#include <cstdint>
#include <vector>

#include "document/object/object_color.h"
#include "foundation/curve.h"
#include "foundation/point.h"

enum class NodeKind : std::uint8_t { Line = 0, CurveEnd = 1, Control = 2 };
enum class NodeSmoothness : std::uint8_t { Corner = 0, Cusp = 1, Smooth = 2, Symmetric = 3 };
enum class SubPathKind : std::int32_t { Unclassified = 0, Exterior = 1, Interior = 2 };

// A point of an outline, or a handle that bends it. Outlines hold hundreds of thousands of them.
struct CRV_VexoPathNode {
    double x = 0, y = 0;                // where it stands on the mat
    double source_x = 0, source_y = 0;  // before the object's transform
    NodeKind kind = NodeKind::Line;
    NodeSmoothness smoothness = NodeSmoothness::Cusp;
    bool selected = false;
    bool handles_shown = false;  // when it was painted last; only such a handle can be clicked
    bool handle_enabled = true;  // off for the handles of a corner, which can't be picked

    [[nodiscard]] bool IsControl() const { return kind == NodeKind::Control; }
    [[nodiscard]] CRV_Point Position() const { return {x, y}; }
    [[nodiscard]] CRV_Point Source() const { return {source_x, source_y}; }
    void MoveTo(CRV_Point point) {
        x = source_x = point.x;
        y = source_y = point.y;
    }
    void MoveBy(CRV_Point offset) {
        x += offset.x;
        y += offset.y;
        source_x += offset.x;
        source_y += offset.y;
    }
    // Where the other stands, on the mat and before the transform.
    void MoveOnto(const CRV_VexoPathNode& other) {
        x = other.x;
        y = other.y;
        source_x = other.source_x;
        source_y = other.source_y;
    }
};

// One line of an outline, open or closed. Two handles followed by an end make a curve; every other
// node ends a straight piece. A closed one repeats its start as its last node.
struct CRV_VexoSubPath {
    std::vector<CRV_VexoPathNode> nodes;
    ObjectColor colour = 0xFFFFFF;
    SubPathKind kind = SubPathKind::Unclassified;
    bool closed = false;
};

// Points at a node by its place in its sub-path, and steps to its neighbours. Adding or removing
// nodes before it makes it point elsewhere; a node's `selected` mark stays with the node.
struct CRV_VexoNodeRef {
    CRV_VexoSubPath* sub_path = nullptr;
    int index = -1;

    explicit operator bool() const {
        return sub_path && index >= 0 && index < static_cast<int>(sub_path->nodes.size());
    }
    CRV_VexoPathNode& operator*() const { return sub_path->nodes[static_cast<std::size_t>(index)]; }
    CRV_VexoPathNode* operator->() const { return &**this; }
    [[nodiscard]] CRV_VexoNodeRef Prev() const { return Step(-1); }
    [[nodiscard]] CRV_VexoNodeRef Next() const { return Step(1); }
    friend bool operator==(const CRV_VexoNodeRef&, const CRV_VexoNodeRef&) = default;

private:
    [[nodiscard]] CRV_VexoNodeRef Step(int by) const {
        const CRV_VexoNodeRef to{sub_path, index + by};
        return *this && to ? to : CRV_VexoNodeRef{};
    }
};

[[nodiscard]] inline bool NodeIsHandle(CRV_VexoNodeRef node) {
    return node && node->IsControl();
}

[[nodiscard]] CRV_VexoPathNode MakePathNode(CRV_Point point, NodeKind kind,
                                            NodeSmoothness smoothness = NodeSmoothness::Cusp);

// Stores the smoothness; the handles of a corner can't be picked.
void NodeSetSmoothness(CRV_VexoNodeRef node, NodeSmoothness smoothness);
// Within the reach to each side; all in internal units.
[[nodiscard]] bool NodeIsNear(const CRV_VexoPathNode& node, double x, double y, double reach);
// The node itself when it is no handle, else the nearest such node before or after it.
[[nodiscard]] CRV_VexoNodeRef NodePrevAnchor(CRV_VexoNodeRef node);
[[nodiscard]] CRV_VexoNodeRef NodeNextAnchor(CRV_VexoNodeRef node);
[[nodiscard]] bool NodeAdjoinsCurve(CRV_VexoNodeRef node);

// Same outline before any transform, flags cleared, not classified.
[[nodiscard]] CRV_VexoSubPath SubPathCopy(const CRV_VexoSubPath& source);
CRV_VexoNodeRef SubPathAppendNode(CRV_VexoSubPath& sub_path, const CRV_VexoPathNode& node);
CRV_VexoNodeRef SubPathInsertNodeBefore(CRV_VexoSubPath& sub_path, int index,
                                        const CRV_VexoPathNode& node);

[[nodiscard]] CRV_VexoNodeRef SubPathFirstNode(CRV_VexoSubPath& sub_path);
[[nodiscard]] CRV_VexoNodeRef SubPathLastNode(CRV_VexoSubPath& sub_path);
// Anchors are the nodes that are no handles.
[[nodiscard]] CRV_VexoNodeRef SubPathFirstAnchor(CRV_VexoSubPath& sub_path);
[[nodiscard]] CRV_VexoNodeRef SubPathAnchorFromEnd(CRV_VexoSubPath& sub_path, int n);

void SubPathRemoveFirstNode(CRV_VexoSubPath& sub_path);
void SubPathTruncateAfter(CRV_VexoSubPath& sub_path, int index);
// Removes an anchor with its handles; false when there is no such node.
[[nodiscard]] bool SubPathDeleteNode(CRV_VexoSubPath& sub_path, int index);

// Closed means that both ends lie within 0.1 of each other.
void SubPathUpdateClosed(CRV_VexoSubPath& sub_path);
void SubPathClose(CRV_VexoSubPath& sub_path);
void SubPathReverse(CRV_VexoSubPath& sub_path);

// Makes the node a corner, cusp, smooth or symmetric one, bending straight sides where needed.
// False for handles and for sub-paths of fewer than three nodes.
[[nodiscard]] bool SubPathConvertNode(CRV_VexoSubPath& sub_path, int index,
                                      NodeSmoothness smoothness);

// Without the closing node.
[[nodiscard]] int SubPathCountAnchors(const CRV_VexoSubPath& sub_path);
// At most one point, however often it is repeated.
[[nodiscard]] bool SubPathIsDegenerate(const CRV_VexoSubPath& sub_path);

// The rectangle around all nodes, handles too, before the transform: what project files store.
[[nodiscard]] CRV_Bounds SubPathSourceBounds(const CRV_VexoSubPath& sub_path);
// The tight rectangle around the drawn outline; (0, 0, 1, 1) for an empty one.
[[nodiscard]] CRV_Bounds SubPathGetBounds(const CRV_VexoSubPath& sub_path);
// However many nodes it has: closed, it would only run there and back.
[[nodiscard]] bool SubPathIsStraight(const CRV_VexoSubPath& sub_path);
// True for an open line and for one that only runs there and back.
[[nodiscard]] bool EnclosesNothing(const CRV_VexoSubPath& line);
// Marks the candidate as a hole when it lies wholly inside the closed container.
bool SubPathContains(const CRV_VexoSubPath& container, CRV_VexoSubPath& candidate);

// The outline as a polyline, each point times `scale`, curves in steps of the given length.
[[nodiscard]] std::vector<CRV_Point> SubPathFlatten(const CRV_VexoSubPath& sub_path, double step,
                                                    double scale);

// Walks the outline: move_to(node) once, then line_to(node) or curve_to(handle, handle, node).
template <class MoveTo, class LineTo, class CurveTo>
void SubPathWalk(const CRV_VexoSubPath& sub_path, MoveTo&& move_to, LineTo&& line_to,
                 CurveTo&& curve_to) {
    const CRV_VexoPathNode* node = sub_path.nodes.data();
    const CRV_VexoPathNode* const end = node + sub_path.nodes.size();
    while (node != end && node->IsControl()) ++node;
    if (node == end) return;
    move_to(*node);
    for (++node; node != end;) {
        if (!node->IsControl()) {
            line_to(*node++);
        } else {
            if (end - node < 3) return;
            curve_to(node[0], node[1], node[2]);
            node += 3;
        }
    }
}

// The same in pieces: line(from, to) and curve(bezier), by the places on the mat.
template <class Line, class Curve>
void SubPathForEachSegment(const CRV_VexoSubPath& sub_path, Line&& line, Curve&& curve) {
    CRV_Point from;
    SubPathWalk(
        sub_path, [&](const CRV_VexoPathNode& node) { from = node.Position(); },
        [&](const CRV_VexoPathNode& node) {
            line(from, node.Position());
            from = node.Position();
        },
        [&](const CRV_VexoPathNode& c1, const CRV_VexoPathNode& c2, const CRV_VexoPathNode& node) {
            curve(CRV_CubicBezier{from, c1.Position(), c2.Position(), node.Position()});
            from = node.Position();
        });
}
