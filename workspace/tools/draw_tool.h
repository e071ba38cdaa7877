#pragma once

#include "document/outline/path_editing.h"
#include "workspace/tools/mat_tool.h"

// The pen: draws a path node by node, a click for a corner, a pull for a curve. Between the clicks
// the path's last node follows the mouse. All of it is one undo step. While nothing is being drawn
// it goes on with open paths, and adds and removes single nodes of what is selected.
class DrawTool : public MatTool {
public:
    DrawTool(CRV_VexoWorkspaceUI& workspace, MatDragState& drag);

    MatToolAnswer Start() override;
    // Ends the path as an open one.
    MatToolAnswer Finish() override { return FinishPath(false); }
    MatToolAnswer Press(const MatMouse& mouse) override;
    MatToolAnswer Move(const MatMouse& mouse) override;
    MatToolAnswer Release(const MatMouse& mouse) override;
    MatToolAnswer DoubleClick(const MatMouse& mouse) override;
    MatToolAnswer Cancel() override { return FinishPath(false); }
    void DocumentReplaced() override;

private:
    // What a click would change, and the pointer that tells it; without an object a path begins.
    struct Target {
        CRV_VexoObject* object = nullptr;
        CRV_VexoNodeRef node;
        PathSegment segment;
        MatCursor cursor = MatCursor::PenStart;
    };

    [[nodiscard]] Target FindTarget(CRV_Point place) const;
    // True when that was all; otherwise a path is drawn from there.
    bool PressOnPath(const Target& target, CRV_Point place);
    void ContinuePath(CRV_VexoObject& object, CRV_VexoNodeRef end);
    void RemoveNode(CRV_VexoObject& object, CRV_VexoNodeRef node);
    bool InsertNode(CRV_VexoObject& object, const PathSegment& segment, CRV_Point place);
    void BeginPath(CRV_Point place);
    void PullHandle(CRV_Point pixel);
    MatToolAnswer FollowMouse(CRV_Point place, bool constrain);
    MatToolAnswer Hover(CRV_Point place);
    MatToolAnswer FinishPath(bool close);
    void Mark(CRV_VexoObject* object, CRV_VexoNodeRef node);

    CRV_VexoObject* path_ = nullptr;  // being drawn
    std::unique_ptr<CRV_UndoAction_Vexo> step_;
    CRV_Point last_pixel_;
    bool new_path_ = false;    // begun by this press
    bool continuing_ = false;  // taken up by this press
    bool dragging_handle_ = false;
    bool over_start_ = false;    // a click closes the path
    bool on_last_node_ = false;  // that was laid before the one at the mouse
};

// The point at the same distance in the nearest of eight directions.
[[nodiscard]] CRV_Point ConstrainDirection(CRV_Point from, CRV_Point to);
