#pragma once

#include "foundation/draw_surface.h"

class CRV_VexoWorkspaceUI;
struct CRV_VexoCutPathSet;

// Draws on the picture of the mat what the machine will cut and draw, in the colours of its tools,
// with a legend.
void DrawCutPreview(CRV_DrawSurface& surface, CRV_VexoWorkspaceUI& workspace,
                    const CRV_VexoCutPathSet& set, bool with_nodes);
