#include "document/outline/sub_path.h"

#include <algorithm>
#include <cmath>

#include "document/object/object_defaults.h"

namespace {

int LastIndex(const CRV_VexoSubPath& sub_path) {
    return static_cast<int>(sub_path.nodes.size()) - 1;
}

void EraseNodes(CRV_VexoSubPath& sub_path, int first, int count) {
    const auto begin = sub_path.nodes.begin() + first;
    sub_path.nodes.erase(begin, begin + std::min(count, LastIndex(sub_path) - first + 1));
}

// How many handles stand right before the node: those of the curve that it ends.
int HandlesBefore(const CRV_VexoSubPath& sub_path, int index) {
    int count = 0;
    while (count < 2 && index - count > 0 &&
           sub_path.nodes[static_cast<std::size_t>(index - count - 1)].IsControl()) {
        ++count;
    }
    return count;
}

// The handles of the first curve go with its start.
void DeleteStart(CRV_VexoSubPath& sub_path) {
    const int start = SubPathFirstAnchor(sub_path).index;
    int count = start + 1;
    while (count < start + 3 && NodeIsHandle({&sub_path, count})) ++count;
    EraseNodes(sub_path, 0, count);
}

// Takes the start out of a closed line. The closing node stays, moves to the new start and becomes
// of its kind.
void DeleteClosingNode(CRV_VexoSubPath& sub_path) {
    DeleteStart(sub_path);
    if (sub_path.nodes.size() < 2) return;
    sub_path.nodes.back().MoveOnto(sub_path.nodes.front());
    NodeSetSmoothness(SubPathLastNode(sub_path), sub_path.nodes.front().smoothness);
}

}  // namespace

CRV_VexoPathNode MakePathNode(CRV_Point point, NodeKind kind, NodeSmoothness smoothness) {
    CRV_VexoPathNode node;
    node.MoveTo(point);
    node.kind = kind;
    node.smoothness = smoothness;
    return node;
}

void NodeSetSmoothness(CRV_VexoNodeRef node, NodeSmoothness smoothness) {
    if (!node) return;
    node->smoothness = smoothness;
    for (const CRV_VexoNodeRef neighbour : {node.Prev(), node.Next()}) {
        if (NodeIsHandle(neighbour))
            neighbour->handle_enabled = smoothness != NodeSmoothness::Corner;
    }
}

bool NodeIsNear(const CRV_VexoPathNode& node, double x, double y, double reach) {
    return std::abs(x - node.x) <= reach && std::abs(y - node.y) <= reach;
}

CRV_VexoNodeRef NodePrevAnchor(CRV_VexoNodeRef node) {
    while (NodeIsHandle(node)) node = node.Prev();
    return node ? node : CRV_VexoNodeRef{};
}

CRV_VexoNodeRef NodeNextAnchor(CRV_VexoNodeRef node) {
    while (NodeIsHandle(node)) node = node.Next();
    return node ? node : CRV_VexoNodeRef{};
}

bool NodeAdjoinsCurve(CRV_VexoNodeRef node) {
    const bool before = NodeIsHandle(node.Prev());
    const bool after = NodeIsHandle(node.Next());
    return (before && after) || (before && NodeIsHandle(node.Prev().Prev())) ||
           (after && NodeIsHandle(node.Next().Next()));
}

CRV_VexoSubPath SubPathCopy(const CRV_VexoSubPath& source) {
    CRV_VexoSubPath copy;
    copy.colour = source.colour;
    copy.closed = source.closed;
    copy.nodes.reserve(source.nodes.size());
    for (const CRV_VexoPathNode& node : source.nodes) {
        copy.nodes.push_back(MakePathNode(node.Source(), node.kind, node.smoothness));
    }
    return copy;
}

CRV_VexoNodeRef SubPathAppendNode(CRV_VexoSubPath& sub_path, const CRV_VexoPathNode& node) {
    sub_path.nodes.push_back(node);
    return SubPathLastNode(sub_path);
}

CRV_VexoNodeRef SubPathInsertNodeBefore(CRV_VexoSubPath& sub_path, int index,
                                        const CRV_VexoPathNode& node) {
    sub_path.nodes.insert(sub_path.nodes.begin() + index, node);
    return {&sub_path, index};
}

CRV_VexoNodeRef SubPathFirstNode(CRV_VexoSubPath& sub_path) {
    return sub_path.nodes.empty() ? CRV_VexoNodeRef{} : CRV_VexoNodeRef{&sub_path, 0};
}

CRV_VexoNodeRef SubPathLastNode(CRV_VexoSubPath& sub_path) {
    return sub_path.nodes.empty() ? CRV_VexoNodeRef{}
                                  : CRV_VexoNodeRef{&sub_path, LastIndex(sub_path)};
}

CRV_VexoNodeRef SubPathFirstAnchor(CRV_VexoSubPath& sub_path) {
    return NodeNextAnchor(SubPathFirstNode(sub_path));
}

CRV_VexoNodeRef SubPathAnchorFromEnd(CRV_VexoSubPath& sub_path, int n) {
    CRV_VexoNodeRef anchor = NodePrevAnchor(SubPathLastNode(sub_path));
    while (anchor && n-- > 0) anchor = NodePrevAnchor(anchor.Prev());
    return anchor;
}

void SubPathRemoveFirstNode(CRV_VexoSubPath& sub_path) {
    if (!sub_path.nodes.empty()) sub_path.nodes.erase(sub_path.nodes.begin());
}

void SubPathTruncateAfter(CRV_VexoSubPath& sub_path, int index) {
    if (CRV_VexoNodeRef{&sub_path, index}) {
        sub_path.nodes.resize(static_cast<std::size_t>(index) + 1);
    }
}

bool SubPathDeleteNode(CRV_VexoSubPath& sub_path, int index) {
    if (index == 0 && sub_path.closed) index = LastIndex(sub_path);
    const CRV_VexoNodeRef node{&sub_path, index};
    if (!node) return false;

    const bool is_last = !node.Next();
    if (is_last && sub_path.closed) {
        DeleteClosingNode(sub_path);
        return true;
    }
    if (NodeIsHandle(node.Prev()) && NodeIsHandle(node.Next())) {
        // Two curves become one, bent by their outer handles.
        EraseNodes(sub_path, index - 1, 3);
        return true;
    }
    if (index == 0) {
        DeleteStart(sub_path);
        return true;
    }
    const int handles = HandlesBefore(sub_path, index);
    EraseNodes(sub_path, index - handles, 1 + handles);
    // The first handle of a curve behind it belongs to the node before it now.
    const CRV_VexoNodeRef before{&sub_path, index - handles - 1};
    if (before) NodeSetSmoothness(before, before->smoothness);
    return true;
}

void SubPathUpdateClosed(CRV_VexoSubPath& sub_path) {
    constexpr double kReach = 0.1;
    sub_path.closed = false;
    if (sub_path.nodes.empty()) return;
    const CRV_Point gap = sub_path.nodes.back().Source() - sub_path.nodes.front().Source();
    sub_path.closed = std::abs(gap.x) < kReach && std::abs(gap.y) < kReach;
}

void SubPathClose(CRV_VexoSubPath& sub_path) {
    if (sub_path.closed) return;
    const CRV_VexoNodeRef first = SubPathFirstAnchor(sub_path);
    const CRV_VexoNodeRef last = SubPathAnchorFromEnd(sub_path, 0);
    if (!first || first == last) return;

    constexpr double kSamePlace = 1.0;
    if (VectorLength(first->Position() - last->Position()) > kSamePlace) {
        CRV_VexoPathNode closing;
        closing.MoveOnto(*first);
        SubPathInsertNodeBefore(sub_path, last.index + 1, closing);
    } else {
        last->MoveOnto(*first);
    }
    sub_path.closed = true;
}

void SubPathReverse(CRV_VexoSubPath& sub_path) {
    std::reverse(sub_path.nodes.begin(), sub_path.nodes.end());
}

int SubPathCountAnchors(const CRV_VexoSubPath& sub_path) {
    const auto anchors = std::count_if(sub_path.nodes.begin(), sub_path.nodes.end(),
                                       [](const auto& node) { return !node.IsControl(); });
    return static_cast<int>(anchors) - static_cast<int>(sub_path.closed);
}

bool SubPathIsDegenerate(const CRV_VexoSubPath& sub_path) {
    if (sub_path.closed && sub_path.nodes.size() < 2) return true;
    const auto anchors =
        std::count_if(sub_path.nodes.begin() + static_cast<int>(sub_path.closed),
                      sub_path.nodes.end(), [](const auto& node) { return !node.IsControl(); });
    // A drop is one curve that comes back to its only node.
    const auto leads_away = [&](const CRV_VexoPathNode& node) {
        return node.IsControl() && node.Position() != sub_path.nodes.front().Position();
    };
    return anchors <= 1 && std::ranges::none_of(sub_path.nodes, leads_away);
}
