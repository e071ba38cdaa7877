#include "workspace/undo/edit_command.h"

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

bool WorkspaceTryStep(CRV_VexoWorkspaceUI& workspace, const std::string& label,
                      const std::function<bool(CRV_VexoPage&)>& ask) {
    if (!workspace.GetPage()) return false;
    workspace.FinishWork();
    std::unique_ptr<CRV_UndoAction_Vexo> step = WorkspaceBeginStep(workspace, label);
    const bool stays = ask(*workspace.GetPage());
    if (!stays && VexoModificationCounter != 0 && WorkspaceUndoStep(workspace, *step)) return false;
    const bool changed = WorkspaceEndStep(workspace, std::move(step));
    workspace.Refresh(WorkspacePart::Page);
    return changed && stays;
}

std::unique_ptr<CRV_UndoAction_Vexo> WorkspaceBeginStep(CRV_VexoWorkspaceUI& workspace,
                                                        const std::string& label, unsigned flags) {
    auto step = std::make_unique<CRV_UndoAction_Vexo>(workspace.document,
                                                      workspace.undo.GetFolder(), label, flags);
    VexoModificationCounter = 0;
    step->caret_before = workspace.text_caret;
    // A failure shows when the step ends.
    step->SaveUndoSnapshot();
    return step;
}

bool WorkspaceEndStep(CRV_VexoWorkspaceUI& workspace, std::unique_ptr<CRV_UndoAction_Vexo> step) {
    if (std::exchange(VexoModificationCounter, 0) == 0 || !step) return false;
    step->caret_after = workspace.text_caret;
    const bool kept = step->SaveRedoSnapshot();
    if (kept) {
        workspace.undo.Push(std::move(step));
    } else {
        // Taking back an earlier step would silently take this one with it.
        workspace.undo.Clear();
        workspace.undo.MarkChanged();
        workspace.undo.KeepForRecovery(workspace.document);
    }
    workspace.TellIfNotRecoverable();
    // One message is enough for both.
    if (!kept && workspace.undo.CanRecover()) workspace.ReportLostUndo();
    workspace.Refresh(WorkspacePart::Commands);
    return true;
}

bool WorkspaceUndoStep(CRV_VexoWorkspaceUI& workspace, const CRV_UndoAction_Vexo& step) {
    if (!step.before) return false;
    const auto layers = ProjectGoToState(workspace.document, *step.before);
    if (!layers) return false;
    VexoModificationCounter = 0;
    workspace.LayersExchanged(*layers);
    return true;
}

namespace {

// Brings back other layers, or other pages.
void GoToState(CRV_VexoWorkspaceUI& workspace, bool (CRV_UndoManager_Vexo::*is_offered)() const,
               const TextCaret* (CRV_UndoManager_Vexo::*caret_of)() const,
               std::optional<ExchangedLayers> (CRV_UndoManager_Vexo::*go)()) {
    workspace.FinishWork();
    if (!(workspace.undo.*is_offered)()) return workspace.LayersExchanged({});
    if (const TextCaret* const caret = (workspace.undo.*caret_of)()) {
        const TextCaret last = std::exchange(workspace.text_caret, *caret);
        // Letters that the font lacks are told until the text is left, and not again.
        workspace.text_caret.refused = last.text_id == caret->text_id ? last.refused : U"";
    }
    const std::optional<ExchangedLayers> layers = (workspace.undo.*go)();
    workspace.LayersExchanged(layers.value_or(ExchangedLayers{}));
    workspace.TellIfNotRecoverable();
    if (!layers && workspace.undo.CanRecover()) workspace.ReportLostUndo();
}

}  // namespace

void WorkspaceUndo(CRV_VexoWorkspaceUI& workspace) {
    if (workspace.drawing) return workspace.drawing->TakeBackClick();
    GoToState(workspace, &CRV_UndoManager_Vexo::CanUndo, &CRV_UndoManager_Vexo::GetUndoCaret,
              &CRV_UndoManager_Vexo::Undo);
}

void WorkspaceRedo(CRV_VexoWorkspaceUI& workspace) {
    if (workspace.drawing) return workspace.drawing->BringBackClick();
    GoToState(workspace, &CRV_UndoManager_Vexo::CanRedo, &CRV_UndoManager_Vexo::GetRedoCaret,
              &CRV_UndoManager_Vexo::Redo);
}

const std::string* WorkspaceGetUndoLabel(const CRV_VexoWorkspaceUI& workspace) {
    return workspace.drawing ? &workspace.drawing->GetStepLabel() : workspace.undo.GetUndoLabel();
}

const std::string* WorkspaceGetRedoLabel(const CRV_VexoWorkspaceUI& workspace) {
    if (!workspace.drawing) return workspace.undo.GetRedoLabel();
    return workspace.drawing->CanBringBackClick() ? &workspace.drawing->GetStepLabel() : nullptr;
}
