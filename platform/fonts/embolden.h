#pragma once

#include <ft2build.h>
#include FT_OUTLINE_H

#include <cstddef>
#include <vector>

// Letters of fonts that have no bold face are made bolder: all strokes grow by the strength.

// Returns the contours that are gone then, by their numbers. What they enclosed is filled, since it
// was narrower than the strength.
[[nodiscard]] std::vector<std::size_t> Embolden(FT_Outline& outline, FT_Pos strength);
// Only the outermost contours grow. For letters with lines in their strokes, which are meant.
void EmboldenAround(FT_Outline& outline, FT_Pos strength);

[[nodiscard]] bool HasHole(const FT_Outline& outline);
