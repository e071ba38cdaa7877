#include <algorithm>
#include <cmath>

#include "document/object/object.h"
#include "document/outline/path_editing.h"
#include "foundation/box_index.h"

namespace {

double AlignedStart(AlignMode mode, AlignMode low, AlignMode middle, AlignMode high, double from,
                    double to, double size, double current) {
    if (mode == low) return from;
    if (mode == middle) return from + ((to - from) * 0.5 - size * 0.5);
    if (mode == high) return to - size;
    return current;
}

CRV_Bounds RectInUnits(double x, double y, double width, double height) {
    if (width < 0) x += width;
    if (height < 0) y += height;
    return {x * InternalUnitsPerInch, y * InternalUnitsPerInch,
            (x + std::abs(width)) * InternalUnitsPerInch,
            (y + std::abs(height)) * InternalUnitsPerInch};
}

}  // namespace

CRV_Point CRV_VexoObject::GetPositionInParent() const {
    return parent ? GetPosition() - parent->GetPosition() : GetPosition();
}

double CRV_VexoObject::GetX() const {
    return bounds.min_x / InternalUnitsPerInch;
}

double CRV_VexoObject::GetY() const {
    return bounds.min_y / InternalUnitsPerInch;
}

CRV_Point CRV_VexoObject::GetCenter() const {
    return CRV_Point{bounds.Width() * 0.5 + bounds.min_x, bounds.Height() * 0.5 + bounds.min_y} *
           (1 / InternalUnitsPerInch);
}

double CRV_VexoObject::GetWidth() const {
    return bounds.Width() / InternalUnitsPerInch;
}

double CRV_VexoObject::GetHeight() const {
    return bounds.Height() / InternalUnitsPerInch;
}

bool CRV_VexoObject::SetPosition(double x, double y) {
    // What stands there already is off by the rounding of its box.
    constexpr double kNear = 1e-9;
    CRV_Point way = CRV_Point{x, y} - GetPosition();
    if (VectorLength(way) < kNear) way = {};
    Translate(way.x, way.y);
    return true;
}

bool CRV_VexoObject::SetSize(double width, double height) {
    const double old_width = GetWidth();
    const double old_height = GetHeight();
    double new_width = std::abs(width);
    double new_height = std::abs(height);
    if (keep_aspect_ratio && new_width != 0 && new_height != 0 && old_width != 0 &&
        old_height != 0) {
        // The side that was changed decides; when both were, the width.
        if (new_width == old_width) {
            new_width = old_width / old_height * new_height;
        } else {
            new_height = old_height / old_width * new_width;
        }
    }
    const double sx = new_width == 0 || old_width == 0 ? 1 : new_width / old_width;
    const double sy = new_height == 0 || old_height == 0 ? 1 : new_height / old_height;
    Scale(width < 0 ? -sx : sx, height < 0 ? -sy : sy);
    return true;
}

void CRV_VexoObject::AlignHorizontally(AlignMode mode, const CRV_Bounds& rect) {
    using enum AlignMode;
    SetPosition(AlignedStart(mode, Left, Centre, Right, rect.min_x, rect.max_x, GetWidth(), GetX()),
                GetY());
}

void CRV_VexoObject::AlignVertically(AlignMode mode, const CRV_Bounds& rect) {
    using enum AlignMode;
    SetPosition(GetX(), AlignedStart(mode, Top, Middle, Bottom, rect.min_y, rect.max_y, GetHeight(),
                                     GetY()));
}

bool CRV_VexoObject::RotateBy(double degrees) {
    // A group turns as soon as one of its members does.
    RotateType type = rotate_type;
    const bool skews = GetRotateType(type) == ValueAnswer::Common && type == RotateType::Skew;
    RotateSkew(degrees, skews ? 0 : degrees);
    return true;
}

void CRV_VexoObject::SetRotationCenter(double x, double y) {
    rotation_center = {x, y};
}

void CRV_VexoObject::FlipHorizontal() {
    const CRV_Point corner = GetPosition();
    SetSize(-GetWidth(), GetHeight());
    SetPosition(corner.x, corner.y);
    CountEdit();
}

void CRV_VexoObject::FlipVertical() {
    const CRV_Point corner = GetPosition();
    SetSize(GetWidth(), -GetHeight());
    SetPosition(corner.x, corner.y);
    CountEdit();
}

bool CRV_VexoObject::HitTestBounds(double x, double y, double tolerance_x,
                                   double tolerance_y) const {
    // A line without breadth can still be hit from within one unit.
    constexpr double kThin = 1.0;
    const double px = x * InternalUnitsPerInch;
    const double py = y * InternalUnitsPerInch;
    const bool in_x = px >= bounds.min_x - tolerance_x && px <= bounds.max_x + tolerance_x;
    const bool in_y = py >= bounds.min_y - tolerance_y && py <= bounds.max_y + tolerance_y;
    return (in_x && in_y) ||
           (in_y && bounds.Width() < kThin && std::abs(px - bounds.max_x) < kThin) ||
           (in_x && bounds.Height() < kThin && std::abs(py - bounds.max_y) < kThin);
}

CRV_VexoObject* CRV_VexoObject::FindObjectAt(double x, double y, double tolerance_x,
                                             double tolerance_y) {
    for (CRV_VexoObject* const child : children) {
        CRV_VexoObject* const hit = child->FindObjectAt(x, y, tolerance_x, tolerance_y);
        if (hit) return hit;
    }
    return HitTestBounds(x, y, tolerance_x, tolerance_y) ? this : nullptr;
}

bool CRV_VexoObject::IsInRect(double x, double y, double width, double height, bool inside) const {
    const CRV_Bounds rect = RectInUnits(x, y, width, height);
    if (!inside) return BoundsTouchBounds(bounds, rect);
    return bounds.min_x >= rect.min_x && bounds.max_x < rect.max_x && bounds.min_y >= rect.min_y &&
           bounds.max_y < rect.max_y;
}

bool CRV_VexoObject::IntersectsRect(double x, double y, double width, double height) const {
    return IsInRect(x, y, width, height, false);
}

bool CRV_VexoObject::OverlapsBoundsOf(const CRV_VexoObject* other) const {
    return other && BoundsTouchBounds(bounds, other->bounds);
}

bool CRV_VexoObject::ContainsBoundsOf(const CRV_VexoObject* other) const {
    return other && other->bounds.min_x >= bounds.min_x && other->bounds.max_x <= bounds.max_x &&
           other->bounds.min_y >= bounds.min_y && other->bounds.max_y <= bounds.max_y;
}

namespace {

// Whether a ray from the point to the right meets the line an odd number of times.
bool RayMeets(CRV_Point point, CRV_Point from, CRV_Point to) {
    return (point.y >= from.y) != (point.y >= to.y) &&
           point.x < to.x + (from.x - to.x) * (point.y - to.y) / (from.y - to.y);
}

bool RayMeets(CRV_Point point, const CRV_CubicBezier& curve, int halvings = 32) {
    // The curve stays between its ends and handles.
    const auto [left, right] = std::minmax({curve.p0.x, curve.p1.x, curve.p2.x, curve.p3.x});
    const auto [top, bottom] = std::minmax({curve.p0.y, curve.p1.y, curve.p2.y, curve.p3.y});
    const bool beside = point.x >= left && point.x < right && point.y >= top && point.y < bottom;
    if (!beside || halvings == 0)
        return point.x < right && (point.y >= curve.p0.y) != (point.y >= curve.p3.y);
    CRV_CubicBezier first, second;
    BezierSplit(curve, 0.5, first, second);
    return RayMeets(point, first, halvings - 1) != RayMeets(point, second, halvings - 1);
}

}  // namespace

bool HitTestNodeRange(double x, double y, const CRV_VexoSubPath& sub_path) {
    const CRV_Point point = CRV_Point{x, y} * InternalUnitsPerInch;
    bool inside = false;
    SubPathForEachSegment(
        sub_path, [&](CRV_Point from, CRV_Point to) { inside ^= RayMeets(point, from, to); },
        [&](const CRV_CubicBezier& curve) { inside ^= RayMeets(point, curve); });
    return inside;
}

bool CRV_VexoObject::HitTestOutline(double x, double y, double reach) const {
    const bool hits_member = std::ranges::any_of(children, [&](const CRV_VexoObject* member) {
        return member->visible && member->HitTestOutline(x, y, reach);
    });
    if (hits_member) return true;
    // A closed line is hit where it is drawn, not only on its inner side.
    const double line = reach / 4;
    bool inside = false;
    for (const auto& sub_path : DisplayedOutline()) {
        if (IsFilledHole(*this, *sub_path)) continue;
        if (SubPathHitTestOutline(*sub_path, x, y, sub_path->closed ? line : reach)) return true;
        if (sub_path->closed) inside ^= HitTestNodeRange(x, y, *sub_path);
    }
    return inside;
}

void CRV_VexoObject::RecomputeBounds() {
    bounds = EmptyBounds;
    BoundsExtendByOutline(bounds, sub_paths);
}

bool CRV_VexoObject::ComputePathBounds(CRV_Bounds& rect) const {
    const SubPathList& shown =
        ObjectGetPathList(*this, PathListFlags::Stones | PathListFlags::Lattice);
    BoundsExtendByOutline(rect, shown);
    bool any = std::ranges::any_of(shown, [](const auto& path) { return !path->nodes.empty(); });
    for (const CRV_VexoObject* const member : children) any |= member->ComputePathBounds(rect);
    return any;
}

bool CRV_VexoObject::GetPathBounds(CRV_Bounds& rect) const {
    CRV_Bounds units = EmptyBounds;
    if (!ComputePathBounds(units)) {
        rect = {};
        return false;
    }
    rect = {units.min_x / InternalUnitsPerInch, units.min_y / InternalUnitsPerInch,
            units.max_x / InternalUnitsPerInch, units.max_y / InternalUnitsPerInch};
    return true;
}

bool ObjectListGetPathBounds(const std::vector<CRV_VexoObject*>& objects, CRV_Bounds& rect) {
    rect = EmptyBounds;
    bool any = false;
    CRV_Bounds one;
    for (const CRV_VexoObject* const object : objects) {
        if (!object->GetPathBounds(one)) continue;
        BoundsExtend(rect, one);
        any = true;
    }
    if (!any) rect = {};
    return any;
}

void CRV_VexoObject::UpdateBoundsFlags(BoundsUpdate update) {
    const auto unite_children = [](CRV_VexoObject& group) {
        group.bounds = EmptyBounds;
        for (const CRV_VexoObject* const child : group.children) {
            BoundsExtend(group.bounds, child->bounds);
        }
    };
    if (update == BoundsUpdate::GroupsAround) {
        for (CRV_VexoObject* group = parent; group && !group->members_move; group = group->parent) {
            if (!group->children.empty()) unite_children(*group);
        }
        return;
    }
    if (children.empty()) return;
    for (CRV_VexoObject* const child : children) child->UpdateBoundsFlags(update);
    unite_children(*this);
}

void CRV_VexoObject::ComputeFrameBounds(const CRV_Matrix3& matrix) {
    frame_bounds = EmptyFrameBounds;
    ExtendFrame(MatrixMultiply3x3(MatrixMultiply3x3(InnerMatrix(), transform), matrix));
}

void CRV_VexoObject::UpdateFrameForScale(double sx, double sy) {
    frame_bounds = EmptyFrameBounds;
    frame_matrix = ObjectGetWorldMatrix(*this);
    MatrixScale(frame_matrix, sx, sy);
    ExtendFrame(frame_matrix);
}

void CRV_VexoObject::UpdateFrameForMove(double dx, double dy) {
    CRV_Matrix3 moved = frame_matrix;
    MatrixTranslate(moved, dx, dy);
    ExtendFrame(moved);
}

void CRV_VexoObject::ExtendFrame(const CRV_Matrix3& matrix) {
    for (const auto& sub_path : DisplayedOutline()) {
        for (const CRV_VexoPathNode& node : sub_path->nodes) {
            const CRV_Point place = MatrixTransformPoint(matrix, node.Source());
            BoundsExtend(frame_bounds, place.x, place.y);
        }
    }
}
