#include "workspace/commands/view_commands.h"

#include <algorithm>

#include "workspace/app_settings.h"
#include "workspace/mat/mat_zoom.h"
#include "workspace/workspace_ui.h"

namespace {

using Workspace = CRV_VexoWorkspaceUI;

constexpr double kZoomStep = 0.1;

void ZoomAboutMiddle(Workspace& workspace, double zoom) {
    WorkspaceSetZoom(workspace, zoom, workspace.mat_view.GetViewCenter());
}

template <void (*Command)(Workspace& workspace)>
void Run(Workspace& workspace, int) {
    Command(workspace);
}

// A preference that the View menu switches; all of them change what the mat shows.
template <bool CRV_AppSettings::*Setting>
void Toggle(Workspace& workspace, int) {
    AppSettings.*Setting = !(AppSettings.*Setting);
    workspace.Refresh(WorkspacePart::Mat | WorkspacePart::Canvas | WorkspacePart::Commands);
}

template <bool CRV_AppSettings::*Setting>
bool IsOn(const Workspace&, int) {
    return AppSettings.*Setting;
}

template <MatUnits Units>
void SetRulerUnits(Workspace& workspace, int) {
    if (workspace.document.units == Units) return;
    workspace.document.units = Units;
    // They are stored with the project.
    workspace.MarkChanged();
    workspace.undo.KeepForRecovery(workspace.document);
    workspace.Refresh(WorkspacePart::Mat | WorkspacePart::Properties | WorkspacePart::Commands);
}

template <MatUnits Units>
bool HasRulerUnits(const Workspace& workspace, int) {
    return workspace.document.units == Units;
}

using S = CRV_AppSettings;

constexpr WorkspaceCommand kCommands[] = {
    {32875, Run<WorkspaceZoomIn>},
    {32876, Run<WorkspaceZoomOut>},
    {32879, Run<WorkspaceZoomFit>},
    {32880, Run<WorkspaceZoomActualSize>},
    {32981, Toggle<&S::outlines_only>, nullptr, IsOn<&S::outlines_only>},
    {32872, Toggle<&S::show_rulers>, nullptr, IsOn<&S::show_rulers>},
    {33124, Toggle<&S::show_grid>, nullptr, IsOn<&S::show_grid>},
    {33150, Toggle<&S::show_mat_cake_circles>, nullptr, IsOn<&S::show_mat_cake_circles>},
    {33244, SetRulerUnits<MatUnits::Inches>, nullptr, HasRulerUnits<MatUnits::Inches>},
    {33245, SetRulerUnits<MatUnits::Centimetres>, nullptr, HasRulerUnits<MatUnits::Centimetres>},
    {33246, SetRulerUnits<MatUnits::Millimetres>, nullptr, HasRulerUnits<MatUnits::Millimetres>},
};

}  // namespace

std::span<const WorkspaceCommand> ViewCommands() {
    return kCommands;
}

void WorkspaceZoomIn(Workspace& workspace) {
    ZoomAboutMiddle(workspace, workspace.document.zoom + kZoomStep);
}

void WorkspaceZoomOut(Workspace& workspace) {
    ZoomAboutMiddle(workspace, std::max(workspace.document.zoom - kZoomStep, kZoomStep));
}

void WorkspaceZoomActualSize(Workspace& workspace) {
    ZoomAboutMiddle(workspace, 1.0);
}

void WorkspaceZoomFit(Workspace& workspace) {
    WorkspaceSetZoom(workspace, workspace.mat_view.GetFitZoom(), {0, 0});
}
