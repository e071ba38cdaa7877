#pragma once

#include <array>
#include <optional>

#include "workspace/tools/mat_tool.h"

class CRV_VexoSelection;

// One of the eight handles around the selection: what dragging it does, and where it lies.
struct TransformHandle {
    int icon;  // of the resources
    MatDragMode mode;
    const char* label;       // of the undo step
    double across, down;     // the place on the frame, as parts of its width and height
    int offset_x, offset_y;  // from there to the handle's top left corner
    MatCursor cursor;        // shows over it
};
inline constexpr int TransformHandleSize = 32;  // pixels, at every zoom
extern const std::array<TransformHandle, 8> TransformHandles;

// The selection's bounding box in the window, in pixels; none when nothing is selected.
[[nodiscard]] std::optional<CRV_Bounds> GetSelectionFrame(const CRV_VexoSelection& selection,
                                                          const MatView& view);
[[nodiscard]] CRV_IntPoint GetHandleCorner(const TransformHandle& handle, const CRV_Bounds& frame);
// The handle that shows there; null when there is none.
[[nodiscard]] const TransformHandle* FindTransformHandle(const CRV_Bounds& frame, CRV_Point pixel);
