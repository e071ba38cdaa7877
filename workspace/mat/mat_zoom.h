#pragma once

#include "foundation/point.h"

class CRV_VexoWorkspaceUI;

// How the user looks at the mat: zoom, scroll position, and what the status bar tells of them.

// Shows the mat at the zoom, with the place (inches) in the middle of the window. A zoom that no
// view can have leaves the present one.
void WorkspaceSetZoom(CRV_VexoWorkspaceUI& workspace, double zoom, CRV_Point place);
// Shows more of the mat, but nothing smaller than `least`: a long one only as small as is needed to
// see all of it.
void WorkspaceZoomOutTo(CRV_VexoWorkspaceUI& workspace, double zoom, double least, CRV_Point place);
// In pixels.
void WorkspaceSetScrollPositions(CRV_VexoWorkspaceUI& workspace, int x, int y);
// Zoom and mouse in the status bar's first part; the place in inches.
void WorkspaceShowZoomAndPosition(CRV_VexoWorkspaceUI& workspace, CRV_Point place);
