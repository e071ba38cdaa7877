#pragma once

#include <memory>
#include <vector>

#include "cutter/color_groups.h"
#include "cutter/cut_path_set.h"

// What one use of "Cut with..." cuts: outlines of its own, which stay as they are whatever becomes
// of the page. Each has its colour, and says what the machine does with it.
struct CutPlan {
    std::vector<std::unique_ptr<CRV_VexoObject>> outlines;
    CRV_VexoCutByColor::CUT_COLOR_GROUPS groups;  // of the outlines; the user chooses among them
    bool clipped = false;                         // without what lies beyond the material
};

[[nodiscard]] CutPlan MakeCutPlan(const CRV_VexoPage* page,
                                  const CRV_VexoCutPathSetOptions& options);
