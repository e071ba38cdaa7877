#pragma once

#include <optional>
#include <string>

#include "foundation/draw_surface.h"
#include "foundation/point.h"

class CRV_VexoDocument;
class CRV_VexoPage;

// A page as a picture, and what it was made of.
struct PageRenderTarget {
    CRV_DrawSurface surface;
    const CRV_VexoDocument* document = nullptr;
    const CRV_VexoPage* page = nullptr;
    bool has_all_pictures = true;  // false when one is gone, or too large for the memory
};

struct PageRenderOptions {
    double horizontal_resolution = 72;  // dots per inch
    double vertical_resolution = 72;
    bool show_registration_marks = false;
    // For paper: edges stay sharp instead of being blended into grey dots.
    bool printing = false;
    // Black lines, without fills and pictures.
    bool outlines_only = false;
    // Pictures are no finer than the mat shows them, which has read them already.
    bool coarse_pictures = false;
    // The part of the picture to draw, in inches; without it all of the mat.
    std::optional<CRV_Bounds> page_rect;
    // A horizontal mat isn't turned.
    bool as_on_mat = false;
};

// Draws the printable objects of the page on white. For paper the picture is as wide as the mat is
// high; a horizontal mat is turned into it, so that the picture's left edge lies along the mat's
// bottom.
// False without a page, and for a size that no picture can have.
[[nodiscard]] bool RenderPageImage(PageRenderTarget& target, const CRV_VexoDocument& document,
                                   const CRV_VexoPage* page, const PageRenderOptions& options);

// Draws the same on a white sheet of paper, whose unit is 1/96 inch. False when a picture is gone,
// or too large for the memory.
bool RenderPageOnSheet(CRV_DrawSurface& sheet, const CRV_VexoDocument& document,
                       const CRV_VexoPage& page, const PageRenderOptions& options);
// Where a part of the picture, or of the sheet, lies on the mat; both in inches.
[[nodiscard]] CRV_Bounds GetPlaceOnMat(const CRV_VexoDocument& document, const CRV_Bounds& part);

[[nodiscard]] bool ExportPageBmp(const PageRenderTarget& target, const std::string& path);
[[nodiscard]] bool ExportPageJpg(const PageRenderTarget& target, const std::string& path);
[[nodiscard]] bool ExportPageTif(const PageRenderTarget& target, const std::string& path);
