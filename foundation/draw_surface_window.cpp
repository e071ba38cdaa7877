#include "foundation/draw_surface_window.h"

#include "platform/drawing/device_context.h"
#include "platform/drawing/icon.h"
#include "platform/windows/windows.h"

void DrawSurfaceBlitToWindow(HWND window, const CRV_DrawSurface& surface) {
    RECT client;
    GetClientRect(window, &client);
    const HDC source = CreateSurfaceDC(surface.surface.get());
    const HDC target = GetDC(window);
    BitBlt(target, 0, 0, client.right, client.bottom, source, surface.extent.left,
           surface.extent.top, SRCCOPY);
    ReleaseDC(window, target);
    DeleteDC(source);
}

void StretchPictureToDc(const RECT& destination, const RECT& source, HDC picture, HDC dc) {
    const int mode = SetStretchBltMode(dc, HALFTONE);
    SetBrushOrgEx(dc, 0, 0);
    StretchBlt(dc, destination.left, destination.top, destination.right - destination.left,
               destination.bottom - destination.top, picture, source.left, source.top,
               source.right - source.left, source.bottom - source.top, SRCCOPY);
    SetStretchBltMode(dc, mode);
}

void DrawSurfaceStretchToDc(const RECT& destination, const RECT& source,
                            const CRV_DrawSurface& surface, HDC dc) {
    const HDC picture = CreateSurfaceDC(surface.surface.get());
    StretchPictureToDc(destination, source, picture, dc);
    DeleteDC(picture);
}

void DrawSurfaceDrawIcon(const CRV_DrawSurface& surface, HICON icon, int x, int y, int size) {
    const HDC dc = CreateSurfaceDC(surface.surface.get());
    DrawIconEx(dc, x, y, icon, size, size);
    DeleteDC(dc);
}
