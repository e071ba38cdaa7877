#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "cutter/cut_mat.h"
#include "cutter/cutter_brand.h"
#include "document/project/document.h"
#include "foundation/draw_surface.h"

class MatView;

// What a picture of the mat shows beside the mat itself.
struct MatPictureOptions {
    MatBrand brand = MatBrand::Plain;
    std::string_view label;                // the machine's name on its mat
    std::optional<MatCorner> origin = {};  // where the machine counts from
    MatUnits units = MatUnits::Inches;
    CutArea cut_area;  // inches that the machine reaches
    bool show_grid = false;
    double grid_distance = 1.0;  // inches
    int grid_subdivisions = 1;
    bool show_cake_circles = false;
};

// Colours of a mat; red stands in the lowest byte.
struct MatColors {
    std::uint32_t body, cutting_area, grid_minor, grid_major, ticks, label, numbers, feed, origin;
};
inline constexpr std::uint32_t MatBackgroundColor = 0xDBF8FF;
[[nodiscard]] const MatColors& PlainMatColors();

// The mat of the current machine with its numbers, grid and marks, as large and as far scrolled as
// the window shows it.
void RenderMatPicture(const CRV_DrawSurface& background, const MatView& view,
                      const MatPictureOptions& options);

// The rulers' strips: one as wide as the window, one as high.
void DrawRulers(const CRV_DrawSurface& horizontal, const CRV_DrawSurface& vertical,
                const MatView& view, MatUnits units);
