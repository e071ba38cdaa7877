#include <algorithm>
#include <cmath>
#include <utility>

#include "document/object/object.h"
#include "document/object/path_object.h"

namespace {

// Widens the box by all nodes, handles too.
void MapNodes(const SubPathList& outline, CRV_Matrix3 m, CRV_Bounds& around) {
    CRV_Bounds box = around;
    for (const auto& sub_path : outline) {
        for (CRV_VexoPathNode& node : sub_path->nodes) {
            node.x = m[0] * node.source_x + m[3] * node.source_y + m[6];
            node.y = m[1] * node.source_x + m[4] * node.source_y + m[7];
            BoundsExtend(box, node.x, node.y);
        }
    }
    around = box;
}

CRV_Bounds MovedBy(const CRV_Bounds& box, CRV_Point way) {
    return {box.min_x + way.x, box.min_y + way.y, box.max_x + way.x, box.max_y + way.y};
}

bool AreNear(const CRV_Bounds& a, const CRV_Bounds& b) {
    constexpr double kNear = 1e-6;
    return std::abs(a.min_x - b.min_x) < kNear && std::abs(a.min_y - b.min_y) < kNear &&
           std::abs(a.max_x - b.max_x) < kNear && std::abs(a.max_y - b.max_y) < kNear;
}

}  // namespace

void CRV_VexoObject::PlaceOutline(const CRV_Matrix3& matrix, bool own_too) {
    const CRV_Matrix3 m = matrix;  // it may be this object's own
    const SubPathList& displayed = DisplayedOutline();
    own_too = own_too && &displayed != &sub_paths;
    CRV_Bounds nodes = EmptyBounds;
    MapNodes(displayed, m, nodes);
    if (own_too) MapNodes(sub_paths, m, nodes);

    // A plain move takes the bounds along: large outlines are dragged without a look at each curve.
    const CRV_Point way{m[6] - placed_by_[6], m[7] - placed_by_[7]};
    const bool only_moved = way != CRV_Point{} &&
                            std::equal(m.m.begin(), m.m.begin() + 6, placed_by_.m.begin()) &&
                            AreNear(nodes, MovedBy(placed_nodes_, way));
    bounds = only_moved ? MovedBy(placed_bounds_, way) : EmptyBounds;
    if (!only_moved) BoundsExtendByOutline(bounds, displayed);
    placed_bounds_ = bounds;
    placed_nodes_ = nodes;
    MoveDecorations(m);
}

void CRV_VexoObject::MoveDecorations(const CRV_Matrix3& matrix) {
    placed_by_ = matrix;
    if (CRV_VexoObject* const built = decorations.InPlaceOfOutline())
        built->ApplyMatrixToGeometry(MatrixMultiply3x3(decorations.to_outline, matrix), true);
}

void CRV_VexoObject::Translate(double dx, double dy, int flags) {
    if (dx != 0 || dy != 0) CountEdit();
    MatrixTranslate(transform, dx * InternalUnitsPerInch, dy * InternalUnitsPerInch);
    FollowTransform(flags);
}

void CRV_VexoObject::RotateSkew(double rotate_degrees, double skew_degrees, int flags) {
    if (rotate_degrees != 0 || skew_degrees != 0) CountEdit();
    MatrixConcat(transform, RotationAbout(rotation_center, rotate_degrees, skew_degrees));
    FollowTransform(flags);
}

void CRV_VexoObject::Scale(double sx, double sy, int flags) {
    if (sx != 1 || sy != 1) CountEdit();
    MatrixScale(transform, sx, sy);
    FollowTransform(flags);
}

void CRV_VexoObject::FollowTransform(int flags) {
    bounds = EmptyBounds;
    if (!(flags & TransformOnly)) UpdateGeometry();
}

void CRV_VexoObject::ApplyMatrix(const CRV_Matrix3& matrix, bool store) {
    if (!IsIdentityMatrix(matrix)) CountEdit();
    const CRV_Matrix3 product = MatrixMultiply3x3(transform, matrix);
    if (store) transform = product;
    PlaceOutline(MatrixMultiply3x3(InnerMatrix(), product), true);
    if (store && decorations.path_object)
        static_cast<void>(PathBuildFromObject(*decorations.path_object, *this));
    UpdateBoundsFlags(BoundsUpdate::GroupsAround);
}

void CRV_VexoObject::UpdateGeometry() {
    if (DisplayedOutline().empty()) return;
    PlaceOutline(ObjectGetWorldMatrix(*this), true);
    if (decorations.path_object)
        static_cast<void>(PathBuildFromObject(*decorations.path_object, *this));
    UpdateBoundsFlags(BoundsUpdate::GroupsAround);
}

void CRV_VexoObject::ApplyMatrixToGeometry(const CRV_Matrix3& matrix, bool store) {
    PlaceOutline(matrix, false);
    if (store) transform = matrix;
    MarkChanged();
}

void CRV_VexoObject::ApplyProjectiveToNodes(const CRV_Matrix3& matrix, bool store) {
    constexpr double kHorizon = 1e-9;
    CountEdit();
    const auto map = [&](CRV_VexoPathNode& node) {
        const double w = matrix[2] * node.source_x + matrix[5] * node.source_y + matrix[8];
        // A point on the horizon has no place on the mat: it stays where it was.
        if (std::abs(w) > kHorizon) {
            const CRV_Point mapped = MatrixTransformPoint(matrix, node.Source()) * (1 / w);
            node.x = mapped.x;
            node.y = mapped.y;
        }
        if (store) node.MoveTo(node.Position());
    };
    bounds = placed_nodes_ = EmptyBounds;
    // An object with a border has two outlines. Files keep its own, so that is distorted, too.
    SubPathList& displayed = DisplayedOutline();
    for (SubPathList* const list : {&displayed, &displayed == &sub_paths ? nullptr : &sub_paths}) {
        if (!list) continue;
        for (const auto& sub_path : *list) std::ranges::for_each(sub_path->nodes, map);
    }
    BoundsExtendByOutline(bounds, displayed);
}

void CRV_VexoObject::SaveTransform() {
    saved_transform = transform;
}

void CRV_VexoObject::RestoreSavedTransform() {
    transform = saved_transform;
    MarkChanged();
    UpdateGeometry();
}

void CRV_VexoObject::BakeTransform() {
    const CRV_Matrix3 whole = MatrixMultiply3x3(InnerMatrix(), transform);
    for (SubPathList* const list :
         {&sub_paths,
          decorations.shadow_outline ? &decorations.shadow_outline->sub_paths : nullptr}) {
        if (!list) continue;
        for (const auto& sub_path : *list) {
            for (CRV_VexoPathNode& node : sub_path->nodes) {
                MatrixTransformPoint(whole, node.source_x, node.source_y);
            }
        }
    }
    transform = base_matrix = output_matrix = secondary_matrix = {};
    MatrixConcat(decorations.to_outline, whole);
    decorations.digest = 0;
    MarkChanged();
    placed_by_ = ObjectGetParentMatrix(*this);
    KeepShadowWidth(MatrixEnlargement(whole));
    bounds = EmptyBounds;
    UpdateGeometry();
}

void CRV_VexoObject::BakeTransformTree() {
    if (children.empty()) return BakeTransform();
    const CRV_Matrix3 own = std::exchange(transform, {});
    for (CRV_VexoObject* const child : children) {
        child->ApplyMatrix(own, true);
        child->BakeTransformTree();
    }
    MarkChanged();
    RecomputeBounds();
}

void CRV_VexoObject::TransformNodesRecursive(const CRV_Matrix3& matrix, int outlines) {
    const double enlarged = MatrixEnlargement(ObjectGetWorldMatrix(*this));
    const auto commit = [](SubPathList& list) {
        for (const auto& sub_path : list) {
            for (CRV_VexoPathNode& node : sub_path->nodes) node.MoveTo(node.Position());
        }
    };
    if (outlines & BakedOutlines::Displayed) {
        commit(DisplayedOutline());
    } else {
        if (outlines & BakedOutlines::Own) commit(sub_paths);
        if ((outlines & BakedOutlines::Shadow) && decorations.shadow_outline)
            commit(decorations.shadow_outline->sub_paths);
    }
    const CRV_Matrix3 product = MatrixMultiply3x3(transform, matrix);
    for (CRV_VexoObject* const child : children) child->TransformNodesRecursive(product, outlines);
    transform = {};
    output_matrix = {};
    base_matrix = {};
    secondary_matrix = {};
    MatrixConcat(decorations.to_outline, placed_by_);
    decorations.digest = 0;
    MarkChanged();
    placed_by_ = {};
    KeepShadowWidth(enlarged);
}

void CRV_VexoObject::KeepShadowWidth(double enlarged) {
    if (HasShadow(appearance.style)) appearance.shadow_size *= enlarged;
}

void CRV_VexoObject::ApplyParentTransforms(const CRV_VexoObject* group, bool recurse) {
    if (!group) return;
    ApplyMatrix(group->transform, true);
    if (recurse) ApplyParentTransforms(group->parent, recurse);
}

void CRV_VexoObject::ResetParentTransform() {
    CRV_VexoObject* const top = ObjectTopGroup(*this);
    if (top) top->ApplyMatrix({}, false);
}

void CRV_VexoObject::ShiftAndFlipNodes(double x0, double x1, double y0, double y1, bool flip) {
    bounds = placed_nodes_ = EmptyBounds;
    for (CRV_VexoObject* const child : children) {
        child->ShiftAndFlipNodes(x0, x1, y0, y1, flip);
        BoundsExtend(bounds, child->bounds);
    }
    for (const auto& sub_path : sub_paths) {
        for (CRV_VexoPathNode& node : sub_path->nodes) {
            node.x -= x0;
            node.source_x -= x0;
            node.source_y -= y0;
            if (flip) node.source_y = y1 - node.source_y;
            node.y = node.source_y;
        }
    }
    BoundsExtendByOutline(bounds, sub_paths);
}

CRV_Matrix3 ObjectGetParentMatrix(const CRV_VexoObject& object) {
    CRV_Matrix3 matrix;
    for (const CRV_VexoObject* group = object.parent; group; group = group->parent) {
        MatrixConcat(matrix, group->transform);
    }
    return matrix;
}

CRV_Matrix3 CRV_VexoObject::InnerMatrix() const {
    CRV_Matrix3 matrix = base_matrix;
    for (const CRV_Matrix3* const next : {&output_matrix, &secondary_matrix}) {
        if (!IsIdentityMatrix(*next)) MatrixConcat(matrix, *next);
    }
    return matrix;
}

CRV_Matrix3 ObjectGetWorldMatrix(const CRV_VexoObject& object) {
    const CRV_Matrix3 own = MatrixMultiply3x3(object.InnerMatrix(), object.transform);
    return object.parent ? MatrixMultiply3x3(own, ObjectGetParentMatrix(object)) : own;
}

void ObjectTakeFromMat(CRV_VexoObject& object, const CRV_Matrix3& placed) {
    const CRV_Matrix3 back = MatrixInverse(placed);
    for (const auto& sub_path : object.sub_paths) {
        for (CRV_VexoPathNode& node : sub_path->nodes)
            node.MoveTo(MatrixTransformPoint(back, node.Position()));
    }
}

void ObjectSkew(CRV_VexoObject& object, double degrees) {
    object.RotateSkew(0, degrees);
}
