#pragma once

#include <span>
#include <vector>

#include "document/outline/sub_path.h"

// Gives each line a number that it shares with those that lie exactly on it: whatever node they
// begin with, whichever way they run, and however many nodes they have.
[[nodiscard]] std::vector<int> NumberByPlace(std::span<const CRV_VexoSubPath* const> lines);
