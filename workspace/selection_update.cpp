/*
 * Brings the workspace in line with the current selection: tidies the selection, picks the
 * property sections that suit it and refreshes the parts concerned once, at the end.
 */
#include "document/page.h"
#include "document/selection_text.h"
#include "workspace/workspace_ui.h"

namespace {

PropertySections SectionsFor(const CRV_VexoSelection& selection) {
    if (selection.Objects().empty()) return PropertySections::DocumentAndPage;
    if (SelectionIsAllText(selection) || SelectionIsAllTextOnPath(selection))
        return PropertySections::PositionAppearanceAndText;
    if (SelectionIsAllImages(selection)) return PropertySections::PositionAndImage;
    return PropertySections::PositionAndAppearance;
}

}  // namespace

void WorkspaceUpdateForSelection(CRV_VexoWorkspaceUI& workspace) {
    unsigned parts = WorkspacePart::Properties | WorkspacePart::Commands | WorkspacePart::Layers;
    // Stays in force when there is no page.
    workspace.property_sections = PropertySections::DocumentAndPage;
    if (CRV_VexoPage* const page = workspace.GetPage()) {
        CRV_VexoSelection& selection = page->selection;
        if (!selection.Objects().empty()) SelectionRebuildEffects(selection);
        // Comes before the choice of sections, because deleting may leave nothing selected. The
        // canvas is refreshed only if something was deleted.
        if (SelectionIsAllText(selection) && SelectionDeleteEmptyTexts(selection, *page))
            parts |= WorkspacePart::Canvas;
        workspace.property_sections = SectionsFor(selection);
    }
    workspace.Refresh(parts);
}
