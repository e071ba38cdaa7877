#pragma once

#include <memory>
#include <vector>

#include "document/page/selection.h"
#include "geometry/boolean_operation.h"

// One grey shadow around everything selected, or inside it with a negative size; none when nothing
// selected has an outline.
struct SelectionShadowOptions {
    bool without_holes = false;
    OutlineSmoothing smoothing;
};
[[nodiscard]] std::unique_ptr<CRV_VexoObject> SelectionBuildShadow(
    const CRV_VexoSelection& selection, double size, const SelectionShadowOptions& options);

// Copies of the selection in rows and columns; gaps in inches.
struct DuplicateGridSettings {
    int rows = 1;
    int columns = 1;
    double horizontalGap = 0;
    double verticalGap = 0;
    bool asGroup = false;

    bool operator==(const DuplicateGridSettings&) const = default;
};
// The first copy lies exactly on the selection. False when nothing is selected.
bool SelectionDuplicateGrid(const CRV_VexoSelection& selection,
                            std::vector<std::unique_ptr<CRV_VexoObject>>& output,
                            const DuplicateGridSettings& settings);

// The rectangle around the selected objects in inches; false when there are none.
[[nodiscard]] bool SelectionBounds(const CRV_VexoSelection& selection, CRV_Bounds& bounds);
