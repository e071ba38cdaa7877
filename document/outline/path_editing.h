#pragma once

#include <optional>
#include <vector>

#include "document/object/object.h"

// Building with closed or open lines, internal units.
void ObjectMoveTo(CRV_VexoObject& object, double x, double y);
void ObjectBeginPath(CRV_VexoObject& object, double x, double y);
void ObjectAddRectangle(CRV_VexoObject& object, const CRV_Bounds& rect);
// The radius is half the rectangle's width, whatever its height.
void ObjectAddCircle(CRV_VexoObject& object, const CRV_Bounds& rect);
void ObjectAddEllipse(CRV_VexoObject& object, const CRV_Bounds& rect);

// The pen tool: the current node follows the pointer, and after a curve a loose handle follows it.
void PenAddLineNode(CRV_VexoObject& object, double x, double y);
void PenAddCurveNode(CRV_VexoObject& object, bool may_end_at_last, double x, double y);
void PenMakeCurveHandle(CRV_VexoObject& object);
// Pulls the loose handle (inches); the one across the node goes the other way.
void PathOffsetCurrentHandle(CRV_VexoObject& object, double dx, double dy);
void PathSetCurrentPoint(CRV_VexoObject& object, double x, double y);
// The anchor before the current node.
[[nodiscard]] CRV_Point PathGetCurrentPoint(const CRV_VexoObject& object);
// These two end the drawing and give the number of nodes drawn. A straight line stays open.
int PenCloseAtStart(CRV_VexoObject& object);
int PathListFinish(CRV_VexoObject& object);
void PenRemoveCurrentNode(CRV_VexoObject& object);
// Goes on from an end of an open line; false for other nodes.
[[nodiscard]] bool PenResumeAt(CRV_VexoObject& object, CRV_VexoNodeRef node);

// A piece of an outline between two anchors.
struct PathSegment {
    CRV_VexoNodeRef start;
    CRV_VexoNodeRef end;
};
// Splits the piece at its point nearest to (x, y) in inches.
[[nodiscard]] bool PathInsertNodeOnSegment(const PathSegment& segment, double x, double y);

// One drag of a piece: a curve bends so that the pressed point follows the pointer, a straight
// piece moves. Positions in inches.
struct CRV_VexoSegmentDrag {
    PathSegment segment;
    double t = 0;
    std::optional<CRV_CubicBezier> saved_curve;
    double press_x = 0, press_y = 0;
};
void SegmentDragBegin(CRV_VexoSegmentDrag& drag, double x, double y);
void SegmentDragMove(CRV_VexoSegmentDrag& drag, double x, double y);
void SegmentDragFree(CRV_VexoSegmentDrag& drag);

// Whose nodes are edited: for a text on a path it is the path.
[[nodiscard]] CRV_VexoObject* EditedOutlineOf(CRV_VexoObject* object);
// The outline that shows, which may be a border, becomes the object's own.
void ObjectTakeShownOutline(CRV_VexoObject& object);
// Before nodes are moved or added where the mouse is: takes the outline that shows, and makes the
// transforms of the object and its groups part of it.
void ObjectSettleOutline(CRV_VexoObject& object);

bool ObjectDeleteSubPath(CRV_VexoObject& object, const CRV_VexoSubPath* sub_path);
void ObjectShowNodeHandles(CRV_VexoNodeRef node);
void ObjectClearShownHandles(CRV_VexoObject& object);

// Points in inches; the reach, in internal units, is how far from them something may lie.
[[nodiscard]] bool SubPathHitTestOutline(const CRV_VexoSubPath& sub_path, double x, double y,
                                         double reach);
// From there to the object's own lines, and the piece that lies nearest; when none is nearer than
// what is known already, that.
[[nodiscard]] double ObjectOutlineDistance(CRV_VexoObject& object, double x, double y, double known,
                                           PathSegment* segment = nullptr);
// The nearest piece within reach.
[[nodiscard]] bool ObjectFindSegmentNear(CRV_VexoObject& object, PathSegment& segment, double x,
                                         double y, double reach);
void ObjectCollectNodesInRect(CRV_VexoObject& object, std::vector<CRV_VexoNodeRef>& nodes, double x,
                              double y, double width, double height);

namespace NodeSearch {
enum : int { SkipSelected = 2, SkipHandles = 4, ShownHandlesOnly = 8 };
}
// The nearest one within reach.
[[nodiscard]] CRV_VexoNodeRef PathFindNodeNear(CRV_VexoObject& object, int flags, double x,
                                               double y, double reach);
