#include "workspace/tools/mat_tool.h"

#include <algorithm>

#include "document/object/object_defaults.h"
#include "workspace/undo/edit_command.h"
#include "workspace/workspace_ui.h"

void MatDragBegin(MatDragState& drag, MatDragMode mode, CRV_Point place,
                  std::unique_ptr<CRV_UndoAction_Vexo> step) {
    drag.undo_action = std::move(step);
    drag.start = drag.current = place;
    drag.mode = mode;
}

void MatDragCommitUndo(MatDragState& drag) {
    if (drag.undo_action) WorkspaceEndStep(drag.workspace, std::move(drag.undo_action));
}

void MatDragEnd(MatDragState& drag) {
    drag.undo_action.reset();
    drag.mode = MatDragMode::None;
}

void MatDirtyArea::Add(const CRV_Bounds& area, double margin) {
    const CRV_Bounds grown{area.min_x - margin, area.min_y - margin, area.max_x + margin,
                           area.max_y + margin};
    if (!area_) {
        area_ = grown;
        return;
    }
    area_ = {std::min(area_->min_x, grown.min_x), std::min(area_->min_y, grown.min_y),
             std::max(area_->max_x, grown.max_x), std::max(area_->max_y, grown.max_y)};
}

void MatDirtyArea::Add(const MatDirtyArea& other) {
    if (other.all_) all_ = true;
    if (other.area_) Add(*other.area_);
}
