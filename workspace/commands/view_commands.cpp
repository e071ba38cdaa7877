#include "workspace/commands/view_commands.h"

#include "workspace/app_settings.h"
#include "workspace/mat/mat_zoom.h"
#include "workspace/workspace_ui.h"

namespace {

using Workspace = CRV_VexoWorkspaceUI;

constexpr double kZoomStep = 0.1;

void ZoomAboutMiddle(Workspace& workspace, double zoom) {
    WorkspaceSetZoom(workspace, zoom, workspace.mat_view.GetViewCenter());
}

// A preference that the View menu switches; all of them change what the mat shows.
template <bool CRV_AppSettings::*Setting>
void Toggle(Workspace& workspace) {
    AppSettings.*Setting = !(AppSettings.*Setting);
    workspace.Refresh(WorkspacePart::Mat | WorkspacePart::Canvas | WorkspacePart::Commands);
}

template <bool CRV_AppSettings::*Setting>
bool IsOn(const Workspace&, int) {
    return AppSettings.*Setting;
}

template <MatUnits Units>
void SetRulerUnits(Workspace& workspace) {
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
    {CommandId::ZoomIn, When::Always, WorkspaceZoomIn},
    {CommandId::ZoomOut, When::Always, WorkspaceZoomOut},
    {CommandId::FitToWindow, When::Always, WorkspaceZoomFit},
    {CommandId::ActualSize, When::Always, WorkspaceZoomActualSize},
    {CommandId::OutlinesOnly, When::Always, Toggle<&S::outlines_only>, IsOn<&S::outlines_only>},
    {CommandId::ShowRulers, When::Always, Toggle<&S::show_rulers>, IsOn<&S::show_rulers>},
    {CommandId::ShowGrid, When::Always, Toggle<&S::show_grid>, IsOn<&S::show_grid>},
    {CommandId::ShowCakeCircles, When::Always, Toggle<&S::show_mat_cake_circles>,
     IsOn<&S::show_mat_cake_circles>},
    {CommandId::RulerInches, When::Always, SetRulerUnits<MatUnits::Inches>,
     HasRulerUnits<MatUnits::Inches>},
    {CommandId::RulerCentimetres, When::Always, SetRulerUnits<MatUnits::Centimetres>,
     HasRulerUnits<MatUnits::Centimetres>},
    {CommandId::RulerMillimetres, When::Always, SetRulerUnits<MatUnits::Millimetres>,
     HasRulerUnits<MatUnits::Millimetres>},
};

}  // namespace

std::span<const WorkspaceCommand> ViewCommands() {
    return kCommands;
}

void WorkspaceZoomIn(Workspace& workspace) {
    ZoomAboutMiddle(workspace, workspace.document.zoom + kZoomStep);
}

void WorkspaceZoomOut(Workspace& workspace) {
    WorkspaceZoomOutTo(workspace, workspace.document.zoom - kZoomStep, kZoomStep,
                       workspace.mat_view.GetViewCenter());
}

void WorkspaceZoomActualSize(Workspace& workspace) {
    ZoomAboutMiddle(workspace, 1.0);
}

void WorkspaceZoomFit(Workspace& workspace) {
    WorkspaceSetZoom(workspace, workspace.mat_view.GetFitZoom(), {0, 0});
}
