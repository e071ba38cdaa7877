#pragma once

#include <span>
#include <vector>

#include "cutter/cut_sequence.h"
#include "cutter/sheet_patches.h"

// What lines enclose together comes before the first of them: a card drawn line by line doesn't
// flutter while its windows are cut.
[[nodiscard]] CutSequence::Earlier FindInsideOfLines(std::span<const CRV_VexoSubPath* const> lines,
                                                     const std::vector<SheetPatch>& patches,
                                                     const std::vector<int>& places);
