#include "workspace/undo/edit_command.h"

#include <tuple>
#include <utility>

#include "document/object/object_defaults.h"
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

using MatState = std::tuple<MatSizePreset, int, int, int, int, int, int, MatOrientation, MatUnits>;

auto MatOf(CRV_VexoDocument& document) {
    return std::tie(document.mat_size_preset, document.mat_width, document.mat_height,
                    document.material_x, document.material_y, document.material_width,
                    document.material_height, document.orientation, document.units);
}

// Brings back other pages. The tool in hand, the mat and the chosen font are no part of a step and
// stay as they are now.
void GoToState(CRV_VexoWorkspaceUI& workspace, bool (CRV_UndoManager_Vexo::*is_offered)() const,
               bool (CRV_UndoManager_Vexo::*go)()) {
    workspace.FinishWork();
    CRV_VexoDocument& document = workspace.document;
    const MatState mat = MatOf(document);
    const ToolType tool = document.tool;
    auto text_style = std::move(document.text_style);
    auto second_text_style = std::move(document.second_text_style);
    const bool lost = (workspace.undo.*is_offered)() && !(workspace.undo.*go)();
    document.tool = tool;
    document.text_style = std::move(text_style);
    document.second_text_style = std::move(second_text_style);
    if (MatOf(document) != mat) {
        MatOf(document) = mat;
        DocumentUpdateCutArea(document);
        workspace.undo.KeepForRecovery(document);
    }
    workspace.DocumentReplaced();
    if (lost) workspace.ReportLostUndo();
}

}  // namespace

void WorkspaceUndo(CRV_VexoWorkspaceUI& workspace) {
    GoToState(workspace, &CRV_UndoManager_Vexo::CanUndo, &CRV_UndoManager_Vexo::Undo);
}

void WorkspaceRedo(CRV_VexoWorkspaceUI& workspace) {
    GoToState(workspace, &CRV_UndoManager_Vexo::CanRedo, &CRV_UndoManager_Vexo::Redo);
}
