#pragma once

#include <vector>

#include "cutter/cut_sequence.h"
#include "cutter/sheet_patches.h"

// For each line those near it that come before it, so that the paper holds each line, as far as
// there is a way, while it is cut. Where it makes no difference the order of the places stays.
[[nodiscard]] CutSequence::Earlier FindHoldingOrder(const std::vector<SheetPatch>& patches,
                                                    const std::vector<int>& places);
