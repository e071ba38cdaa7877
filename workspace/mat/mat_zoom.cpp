/*
 * Changes zoom and scroll position and tells the workspace which parts to paint again. Both zoom
 * functions end in WorkspaceSetZoom, which updates the document first and then lets the mat view
 * follow it. Scrolling touches the view alone, and the status text is built from the document's
 * zoom and units.
 */
#include "workspace/mat/mat_zoom.h"

#include <algorithm>

#include "document/project/ruler_units.h"
#include "foundation/number_text.h"
#include "workspace/workspace_ui.h"

void WorkspaceSetZoom(CRV_VexoWorkspaceUI& workspace, double zoom, CRV_Point place) {
    DocumentSetZoom(workspace.document, zoom);
    // Takes the zoom back from the document instead of the argument, as the document may have kept
    // its present one.
    workspace.mat_view.ZoomAbout(workspace.document.zoom, place);
    workspace.Refresh(WorkspacePart::Mat | WorkspacePart::Scroll | WorkspacePart::Status |
                      WorkspacePart::Properties);
}

void WorkspaceZoomOutTo(CRV_VexoWorkspaceUI& workspace, double zoom, double least,
                        CRV_Point place) {
    const double whole = workspace.mat_view.GetFitZoom();
    // With a `least` of 0.5 and a whole mat that fits at 0.3, the limit drops to 0.3.
    if (whole > 0) least = std::min(least, whole);  // not before the window has a size
    // A mat that is smaller already stays as it is.
    if (workspace.document.zoom > least) WorkspaceSetZoom(workspace, std::max(zoom, least), place);
}

void WorkspaceSetScrollPositions(CRV_VexoWorkspaceUI& workspace, int x, int y) {
    // The view limits the position, so the outcome is compared, not x and y: pushing on at the end
    // of the range paints nothing.
    const MatView before = workspace.mat_view;
    workspace.mat_view.SetScroll(x, y);
    if (workspace.mat_view.GetScrollX() == before.GetScrollX() &&
        workspace.mat_view.GetScrollY() == before.GetScrollY())
        return;
    workspace.Refresh(WorkspacePart::Scroll);
}

void WorkspaceShowZoomAndPosition(CRV_VexoWorkspaceUI& workspace, CRV_Point place) {
    const double units = UnitsPerInch(workspace.document.units);
    // Steps of a tenth don't add up exactly.
    const int percent = static_cast<int>(workspace.document.zoom * 100 + 1e-6);
    const std::string text = " " + std::to_string(percent) + "%; (" +
                             FixedToText(place.x * units, 2) + ", " +
                             FixedToText(place.y * units, 2) + ")";
    // Mouse moves too small to change the second decimal end here.
    if (workspace.status_position == text) return;
    workspace.status_position = text;
    workspace.Refresh(WorkspacePart::Status);
}
