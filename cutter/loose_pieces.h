#pragma once

#include <vector>

#include "cutter/cut_path_sorter.h"
#include "document/outline/measured_sub_path.h"

// As close to an outline, in internal units, a knife is on it: a thousandth of an inch.
inline constexpr double kOnOutline = 0.1;

// A path with what the order depends on.
struct CutPath {
    OrderedCutPath order;
    MeasuredSubPath measured;
};

// Paths are cut while the paper around them still hangs on the sheet: those that would come too
// late move, all others keep their order. Each step has the last word over those before it:
// - What lines enclose together comes before them, so that a card doesn't flutter while its windows
//   are cut.
// - Each line comes before those that set it loose, as far as there is a way.
// - What lies inside of a closed path comes before it, however small it is.
// Pens set nothing loose: for them only the last step counts.
void AvoidLoosePieces(std::vector<CutPath>& paths);
