#pragma once

#include <memory>

#include "document/page/selection.h"

// How flat outlines are pushed back in depth, in inches.
struct ExtrudeSettings {
    double xOffset = 1;  // the way back for each inch of depth
    double yOffset = 1;
    double depth = 0.5;
    // Everything runs together in a point instead: it lies at the offset from the middle of the
    // bounds.
    bool perspective = false;
    CRV_Bounds bounds;
};

// The silhouette of the solids that the selected objects become, black and without a stroke. None
// when nothing selected has an outline, or when it would be far larger than any mat.
[[nodiscard]] std::unique_ptr<CRV_VexoObject> SelectionBuildExtrusion(
    const CRV_VexoSelection& selection, const ExtrudeSettings& settings);
