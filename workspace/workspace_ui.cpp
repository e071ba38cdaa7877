#include "workspace/workspace_ui.h"

#include <algorithm>

#include "cutter/cutter_settings.h"

CRV_VexoWorkspaceUI::CRV_VexoWorkspaceUI(const std::string& undo_folder) : undo(undo_folder) {}

CRV_VexoWorkspaceUI::~CRV_VexoWorkspaceUI() {
    if (cut_job.thread.joinable()) cut_job.thread.join();
}

void CRV_VexoWorkspaceUI::AddView(WorkspaceView& view) {
    views_.push_back(&view);
}

void CRV_VexoWorkspaceUI::RemoveView(WorkspaceView& view) {
    std::erase(views_, &view);
}

void CRV_VexoWorkspaceUI::Refresh(unsigned parts) {
    if (parts & WorkspacePart::Mat) mat_view.Follow(document);
    // A view may come or go while it is told.
    const std::vector<WorkspaceView*> views = views_;
    for (WorkspaceView* const view : views)
        if (std::ranges::find(views_, view) != views_.end()) view->Refresh(parts);
}

void CRV_VexoWorkspaceUI::FinishTyping() {
    const std::vector<WorkspaceView*> views = views_;
    for (WorkspaceView* const view : views) view->FinishTyping();
}

void CRV_VexoWorkspaceUI::FinishWork() {
    FinishTyping();
    const std::vector<WorkspaceView*> views = views_;
    for (WorkspaceView* const view : views) view->FinishWork();
}

void CRV_VexoWorkspaceUI::ReportLostUndo() {
    for (WorkspaceView* const view : std::vector(views_)) view->ReportLostUndo();
}

void CRV_VexoWorkspaceUI::SetStatusText(const std::string& text) {
    status_text = text;
    Refresh(WorkspacePart::Status);
}
