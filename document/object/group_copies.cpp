#include "document/object/draw_flags.h"
#include "document/object/group.h"
#include "document/object/path_object.h"
#include "document/object/text_object.h"
#include "document/outline/box_fit.h"
#include "document/page/layer.h"

namespace {

// What is hidden in the original is hidden in the copy, and its row has the same name.
void AddCopy(CRV_VexoObject& group, const CRV_VexoObject& member,
             std::unique_ptr<CRV_VexoObject> copy) {
    copy->visible = ObjectIsShown(member);
    if (member.layer) copy->name = member.layer->name;
    group.AddChild(std::move(copy));
}

}  // namespace

void CRV_VexoObjectGroup::CopyOwnValuesTo(CRV_VexoObject& copy) const {
    copy.library = library;
    copy.name = layer ? layer->name : name;
    copy.content_ids = content_ids;
    copy.appearance.fill_type = appearance.fill_type;
    copy.appearance.fill_color = appearance.fill_color;
    copy.appearance.stroke_type = appearance.stroke_type;
    copy.appearance.stroke_color = appearance.stroke_color;
    copy.appearance.stroke_width = appearance.stroke_width;
    copy.appearance.cutdraw_type = appearance.cutdraw_type;
    copy.keep_aspect_ratio = keep_aspect_ratio;
    copy.rotate_type = rotate_type;
    copy.rotation_center = rotation_center;
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectGroup::CreateEmpty() const {
    return std::make_unique<CRV_VexoObjectGroup>();
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectGroup::CloneGeometry(bool apply) const {
    return CopyWithMembers(apply, &CRV_VexoObject::CloneGeometry);
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectGroup::Clone(bool apply) const {
    auto copy = CopyWithMembers(apply, &CRV_VexoObject::Clone);
    copy->appearance.shadow_size = appearance.shadow_size;
    copy->appearance.shadow_type = appearance.shadow_type;
    copy->appearance.style = appearance.style;
    copy->weld = weld;
    return copy;
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectGroup::CopyWithMembers(
    bool apply, std::unique_ptr<CRV_VexoObject> (CRV_VexoObject::*copy_member)(bool) const) const {
    auto copy = CreateEmpty();
    CopyOwnValuesTo(*copy);
    for (const CRV_VexoObject* child : children)
        AddCopy(*copy, *child, (child->*copy_member)(apply));
    if (apply) {
        copy->transform = transform;
        copy->UpdateGeometry();
    }
    return copy;
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectGroup::ToShape(bool without_holes) const {
    auto group = std::make_unique<CRV_VexoObjectGroup>();
    for (const CRV_VexoObject* child : children) {
        if (ObjectTakesPart(*child)) group->AddChild(child->ToShape(without_holes));
    }
    if (group->children.empty()) return nullptr;
    group->name = name;
    return group;
}

// ---- drawing

void CRV_VexoObjectGroup::Draw(CRV_DrawSurface& surface, std::uint32_t flags, ObjectColor color_a,
                               ObjectColor color_b) {
    if (!(flags & DrawFlags::GroupMembers)) return;
    for (CRV_VexoObject* child : children) child->Draw(surface, flags, color_a, color_b);
}

void CRV_VexoObjectGroup::DrawFittedInRect(CRV_DrawSurface& surface, const CRV_IntRect& box) {
    constexpr ObjectColor blue = 0xFF0000;
    const DrawStateKeeper keeper(surface);
    BoxFit(surface, box, GetPosition(), GetSize());
    for (CRV_VexoObject* child : children) {
        child->Draw(surface,
                    DrawFlags::Stroke | DrawFlags::Fill | DrawFlags::GroupMembers |
                        DrawFlags::NoDecorations,
                    blue, blue);
    }
}

// ---- a shape and the text along it

CRV_VexoObjectGroupPath::~CRV_VexoObjectGroupPath() {
    CRV_VexoObjectGroupPath::MembersLeave();
}

void CRV_VexoObjectGroupPath::MembersLeave() {
    for (CRV_VexoObject* child : children) {
        if (!child->decorations.path_object) continue;
        perm_group = false;
        if (layer) layer->stype = LayerStype::Group;
        MarkChanged();
        start_offset = child->decorations.path_object->start_distance;
        if (CRV_VexoObject* text = child->decorations.path_object->text; text && text->AsText()) {
            text->AsText()->SetPathObject(nullptr);
        }
        child->decorations.path_object = nullptr;
    }
}

CRV_VexoObject* CRV_VexoObjectGroupPath::GetShapeChild() const {
    if (children.size() != 2) return nullptr;
    for (CRV_VexoObject* child : children) {
        if (child->kind == ObjectKind::Shape) return child;
    }
    return nullptr;
}

void CRV_VexoObjectGroupPath::BakeTransform() {
    {
        const MembersMove moving(*this);
        for (CRV_VexoObject* child : children) {
            child->transform = MatrixMultiply3x3(child->transform, transform);
        }
        transform = {};
        for (CRV_VexoObject* child : children) child->BakeTransform();
    }
    RecomputeBounds();
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectGroupPath::CreateEmpty() const {
    return std::make_unique<CRV_VexoObjectGroupPath>();
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectGroupPath::Clone(bool apply) const {
    const TextOnPathPair pair = GroupFindTextOnPathPair(*this);
    if (!pair) return CRV_VexoObjectGroup::Clone(apply);
    auto copy = std::make_unique<CRV_VexoObjectGroupPath>();
    CopyOwnValuesTo(*copy);
    copy->appearance.shadow_size = appearance.shadow_size;
    copy->appearance.shadow_type = appearance.shadow_type;
    copy->appearance.style = appearance.style;
    copy->weld = weld;
    copy->perm_group = perm_group;

    const CRV_VexoObjectPath* path = pair.companion->decorations.path_object.get();
    copy->start_offset = path ? path->start_distance : start_offset;
    for (const CRV_VexoObject* child : {pair.companion, pair.text})
        AddCopy(*copy, *child, child->Clone(apply));
    copy->FinishLinking();
    if (apply) {
        copy->transform = transform;
        copy->UpdateGeometry();
    }
    if (CRV_VexoTextInterface* text = copy->children[1]->AsText()) text->AttachToPath();
    return copy;
}

std::unique_ptr<CRV_VexoObject> CRV_VexoObjectGroupPath::ToShape(bool without_holes) const {
    const TextOnPathPair pair = GroupFindTextOnPathPair(*this);
    return pair && ObjectTakesPart(*pair.text) ? pair.text->ToShape(without_holes)
                                               : CRV_VexoObjectGroup::ToShape(without_holes);
}

void CRV_VexoObjectGroupPath::Draw(CRV_DrawSurface& surface, std::uint32_t flags,
                                   ObjectColor color_a, ObjectColor color_b) {
    if (!GroupFindTextOnPathPair(*this)) {
        return CRV_VexoObjectGroup::Draw(surface, flags, color_a, color_b);
    }
    for (CRV_VexoObject* child : children) {
        const std::uint32_t outline = (flags & ~DrawFlags::Fill) | DrawFlags::Stroke;
        child->Draw(surface, child->AsText() ? flags : outline, color_a, color_b);
    }
}

void CRV_VexoObjectGroupPath::FinishLinking() {
    if (children.size() != 2) return;
    CRV_VexoObject* text = children[0]->AsText() ? children[0] : children[1];
    CRV_VexoObject* shape = text == children[0] ? children[1] : children[0];
    CRV_VexoTextInterface* words = text->AsText();
    if (!words || shape->kind != ObjectKind::Shape) return;
    shape->RebuildDecorations();  // the text runs along its border
    if (!ObjectMakePathObject(*shape, true)) return;
    shape->decorations.path_object->text = text;
    shape->decorations.path_object->start_distance = start_offset;
    words->SetPathObject(shape->decorations.path_object.get());
    words->FlushPendingChildren();
}
