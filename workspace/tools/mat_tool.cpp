#include "workspace/tools/mat_tool.h"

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
