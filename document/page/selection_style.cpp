#include "document/page/selection_style.h"

#include <cmath>

#include "document/object/common_value.h"
#include "document/page/selection.h"

namespace {

template <class Value>
ValueAnswer CommonOrMixed(const CRV_VexoSelection& selection, Value& value,
                          ValueAnswer (CRV_VexoObject::*get)(Value&) const) {
    const ValueAnswer answer = CommonValue(selection.Objects(), value, get);
    if (answer == ValueAnswer::Differs) value = Value::Mixed;
    return answer;
}

// The first object's record goes into `value`; objects without one have no say.
template <class Record, class Differ>
void CommonRecord(const CRV_VexoSelection& selection, Record& value, bool& differs,
                  const Record* (CRV_VexoObject::*get)() const, Differ&& differ) {
    bool first = true;
    for (const CRV_VexoObject* object : selection.Objects()) {
        const Record* record = (object->*get)();
        if (record && first) value = *record;
        if (record && !first && differ(value, *record)) {
            differs = true;
            return;
        }
        first = false;
    }
}

}  // namespace

ValueAnswer SelectionGetFillColor(CRV_VexoSelection& selection, ObjectColor& color) {
    selection.mixed = false;
    return CommonValue(selection.Objects(), color, &CRV_VexoObject::GetFillColor);
}

ValueAnswer SelectionGetFillType(CRV_VexoSelection& selection, FillType& type) {
    selection.mixed = false;
    return CommonOrMixed(selection, type, &CRV_VexoObject::GetFillType);
}

ValueAnswer SelectionGetStrokeColor(CRV_VexoSelection& selection, ObjectColor& color) {
    selection.mixed = false;
    return CommonValue(selection.Objects(), color, &CRV_VexoObject::GetStrokeColor);
}

ValueAnswer SelectionGetStrokeType(CRV_VexoSelection& selection, StrokeType& type) {
    selection.mixed = false;
    return CommonOrMixed(selection, type, &CRV_VexoObject::GetStrokeType);
}

ValueAnswer SelectionGetStrokePen(const CRV_VexoSelection& selection,
                                  const CRV_VexoStrokePen*& pen) {
    return CommonValue(selection.Objects(), pen, &CRV_VexoObject::GetStrokePen, IsSamePen);
}

ValueAnswer SelectionGetCutDrawType(const CRV_VexoSelection& selection, CutDrawType& type) {
    return CommonOrMixed(selection, type, &CRV_VexoObject::GetCutDrawType);
}

ValueAnswer SelectionGetStyle(const CRV_VexoSelection& selection, ObjectStyle& style) {
    return CommonOrMixed(selection, style, &CRV_VexoObject::GetStyle);
}

ValueAnswer SelectionGetShadowType(const CRV_VexoSelection& selection, ShadowType& type) {
    return CommonOrMixed(selection, type, &CRV_VexoObject::GetShadowType);
}

ValueAnswer SelectionGetShadowLength(const CRV_VexoSelection& selection, double& inches) {
    return CommonValue(selection.Objects(), inches, &CRV_VexoObject::GetShadowLength,
                       [](double a, double b) { return std::abs(a - b) < 1e-6; });
}

ValueAnswer SelectionGetWeld(const CRV_VexoSelection& selection, bool& weld) {
    return CommonValue(selection.Objects(), weld, &CRV_VexoObject::GetWeld);
}

ValueAnswer SelectionGetLineStyle(const CRV_VexoSelection& selection,
                                  const CRV_VexoLineStyle*& style) {
    return CommonValue(selection.Objects(), style, &CRV_VexoObject::GetLineStyle);
}

RotateType SelectionGetRotateType(const CRV_VexoSelection& selection) {
    RotateType type = RotateType::Angle;
    CommonOrMixed(selection, type, &CRV_VexoObject::GetRotateType);
    return type;
}

bool SelectionGetKeepAspectRatio(CRV_VexoSelection& selection) {
    bool keep = true;
    selection.mixed = CommonValue(selection.Objects(), keep, &CRV_VexoObject::GetKeepAspectRatio) ==
                      ValueAnswer::Differs;
    return keep || selection.mixed;
}

void SelectionGetRhinestone(const CRV_VexoSelection& selection,
                            CRV_VexoRhinestoneSettings& settings, bool& differs) {
    CommonRecord(selection, settings, differs, &CRV_VexoObject::GetRhinestoneSettings,
                 std::not_equal_to<CRV_VexoRhinestoneSettings>());
}

void SelectionGetPatternFill(const CRV_VexoSelection& selection, CRV_VexoPatternFill& fill,
                             bool& differs) {
    CommonRecord(selection, fill, differs, &CRV_VexoObject::GetPatternFillSource,
                 PatternFillDiffers);
}

void SelectionGetLattice(const CRV_VexoSelection& selection, CRV_VexoLatticeSettings& settings,
                         bool& differs) {
    CommonRecord(selection, settings, differs, &CRV_VexoObject::GetLatticeSettings,
                 std::not_equal_to<CRV_VexoLatticeSettings>());
}

void SelectionSetFillColor(CRV_VexoSelection& selection, ObjectColor color) {
    for (CRV_VexoObject* object : selection.Objects()) object->SetFillColor(color);
}

void SelectionSetFillType(CRV_VexoSelection& selection, FillType type) {
    for (CRV_VexoObject* object : selection.Objects()) object->SetFillType(type);
}

void SelectionSetStrokeColor(CRV_VexoSelection& selection, ObjectColor color) {
    for (CRV_VexoObject* object : selection.Objects()) object->SetStrokeColor(color);
}

void SelectionSetStrokeType(CRV_VexoSelection& selection, StrokeType type) {
    for (CRV_VexoObject* object : selection.Objects()) object->SetStrokeType(type);
}

void SelectionSetStrokePen(CRV_VexoSelection& selection, const CRV_VexoStrokePen* pen) {
    for (CRV_VexoObject* object : selection.Objects()) object->SetStrokePen(pen);
}

void SelectionSetCutDrawType(CRV_VexoSelection& selection, CutDrawType type) {
    for (CRV_VexoObject* object : selection.Objects()) object->SetCutDrawType(type);
}

void SelectionSetStyle(CRV_VexoSelection& selection, ObjectStyle style, bool rebuild) {
    SelectionChangeEach(selection,
                        [=](CRV_VexoObject& object) { object.SetStyle(style, rebuild); });
}

void SelectionSetShadowType(CRV_VexoSelection& selection, ShadowType type) {
    SelectionChangeEach(selection,
                        [=](CRV_VexoObject& object) { object.SetShadowType(type, true); });
}

void SelectionSetShadowLength(CRV_VexoSelection& selection, double inches) {
    SelectionChangeEach(selection, [=](CRV_VexoObject& object) { object.SetShadowLength(inches); });
}

void SelectionSetWeld(CRV_VexoSelection& selection, bool weld) {
    for (CRV_VexoObject* object : selection.Objects()) object->SetWeld(weld);
}

void SelectionSetLineStyle(CRV_VexoSelection& selection, const CRV_VexoLineStyle* pattern) {
    for (CRV_VexoObject* object : selection.Objects()) object->SetDashPattern(pattern);
}

void SelectionSetRhinestone(CRV_VexoSelection& selection,
                            const CRV_VexoRhinestoneSettings* settings) {
    SelectionChangeEach(
        selection, [=](CRV_VexoObject& object) { object.SetRhinestoneSettings(settings, true); });
}

void SelectionSetPatternFill(CRV_VexoSelection& selection, const CRV_VexoPatternFill* fill) {
    for (CRV_VexoObject* object : selection.Objects()) object->SetPatternFill(fill);
}

void SelectionSetLattice(CRV_VexoSelection& selection, const CRV_VexoLatticeSettings* settings) {
    SelectionChangeEach(selection,
                        [=](CRV_VexoObject& object) { object.SetLatticeSettings(settings, true); });
}

void SelectionSetRotateType(CRV_VexoSelection& selection, RotateType type) {
    for (CRV_VexoObject* object : selection.Objects()) object->SetRotateType(type);
}

void SelectionSetKeepAspectRatio(CRV_VexoSelection& selection, bool keep) {
    for (CRV_VexoObject* object : selection.Objects()) object->SetKeepAspectRatio(keep);
}

void SelectionHide(CRV_VexoSelection& selection) {
    for (CRV_VexoObject* object : selection.Objects()) object->SetVisible(false, true);
}

void SelectionLock(CRV_VexoSelection& selection) {
    for (CRV_VexoObject* object : selection.Objects()) object->SetLocked(true, true);
}
