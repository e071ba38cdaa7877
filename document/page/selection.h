#pragma once

#include <memory>
#include <unordered_set>
#include <vector>

#include "document/outline/node_selection.h"

class CRV_VexoLayer;
class CRV_VexoObject;
class CRV_VexoPage;
struct CRV_DrawSurface;
struct CRV_Matrix3;

using ObjectList = std::vector<CRV_VexoObject*>;

// What the user has selected on a page, in the order of selecting, with the path nodes picked for
// node editing. It only points: the objects belong to their layers.
class CRV_VexoSelection {
public:
    NodeSelection nodes;
    bool mixed = false;       // the last getter that tells by it met differing objects
    bool keep_flags = false;  // added objects aren't marked as selected

    [[nodiscard]] const ObjectList& Objects() const { return objects_; }
    [[nodiscard]] bool Contains(const CRV_VexoObject* object) const {
        return members_.contains(object);
    }

    // These leave the objects' own selected flags alone.
    bool Append(CRV_VexoObject& object);
    bool Drop(const CRV_VexoObject& object);
    // Takes all objects out.
    ObjectList TakeAll();

private:
    ObjectList objects_;
    std::unordered_set<const CRV_VexoObject*> members_;
};

// ---- membership

[[nodiscard]] bool ObjectListContains(const ObjectList& list, const CRV_VexoObject* object);
[[nodiscard]] bool ObjectListLacks(const ObjectList& list, const CRV_VexoObject* object);
void ObjectListMoveAll(ObjectList& from, ObjectList& to);

// The caller marks the object itself (SetSelected). Nothing happens when it is selected already.
void SelectionAdd(CRV_VexoSelection& selection, CRV_VexoObject& object, bool clear_first = false);
// Adds the object and marks it, unless the selection keeps flags. A group stands for its members:
// they are no longer selected by themselves.
void SelectionAddMarked(CRV_VexoSelection& selection, CRV_VexoObject& object);
bool SelectionRemove(CRV_VexoSelection& selection, CRV_VexoObject& object);
void SelectionClear(CRV_VexoSelection& selection, bool keep_flags = false);

// ---- queries

[[nodiscard]] bool SelectionCanUnion(const CRV_VexoSelection& selection);
[[nodiscard]] bool SelectionIsSingleEditableGroup(const CRV_VexoSelection& selection);
// One text falls into its letters; of several objects only the groups come apart.
[[nodiscard]] bool SelectionCanUngroup(const CRV_VexoSelection& selection);
[[nodiscard]] bool SelectionIsAllText(const CRV_VexoSelection& selection);
[[nodiscard]] bool SelectionIsAllTextOnPath(const CRV_VexoSelection& selection);
[[nodiscard]] bool SelectionIsAllImages(const CRV_VexoSelection& selection);
[[nodiscard]] CRV_VexoObject* SelectionFindImage(const CRV_VexoSelection& selection);
[[nodiscard]] CRV_VexoObject* SelectionGetSinglePathObject(const CRV_VexoSelection& selection);
// The folder that new objects go to: that of the first selected object that lies in one.
[[nodiscard]] CRV_VexoLayer* SelectionGetTargetFolder(const CRV_VexoSelection& selection);

// ---- place and size, in inches

void SelectionGetPosition(const ObjectList& objects, double& x, double& y);
void SelectionGetPosition(const CRV_VexoSelection& selection, double& x, double& y);
void SelectionGetSize(const CRV_VexoSelection& selection, double& width, double& height);
void SelectionGetCentre(const CRV_VexoSelection& selection, double& x, double& y);
void SelectionMoveTo(CRV_VexoSelection& selection, double x, double y);
void SelectionSetY(CRV_VexoSelection& selection, double y);
// Scales in place: a caller that needs the corner kept moves the selection back. Nothing happens
// for a size that would flatten what can't be raised again.
void SelectionSetSize(CRV_VexoSelection& selection, bool keep_aspect, double width, double height);

// Objects turn about their own rotation centre, which SelectionSetRotationCentre sets.
void SelectionSetRotationCentre(CRV_VexoSelection& selection, double x, double y);
void SelectionRotate(CRV_VexoSelection& selection, double angle);
void SelectionSkew(CRV_VexoSelection& selection, double angle);
// Turns or skews them about their common middle, as their rotate type says.
void SelectionTurn(CRV_VexoSelection& selection, double angle);
// Mirror them as a whole, about their common middle.
void SelectionFlipHorizontal(CRV_VexoSelection& selection);
void SelectionFlipVertical(CRV_VexoSelection& selection);
// Stored, all that hangs on the outlines follows: shadows, stones, texts on them.
void SelectionApplyProjective(CRV_VexoSelection& selection, const CRV_Matrix3& matrix, bool store);

void SelectionNudgeLeft(CRV_VexoSelection& selection, double distance);
void SelectionNudgeRight(CRV_VexoSelection& selection, double distance);
void SelectionNudgeUp(CRV_VexoSelection& selection, double distance);
void SelectionNudgeDown(CRV_VexoSelection& selection, double distance);

struct AlignRect {
    double left, top, right, bottom;
};
void SelectionAlignLeft(CRV_VexoSelection& selection, const AlignRect& rect);
void SelectionAlignCentre(CRV_VexoSelection& selection, const AlignRect& rect);
void SelectionAlignRight(CRV_VexoSelection& selection, const AlignRect& rect);
void SelectionAlignTop(CRV_VexoSelection& selection, const AlignRect& rect);
void SelectionAlignMiddle(CRV_VexoSelection& selection, const AlignRect& rect);
void SelectionAlignBottom(CRV_VexoSelection& selection, const AlignRect& rect);

// ---- outlines and transforms

void SelectionRebuildEffects(CRV_VexoSelection& selection);
// The same after the objects were transformed, beginning with SelectionSaveTransforms. A new shadow
// is as broad on all sides, however the old one was stretched; place and size hold all the same.
void SelectionFinishTransform(CRV_VexoSelection& selection);
void SelectionReversePaths(CRV_VexoSelection& selection);
void SelectionClosePaths(CRV_VexoSelection& selection);
void SelectionSaveTransforms(CRV_VexoSelection& selection);
void SelectionRestoreTransforms(CRV_VexoSelection& selection);
// Makes the objects' transforms part of their outlines.
void SelectionBakeTransformTrees(CRV_VexoSelection& selection);
// The transforms of groups around selected objects go down into all their members, so that the
// selected ones can change by themselves.
void SelectionNotifyParentsMoved(CRV_VexoSelection& selection);
template <class Change>
void SelectionChangeEach(CRV_VexoSelection& selection, Change&& change) {
    SelectionNotifyParentsMoved(selection);
    for (CRV_VexoObject* object : selection.Objects()) change(*object);
}
void SelectionSelectNodesInRect(CRV_VexoSelection& selection, double x, double y, double width,
                                double height);

// Draws the selected objects over the mat in the colours of their layers.
void SelectionDraw(const CRV_VexoSelection& selection, CRV_DrawSurface& surface, unsigned flags);
