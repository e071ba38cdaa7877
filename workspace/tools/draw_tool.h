#pragma once

#include <optional>
#include <string>
#include <vector>

#include "document/outline/path_editing.h"
#include "workspace/tools/mat_tool.h"
#include "workspace/undo/edit_command.h"

// The pen: draws a path node by node, a click for a corner, a pull for a curve. Between the clicks
// the path's last node follows the mouse. All of it is one undo step. On what was chosen with the
// Shape Tool it also goes on with open paths, and adds and removes single nodes.
class DrawTool : public MatTool, public StepOfClicks {
public:
    DrawTool(CRV_VexoWorkspaceUI& workspace, MatDragState& drag);

    MatToolAnswer Start() override;
    // Something else comes in between: the path stays open, and can be gone on with.
    MatToolAnswer Finish() override { return FinishPath(PathEnd::Left); }
    MatToolAnswer Press(const MatMouse& mouse) override;
    MatToolAnswer Move(const MatMouse& mouse) override;
    MatToolAnswer Release(const MatMouse& mouse) override;
    MatToolAnswer DoubleClick(const MatMouse& mouse) override;
    MatToolAnswer Cancel() override { return FinishPath(PathEnd::Left); }
    MatToolAnswer Key(int key) override;
    void DocumentReplaced() override;

    // While a path is being drawn. With its first click it is gone, and Redo brings back the whole.
    void TakeBackClick() override;
    void BringBackClick() override;
    [[nodiscard]] bool CanBringBackClick() const override { return laid_ < clicks_.size(); }
    [[nodiscard]] const std::string& GetStepLabel() const override { return step_->label; }

private:
    // What a click would change, and the pointer that tells it; without an object a path begins.
    struct Target {
        CRV_VexoObject* selected = nullptr;
        CRV_VexoObject* object = nullptr;  // whose nodes it has
        CRV_VexoNodeRef node;
        PathSegment segment;
        MatCursor cursor = MatCursor::PenStart;
        // Of the path that begins, where another one ends; inches.
        std::optional<CRV_Point> start{};
    };
    enum class PathEnd { Left, Ended, Closed };
    // What the path was after a click.
    struct Click {
        std::vector<CRV_VexoPathNode> nodes;
        CRV_VexoObject::PathPen pen;
    };

    [[nodiscard]] Target FindTarget(CRV_Point place) const;
    [[nodiscard]] bool HasEnded(const CRV_VexoObject& object, const CRV_VexoSubPath* line) const;
    // True when that was all; otherwise a path is drawn from there.
    bool PressOnPath(const Target& target, CRV_Point place);
    void ContinuePath(const Target& target);
    void RemoveNode(CRV_VexoObject& object, CRV_VexoNodeRef node);
    bool InsertNode(CRV_VexoObject& object, const PathSegment& segment, CRV_Point place);
    void BeginPath(CRV_Point place);
    void Draw(CRV_VexoObject& path);  // from now on
    void KeepClick();
    void GoToClick(std::size_t laid);
    void PullHandle(CRV_Point pixel);
    MatToolAnswer FollowMouse(CRV_Point place, bool constrain);
    MatToolAnswer Hover(CRV_Point place);
    MatToolAnswer FinishPath(PathEnd end);
    void Mark(CRV_VexoObject* object, CRV_VexoNodeRef node);

    CRV_VexoObject* path_ = nullptr;  // being drawn
    std::unique_ptr<CRV_UndoAction_Vexo> step_;
    std::vector<Click> clicks_;    // that laid a node
    std::size_t laid_ = 0;         // of the clicks; the others were taken back
    bool all_taken_back_ = false;  // one Backspace too many deletes nothing
    bool click_is_done_ = false;   // it meant a node that was there
    CRV_Point last_pixel_;
    bool new_path_ = false;    // begun by this press
    bool continuing_ = false;  // taken up by this press
    bool dragging_handle_ = false;
    bool over_start_ = false;    // a click closes the path
    bool on_last_node_ = false;  // that was laid before the one at the mouse
};

// The point at the same distance in the nearest of eight directions.
[[nodiscard]] CRV_Point ConstrainDirection(CRV_Point from, CRV_Point to);
