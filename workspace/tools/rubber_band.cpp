#include "workspace/tools/rubber_band.h"

#include <algorithm>

#include "workspace/mat/mat_zoom.h"
#include "workspace/workspace_ui.h"

namespace {

void AddBand(MatDirtyArea& area, const MatOverlay& overlay, const MatView& view) {
    if (!overlay.band) return;
    constexpr double kMargin = 2;
    const CRV_Point from = view.ToWindow(overlay.band->min_x, overlay.band->min_y);
    const CRV_Point to = view.ToWindow(overlay.band->max_x, overlay.band->max_y);
    area.Add({from.x, from.y, to.x, to.y}, kMargin);
}

}  // namespace

MatToolAnswer PullRubberBand(MatDragState& drag, MatOverlay& overlay, CRV_Point place) {
    MatToolAnswer answer;
    answer.taken = true;
    AddBand(answer.overlay, overlay, drag.workspace.mat_view);
    drag.current = place;
    overlay.band = GetRubberBand(drag);
    AddBand(answer.overlay, overlay, drag.workspace.mat_view);
    WorkspaceShowZoomAndPosition(drag.workspace, place);
    return answer;
}

CRV_Bounds GetRubberBand(const MatDragState& drag) {
    return {std::min(drag.start.x, drag.current.x), std::min(drag.start.y, drag.current.y),
            std::max(drag.start.x, drag.current.x), std::max(drag.start.y, drag.current.y)};
}
