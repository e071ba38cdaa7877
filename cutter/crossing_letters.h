#pragma once

#include "cutter/color_groups.h"

// Whether the outlines of letters run into others of their color, as in scripts and with the
// borders of a name. Weld makes them one.
[[nodiscard]] bool AreLettersCutThrough(const CutObjectList& objects);
