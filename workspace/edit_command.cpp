#include "workspace/edit_command.h"

#include <utility>

#include "document/object_defaults.h"
#include "workspace/workspace_ui.h"

bool WorkspaceCommandStep(CRV_VexoWorkspaceUI& workspace, const std::string& label,
                          const std::function<void(CRV_VexoPage&)>& change, unsigned flags) {
    if (!workspace.GetPage()) return false;
    workspace.FinishWork();
    std::unique_ptr<CRV_UndoAction_Vexo> step = WorkspaceBeginStep(workspace, label, flags);
    change(*workspace.GetPage());
    const bool changed = WorkspaceEndStep(workspace, std::move(step));
    const bool pages_too = flags & UndoFlags::WholeDocument;
    workspace.Refresh(WorkspacePart::Page | (pages_too ? unsigned{WorkspacePart::Pages} : 0));
    return changed;
}

std::unique_ptr<CRV_UndoAction_Vexo> WorkspaceBeginStep(CRV_VexoWorkspaceUI& workspace,
                                                        const std::string& label, unsigned flags) {
    auto step = std::make_unique<CRV_UndoAction_Vexo>(workspace.document,
                                                      workspace.undo.GetFolder(), label, flags);
    VexoModificationCounter = 0;
    // A failure shows when the step ends.
    step->SaveUndoSnapshot();
    return step;
}

bool WorkspaceEndStep(CRV_VexoWorkspaceUI& workspace, std::unique_ptr<CRV_UndoAction_Vexo> step) {
    if (std::exchange(VexoModificationCounter, 0) == 0 || !step) return false;
    if (step->SaveRedoSnapshot()) {
        workspace.undo.Push(std::move(step));
    } else {
        // Taking back an earlier step would silently take this one with it.
        workspace.undo.Clear();
        workspace.undo.MarkChanged();
        workspace.ReportLostUndo();
    }
    workspace.Refresh(WorkspacePart::Commands);
    return true;
}

namespace {

// The user goes on with the tool in hand, whichever it was when the state was kept.
void ShowOtherState(CRV_VexoWorkspaceUI& workspace) {
    if (workspace.tool <= MatToolId::Draw)
        workspace.document.tool = static_cast<ToolType>(workspace.tool);
    workspace.DocumentReplaced();
}

}  // namespace

void WorkspaceUndo(CRV_VexoWorkspaceUI& workspace) {
    workspace.FinishWork();
    workspace.undo.Undo();
    ShowOtherState(workspace);
}

void WorkspaceRedo(CRV_VexoWorkspaceUI& workspace) {
    workspace.FinishWork();
    workspace.undo.Redo();
    ShowOtherState(workspace);
}
