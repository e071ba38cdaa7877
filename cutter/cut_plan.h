#pragma once

#include <memory>
#include <unordered_set>
#include <vector>

#include "cutter/color_groups.h"
#include "cutter/cut_path_set.h"
#include "cutter/cut_path_sorter.h"

// What one use of "Cut with..." cuts: outlines of its own, which stay as they are whatever becomes
// of the page. Each has its colour, and says what the machine does with it.
struct CutPlan {
    // A line of an outline, and what is cut for it: itself, or its dashes. Those that lie exactly
    // on each other have the same place.
    struct Line {
        struct Stroke {
            const CRV_VexoSubPath* path;
            int place;
        };

        const CRV_VexoObject* outline;
        int place;
        std::vector<Stroke> strokes;
    };

    // What the picture of a job shows: an outline or, below it, a shape that is welded into it.
    struct Shown {
        CRV_VexoObject* outline;
        std::unique_ptr<CRV_VexoObject> part;  // none for the outline itself
        bool is_filled;                        // or only its lines show, over its parts
    };

    std::vector<std::unique_ptr<CRV_VexoObject>> outlines;
    CRV_VexoCutByColor::CUT_COLOR_GROUPS groups;  // of the outlines; the user chooses among them
    std::vector<Line> lines;
    std::vector<Shown> picture;  // as the page lies
    bool clipped = false;        // without what lies beyond the material
    bool cut_off = false;        // a shape reaches over the material's edge
    bool hides_lines = false;    // which would be cut, too, if they were shown
    int swallowed = 0;           // shapes within others that they are welded to
};

[[nodiscard]] CutPlan MakeCutPlan(const CRV_VexoPage* page,
                                  const CRV_VexoCutPathSetOptions& options);

// Whose box a job comes to the machine's origin by. Where something is drawn and something cut,
// that is all, whatever is chosen: the pen and the blade then meet on the sheet.
[[nodiscard]] CutObjectList GetPlacedOutlines(const CutPlan& plan);

// What one tool needn't go along, since it lies exactly on what it goes along anyway. A dashed line
// counts as one, when none of its dashes is left.
struct RepeatedLines {
    int count = 0;
    std::unordered_set<const CRV_VexoSubPath*> paths;
};
[[nodiscard]] RepeatedLines FindRepeatedLines(const CutPlan& plan, const CutObjectList& outlines);

// How many sides one tool goes along twice, since shapes lie edge to edge.
[[nodiscard]] int CountSharedSides(const CutPlan& plan, const CutObjectList& outlines);

// How many of the chosen lines would slit a sticker.
[[nodiscard]] int CountLinesWithoutBorder(const CutPlan& plan);

// The way of one tool along these outlines of the plan, once through each place.
[[nodiscard]] CRV_VexoCutPathSorter OrderLines(
    const CutPlan& plan, const CutObjectList& outlines, SweepDirection sweep,
    unsigned flags = CRV_VexoCutPathSorter::WholeObjects);
