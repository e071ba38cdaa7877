#include "document/object/group.h"

#include <algorithm>
#include <unordered_map>

#include "document/object/common_value.h"
#include "document/page/layer.h"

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
    UpdateBoundsFlags(2);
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
        group->UpdateBoundsFlags(2);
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

// ---- what the group passes on

void CRV_VexoObjectGroup::AddDigiId(std::uint32_t content_id, bool keep_others) {
    for (CRV_VexoObject* child : children) child->AddDigiId(content_id, keep_others);
}

void CRV_VexoObjectGroup::ReversePaths() {
    for (CRV_VexoObject* child : children) child->ReversePaths();
}

void CRV_VexoObjectGroup::ClosePaths() {
    for (CRV_VexoObject* child : children) child->ClosePaths();
}

void CRV_VexoObjectGroup::RemoveHoles() {
    for (CRV_VexoObject* child : children) child->RemoveHoles();
}

int CRV_VexoObjectGroup::CountAnchorNodes() const {
    int count = 0;
    for (const CRV_VexoObject* child : children) count += child->CountAnchorNodes();
    return count;
}

bool CRV_VexoObjectGroup::HitTestOutline(double x, double y) const {
    return std::any_of(children.begin(), children.end(),
                       [&](const CRV_VexoObject* child) { return child->HitTestOutline(x, y); });
}

bool CRV_VexoObjectGroup::ComputePathBounds(CRV_Bounds& rect) const {
    bool any = false;
    for (const CRV_VexoObject* child : children) any |= child->ComputePathBounds(rect);
    return any;
}

ValueAnswer CRV_VexoObjectGroup::GetFillColor(ObjectColor& color) const {
    return CommonValue(children, color, &CRV_VexoObject::GetFillColor);
}

ValueAnswer CRV_VexoObjectGroup::GetCommonFillType(FillType& type) const {
    return CommonValue(children, type, &CRV_VexoObject::GetFillType);
}

ValueAnswer CRV_VexoObjectGroup::GetStrokeColor(ObjectColor& color) const {
    return CommonValue(children, color, &CRV_VexoObject::GetStrokeColor);
}

ValueAnswer CRV_VexoObjectGroup::GetStrokeType(StrokeType& type) const {
    return CommonValue(children, type, &CRV_VexoObject::GetStrokeType);
}

ValueAnswer CRV_VexoObjectGroup::GetStrokePen(const CRV_VexoStrokePen*& pen) const {
    return CommonValue(children, pen, &CRV_VexoObject::GetStrokePen, IsSamePen);
}

ValueAnswer CRV_VexoObjectGroup::GetStrokeWidth(double& width) const {
    return CommonValue(children, width, &CRV_VexoObject::GetStrokeWidth);
}

ValueAnswer CRV_VexoObjectGroup::GetCutDrawType(CutDrawType& type) const {
    return CommonValue(children, type, &CRV_VexoObject::GetCutDrawType);
}

ValueAnswer CRV_VexoObjectGroup::GetStyle(ObjectStyle& value) const {
    return CommonValue(children, value, &CRV_VexoObject::GetStyle);
}

ValueAnswer CRV_VexoObjectGroup::GetShadowSize(double& size) const {
    return CommonValue(children, size, &CRV_VexoObject::GetShadowSize);
}

ValueAnswer CRV_VexoObjectGroup::GetShadowType(ShadowType& type) const {
    return CommonValue(children, type, &CRV_VexoObject::GetShadowType);
}

ValueAnswer CRV_VexoObjectGroup::GetWeld(bool& value) const {
    return CommonValue(children, value, &CRV_VexoObject::GetWeld);
}

void CRV_VexoObjectGroup::SetFillColor(ObjectColor color) {
    CRV_VexoObject::SetFillColor(color);
    for (CRV_VexoObject* child : children) child->SetFillColor(color);
}

void CRV_VexoObjectGroup::SetFillType(FillType type) {
    CRV_VexoObject::SetFillType(type);
    for (CRV_VexoObject* child : children) child->SetFillType(type);
}

void CRV_VexoObjectGroup::SetStrokeColor(ObjectColor color) {
    CRV_VexoObject::SetStrokeColor(color);
    for (CRV_VexoObject* child : children) child->SetStrokeColor(color);
}

void CRV_VexoObjectGroup::SetStrokeType(StrokeType type) {
    CRV_VexoObject::SetStrokeType(type);
    for (CRV_VexoObject* child : children) child->SetStrokeType(type);
}

void CRV_VexoObjectGroup::SetStrokePen(const CRV_VexoStrokePen* pen) {
    CRV_VexoObject::SetStrokePen(pen);
    for (CRV_VexoObject* child : children) child->SetStrokePen(pen);
}

bool CRV_VexoObjectGroup::SetStrokeWidth(double width) {
    bool all = true;
    for (CRV_VexoObject* child : children) all &= child->SetStrokeWidth(width);
    return all;
}

void CRV_VexoObjectGroup::SetCutDrawType(CutDrawType type) {
    CRV_VexoObject::SetCutDrawType(type);
    for (CRV_VexoObject* child : children) child->SetCutDrawType(type);
}

void CRV_VexoObjectGroup::SetStyle(ObjectStyle value, bool rebuild) {
    if (value == ObjectStyle::Mixed) return;
    if (appearance.style != value) CountEdit();
    appearance.style = value;
    StyleMembers([&](CRV_VexoObject& child) { child.SetStyle(value, rebuild); });
}

void CRV_VexoObjectGroup::SetShadowType(ShadowType type, bool rebuild) {
    if (type == ShadowType::Mixed) return;
    if (appearance.shadow_type != type) CountEdit();
    appearance.shadow_type = type;
    StyleMembers([&](CRV_VexoObject& child) { child.SetShadowType(type, rebuild); });
}

bool CRV_VexoObjectGroup::SetShadowSize(double size) {
    if (appearance.shadow_size != size) CountEdit();
    appearance.shadow_size = size;
    for (CRV_VexoObject* child : children) child->SetShadowSize(size);
    UpdateGeometry();
    return true;
}

// The path under a text keeps its style. Members that build their outline anew forget the group's
// transform, so they are put back in place.
template <class SetStyleOf>
void CRV_VexoObjectGroup::StyleMembers(SetStyleOf&& set_style) {
    if (const TextOnPathPair pair = GroupFindTextOnPathPair(*this)) {
        set_style(*pair.text);
    } else {
        for (CRV_VexoObject* child : children) set_style(*child);
    }
    UpdateGeometry();
}

void CRV_VexoObjectGroup::SetWeld(bool value) {
    CRV_VexoObject::SetWeld(value);
    for (CRV_VexoObject* child : children) child->SetWeld(value);
}

void CRV_VexoObjectGroup::SetSelected(bool value) {
    CRV_VexoObject::SetSelected(value);
    for (CRV_VexoObject* child : children) child->SetSelected(value);
}

void CRV_VexoObjectGroup::SetDashPattern(const CRV_VexoLineStyle* pattern) {
    CRV_VexoObject::SetDashPattern(pattern);
    for (CRV_VexoObject* child : children) child->SetDashPattern(pattern);
    UpdateGeometry();
}

bool CRV_VexoObjectGroup::HasRhinestones() const {
    return std::any_of(children.begin(), children.end(),
                       [](const CRV_VexoObject* child) { return child->HasRhinestones(); });
}

bool CRV_VexoObjectGroup::SetRhinestoneSettings(const CRV_VexoRhinestoneSettings* settings,
                                                bool build) {
    for (CRV_VexoObject* child : children) child->SetRhinestoneSettings(settings, build);
    return true;
}

void CRV_VexoObjectGroup::RebuildRhinestones() {
    for (CRV_VexoObject* child : children) child->RebuildRhinestones();
}

bool CRV_VexoObjectGroup::SetLatticeSettings(const CRV_VexoLatticeSettings* settings, bool build) {
    lattice_settings = settings ? std::make_unique<CRV_VexoLatticeSettings>(*settings) : nullptr;
    if (!settings) lattice_object = nullptr;
    for (CRV_VexoObject* child : children) child->SetLatticeSettings(settings, build);
    return true;
}

const CRV_VexoLatticeSettings* CRV_VexoObjectGroup::GetLatticeSettings() const {
    return nullptr;
}

void CRV_VexoObjectGroup::RebuildLattice() {
    for (CRV_VexoObject* child : children) child->RebuildLattice();
}

bool CRV_VexoObjectGroup::SetPatternFill(const CRV_VexoPatternFill* fill) {
    for (CRV_VexoObject* child : children) child->SetPatternFill(fill);
    return true;
}

const CRV_VexoPatternFill* CRV_VexoObjectGroup::GetPatternFillSource() const {
    for (const CRV_VexoObject* child : children) {
        if (const CRV_VexoPatternFill* source = child->GetPatternFillSource()) return source;
    }
    return nullptr;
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
    UpdateBoundsFlags(2);
}

void CRV_VexoObjectGroup::ApplyMatrixToGeometry(const CRV_Matrix3& matrix, bool store) {
    MapMembers(matrix);
    if (store) transform = matrix;
    MarkChanged();
}

void CRV_VexoObjectGroup::ApplyProjectiveToNodes(const CRV_Matrix3& matrix, bool store) {
    for (CRV_VexoObject* child : children) child->ApplyProjectiveToNodes(matrix, store);
    RecomputeBounds();
}

void CRV_VexoObjectGroup::UpdateGeometry() {
    MapMembers(ObjectGetWorldMatrix(*this));
    UpdateBoundsFlags(2);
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

void CRV_VexoObjectGroup::PushTransformToChildren() {
    PushComposedTransformToChildren({});
}

void CRV_VexoObjectGroup::PushComposedTransformToChildren(const CRV_Matrix3& matrix) {
    const CRV_Matrix3 composed = MatrixMultiply3x3(transform, matrix);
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
    transform = {};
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
