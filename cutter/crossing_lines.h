#pragma once

#include <memory>
#include <span>
#include <vector>

#include "document/outline/sub_path.h"

// As close to each other, in internal units, lines meet: a tenth of a millimetre.
inline constexpr double kLinesMeet = 0.4;

// A line, or as much of it as lies between two crossings.
struct LineStretch {
    int line;      // its place in the list
    int from, to;  // the crossings, by numbers; also ends of lines have one
    const CRV_VexoSubPath* path;
    std::unique_ptr<CRV_VexoSubPath> made = {};  // none for a whole line
};

// The open lines, taken apart where they cross each other or end on others, the closed ones that
// they meet. The lines must outlive what is made of them.
[[nodiscard]] std::vector<LineStretch> TakeCrossingLinesApart(
    std::span<const CRV_VexoSubPath* const> lines);

// Gives those that lie as near to each other the same number.
[[nodiscard]] std::vector<int> NumberPlaces(const std::vector<CRV_Point>& points, double near);
