#pragma once

#include "cutter/cut_mat.h"
#include "foundation/draw_surface.h"

struct MatColors;

// How a machine's mat shows which side goes in first, and where the machine counts from.
enum class MatMarkers { Standard, Thirty, Pazzles, Silhouette };

// The mat that the marks are drawn on: its body, and the part of it that is cut.
struct MarkedMat {
    CRV_IntRect body;
    CRV_IntRect area;
    int margin;
    double zoom;
    bool portrait;
    MatCorner origin;
};

void DrawMatMarkers(const CRV_DrawSurface& surface, MatMarkers markers, const MarkedMat& mat,
                    const MatColors& colors);
