#pragma once

#include <span>
#include <vector>

#include "cutter/cut_sequence.h"
#include "cutter/sheet_patches.h"

// Where lines that hang together enclose something, this comes before the first of those that are
// around all: a card drawn line by line doesn't flutter while its windows are cut.
[[nodiscard]] CutSequence::Earlier FindInsideOfLines(std::span<const CRV_VexoSubPath* const> lines,
                                                     const std::vector<SheetPatch>& patches,
                                                     const std::vector<int>& places);
