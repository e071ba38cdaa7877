#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "cutter/color_groups.h"
#include "cutter/cut_path_set.h"

// What one use of "Cut with..." cuts: outlines of its own, which stay as they are whatever becomes
// of the page. Each has its colour, and says what the machine does with it.
struct CutPlan {
    // A line of an outline. Those that lie exactly on each other have the same place.
    struct Line {
        const CRV_VexoObject* outline;
        int place;
    };

    // What shows inside of welded outlines of several colors.
    using Parts =
        std::unordered_map<const CRV_VexoObject*, std::vector<std::unique_ptr<CRV_VexoObject>>>;

    std::vector<std::unique_ptr<CRV_VexoObject>> outlines;
    CRV_VexoCutByColor::CUT_COLOR_GROUPS groups;  // of the outlines; the user chooses among them
    std::vector<Line> lines;                      // a dashed one counts as a whole
    Parts parts;
    bool clipped = false;  // without what lies beyond the material
    bool cut_off = false;  // a shape reaches over the material's edge
};

[[nodiscard]] CutPlan MakeCutPlan(const CRV_VexoPage* page,
                                  const CRV_VexoCutPathSetOptions& options);

// How many lines of these outlines lie exactly on others of them.
[[nodiscard]] int CountRepeatedLines(const CutPlan& plan, const CutObjectList& outlines);
