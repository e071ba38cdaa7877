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

// Whatever would be cut in a piece that has come loose moves to before the path that sets the piece
// loose; all others keep their order. Each step has the last word over those before it:
// - What lines enclose together comes before the first of them, also where corners were missed.
// - Each line comes while the paper holds it, as far as there is a way: first as if narrow bridges
//   held nothing, since they tear, then narrower ones, and last only what really comes loose.
// - What lies inside of a closed path comes before it, however small it is.
// Pens set nothing loose: for them only the last step counts.
void AvoidLoosePieces(std::vector<CutPath>& paths);
