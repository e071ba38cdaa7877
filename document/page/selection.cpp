#include "document/page/selection.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "document/object/draw_flags.h"
#include "document/object/group.h"
#include "document/object/text_object.h"
#include "document/outline/path_editing.h"
#include "document/page/page.h"
#include "document/page/selection_style.h"

// ---- membership

bool CRV_VexoSelection::Append(CRV_VexoObject& object) {
    if (!members_.insert(&object).second) return false;
    objects_.push_back(&object);
    return true;
}

bool CRV_VexoSelection::Drop(const CRV_VexoObject& object) {
    if (members_.erase(&object) == 0) return false;
    objects_.erase(std::find(objects_.begin(), objects_.end(), &object));
    return true;
}

ObjectList CRV_VexoSelection::TakeAll() {
    members_.clear();
    return std::exchange(objects_, {});
}

bool ObjectListContains(const ObjectList& list, const CRV_VexoObject* object) {
    return std::find(list.begin(), list.end(), object) != list.end();
}

bool ObjectListLacks(const ObjectList& list, const CRV_VexoObject* object) {
    return !ObjectListContains(list, object);
}

void ObjectListMoveAll(ObjectList& from, ObjectList& to) {
    to.insert(to.end(), from.begin(), from.end());
    from.clear();
}

void SelectionAdd(CRV_VexoSelection& selection, CRV_VexoObject& object, bool clear_first) {
    if (selection.Contains(&object)) return;
    if (clear_first) SelectionClear(selection);
    selection.Append(object);
}

namespace {

void DropMembers(CRV_VexoSelection& selection, const CRV_VexoObject& group) {
    for (const CRV_VexoObject* member : group.children) {
        selection.Drop(*member);
        DropMembers(selection, *member);
    }
}

}  // namespace

void SelectionAddMarked(CRV_VexoSelection& selection, CRV_VexoObject& object) {
    if (!selection.Append(object)) return;
    DropMembers(selection, object);
    if (!selection.keep_flags) object.SetSelected(true);
}

bool SelectionRemove(CRV_VexoSelection& selection, CRV_VexoObject& object) {
    if (!selection.Drop(object)) return false;
    object.SetSelected(false);
    return true;
}

void SelectionClear(CRV_VexoSelection& selection, bool keep_flags) {
    NodeSelectionClear(selection.nodes);
    for (CRV_VexoObject* object : selection.TakeAll()) {
        if (!keep_flags) object->SetSelected(false);
    }
}

// ---- queries

bool SelectionCanUnion(const CRV_VexoSelection& selection) {
    const ObjectList& objects = selection.Objects();
    return objects.size() >= 2 || (objects.size() == 1 && objects[0]->children.size() >= 2);
}

bool SelectionIsSingleEditableGroup(const CRV_VexoSelection& selection) {
    if (selection.Objects().size() != 1) return false;
    const CRV_VexoObject& object = *selection.Objects().front();
    return (IsPlainGroup(object) || object.kind == ObjectKind::Text) &&
           !GroupFindTextOnPathPair(object);
}

bool SelectionCanUngroup(const CRV_VexoSelection& selection) {
    if (selection.Objects().size() < 2) return SelectionIsSingleEditableGroup(selection);
    return std::ranges::any_of(selection.Objects(), [](const CRV_VexoObject* object) {
        return IsPlainGroup(*object) && !GroupFindTextOnPathPair(*object);
    });
}

bool SelectionIsAllText(const CRV_VexoSelection& selection) {
    const ObjectList& objects = selection.Objects();
    return !objects.empty() &&
           std::all_of(objects.begin(), objects.end(), [](const CRV_VexoObject* object) {
               return object->kind == ObjectKind::Text || GroupFindTextOnPathPair(*object);
           });
}

bool SelectionIsAllTextOnPath(const CRV_VexoSelection& selection) {
    const ObjectList& objects = selection.Objects();
    return !objects.empty() &&
           std::all_of(objects.begin(), objects.end(), [](const CRV_VexoObject* object) {
               return static_cast<bool>(GroupFindTextOnPathPair(*object));
           });
}

bool SelectionIsAllImages(const CRV_VexoSelection& selection) {
    const ObjectList& objects = selection.Objects();
    return !objects.empty() && std::all_of(objects.begin(), objects.end(), [](const auto* object) {
        return object->kind == ObjectKind::Image;
    });
}

CRV_VexoObject* SelectionFindImage(const CRV_VexoSelection& selection) {
    for (CRV_VexoObject* object : selection.Objects()) {
        if (object->kind == ObjectKind::Image) return object;
    }
    return nullptr;
}

CRV_VexoObject* SelectionGetSinglePathObject(const CRV_VexoSelection& selection) {
    if (selection.Objects().size() != 1) return nullptr;
    CRV_VexoObject* object = selection.Objects().front();
    return ObjectHasSingleSubPath(*object) ? object : nullptr;
}

CRV_VexoLayer* SelectionGetTargetFolder(const CRV_VexoSelection& selection) {
    for (const CRV_VexoObject* object : selection.Objects()) {
        if (!object->layer) continue;
        if (CRV_VexoLayer* folder = object->layer->GetEnclosingFolder()) return folder;
    }
    return nullptr;
}

// ---- place and size

namespace {

CRV_Point SmallestPosition(const ObjectList& objects) {
    if (objects.empty()) return {};
    CRV_Point smallest = objects.front()->GetPosition();
    for (const CRV_VexoObject* object : objects) {
        smallest.x = std::min(smallest.x, object->GetX());
        smallest.y = std::min(smallest.y, object->GetY());
    }
    return smallest;
}

}  // namespace

void SelectionGetPosition(const ObjectList& objects, double& x, double& y) {
    const CRV_Point position = SmallestPosition(objects);
    x = position.x;
    y = position.y;
}

void SelectionGetPosition(const CRV_VexoSelection& selection, double& x, double& y) {
    SelectionGetPosition(selection.Objects(), x, y);
}

void SelectionGetSize(const CRV_VexoSelection& selection, double& width, double& height) {
    CRV_Bounds bounds = EmptyBounds;
    for (const CRV_VexoObject* object : selection.Objects()) BoundsExtend(bounds, object->bounds);
    width = bounds.Width() / InternalUnitsPerInch;
    height = bounds.Height() / InternalUnitsPerInch;
}

void SelectionGetCentre(const CRV_VexoSelection& selection, double& x, double& y) {
    double width, height;
    SelectionGetPosition(selection, x, y);
    SelectionGetSize(selection, width, height);
    x += width / 2;
    y += height / 2;
}

void SelectionMoveTo(CRV_VexoSelection& selection, double x, double y) {
    const CRV_Point by = CRV_Point{x, y} - SmallestPosition(selection.Objects());
    SelectionChangeEach(selection, [&](CRV_VexoObject& object) {
        object.SetPosition(object.GetX() + by.x, object.GetY() + by.y);
    });
}

void SelectionSetY(CRV_VexoSelection& selection, double y) {
    SelectionMoveTo(selection, SmallestPosition(selection.Objects()).x, y);
}

void SelectionSetSize(CRV_VexoSelection& selection, bool keep_aspect, double width, double height) {
    constexpr double smallest = 0.0001;
    double now_width, now_height;
    SelectionGetSize(selection, now_width, now_height);
    const bool has_width = now_width > smallest;
    const bool has_height = now_height > smallest;
    if (keep_aspect && now_width == width) {
        if (has_height) width = now_width / now_height * height;
    } else if (keep_aspect) {
        if (has_width) height = now_height / now_width * width;
    }
    if ((has_width && !(std::abs(width) > smallest)) ||
        (has_height && !(std::abs(height) > smallest))) {
        return;
    }
    const double sx = has_width ? width / now_width : 1.0;
    const double sy = has_height ? height / now_height : 1.0;
    SelectionChangeEach(selection, [=](CRV_VexoObject& object) { object.Scale(sx, sy); });
}

void SelectionSetRotationCentre(CRV_VexoSelection& selection, double x, double y) {
    for (CRV_VexoObject* object : selection.Objects()) object->SetRotationCenter(x, y);
}

void SelectionRotate(CRV_VexoSelection& selection, double angle) {
    const bool single = selection.Objects().size() == 1;
    SelectionChangeEach(selection, [=](CRV_VexoObject& object) {
        if (single) {
            object.RotateBy(angle);
        } else {
            object.RotateSkew(angle, angle);
        }
    });
}

void SelectionSkew(CRV_VexoSelection& selection, double angle) {
    SelectionChangeEach(selection, [=](CRV_VexoObject& object) { object.RotateSkew(0, angle); });
}

void SelectionTurn(CRV_VexoSelection& selection, double angle) {
    double x, y;
    SelectionGetCentre(selection, x, y);
    SelectionSetRotationCentre(selection, x, y);
    if (SelectionGetRotateType(selection) == RotateType::Skew) {
        SelectionSkew(selection, angle);
    } else {
        SelectionRotate(selection, angle);
    }
}

namespace {

void Flip(CRV_VexoSelection& selection, double sx, double sy) {
    const CRV_Point corner = SmallestPosition(selection.Objects());
    SelectionChangeEach(selection, [=](CRV_VexoObject& object) { object.Scale(sx, sy); });
    SelectionMoveTo(selection, corner.x, corner.y);
}

}  // namespace

void SelectionFlipHorizontal(CRV_VexoSelection& selection) {
    Flip(selection, -1, 1);
}

void SelectionFlipVertical(CRV_VexoSelection& selection) {
    Flip(selection, 1, -1);
}

void SelectionApplyProjective(CRV_VexoSelection& selection, const CRV_Matrix3& matrix, bool store) {
    // Groups with a picture see to their members themselves.
    const bool loose_picture = std::ranges::any_of(
        selection.Objects(),
        [](const CRV_VexoObject* object) { return object->kind == ObjectKind::Image; });
    const CRV_Matrix3 map = loose_picture ? MapForAll(selection.Objects(), matrix) : matrix;
    for (CRV_VexoObject* object : selection.Objects()) {
        object->ApplyProjectiveToNodes(map, store);
        object->UpdateBoundsFlags(BoundsUpdate::GroupsAround);
    }
}

namespace {

void Nudge(CRV_VexoSelection& selection, double dx, double dy) {
    SelectionChangeEach(selection, [=](CRV_VexoObject& object) { object.Translate(dx, dy); });
}

void Align(CRV_VexoSelection& selection, AlignMode mode, const AlignRect& rect) {
    const CRV_Bounds bounds{rect.left, rect.top, rect.right, rect.bottom};
    SelectionChangeEach(selection, [&](CRV_VexoObject& object) {
        if (mode <= AlignMode::Right) {
            object.AlignHorizontally(mode, bounds);
        } else {
            object.AlignVertically(mode, bounds);
        }
    });
}

}  // namespace

void SelectionNudgeLeft(CRV_VexoSelection& selection, double distance) {
    Nudge(selection, -distance, 0);
}
void SelectionNudgeRight(CRV_VexoSelection& selection, double distance) {
    Nudge(selection, distance, 0);
}
void SelectionNudgeUp(CRV_VexoSelection& selection, double distance) {
    Nudge(selection, 0, -distance);
}
void SelectionNudgeDown(CRV_VexoSelection& selection, double distance) {
    Nudge(selection, 0, distance);
}

void SelectionAlignLeft(CRV_VexoSelection& selection, const AlignRect& rect) {
    Align(selection, AlignMode::Left, rect);
}
void SelectionAlignCentre(CRV_VexoSelection& selection, const AlignRect& rect) {
    Align(selection, AlignMode::Centre, rect);
}
void SelectionAlignRight(CRV_VexoSelection& selection, const AlignRect& rect) {
    Align(selection, AlignMode::Right, rect);
}
void SelectionAlignTop(CRV_VexoSelection& selection, const AlignRect& rect) {
    Align(selection, AlignMode::Top, rect);
}
void SelectionAlignMiddle(CRV_VexoSelection& selection, const AlignRect& rect) {
    Align(selection, AlignMode::Middle, rect);
}
void SelectionAlignBottom(CRV_VexoSelection& selection, const AlignRect& rect) {
    Align(selection, AlignMode::Bottom, rect);
}

// ---- outlines and transforms

void SelectionRebuildEffects(CRV_VexoSelection& selection) {
    for (CRV_VexoObject* object : selection.Objects()) object->RebuildDecorations();
}

namespace {

// Neither turned nor skewed since its transform was saved.
bool IsOnlyScaled(const CRV_VexoObject* object) {
    const CRV_Matrix3 step =
        MatrixMultiply3x3(MatrixInverse(object->saved_transform), object->transform);
    constexpr double kNear = 1e-9;
    return std::abs(step[1]) < kNear && std::abs(step[3]) < kNear;
}

}  // namespace

void SelectionFinishTransform(CRV_VexoSelection& selection) {
    constexpr double kNear = 0.0002;  // inches
    constexpr int kMostTries = 20;
    double x, y, width, height;
    SelectionGetPosition(selection, x, y);
    SelectionGetSize(selection, width, height);
    SelectionRebuildEffects(selection);
    if (!std::ranges::all_of(selection.Objects(), IsOnlyScaled)) return;
    for (int tries = 0; tries < kMostTries; ++tries) {
        double now_width, now_height;
        SelectionGetSize(selection, now_width, now_height);
        if (std::abs(now_width - width) < kNear && std::abs(now_height - height) < kNear) break;
        // Whole steps may jump to and fro between two borders.
        const double step = tries < kMostTries / 2 ? 1 : 0.5;
        SelectionSetSize(selection, false, now_width + step * (width - now_width),
                         now_height + step * (height - now_height));
        SelectionMoveTo(selection, x, y);
        SelectionRebuildEffects(selection);
    }
}

void SelectionReversePaths(CRV_VexoSelection& selection) {
    NodeSelectionClear(selection.nodes);
    for (CRV_VexoObject* object : selection.Objects()) object->ReversePaths();
}

void SelectionClosePaths(CRV_VexoSelection& selection) {
    for (CRV_VexoObject* object : selection.Objects()) object->ClosePaths();
}

void SelectionSaveTransforms(CRV_VexoSelection& selection) {
    for (CRV_VexoObject* object : selection.Objects()) object->SaveTransform();
}

void SelectionRestoreTransforms(CRV_VexoSelection& selection) {
    for (CRV_VexoObject* object : selection.Objects()) object->RestoreSavedTransform();
}

void SelectionBakeTransformTrees(CRV_VexoSelection& selection) {
    SelectionChangeEach(selection, [](CRV_VexoObject& object) { object.BakeTransformTree(); });
}

void SelectionNotifyParentsMoved(CRV_VexoSelection& selection) {
    for (const CRV_VexoObject* object : selection.Objects()) {
        // What has none around it keeps its own: a drag goes back to that at each move.
        if (IsIdentityMatrix(ObjectGetParentMatrix(*object))) continue;
        if (CRV_VexoObject* const top = ObjectTopGroup(*object)) top->PushTransformToChildren();
    }
}

void SelectionSelectNodesInRect(CRV_VexoSelection& selection, double x, double y, double width,
                                double height) {
    NodeSelectionClear(selection.nodes);
    if (width < 0) x += width;
    if (height < 0) y += height;
    for (CRV_VexoObject* selected : selection.Objects()) {
        CRV_VexoObject* const object = EditedOutlineOf(selected);
        std::vector<CRV_VexoNodeRef> inside;
        ObjectCollectNodesInRect(*object, inside, x, y, std::abs(width), std::abs(height));
        for (const CRV_VexoNodeRef node : inside) {
            NodeSelectionToggle(selection.nodes, object, node, false);
        }
    }
}

void SelectionDraw(const CRV_VexoSelection& selection, CRV_DrawSurface& surface, unsigned flags) {
    constexpr ObjectColor green = 0x00FF00;
    constexpr ObjectColor magenta = 0xFF00FF;
    for (CRV_VexoObject* object : selection.Objects()) {
        const ObjectColor color = object->layer ? object->layer->color : magenta;
        unsigned own_flags = flags;
        if (const TextOnPathPair pair = GroupFindTextOnPathPair(*object)) {
            if (flags & DrawFlags::NodeOverlay) {
                pair.companion->Draw(surface, DrawFlags::NodeOverlay, green, color);
            }
        } else if (!object->children.empty()) {
            own_flags &= ~DrawFlags::NodeOverlay;
        }
        object->Draw(surface, own_flags, green, color);
    }
}
