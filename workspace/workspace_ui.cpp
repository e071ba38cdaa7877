/*
 * Holds the shared state of the workspace together and tells the registered views what has
 * changed. Changes end in Refresh, which first renews what the views may read and then calls each
 * of them. When the document or its layers are exchanged, the views hear of that before the
 * refresh, so that they can drop old pointers. The loops run over copies of the list, since a view
 * may change it while it is told.
 */
#include "workspace/workspace_ui.h"

#include <algorithm>
#include <utility>

#include "cutter/cutter_settings.h"
#include "document/page/page.h"
#include "document/page/selection_text.h"
#include "workspace/tools/tool_table.h"

namespace {

// The tool goes first if its row names both types and sections; only then does the selection
// count. A mixed selection gets position and appearance.
PropertySections SectionsFor(const CRV_VexoWorkspaceUI& workspace) {
    const MatToolRow* const tool = FindMatTool(workspace.tool);
    if (tool && tool->types && tool->sections) return *tool->sections;
    const CRV_VexoPage* const page = workspace.GetPage();
    if (!page || page->selection.Objects().empty()) return PropertySections::DocumentAndPage;
    const CRV_VexoSelection& selection = page->selection;
    if (SelectionIsAllText(selection) || SelectionIsAllTextOnPath(selection))
        return PropertySections::PositionAppearanceAndText;
    if (SelectionIsAllImages(selection)) return PropertySections::PositionAndImage;
    return PropertySections::PositionAndAppearance;
}

}  // namespace

CRV_VexoWorkspaceUI::CRV_VexoWorkspaceUI(const std::string& undo_folder) : undo(undo_folder) {}

CRV_VexoWorkspaceUI::~CRV_VexoWorkspaceUI() {
    // The body of a destructor runs before the members are destroyed, so the thread ends while
    // they still exist. This waits as long as the job takes.
    if (cut_job.thread.joinable()) cut_job.thread.join();
}

void CRV_VexoWorkspaceUI::NoteChoice() {
    // Both are emptied for every tool, so a choice made with another one also ends what the Shape
    // Tool had noted.
    chosen_for_nodes.clear();
    ended_lines.clear();
    if (tool != MatToolId::Shape || !GetPage()) return;
    for (const CRV_VexoObject* const object : GetPage()->selection.Objects())
        chosen_for_nodes.insert(object->id);
}

void CRV_VexoWorkspaceUI::AddView(WorkspaceView& view) {
    // Only the pointer is kept: a view must be removed before it is destroyed.
    views_.push_back(&view);
}

void CRV_VexoWorkspaceUI::RemoveView(WorkspaceView& view) {
    std::erase(views_, &view);
}

void CRV_VexoWorkspaceUI::Refresh(unsigned parts) {
    if (parts & WorkspacePart::Mat) mat_view.Follow(document);
    // Renewed before the views are told, because GetShownStatusText reads it.
    if (parts & WorkspacePart::Properties) missing_letters_ = GetMissingLetters(*this);
    // A view may come or go while it is told.
    const std::vector<WorkspaceView*> views = views_;
    // A view removed meanwhile is only compared, not called; one that was added waits for the next
    // refresh.
    for (WorkspaceView* const view : views)
        if (std::ranges::find(views_, view) != views_.end()) view->Refresh(parts);
}

void CRV_VexoWorkspaceUI::FinishTyping() {
    const std::vector<WorkspaceView*> views = views_;
    for (WorkspaceView* const view : views) view->FinishTyping();
}

void CRV_VexoWorkspaceUI::FinishWork() {
    // Typed values take effect in all views before any of them ends its work on the mat.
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

std::string CRV_VexoWorkspaceUI::GetShownStatusText() const {
    const MatToolRow* const row = FindMatTool(tool);
    // The status text counts as free while it is just the tool's name; any other message stays
    // visible even when letters are missing.
    const bool is_free = row && status_text == row->name;
    return is_free && !missing_letters_.empty() ? "This font has no letter " + missing_letters_
                                                : status_text;
}

void CRV_VexoWorkspaceUI::DocumentReplaced() {
    // The caret, ids and ended lines belong to the project that is gone. LayersExchanged keeps
    // them.
    text_caret = {};
    chosen_for_nodes.clear();
    ended_lines.clear();
    const std::vector<WorkspaceView*> views = views_;
    for (WorkspaceView* const view : views) view->DocumentReplaced();
    // Set before the refresh, so that the properties panel finds the new sections.
    property_sections = SectionsFor(*this);
    Refresh(WorkspacePart::All);
}

void CRV_VexoWorkspaceUI::LayersExchanged(const ExchangedLayers& layers) {
    const std::vector<WorkspaceView*> views = views_;
    for (WorkspaceView* const view : views) view->LayersExchanged(layers);
    property_sections = SectionsFor(*this);
    Refresh(WorkspacePart::All);
}

void CRV_VexoWorkspaceUI::TellIfNotRecoverable() {
    const bool lost = !undo.CanRecover();
    // Stores the new state and gives the old one, so only the change to lost is reported. Lost,
    // lost, recovered, lost makes two reports.
    const bool told = std::exchange(told_not_recoverable_, lost);
    if (!lost || told) return;
    for (WorkspaceView* const view : std::vector(views_)) view->ReportLostRecovery();
}

void WorkspaceUpdateForSelection(CRV_VexoWorkspaceUI& workspace) {
    unsigned parts = WorkspacePart::Properties | WorkspacePart::Commands | WorkspacePart::Layers;
    if (CRV_VexoPage* const page = workspace.GetPage()) {
        CRV_VexoSelection& selection = page->selection;
        // This may change the selection, so the sections are worked out after it. Only then does
        // the mat need painting, too.
        if (SelectionIsAllText(selection) && SelectionDeleteEmptyTexts(selection, *page))
            parts |= WorkspacePart::Canvas;
    }
    FollowChosenText(workspace);
    workspace.property_sections = SectionsFor(workspace);
    workspace.Refresh(parts);
}
