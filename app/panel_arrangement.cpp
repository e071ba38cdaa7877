#include <algorithm>

#include "app/main_window.h"
#include "document/page/page.h"
#include "panels/panel_ids.h"
#include "workspace/app_settings.h"

// Where the main window and its panels stand: two arrangements of the program's own, and those that
// the user has saved.

namespace {

constexpr int kColumnWidth = 288;
constexpr int kStripHeight = 300;
constexpr int kHintsWidth = 225;

struct StoredPanel {
    int panel;
    WindowPlace WorkspaceLayout::*place;
};
constexpr StoredPanel kStoredPanels[] = {
    {PanelId::Tools, &WorkspaceLayout::tools},
    {PanelId::Properties, &WorkspaceLayout::properties},
    {PanelId::Layers, &WorkspaceLayout::layers},
    {PanelId::FontTable, &WorkspaceLayout::font_table},
    {PanelId::Shapes, &WorkspaceLayout::shapes},
    {PanelId::PersonalLibrary, &WorkspaceLayout::personal_library},
    {PanelId::Hints, &WorkspaceLayout::hints},
};

WindowPlace PlaceOf(WindowRef window) {
    const WindowFrame frame = GetWindowFrame(window);
    return {frame.x, frame.y, frame.width, frame.height, frame.shown};
}

void PutAt(WindowRef window, const WindowPlace& place, bool keeps_size = false) {
    if (!window || place.width <= 0 || place.height <= 0) return;
    MoveWindowTo(window,
                 {place.x, place.y, keeps_size ? 0 : place.width, keeps_size ? 0 : place.height});
}

}  // namespace

WorkspaceLayout CRV_VexoWorkspaceDialog::CaptureLayout() const {
    WorkspaceLayout layout;
    layout.units = workspace.document.units;
    layout.orientation = workspace.document.orientation;
    layout.mat_width = workspace.document.mat_width / 10;
    layout.mat_height = workspace.document.mat_height / 10;
    layout.main_window = PlaceOf(window_);
    for (const StoredPanel& stored : kStoredPanels)
        layout.*stored.place = PlaceOf(GetPanel(stored.panel));
    layout.valid = true;
    return layout;
}

void CRV_VexoWorkspaceDialog::ApplyLayout(const WorkspaceLayout& layout) {
    PutAt(window_, layout.main_window);
    for (const StoredPanel& stored : kStoredPanels) {
        const WindowPlace& place = layout.*stored.place;
        // The tools panel is as large as its buttons.
        PutAt(GetPanel(stored.panel), place, stored.panel == PanelId::Tools);
        // For the desktop, panels that show before their window are no part of it: they would lie
        // behind it when it fills the screen, and stay when it is minimised.
        const bool lasts = stored.panel == PanelId::Tools || stored.panel == PanelId::Properties;
        const bool shows =
            stored.panel == PanelId::Hints ? AppSettings.show_hints : lasts || place.visible;
        if (IsShown()) ShowPanel(stored.panel, shows);
    }
}

// The tools stand in a column on the left, properties and layers in one on the right, fonts and
// shapes in a strip at the bottom, and the mat has all the room between them. Without properties
// the layers have their column to themselves.
WorkspaceLayout CRV_VexoWorkspaceDialog::BuiltInLayout(bool advanced) const {
    const CRV_IntRect area = GetWorkArea(window_);
    const int height = area.bottom - area.top;
    const WindowPlace tools = PlaceOf(GetPanel(PanelId::Tools));
    const int layers_height = GetPanel(PanelId::Properties) ? kStripHeight : height;
    const int strip = GetPanel(PanelId::FontTable) || GetPanel(PanelId::Shapes) ? kStripHeight : 0;
    const int middle = area.right - area.left - tools.width - kColumnWidth;
    const int left = area.left + tools.width;
    const int right = area.right - kColumnWidth;
    const int strip_top = area.bottom - kStripHeight;

    WorkspaceLayout layout;
    layout.tools = {area.left, area.top, tools.width, tools.height, true};
    layout.main_window = {left, area.top, middle, height - strip, true};
    layout.properties = {right, area.top, kColumnWidth, advanced ? height - kStripHeight : height,
                         true};
    layout.layers = {right, area.bottom - layers_height, kColumnWidth, layers_height,
                     advanced || !GetPanel(PanelId::Properties)};
    layout.font_table = {left, strip_top, middle / 2, kStripHeight, true};
    layout.shapes = {left + middle / 2, strip_top, middle - middle / 2, kStripHeight, true};
    layout.personal_library = {100, 100, 500, 400, false};
    // Below the tools, where neither the mat nor a field is.
    const int below_tools = area.top + tools.height;
    layout.hints = {area.left, below_tools, kHintsWidth,
                    std::min(kStripHeight, (strip ? strip_top : area.bottom) - below_tools), true};
    return layout;
}

// Nothing would be lost with it.
bool CRV_VexoWorkspaceDialog::IsProjectNew() const {
    return workspace.project_path.empty() && !workspace.undo.HasUnsavedChanges() &&
           workspace.document.pages.size() == 1 && workspace.document.pages.front()->layers.empty();
}

void CRV_VexoWorkspaceDialog::ApplyCurrentLayout() {
    const int arrangement = AppSettings.current_workspace;
    const WorkspaceLayout* const saved =
        AppSettingsGetWorkspaceLayout(AppSettings, arrangement - kFirstSavedLayout);
    ApplyLayout(saved ? *saved : BuiltInLayout(arrangement != 0));
}

void CRV_VexoWorkspaceDialog::ArrangePanels(int arrangement) {
    workspace.FinishWork();
    AppSettings.current_workspace = arrangement;
    ApplyCurrentLayout();
    if (AppSettingsGetWorkspaceLayout(AppSettings, arrangement - kFirstSavedLayout) ||
        !IsProjectNew())
        return;
    // The program's own arrangements begin with inches and a standing mat.
    workspace.document.units = MatUnits::Inches;
    workspace.document.orientation = MatOrientation::Vertical;
    workspace.undo.StartRecord(workspace.document);
    workspace.Refresh(WorkspacePart::Mat | WorkspacePart::Properties | WorkspacePart::Commands);
}

void CRV_VexoWorkspaceDialog::GoToNextWindow(bool back) {
    std::vector<WindowRef> windows{window_};
    for (const auto& [id, panel] : panels_)
        if (IsPanelVisible(id)) windows.push_back(panel->GetHandle());
    const auto active = std::ranges::find(windows, GetActiveWindowRef());
    const auto place = static_cast<std::size_t>(active - windows.begin());
    const std::size_t step = back ? windows.size() - 1 : 1;
    ActivateWindow(windows[(place + step) % windows.size()]);
}
