#pragma once

#include <string>

#include "foundation/draw_surface.h"

class CRV_VexoPage;

// The picture of a project in the library browser: its first page lying on a plain mat.
struct CRV_VexoProjectPreview {
    // Set these before the layout: the zoom, and the corner where the cutter's reach begins
    // (inches).
    double zoom = 0.5;
    CRV_Point cut_limit;

    CRV_DrawSurface surface;
    int width = 0, height = 0;  // whole inches of the mat
    CRV_IntRect extent;
    int origin_x = 0, origin_y = 0;  // the corner of the cutting area
    bool landscape = true;
    int gap = 0, margin = 0, border = 0;
    int number_size = 0;
};

// Makes the surface and draws the mat; sizes in inches. False for a mat that no picture can hold.
[[nodiscard]] bool ProjectPreviewLayout(double mat_width, double mat_height, bool landscape,
                                        CRV_VexoProjectPreview& preview);
// Draws the visible objects onto the mat; false without a page.
[[nodiscard]] bool ProjectPreviewDrawPage(const CRV_VexoPage* page,
                                          CRV_VexoProjectPreview& preview);

// The same of a project file, which is opened for it.
[[nodiscard]] bool RenderProjectFile(const std::string& path, CRV_DrawSurface& picture);
