#pragma once

#include <cstddef>
#include <memory>

#include "document/object/dash_object.h"
#include "geometry/line_tree.h"

// A piece of a line as an open one; none where hardly anything is left of it.
[[nodiscard]] std::unique_ptr<CRV_VexoSubPath> CutPiece(const LineTree& line, double from,
                                                        double to);

// The dashes along one line, and the style that they are made by; none for a solid one.
struct LaidDashes {
    const CRV_VexoObjectDash* all = nullptr;
    std::size_t first = 0, end = 0;  // of those on the line
    const CRV_VexoLineStyle* style = nullptr;
};

// The pieces between two places that bring back the dashes there. Each line begins with a dash of
// its own, so what is left of one at a window mostly is a piece, and all that follows another.
[[nodiscard]] SubPathList KeepDashes(const LineTree& line, double from, double to,
                                     const LaidDashes& dashes);

// Closed outlines of which something else has changed begin where most of their dashes come out as
// they were: where they began, or behind a notch.
void BeginAsBefore(CRV_VexoObject& shape, const SubPathList& before);
