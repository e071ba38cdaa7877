#pragma once

#include "document/object/object_settings.h"

class CRV_VexoFont;
class CRV_VexoObject;
class CRV_VexoSelection;

// The appearance of all selected objects at once, as the panels show and change it. Where objects
// differ the getters give the value Mixed, if the type has one; the setters ignore it.

ValueAnswer SelectionGetFillColor(CRV_VexoSelection& selection, ObjectColor& color);
ValueAnswer SelectionGetFillType(CRV_VexoSelection& selection, FillType& type);
ValueAnswer SelectionGetStrokeColor(CRV_VexoSelection& selection, ObjectColor& color);
ValueAnswer SelectionGetStrokeType(CRV_VexoSelection& selection, StrokeType& type);
ValueAnswer SelectionGetStrokePen(const CRV_VexoSelection& selection,
                                  const CRV_VexoStrokePen*& pen);
ValueAnswer SelectionGetCutDrawType(const CRV_VexoSelection& selection, CutDrawType& type);
ValueAnswer SelectionGetStyle(const CRV_VexoSelection& selection, ObjectStyle& style);
ValueAnswer SelectionGetShadowType(const CRV_VexoSelection& selection, ShadowType& type);
// In inches on the mat.
ValueAnswer SelectionGetShadowLength(const CRV_VexoSelection& selection, double& inches);
ValueAnswer SelectionGetWeld(const CRV_VexoSelection& selection, bool& weld);

// Null for solid lines.
ValueAnswer SelectionGetLineStyle(const CRV_VexoSelection& selection,
                                  const CRV_VexoLineStyle*& style);
[[nodiscard]] RotateType SelectionGetRotateType(const CRV_VexoSelection& selection);
// Also when only some of the objects keep theirs, or a circle among them would become an oval; the
// selection's `mixed` tells that.
[[nodiscard]] bool SelectionGetKeepAspectRatio(CRV_VexoSelection& selection);

// The first object's settings, when it has any; `differs` is set when another's are different.
void SelectionGetRhinestone(const CRV_VexoSelection& selection,
                            CRV_VexoRhinestoneSettings& settings, bool& differs);
void SelectionGetPatternFill(const CRV_VexoSelection& selection, CRV_VexoPatternFill& fill,
                             bool& differs);
void SelectionGetLattice(const CRV_VexoSelection& selection, CRV_VexoLatticeSettings& settings,
                         bool& differs);

void SelectionSetFillColor(CRV_VexoSelection& selection, ObjectColor color);
void SelectionSetFillType(CRV_VexoSelection& selection, FillType type);
void SelectionSetStrokeColor(CRV_VexoSelection& selection, ObjectColor color);
void SelectionSetStrokeType(CRV_VexoSelection& selection, StrokeType type);
void SelectionSetStrokePen(CRV_VexoSelection& selection, const CRV_VexoStrokePen* pen);
void SelectionSetCutDrawType(CRV_VexoSelection& selection, CutDrawType type);
void SelectionSetStyle(CRV_VexoSelection& selection, ObjectStyle style, bool rebuild);
void SelectionSetShadowType(CRV_VexoSelection& selection, ShadowType type);
void SelectionSetShadowLength(CRV_VexoSelection& selection, double inches);
void SelectionSetWeld(CRV_VexoSelection& selection, bool weld);
void SelectionSetLineStyle(CRV_VexoSelection& selection, const CRV_VexoLineStyle* pattern);
void SelectionSetRhinestone(CRV_VexoSelection& selection,
                            const CRV_VexoRhinestoneSettings* settings);
void SelectionSetPatternFill(CRV_VexoSelection& selection, const CRV_VexoPatternFill* fill);
void SelectionSetLattice(CRV_VexoSelection& selection, const CRV_VexoLatticeSettings* settings);
void SelectionSetRotateType(CRV_VexoSelection& selection, RotateType type);
void SelectionSetKeepAspectRatio(CRV_VexoSelection& selection, bool keep);
void SelectionHide(CRV_VexoSelection& selection);
void SelectionLock(CRV_VexoSelection& selection);
