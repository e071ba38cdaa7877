#include "workspace/tools/rubber_band.h"

#include <algorithm>

#include "workspace/mat/mat_zoom.h"
#include "workspace/workspace_ui.h"

MatToolAnswer PullRubberBand(MatDragState& drag, MatOverlay& overlay, CRV_Point place) {
    MatToolAnswer answer;
    answer.taken = true;
    answer.overlay.AddAll();
    drag.current = place;
    overlay.band = GetRubberBand(drag);
    WorkspaceShowZoomAndPosition(drag.workspace, place);
    return answer;
}

CRV_Bounds GetRubberBand(const MatDragState& drag) {
    return {std::min(drag.start.x, drag.current.x), std::min(drag.start.y, drag.current.y),
            std::max(drag.start.x, drag.current.x), std::max(drag.start.y, drag.current.y)};
}
