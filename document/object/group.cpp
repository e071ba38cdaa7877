#include "document/object/group.h"

#include <algorithm>
#include <unordered_map>

#include "document/object/common_value.h"
#include "document/page/layer.h"
#include "foundation/slant.h"

CRV_VexoObjectGroup::CRV_VexoObjectGroup() {
    kind = ObjectKind::Group;
}

CRV_VexoObjectGroup::~CRV_VexoObjectGroup() {
    for (CRV_VexoObject* child : children) child->SetParent(nullptr);
}

CRV_VexoObjectGroup::MembersMove::MembersMove(CRV_VexoObjectGroup& group)
    : group_(group), outermost_(!group.members_move) {
    group_.members_move = true;
}

CRV_VexoObjectGroup::MembersMove::~MembersMove() {
    if (outermost_) group_.members_move = false;
}

bool CRV_VexoObjectGroup::HasChild(const CRV_VexoObject* object) const {
    return object && object->parent == this;
}

// ---- members

bool CRV_VexoObjectGroup::AddChild(std::unique_ptr<CRV_VexoObject> object) {
    if (!object || object.get() == this) return false;
    CRV_VexoObject& child = *object;
    children.Append(std::move(object));
    child.SetParent(this);
    BoundsFollowNewMember();
    return true;
}

bool CRV_VexoObjectGroup::ListChild(CRV_VexoObject* object) {
    if (!object || object == this) return false;
    if (HasChild(object)) return true;
    children.AppendListed(*object);
    object->SetParent(this);
    BoundsFollowNewMember();
    return true;
}

// The member before the new one may have been drawn since it was added.
void CRV_VexoObjectGroup::BoundsFollowNewMember() {
    MarkChanged();
    const int count = children.size();
    if (count <= 2 || bounds_stale_) {
        RecomputeBounds();
    } else {
        BoundsExtend(bounds, children[count - 2]->bounds);
        BoundsExtend(bounds, children[count - 1]->bounds);
    }
    for (CRV_VexoObject* around = parent; around; around = around->parent) {
        BoundsExtend(around->bounds, bounds);
    }
}

bool CRV_VexoObjectGroup::RemoveChild(CRV_VexoObject* object,
                                      std::unique_ptr<CRV_VexoObject>* owned) {
    if (!HasChild(object)) return false;
    const int index = children.IndexOf(object);
    if (index < 0) return false;
    MembersLeave();
    const CRV_Matrix3 around = ObjectGetParentMatrix(*object);
    std::unique_ptr<CRV_VexoObject> taken = children.Remove(index);
    MarkChanged();
    object->SetParent(nullptr);
    bounds_stale_ = true;
    if (!IsIdentityMatrix(around)) object->ApplyMatrix(around, true);
    if (owned) *owned = std::move(taken);
    return true;
}

bool CRV_VexoObjectGroup::DetachChild(CRV_VexoObject* object,
                                      std::unique_ptr<CRV_VexoObject>* owned) {
    if (!RemoveChild(object, owned)) return false;
    if (children.empty() || members_move) return true;
    RecomputeBounds();
    UpdateBoundsFlags(BoundsUpdate::GroupsAround);
    return true;
}

void GroupsReleaseMembers(const std::vector<CRV_VexoObject*>& objects) {
    // Where each group stands is worked out once, before any of them moves.
    std::unordered_map<CRV_VexoObject*, CRV_Matrix3> groups;
    for (CRV_VexoObject* object : objects) {
        if (!object->parent || groups.contains(object->parent)) continue;
        if (auto* group = dynamic_cast<CRV_VexoObjectGroup*>(object->parent)) {
            group->MembersLeave();
        }
        groups.emplace(object->parent, ObjectGetParentMatrix(*object));
    }
    for (CRV_VexoObject* object : objects) {
        if (!object->parent) continue;
        const CRV_Matrix3& around = groups.at(object->parent);
        object->SetParent(nullptr);
        if (!IsIdentityMatrix(around)) object->ApplyMatrix(around, true);
    }
    for (const auto& [group, matrix] : groups) {
        const std::vector<CRV_VexoObject*> members(group->children.begin(), group->children.end());
        group->children.Clear();
        group->MarkChanged();
        for (CRV_VexoObject* member : members) {
            if (member->parent == group) group->children.AppendListed(*member);
        }
    }
    for (const auto& [group, matrix] : groups) {
        if (group->children.empty()) continue;
        group->RecomputeBounds();
        group->UpdateBoundsFlags(BoundsUpdate::GroupsAround);
    }
}

std::vector<CRV_VexoObject*> CRV_VexoObjectGroup::UngroupInto(
    std::vector<std::unique_ptr<CRV_VexoObject>>& owned) {
    MembersLeave();
    const std::vector<CRV_VexoObject*> members(children.begin(), children.end());
    const bool stays = IsIdentityMatrix(transform);
    {
        const MembersMove moving(*this);
        for (int i = 0; i < children.size(); ++i) {
            CRV_VexoObject* child = children[i];
            if (!stays) child->ApplyMatrix(transform, true);
            child->SetParent(nullptr);
            if (auto released = children.Release(i)) owned.push_back(std::move(released));
        }
    }
    children.Clear();
    MarkChanged();
    bounds_stale_ = true;
    return members;
}

namespace {

void CollectMembersByRow(const CRV_VexoLayerList& rows, const CRV_VexoObject* group,
                         std::vector<CRV_VexoObject*>& members) {
    for (const auto& row : rows) {
        for (const auto& object : row->Objects()) {
            if (object->parent == group) members.push_back(object.get());
        }
        if (row->IsPlainFolder()) CollectMembersByRow(row->children, group, members);
    }
}

}  // namespace

void CRV_VexoObjectGroup::FollowLayerOrder() {
    if (!layer) return;
    std::vector<CRV_VexoObject*> members;
    CollectMembersByRow(layer->children, this, members);
    if (static_cast<int>(members.size()) != children.size()) return;
    if (std::equal(members.begin(), members.end(), children.begin())) return;
    children.Clear();
    for (CRV_VexoObject* member : members) children.AppendListed(*member);
    MarkChanged();
}

void CRV_VexoObjectGroup::SetSelected(bool value) {
    CRV_VexoObject::SetSelected(value);
    for (CRV_VexoObject* child : children) child->SetSelected(value);
}

// ---- place and transform

void CRV_VexoObjectGroup::MapMembers(const CRV_Matrix3& matrix) {
    {
        const MembersMove moving(*this);
        for (CRV_VexoObject* child : children) child->ApplyMatrix(matrix, false);
    }
    RecomputeBounds();
}

void CRV_VexoObjectGroup::ApplyMatrix(const CRV_Matrix3& matrix, bool store) {
    if (!IsIdentityMatrix(matrix)) CountEdit();
    const CRV_Matrix3 composed = MatrixMultiply3x3(transform, matrix);
    if (store) transform = composed;
    MapMembers(composed);
    UpdateBoundsFlags(BoundsUpdate::GroupsAround);
}

void CRV_VexoObjectGroup::ApplyMatrixToGeometry(const CRV_Matrix3& matrix, bool store) {
    MapMembers(matrix);
    if (store) transform = matrix;
    MarkChanged();
}

namespace {

// As they are stored, while a distortion is only shown.
void ExtendByPictures(const CRV_VexoObject& object, CRV_Bounds& bounds) {
    for (const CRV_VexoObject* child : object.children) ExtendByPictures(*child, bounds);
    if (object.kind != ObjectKind::Image) return;
    const CRV_Matrix3 placed = ObjectGetWorldMatrix(object);
    for (const auto& sub_path : object.sub_paths) {
        for (const CRV_VexoPathNode& node : sub_path->nodes) {
            const CRV_Point at = MatrixTransformPoint(placed, node.Source());
            BoundsExtend(bounds, at.x, at.y);
        }
    }
}

}  // namespace

CRV_Matrix3 MapForAll(const std::vector<CRV_VexoObject*>& objects, const CRV_Matrix3& matrix) {
    CRV_Bounds pictures = EmptyBounds;
    for (const CRV_VexoObject* object : objects) ExtendByPictures(*object, pictures);
    if (pictures == EmptyBounds) return matrix;
    const CRV_Point centre{(pictures.min_x + pictures.max_x) / 2,
                           (pictures.min_y + pictures.max_y) / 2};
    return MatrixWithoutSlant(matrix, centre).value_or(matrix);
}

void CRV_VexoObjectGroup::ApplyProjectiveToNodes(const CRV_Matrix3& matrix, bool store) {
    const std::vector<CRV_VexoObject*> members(children.begin(), children.end());
    const CRV_Matrix3 map = MapForAll(members, matrix);
    for (CRV_VexoObject* child : members) child->ApplyProjectiveToNodes(map, store);
    RecomputeBounds();
}

void CRV_VexoObjectGroupPath::ApplyProjectiveToNodes(const CRV_Matrix3& matrix, bool store) {
    const TextOnPathPair pair = GroupFindTextOnPathPair(*this);
    if (!pair || !store) return CRV_VexoObjectGroup::ApplyProjectiveToNodes(matrix, store);
    std::vector<CRV_Matrix3> places;
    for (const CRV_VexoObject* letter : pair.text->children)
        places.push_back(ObjectGetWorldMatrix(*letter));
    pair.companion->ApplyProjectiveToNodes(matrix, true);
    pair.companion->RebuildDecorations();  // moves the letters
    auto place = places.begin();
    for (CRV_VexoObject* letter : pair.text->children) {
        const CRV_Matrix3 back =
            MatrixMultiply3x3(MatrixInverse(ObjectGetWorldMatrix(*letter)), *place++);
        letter->ApplyProjectiveToNodes(MatrixMultiply3x3(back, matrix), true);
    }
    RecomputeBounds();
}

void CRV_VexoObjectGroup::UpdateGeometry() {
    MapMembers(ObjectGetWorldMatrix(*this));
    UpdateBoundsFlags(BoundsUpdate::GroupsAround);
}

void CRV_VexoObjectGroup::RebuildDecorations() {
    {
        const MembersMove moving(*this);
        // The text follows its line.
        CRV_VexoObject* const line = GroupFindTextOnPathPair(*this).companion;
        if (line) line->RebuildDecorations();
        for (CRV_VexoObject* const child : children)
            if (child != line) child->RebuildDecorations();
    }
    RecomputeBounds();
    UpdateBoundsFlags(BoundsUpdate::GroupsAround);
}

void CRV_VexoObjectGroup::Translate(double dx, double dy, int) {
    CRV_Matrix3 move;
    MatrixTranslate(move, dx * InternalUnitsPerInch, dy * InternalUnitsPerInch);
    Move(move);
}

void CRV_VexoObjectGroup::Scale(double sx, double sy, int) {
    CRV_Matrix3 scale;
    MatrixScale(scale, sx, sy);
    Move(scale);
}

void CRV_VexoObjectGroup::RotateSkew(double rotate_degrees, double skew_degrees, int) {
    Move(RotationAbout(rotation_center, rotate_degrees, skew_degrees));
}

void CRV_VexoObjectGroup::Move(const CRV_Matrix3& matrix) {
    if (IsIdentityMatrix(matrix)) return;
    CountEdit();
    MatrixConcat(transform, matrix);
    UpdateGeometry();
}

void CRV_VexoObjectGroup::PushComposedTransformToChildren(const CRV_Matrix3& matrix) {
    const CRV_Matrix3 composed = MatrixMultiply3x3(transform, matrix);
    transform = {};  // a text on a path is laid out anew where its groups have it
    {
        const MembersMove moving(*this);
        for (CRV_VexoObject* child : children) {
            if (!child->children.empty()) {
                child->PushComposedTransformToChildren(composed);
            } else if (!IsIdentityMatrix(composed)) {
                child->ApplyMatrix(composed, true);
            }
        }
    }
    MarkChanged();
}

void CRV_VexoObjectGroup::PropagateOrigin() {
    for (CRV_VexoObject* child : children) {
        child->SetOriginX(origin_x);
        child->SetOriginY(origin_y);
    }
}

void CRV_VexoObjectGroup::RecomputeBounds() {
    bounds_stale_ = false;
    bounds = EmptyBounds;
    for (const CRV_VexoObject* child : children) BoundsExtend(bounds, child->bounds);
}

void CRV_VexoObjectGroup::ComputeFrameBounds(const CRV_Matrix3& matrix) {
    FrameMembers(MatrixMultiply3x3(transform, matrix));
}

void CRV_VexoObjectGroup::UpdateFrameForScale(double sx, double sy) {
    frame_matrix = MatrixMultiply3x3(transform, ObjectGetParentMatrix(*this));
    MatrixScale(frame_matrix, sx, sy);
    FrameMembers(frame_matrix);
}

void CRV_VexoObjectGroup::FrameMembers(const CRV_Matrix3& matrix) {
    frame_bounds = EmptyFrameBounds;
    for (CRV_VexoObject* child : children) {
        child->ComputeFrameBounds(matrix);
        BoundsExtend(frame_bounds, child->frame_bounds);
    }
}

void CRV_VexoObjectGroup::UpdateFrameForMove(double dx, double dy) {
    CRV_Matrix3 moved = frame_matrix;
    MatrixTranslate(moved, dx, dy);
    for (CRV_VexoObject* child : children) child->ComputeFrameBounds(moved);
}
