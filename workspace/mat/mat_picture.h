#pragma once

#include <cstdint>
#include <string>

#include "document/project/document.h"
#include "foundation/draw_surface.h"

// Machines whose mat has a look of its own; the numbers are those that cutters report.
enum class MatBrand {
    Plain = 0,
    BlackCat = 1,
    Craftwell = 3,
    BossKut = 4,
    Graphtec = 5,
    Pazzles = 8,
    Silhouette = 9,
    SilverBullet = 11,
    Ramtin = 13,
    Roland = 14,
    USCutter = 15,
};

class MatView;

// What a picture of the mat shows beside the mat itself.
struct MatPictureOptions {
    int brand = 0;              // a MatBrand; every other number shows the plain mat
    int silhouette_model = -1;  // names the mat of that brand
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
[[nodiscard]] std::string MatLabel(const MatPictureOptions& options);

// The rulers' strips: one as wide as the window, one as high.
void DrawRulers(const CRV_DrawSurface& horizontal, const CRV_DrawSurface& vertical,
                const MatView& view, MatUnits units);

// How a ruler and the mat's border count in a unit.
struct RulerScale {
    double pixels_per_unit;
    int ticks_per_unit;
    int number_step;
    double units_per_inch;
};
[[nodiscard]] RulerScale GetRulerScale(MatUnits units, double zoom);

// How many units lie from one number to the next, so that numbers up to the highest one don't run
// into each other in the font selected now.
[[nodiscard]] int GetNumberStride(const CRV_DrawSurface& surface, const RulerScale& scale,
                                  double highest);
