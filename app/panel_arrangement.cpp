#include <algorithm>

#include "app/main_window.h"
#include "document/page/page.h"
#include "panels/panel_ids.h"
#include "workspace/app_settings.h"
#include "workspace/mat/pixel_rects.h"

// Where the main window and its panels stand: two arrangements of the program's own, and those that
// the user has saved.

namespace {

constexpr int kLeastColumnWidth = 288;
constexpr int kStripHeight = 300;
constexpr int kHintsWidth = 240;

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

// Two panels of one column or strip: the edge of the other one that makes room when the panel
// opens, and where it comes to, then and when the panel is closed.
struct Neighbors {
    int panel, other;
    std::int32_t CRV_IntRect::*edge;
    std::int32_t CRV_IntRect::*near;
    std::int32_t CRV_IntRect::*far;
};
constexpr Neighbors kNeighbors[] = {
    {PanelId::Layers, PanelId::Properties, &CRV_IntRect::bottom, &CRV_IntRect::top,
     &CRV_IntRect::bottom},
    {PanelId::Hints, PanelId::FontTable, &CRV_IntRect::left, &CRV_IntRect::right,
     &CRV_IntRect::left},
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

// The main window has most of a smaller monitor, but much less where the panels of a monitor that
// is gone have come, too.
bool IsCramped(const WindowPlace& now, const WindowPlace& saved, const WindowPlace& usual) {
    return now.width < std::min(saved.width, usual.width) * 2 / 3 ||
           now.height < std::min(saved.height, usual.height) * 2 / 3;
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
        if (!IsShown()) continue;
        // The places are right for the panels that showed when the arrangement was saved.
        if (shows != place.visible) ShareRoom(stored.panel, shows);
        ShowPanelAsPlaced(stored.panel, shows);
    }
}

// The tools stand in a column on the left, properties and layers in one on the right, fonts and
// shapes in a strip at the bottom, and the mat has all the room between them. The hints need more
// room than there is below the tools, so they begin the strip.
WorkspaceLayout CRV_VexoWorkspaceDialog::BuiltInLayout(bool advanced) const {
    const CRV_IntRect area = GetWorkArea(window_);
    const WindowPlace tools = PlaceOf(GetPanel(PanelId::Tools));
    // What they show grows with the desktop's font.
    const int column = std::max(kLeastColumnWidth, as_made_.properties.width);
    const int left = area.left + tools.width, right = area.right - column;
    const int strip_top = area.bottom - kStripHeight, above_strip = strip_top - area.top;
    const int fonts_left = AppSettings.show_hints ? area.left + kHintsWidth : left;
    const int half = (right - fonts_left) / 2;
    const int shapes = std::clamp(as_made_.shapes.width, half, half * 3 / 2);
    const int shapes_left = right - shapes;

    WorkspaceLayout layout;
    layout.tools = {area.left, area.top, tools.width, tools.height, true};
    layout.main_window = {left, area.top, right - left, above_strip, true};
    layout.properties = {right, area.top, column, advanced ? above_strip : area.Height(), true};
    layout.layers = {right, strip_top, column, kStripHeight, advanced};
    layout.hints = {area.left, strip_top, kHintsWidth, kStripHeight, AppSettings.show_hints};
    layout.font_table = {fonts_left, strip_top, shapes_left - fonts_left, kStripHeight, true};
    layout.shapes = {shapes_left, strip_top, shapes, kStripHeight, true};
    layout.personal_library = {100, 100, 500, 400, false};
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
    const WorkspaceLayout built_in =
        BuiltInLayout(saved ? saved->layers.visible : arrangement != 0);
    WorkspaceLayout layout = WorkspaceLayoutFit(saved ? *saved : built_in, GetWorkAreas());
    const bool starts_anew =
        saved && IsCramped(layout.main_window, saved->main_window, built_in.main_window);
    if (starts_anew) layout.main_window = built_in.main_window;
    for (const StoredPanel& stored : kStoredPanels) {
        WindowPlace& place = layout.*stored.place;
        // One may have been saved without this panel.
        const bool is_known = place.width > 0 && place.height > 0;
        if (is_known && !starts_anew) continue;
        const bool shows = is_known && place.visible;
        place = built_in.*stored.place;
        place.visible = shows;
    }
    ApplyLayout(layout);
}

void CRV_VexoWorkspaceDialog::ShowPanel(int template_id, bool show) {
    if (show || IsPanelVisible(template_id)) ShareRoom(template_id, show);
    ShowPanelAsPlaced(template_id, show);
}

void CRV_VexoWorkspaceDialog::ShowPanelAsPlaced(int template_id, bool show) {
    const WindowRef panel = GetPanel(template_id);
    if (!panel) return;
    ShowWindowRef(panel, show);
    if (show) RaiseWindow(panel);
    if (template_id == PanelId::Hints) AppSettings.show_hints = show;
    workspace.Refresh(WorkspacePart::Commands);
}

void CRV_VexoWorkspaceDialog::ShareRoom(int template_id, bool opens) {
    constexpr int kTouching = 10;  // desktops place windows a little differently
    constexpr int kLeast = 100;
    const auto* const pair = std::ranges::find(kNeighbors, template_id, &Neighbors::panel);
    if (pair == std::end(kNeighbors)) return;
    const CRV_IntRect panel = PlaceOf(GetPanel(pair->panel)).Rect();
    const CRV_IntRect other = PlaceOf(GetPanel(pair->other)).Rect();
    // The user may have put either of them elsewhere.
    const int edge = other.*pair->edge, near = panel.*pair->near, far = panel.*pair->far;
    const auto [first, last] = std::minmax(near, opens ? far : near);
    if (edge < first - kTouching || edge > last + kTouching) return;
    CRV_IntRect changed = other;
    changed.*pair->edge = opens ? near : far;
    if (IsEmptyRect(IntersectionOf(panel, opens ? other : changed))) return;
    if (changed.Width() < kLeast || changed.Height() < kLeast) return;
    MoveWindowTo(GetPanel(pair->other),
                 {changed.left, changed.top, changed.Width(), changed.Height()});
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
