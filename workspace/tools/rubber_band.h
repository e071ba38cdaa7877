#pragma once

#include "workspace/tools/mat_tool.h"

// The dashed rectangle that several tools pull up between the press and the mouse.

// Pulls the band to the place (inches).
[[nodiscard]] MatToolAnswer PullRubberBand(MatDragState& drag, MatOverlay& overlay,
                                           CRV_Point place);
// What it surrounds, whichever way it was pulled.
[[nodiscard]] CRV_Bounds GetRubberBand(const MatDragState& drag);
