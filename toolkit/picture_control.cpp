#include "toolkit/picture_control.h"

#include "foundation/draw_surface_window.h"
#include "platform/drawing/device_context.h"

bool PictureControl::OnAttached() {
    StoreInWindow();
    Refresh();
    return true;
}

void PictureControl::Refresh() {
    int width = 0;
    int height = 0;
    GetClientSize(width, height);
    if (width <= 0 || height <= 0 ||
        !DrawSurfaceCreate(picture_, width, height, DrawSurfaceKind::Window, GetScreenScale())) {
        return;
    }
    DrawSurfaceClear(picture_, 0xFFFFFF);
    DrawSurfaceSetLineWidth(picture_, 1);
    Draw(picture_);
    Present();
}

void PictureControl::Present() {
    if (picture_.surface) DrawSurfaceBlitToWindow(GetHandle(), picture_);
}

LRESULT PictureControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_SIZE:
            Refresh();
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
        case WM_RBUTTONUP: {
            // A field that is left may end the control.
            const HWND window = GetHandle();
            SetFocus(window);
            if (FromWindow(window) == this && message != WM_RBUTTONUP) {
                OnLeftButtonDown(GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam));
            }
            return 0;
        }
        default:
            return SelfDrawnControl::OnMessage(message, wParam, lParam);
    }
}
