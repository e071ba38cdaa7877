/*
 * Records where the main window and its panels stand and puts them back. Sizes are kept with the
 * window frame included: PlaceOf adds the frame and PutAt takes it off again, so a captured layout
 * can be applied unchanged. ArrangePanels picks a saved or a built-in layout and hands it to
 * ApplyLayout. Windows that had no frame when they were placed wait in without_frame_ until
 * AwaitFrames corrects their size.
 */
#include <algorithm>

#include "workspace/app_settings.h"
#include "workspace/main_window.h"

// Where the main window and its panels stand: two arrangements of the program's own, and those that
// the user has saved.

namespace {

constexpr int kTools = 245, kLayers = 246, kProperties = 247, kFontTable = 254, kShapes = 264;
constexpr int kPersonalLibrary = 347, kHints = 405;
constexpr int kColumnWidth = 288;
constexpr int kStripHeight = 300;

// One table serves both capturing and applying, so a panel listed here is stored and restored
// alike; BuiltInLayout sets its places by name and has to be extended separately.
struct StoredPanel {
    int panel;
    WindowPlace WorkspaceLayout::*place;
};
constexpr StoredPanel kStoredPanels[] = {
    {kTools, &WorkspaceLayout::tools},   {kProperties, &WorkspaceLayout::properties},
    {kLayers, &WorkspaceLayout::layers}, {kFontTable, &WorkspaceLayout::font_table},
    {kShapes, &WorkspaceLayout::shapes}, {kPersonalLibrary, &WorkspaceLayout::personal_library},
    {kHints, &WorkspaceLayout::hints},
};

RECT WorkAreaOf(HWND window) {
    MONITORINFO info;
    // Windows requires the size to be filled in before the call.
    info.cbSize = sizeof info;
    GetMonitorInfoA(MonitorFromWindow(window, MONITOR_DEFAULTTONEAREST), &info);
    return info.rcWork;
}

SIZE FrameSize(HWND window) {
    const RECT frame = GetWindowFrame(window);
    return {frame.left + frame.right, frame.top + frame.bottom};
}

// With its frame.
WindowPlace PlaceOf(HWND window) {
    RECT rect;
    if (!window || !GetWindowRect(window, &rect)) return {};
    const SIZE frame = FrameSize(window);
    return {rect.left, rect.top, rect.right - rect.left + frame.cx,
            rect.bottom - rect.top + frame.cy, IsWindowVisible(window) != FALSE};
}

}  // namespace

WorkspaceLayout CRV_VexoWorkspaceDialog::CaptureLayout() const {
    WorkspaceLayout layout;
    layout.units = document.units;
    layout.orientation = document.orientation;
    layout.mat_width = document.mat_width / 10;
    layout.mat_height = document.mat_height / 10;
    layout.main_window = PlaceOf(window_);
    for (const StoredPanel& stored : kStoredPanels)
        layout.*stored.place = PlaceOf(GetPanel(stored.panel));
    layout.valid = true;
    return layout;
}

void CRV_VexoWorkspaceDialog::ApplyLayout(const WorkspaceLayout& layout) {
    for (const StoredPanel& stored : kStoredPanels) {
        const WindowPlace& place = layout.*stored.place;
        PutAt(GetPanel(stored.panel), place);
        ShowPanel(stored.panel, place.visible);
    }
    PutAt(window_, layout.main_window);
}

// The tools stand in a column on the left, properties and layers in one on the right, fonts and
// shapes in a strip at the bottom, and the mat has all the room between them.
WorkspaceLayout CRV_VexoWorkspaceDialog::BuiltInLayout(bool advanced) const {
    const RECT area = WorkAreaOf(window_);
    const int height = area.bottom - area.top;
    const WindowPlace tools = PlaceOf(GetPanel(kTools));
    const int column = GetPanel(kProperties) || advanced ? kColumnWidth : 0;
    const int strip = GetPanel(kFontTable) || GetPanel(kShapes) ? kStripHeight : 0;
    // On a work area 1920 wide and 1080 high with tools 80 wide, the advanced layout leaves 1920 -
    // 80 - 288 = 1552 for the middle, and the right column starts at 1632. With a strip, the main
    // window is 1080 - 300 = 780 high.
    const int middle = area.right - area.left - tools.width - column;
    const int left = area.left + tools.width;
    const int right = area.right - kColumnWidth;
    const int strip_top = area.bottom - kStripHeight;

    WorkspaceLayout layout;
    layout.tools = {area.left, area.top, tools.width, tools.height, true};
    layout.main_window = {left, area.top, middle, height - strip, true};
    layout.properties = {right, area.top, kColumnWidth, advanced ? height - kStripHeight : height,
                         true};
    layout.layers = {right, strip_top, kColumnWidth, kStripHeight, advanced};
    layout.font_table = {left, strip_top, middle / 2, kStripHeight, true};
    // Takes the rest instead of a second half, so an odd middle of 1551 divides into 775 and 776
    // without a gap.
    layout.shapes = {left + middle / 2, strip_top, middle - middle / 2, kStripHeight, true};
    layout.personal_library = {100, 100, 500, 400, false};
    layout.hints = PlaceOf(GetPanel(kHints));
    return layout;
}

void CRV_VexoWorkspaceDialog::PutAt(HWND panel, const WindowPlace& place) {
    if (!panel || place.width <= 0 || place.height <= 0) return;
    if (panel == GetPanel(kTools)) {  // its size is that of its buttons
        SetWindowPos(panel, nullptr, place.x, place.y, 0, 0,
                     SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        return;
    }
    const SIZE frame = FrameSize(panel);
    SetWindowPos(panel, nullptr, place.x, place.y, place.width - frame.cx, place.height - frame.cy,
                 SWP_NOZORDER | SWP_NOACTIVATE);
    // No frame yet: the full size was used, which is too large once the frame appears. The wanted
    // place is kept for AwaitFrames.
    if (frame.cy == 0) without_frame_[panel] = place;
}

// The desktop gives a window its frame a moment after it is first shown: then it needs less room.
void CRV_VexoWorkspaceDialog::AwaitFrames() {
    constexpr int kTries = 10;
    // The eleventh call stops the timer but still does its own round.
    if (++frame_tries_ > kTries) KillTimer(window_, kFrameTimer);
    // A copy, because the loop erases entries and PutAt may add some.
    const auto waiting = without_frame_;
    for (const auto& [panel, place] : waiting) {
        if (!IsWindowVisible(panel) || FrameSize(panel).cy == 0) continue;
        // Erased before PutAt, which records the panel again if it still finds no frame.
        without_frame_.erase(panel);
        PutAt(panel, place);
        if (panel == window_ && AppSettings.auto_scale_mat_to_fit_window)
            commands.Run(*this, kFitToWindow);
    }
}

void CRV_VexoWorkspaceDialog::ArrangePanels(int arrangement) {
    const WorkspaceLayout* const saved =
        AppSettingsGetWorkspaceLayout(AppSettings, arrangement - kFirstSavedLayout);
    AppSettings.current_workspace = arrangement;
    // Without a saved layout, arrangement 0 gives the simple built-in one and every other number
    // the advanced one.
    ApplyLayout(saved ? *saved : BuiltInLayout(arrangement != 0));
}
