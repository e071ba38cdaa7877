#include "document/object/object_appearance.h"

#include <cmath>

#include "document/object/common_value.h"
#include "document/object/object.h"

namespace {

// What the members share. The line under a text is never cut: the letters alone have the say.
template <class Value>
ValueAnswer AnswerOfMembers(const CRV_VexoObject& group, Value& value,
                            ValueAnswer (CRV_VexoObject::*get)(Value&) const) {
    if (const TextOnPathPair pair = GroupFindTextOnPathPair(group)) return (pair.text->*get)(value);
    return CommonValue(group.children, value, get);
}

// The object's own value or, where its members have the say, what they share.
template <class Value>
ValueAnswer Answer(const CRV_VexoObject& object, Value& value, const Value& own,
                   ValueAnswer (CRV_VexoObject::*get)(Value&) const) {
    if (object.AnswersForMembers()) return AnswerOfMembers(object, value, get);
    value = own;
    return ValueAnswer::Common;
}

bool CanHaveShadow(const CRV_VexoObject& object) {
    return object.kind != ObjectKind::Image && !object.Refuses(Refusal::Shadow);
}

// The object and its members, but not the line under a text: it keeps its style.
template <class Take>
void ForEachStyled(CRV_VexoObject& object, Take&& take) {
    if (object.Refuses(Refusal::Shadow)) return;
    take(object);
    if (const TextOnPathPair pair = GroupFindTextOnPathPair(object))
        return ForEachStyled(*pair.text, take);
    for (CRV_VexoObject* const member : object.children) ForEachStyled(*member, take);
}

}  // namespace

// ---- fill

ValueAnswer CRV_VexoObject::GetFillColor(ObjectColor& color) const {
    return Answer(*this, color, appearance.fill_color, &CRV_VexoObject::GetFillColor);
}

void CRV_VexoObject::SetFillColor(ObjectColor color) {
    if (Change(appearance.fill_color, color) && decorations.lattice_object) {
        decorations.lattice_object->SetFillColor(color);
    }
    for (CRV_VexoObject* const member : children) member->SetFillColor(color);
}

ValueAnswer CRV_VexoObject::GetFillType(FillType& type) const {
    return Answer(*this, type, appearance.fill_type, &CRV_VexoObject::GetFillType);
}

void CRV_VexoObject::SetFillType(FillType type) {
    if (type == FillType::Mixed) return;
    const FillType taken = Refuses(Refusal::Fill) ? FillType::None : type;
    if (Change(appearance.fill_type, taken) && decorations.lattice_object) {
        decorations.lattice_object->SetFillType(taken);
    }
    for (CRV_VexoObject* const member : children) member->SetFillType(type);
}

// ---- stroke

ValueAnswer CRV_VexoObject::GetStrokeColor(ObjectColor& color) const {
    const CRV_VexoStrokePen* const drawn_with =
        appearance.stroke_type == StrokeType::Pen ? appearance.Pen() : nullptr;
    return Answer(*this, color, drawn_with ? drawn_with->color : appearance.stroke_color,
                  &CRV_VexoObject::GetStrokeColor);
}

void CRV_VexoObject::SetStrokeColor(ObjectColor color) {
    if (Change(appearance.stroke_color, color)) {
        CRV_VexoObject* const built = decorations.InPlaceOfOutline();
        if (built) built->SetStrokeColor(color);
    }
    for (CRV_VexoObject* const member : children) member->SetStrokeColor(color);
}

ValueAnswer CRV_VexoObject::GetStrokeType(StrokeType& type) const {
    return Answer(*this, type, appearance.stroke_type, &CRV_VexoObject::GetStrokeType);
}

void CRV_VexoObject::SetStrokeType(StrokeType type) {
    if (type == StrokeType::Mixed) return;
    // Without a stroke, one sees only the fill.
    const bool shows_fill =
        appearance.stroke_type == StrokeType::None && appearance.fill_type == FillType::Color;
    if (Change(appearance.stroke_type, type)) {
        CRV_VexoObject* const built = decorations.InPlaceOfOutline();
        if (built) built->SetStrokeType(type);
        const CRV_VexoPenLibrary* const library = GetPenLibrary();
        // The members of a group each get the pen that is nearest to their own color.
        if (type == StrokeType::Pen && library && !AnswersForMembers()) {
            SetStrokePen(PenLibraryFindNearestPen(
                *library, shows_fill ? appearance.fill_color : appearance.stroke_color));
        }
    }
    for (CRV_VexoObject* const member : children) member->SetStrokeType(type);
}

ValueAnswer CRV_VexoObject::GetStrokePen(const CRV_VexoStrokePen*& value) const {
    if (const TextOnPathPair pair = GroupFindTextOnPathPair(*this))
        return pair.text->GetStrokePen(value);
    if (AnswersForMembers()) {
        return CommonValue(children, value, &CRV_VexoObject::GetStrokePen, IsSamePen);
    }
    value = appearance.Pen();
    return ValueAnswer::Common;
}

void CRV_VexoObject::SetStrokePen(const CRV_VexoStrokePen* value) {
    if (!value) return;
    if (missing) missing->pen.reset();
    Change(appearance.stroke_pen, std::optional(*value));
    Change(appearance.stroke_color, value->color);
    CRV_VexoObject* const built = decorations.InPlaceOfOutline();
    if (built) built->SetStrokePen(value);
    for (CRV_VexoObject* const member : children) member->SetStrokePen(value);
}

// Of a text, too, the width and the cut type are those of its letters.
ValueAnswer CRV_VexoObject::GetStrokeWidth(double& width) const {
    if (IsGroup()) return AnswerOfMembers(*this, width, &CRV_VexoObject::GetStrokeWidth);
    width = appearance.stroke_width;
    return ValueAnswer::Common;
}

bool CRV_VexoObject::SetStrokeWidth(double width) {
    if (!(width > 0)) return false;
    if (!IsGroup()) Change(appearance.stroke_width, width);
    for (CRV_VexoObject* const member : children) member->SetStrokeWidth(width);
    return true;
}

ValueAnswer CRV_VexoObject::GetCutDrawType(CutDrawType& type) const {
    if (IsGroup()) return AnswerOfMembers(*this, type, &CRV_VexoObject::GetCutDrawType);
    type = appearance.cutdraw_type;
    return ValueAnswer::Common;
}

void CRV_VexoObject::SetCutDrawType(CutDrawType type) {
    if (type == CutDrawType::Mixed) return;
    Change(appearance.cutdraw_type, type);
    CRV_VexoObject* const built = decorations.InPlaceOfOutline();
    if (built) built->SetCutDrawType(type);
    for (CRV_VexoObject* const member : children) member->SetCutDrawType(type);
}

const CRV_VexoLineStyle* CRV_VexoObject::GetDashPattern() const {
    return appearance.dash_pattern;
}

ValueAnswer CRV_VexoObject::GetLineStyle(const CRV_VexoLineStyle*& style) const {
    if (Refuses(Refusal::Dashes)) return ValueAnswer::Nothing;
    return Answer(*this, style, HasDashPattern() ? appearance.dash_pattern : nullptr,
                  &CRV_VexoObject::GetLineStyle);
}

bool CRV_VexoObject::HasDashPattern() const {
    return appearance.dash_pattern && appearance.dash_pattern->lengths[0] > 0;
}

void CRV_VexoObject::SetDashPattern(const CRV_VexoLineStyle* pattern) {
    if (Refuses(Refusal::Dashes)) return;
    if (missing) missing->dash_pattern.reset();
    Change(appearance.dash_pattern, pattern);
    for (CRV_VexoObject* const member : children) member->SetDashPattern(pattern);
}

// ---- shadow

ValueAnswer CRV_VexoObject::GetStyle(ObjectStyle& value) const {
    if (!CanHaveShadow(*this)) return ValueAnswer::Nothing;
    return Answer(*this, value, appearance.style, &CRV_VexoObject::GetStyle);
}

void CRV_VexoObject::SetStyle(ObjectStyle value, bool rebuild) {
    if (value == ObjectStyle::Mixed) return;
    ForEachStyled(*this, [=](CRV_VexoObject& part) { part.Change(part.appearance.style, value); });
    rebuild ? RebuildDecorations() : UpdateGeometry();
}

ValueAnswer CRV_VexoObject::GetShadowSize(double& size) const {
    return Answer(*this, size, appearance.shadow_size, &CRV_VexoObject::GetShadowSize);
}

bool CRV_VexoObject::SetShadowSize(double size) {
    bool changed = false;
    ForEachStyled(*this, [&](CRV_VexoObject& part) {
        changed |= part.Change(part.appearance.shadow_size, size);
    });
    if (changed) RebuildDecorations();
    return true;
}

namespace {

// How far each unit of the shadow size reaches on the mat, in inches.
double ShadowReach(const CRV_VexoObject& object) {
    return object.GetShadowStep() / InternalUnitsPerInch *
           MatrixEnlargement(ObjectGetWorldMatrix(object));
}

}  // namespace

ValueAnswer CRV_VexoObject::GetShadowLength(double& inches) const {
    constexpr double kNear = 1e-6;
    if (!CanHaveShadow(*this)) return ValueAnswer::Nothing;
    if (const TextOnPathPair pair = GroupFindTextOnPathPair(*this))
        return pair.text->GetShadowLength(inches);
    if (!children.empty()) {
        return CommonValue(children, inches, &CRV_VexoObject::GetShadowLength,
                           [](double a, double b) { return std::abs(a - b) < kNear; });
    }
    inches = appearance.shadow_size * ShadowReach(*this);
    return ValueAnswer::Common;
}

void CRV_VexoObject::SetShadowLength(double inches) {
    ForEachStyled(*this, [=](CRV_VexoObject& part) {
        const double reach = ShadowReach(part);
        part.Change(part.appearance.shadow_size, reach > 0 ? inches / reach : inches);
    });
    RebuildDecorations();
}

ValueAnswer CRV_VexoObject::GetShadowType(ShadowType& type) const {
    if (!CanHaveShadow(*this)) return ValueAnswer::Nothing;
    return Answer(*this, type, appearance.shadow_type, &CRV_VexoObject::GetShadowType);
}

void CRV_VexoObject::SetShadowType(ShadowType type, bool rebuild) {
    if (type == ShadowType::Mixed) return;
    ForEachStyled(*this,
                  [=](CRV_VexoObject& part) { part.Change(part.appearance.shadow_type, type); });
    if (rebuild) RebuildDecorations();
}

// ---- how it is transformed

ValueAnswer CRV_VexoObject::GetRotateType(RotateType& type) const {
    return Answer(*this, type, rotate_type, &CRV_VexoObject::GetRotateType);
}

void CRV_VexoObject::SetRotateType(RotateType type) {
    if (type == RotateType::Mixed) return;
    Change(rotate_type, type);
    if (AsText()) return;  // its letters turn in the text as they are set
    for (CRV_VexoObject* const member : children) member->SetRotateType(type);
}

ValueAnswer CRV_VexoObject::GetKeepAspectRatio(bool& keep) const {
    return Answer(*this, keep, keep_aspect_ratio, &CRV_VexoObject::GetKeepAspectRatio);
}

void CRV_VexoObject::SetKeepAspectRatio(bool keep) {
    Change(keep_aspect_ratio, keep);
    for (CRV_VexoObject* const member : children) member->SetKeepAspectRatio(keep);
}

// ---- weld

ValueAnswer CRV_VexoObject::GetWeld(bool& value) const {
    if (Refuses(Refusal::Weld)) return ValueAnswer::Nothing;
    return Answer(*this, value, weld, &CRV_VexoObject::GetWeld);
}

void CRV_VexoObject::SetWeld(bool value) {
    Change(weld, value && !Refuses(Refusal::Weld));
    for (CRV_VexoObject* const member : children) member->SetWeld(value);
}
