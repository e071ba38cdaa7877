#pragma once

#include "foundation/draw_surface.h"
#include "platform/windows/window_types.h"

// How drawing surfaces meet windows, device contexts and icons.

// Copies the surface over the window's client area; it shows at once.
void DrawSurfaceBlitToWindow(HWND window, const CRV_DrawSurface& surface);
// Copies a part of what the picture's context holds. Shrunken pictures average the pixels that they
// cover.
void StretchPictureToDc(const RECT& destination, const RECT& source, HDC picture, HDC dc);
void DrawSurfaceStretchToDc(const RECT& destination, const RECT& source,
                            const CRV_DrawSurface& surface, HDC dc);
void DrawSurfaceDrawIcon(const CRV_DrawSurface& surface, HICON icon, int x, int y, int size = 16);
