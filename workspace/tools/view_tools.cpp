#include "workspace/tools/view_tools.h"

#include <algorithm>
#include <cmath>

#include "workspace/mat/mat_zoom.h"
#include "workspace/tools/rubber_band.h"
#include "workspace/workspace_ui.h"

namespace {

CRV_Point ToInches(const CRV_VexoWorkspaceUI& workspace, const MatMouse& mouse) {
    return workspace.mat_view.ToInches(mouse.pixel.x, mouse.pixel.y);
}

// Who pulls past the window's edge, or begins on a ruler, means all that is seen up to there.
CRV_Point ToInchesInView(const CRV_VexoWorkspaceUI& workspace, MatMouse mouse) {
    mouse.pixel = workspace.mat_view.KeepInView(mouse.pixel);
    return ToInches(workspace, mouse);
}

}  // namespace

// ---- closer

ZoomInTool::ZoomInTool(CRV_VexoWorkspaceUI& workspace, MatDragState& drag)
    : MatTool(workspace, drag) {
    overlay_.handles = false;
}

MatToolAnswer ZoomInTool::Press(const MatMouse& mouse) {
    MatDragBegin(drag_, MatDragMode::ZoomRectangle, ToInchesInView(workspace_, mouse));
    rectangle_dragged_ = false;
    MatToolAnswer answer;
    answer.taken = true;
    return answer;
}

MatToolAnswer ZoomInTool::Move(const MatMouse& mouse) {
    if (drag_.mode != MatDragMode::ZoomRectangle) return {};
    const CRV_Point place = ToInchesInView(workspace_, mouse);
    constexpr double kClick = 10;  // pixels; who pulls no farther wants no rectangle
    const CRV_Point moved = (place - drag_.start) * workspace_.mat_view.PixelsPerInch();
    if (std::abs(moved.x) > kClick || std::abs(moved.y) > kClick) rectangle_dragged_ = true;
    if (rectangle_dragged_) return PullRubberBand(drag_, overlay_, place);
    drag_.current = place;
    MatToolAnswer answer;
    answer.taken = true;
    return answer;
}

MatToolAnswer ZoomInTool::Release(const MatMouse&) {
    if (drag_.mode != MatDragMode::ZoomRectangle) return {};
    const CRV_Bounds band = GetRubberBand(drag_);
    const CRV_Point mouse = drag_.current;
    const bool dragged = rectangle_dragged_;
    MatToolAnswer answer = Cancel();
    if (dragged) {
        // Of the mat and of the window, at most, that the rectangle takes.
        constexpr double kShare = 0.8, kMostShare = 0.95;
        const MatView& view = workspace_.mat_view;
        const double wanted = band.Height() < band.Width() ? view.GetWholeWidth() / band.Width()
                                                           : view.GetWholeHeight() / band.Height();
        const double whole = view.GetFitZoom(band.Width(), band.Height());
        double zoom = std::min(wanted * kShare, whole * kMostShare);
        // Nobody goes closer to see it smaller.
        if (view.GetZoom() <= whole) zoom = std::max(zoom, view.GetZoom());
        WorkspaceSetZoom(workspace_, zoom,
                         {band.min_x + band.Width() / 2, band.min_y + band.Height() / 2});
    } else {
        constexpr double kStep = 1.2;
        WorkspaceSetZoom(workspace_, workspace_.document.zoom * kStep, {band.min_x, band.min_y});
    }
    WorkspaceShowZoomAndPosition(workspace_, mouse);
    return answer;
}

MatToolAnswer ZoomInTool::Cancel() {
    MatToolAnswer answer;
    if (drag_.mode != MatDragMode::ZoomRectangle) return answer;
    answer.taken = true;
    answer.overlay.AddAll();
    overlay_.band.reset();
    MatDragEnd(drag_);
    return answer;
}

// ---- further away

ZoomOutTool::ZoomOutTool(CRV_VexoWorkspaceUI& workspace, MatDragState& drag)
    : MatTool(workspace, drag) {
    overlay_.handles = false;
}

MatToolAnswer ZoomOutTool::Press(const MatMouse& mouse) {
    constexpr double kStep = 0.8, kLeast = 0.2;
    const CRV_Point place = ToInches(workspace_, mouse);
    WorkspaceZoomOutTo(workspace_, workspace_.document.zoom * kStep, kLeast, place);
    WorkspaceShowZoomAndPosition(workspace_, place);
    MatToolAnswer answer;
    answer.taken = true;
    return answer;
}

// ---- along

HandTool::HandTool(CRV_VexoWorkspaceUI& workspace, MatDragState& drag) : MatTool(workspace, drag) {
    overlay_.handles = false;
}

MatToolAnswer HandTool::Press(const MatMouse& mouse) {
    MatDragBegin(drag_, MatDragMode::Pan, ToInches(workspace_, mouse));
    last_pixel_ = mouse.pixel;
    MatToolAnswer answer;
    answer.taken = true;
    answer.cursor = MatCursor::HandClosed;
    return answer;
}

MatToolAnswer HandTool::Move(const MatMouse& mouse) {
    if (drag_.mode != MatDragMode::Pan) return {};
    const CRV_Point by = mouse.pixel - last_pixel_;
    last_pixel_ = mouse.pixel;
    const MatView& view = workspace_.mat_view;
    WorkspaceSetScrollPositions(workspace_, view.GetScrollX() - static_cast<int>(by.x),
                                view.GetScrollY() - static_cast<int>(by.y));
    MatToolAnswer answer;
    answer.taken = true;
    return answer;
}

MatToolAnswer HandTool::Release(const MatMouse&) {
    MatToolAnswer answer;
    if (drag_.mode != MatDragMode::Pan) return answer;
    MatDragEnd(drag_);
    answer.taken = true;
    answer.cursor = MatCursor::Hand;
    return answer;
}
