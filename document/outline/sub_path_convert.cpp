
#include "document/outline/sub_path.h"

namespace {

// A node with the sides that meet in it. In a closed line the start and the closing node are one
// joint: the way in ends at the last node, the way out starts at the first.
class Joint {
public:
    Joint(CRV_VexoSubPath& sub_path, int index) : sub_path_(sub_path), in_(index), out_(index) {
        const int last = static_cast<int>(sub_path.nodes.size()) - 1;
        if (sub_path.closed && (index == 0 || index == last)) {
            in_ = last;
            out_ = 0;
        }
    }

    [[nodiscard]] CRV_VexoNodeRef InNode() const { return {&sub_path_, in_}; }
    [[nodiscard]] CRV_VexoNodeRef OutNode() const { return {&sub_path_, out_}; }
    [[nodiscard]] CRV_VexoNodeRef InHandle() const { return InNode().Prev(); }
    [[nodiscard]] CRV_VexoNodeRef OutHandle() const { return OutNode().Next(); }

    // Bend a straight side: the first handle stands at its start, the second at its end.
    void BendIn(CRV_Point first, CRV_Point second) { Insert(in_, first, second); }
    void BendOut(CRV_Point first, CRV_Point second) { Insert(out_ + 1, first, second); }

    // Pull the node's handle of a side to that place; a straight side is bent for it.
    void PullIn(CRV_Point to) {
        if (InHandle()->IsControl())
            InHandle()->MoveTo(to);
        else
            BendIn(InHandle()->Position(), to);
    }
    void PullOut(CRV_Point to) {
        if (OutHandle()->IsControl())
            OutHandle()->MoveTo(to);
        else
            BendOut(to, OutHandle()->Position());
    }

private:
    void Insert(int place, CRV_Point first, CRV_Point second) {
        const auto at = sub_path_.nodes.begin() + place;
        sub_path_.nodes.insert(
            at, {MakePathNode(first, NodeKind::Control), MakePathNode(second, NodeKind::Control)});
        if (in_ >= place) in_ += 2;
        if (out_ >= place) out_ += 2;
    }

    CRV_VexoSubPath& sub_path_;
    int in_;
    int out_;
};

CRV_Point Between(CRV_Point from, CRV_Point to, double share) {
    return from + (to - from) * share;
}

double Distance(CRV_Point a, CRV_Point b) {
    return VectorLength(a - b);
}

bool IsStraight(CRV_VexoNodeRef neighbour) {
    return neighbour && !neighbour->IsControl();
}

void MakeCorner(const Joint& joint) {
    const CRV_VexoNodeRef in = joint.InHandle();
    const CRV_VexoNodeRef out = joint.OutHandle();
    if (NodeIsHandle(out)) out->MoveTo(joint.OutNode()->Position());
    if (NodeIsHandle(in)) in->MoveTo(joint.InNode()->Position());
}

void MakeCusp(Joint& joint) {
    constexpr double kNear = 0.25;
    if (IsStraight(joint.InHandle())) {
        const CRV_Point node = joint.InNode()->Position();
        const CRV_Point start = joint.InHandle()->Position();
        joint.BendIn(Between(node, start, 1 - kNear), Between(node, start, kNear));
    }
    if (IsStraight(joint.OutHandle())) {
        const CRV_Point node = joint.OutNode()->Position();
        const CRV_Point end = joint.OutHandle()->Position();
        joint.BendOut(Between(node, end, kNear), Between(node, end, 1 - kNear));
    }
}

// Two straight sides: the handles lie parallel to the line between the neighbours.
void SmoothStraightSides(Joint& joint, CRV_Point before, CRV_Point after, bool symmetric) {
    constexpr double kShare = 0.25;
    const CRV_Point node = joint.InNode()->Position();
    const CRV_Point towards = node + (before - Between(before, after, 0.5));
    const double in_length = kShare * Distance(before, node);
    const double out_length = symmetric ? in_length : kShare * Distance(after, node);
    joint.PullIn(PointAlongDirection(in_length, towards, node, node));
    joint.PullOut(PointAlongDirection(out_length, node, towards, node));
}

// A handle on its node gives no direction: that side counts as a straight one.
void MakeSmooth(Joint& joint, bool symmetric) {
    constexpr double kOnNode = 0.01;
    const CRV_VexoNodeRef in = joint.InHandle();
    const CRV_VexoNodeRef out = joint.OutHandle();
    if (!in || !out) return;
    const CRV_VexoNodeRef before = NodePrevAnchor(in);
    const CRV_VexoNodeRef after = NodeNextAnchor(out);
    if (!before || !after) return;

    const CRV_Point node = joint.InNode()->Position();
    const CRV_Point in_point = in->Position();
    const CRV_Point out_point = out->Position();
    const double in_length = Distance(in_point, node);
    const double out_length = Distance(out_point, node);
    const bool in_bends = in->IsControl() && in_length > kOnNode;
    const bool out_bends = out->IsControl() && out_length > kOnNode;
    if (in_bends) {
        const double length = out_bends && !symmetric ? out_length : in_length;
        joint.PullOut(PointAlongDirection(length, node, in_point, node));
    } else if (out_bends) {
        joint.PullIn(PointAlongDirection(out_length, node, out_point, node));
    } else if (before->Position() == after->Position() && in->IsControl() && out->IsControl()) {
        // Two curves between the same nodes: their far handles tell them apart.
        SmoothStraightSides(joint, in.Prev()->Position(), out.Next()->Position(), symmetric);
    } else {
        SmoothStraightSides(joint, before->Position(), after->Position(), symmetric);
    }
}

}  // namespace

bool SubPathConvertNode(CRV_VexoSubPath& sub_path, int index, NodeSmoothness smoothness) {
    const CRV_VexoNodeRef node{&sub_path, index};
    if (!node || node->IsControl() || sub_path.nodes.size() < 3) return false;

    Joint joint(sub_path, index);
    switch (smoothness) {
        case NodeSmoothness::Corner:
            MakeCorner(joint);
            break;
        case NodeSmoothness::Cusp:
            MakeCusp(joint);
            break;
        case NodeSmoothness::Smooth:
        case NodeSmoothness::Symmetric:
            MakeSmooth(joint, smoothness == NodeSmoothness::Symmetric);
            break;
    }
    NodeSetSmoothness(joint.InNode(), smoothness);
    NodeSetSmoothness(joint.OutNode(), smoothness);
    return true;
}
