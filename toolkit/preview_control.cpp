#include "toolkit/preview_control.h"

#include "foundation/draw_surface_window.h"
#include "geometry/object_preview.h"
#include "platform/device_context.h"

namespace {

constexpr std::uint32_t kWhite = 0xFFFFFF;
constexpr std::uint32_t kGridColor = 0xEEEEEE;
constexpr int kGridSize = 16;
constexpr double kMargin = 0.05;  // of the width, on every side

}  // namespace

PreviewControl::PreviewControl(const char* window_class) {
    static const HBRUSH background = CreateSolidBrush(0x97D5B3);
    RegisterControlClass(window_class, background);
}

bool PreviewControl::OnAttached() {
    StoreInWindow();
    if (!CreateBuffers()) return false;
    DrawSurfaceClear(buffer_, kWhite);
    return true;
}

bool PreviewControl::CreateBuffers() {
    int width = 0;
    int height = 0;
    GetClientSize(width, height);
    if (width <= 0 || height <= 0) return false;
    const double scale = GetScreenScale();
    return DrawSurfaceCreate(buffer_, width, height, DrawSurfaceKind::Window, scale) &&
           DrawSurfaceCreate(plain_, width, height, DrawSurfaceKind::Window, scale);
}

bool PreviewControl::SetContent(const std::vector<CRV_VexoObject*>* objects, unsigned flags) {
    has_content_ = objects != nullptr;
    objects_ = objects ? *objects : std::vector<CRV_VexoObject*>();
    flags_ = flags;
    Refresh();
    return true;
}

void PreviewControl::Refresh() {
    if (!CreateBuffers()) return;
    DrawSurfaceClear(buffer_, kWhite);
    DrawSurfaceSetLineWidth(buffer_, 1);
    DrawBackground();
    if (has_content_) RenderContent(flags_);
    DrawSurfacePaintOnto(buffer_, plain_, 0, 0);
    Present();
}

void PreviewControl::Present() const {
    if (buffer_.surface) DrawSurfaceBlitToWindow(GetHandle(), buffer_);
}

void PreviewControl::DrawBackground() {
    DrawSurfaceSetColor(buffer_, kGridColor);
    for (int x = kGridSize; x <= buffer_.Width(); x += kGridSize) {
        DrawSurfaceMoveTo(buffer_, x, 0);
        DrawSurfaceLineTo(buffer_, x, buffer_.Height());
    }
    for (int y = kGridSize; y <= buffer_.Height(); y += kGridSize) {
        DrawSurfaceMoveTo(buffer_, 0, y);
        DrawSurfaceLineTo(buffer_, buffer_.Width(), y);
    }
    cairo_stroke(buffer_.Cairo());
}

CRV_IntRect PreviewControl::FittingRect() const {
    const double width = buffer_.Width();
    const auto margin = static_cast<int>(kMargin * width);
    return {margin, margin, static_cast<int>(width - 2 * kMargin * width + margin),
            static_cast<int>(buffer_.Height() - 2 * kMargin * width + margin)};
}

void PreviewControl::Highlight(const CRV_VexoSubPath* path) {
    if (!path || !buffer_.surface) return;
    DrawSurfacePaintOnto(plain_, buffer_, 0, 0);
    ObjectPreview(objects_).DrawSubPath(buffer_, path, FittingRect());
    Present();
}

LRESULT PreviewControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_PAINT: {
            PAINTSTRUCT paint;
            BeginPaint(GetHandle(), &paint);
            Present();
            EndPaint(GetHandle(), &paint);
            return 0;
        }
        case WM_ERASEBKGND:
            return 1;
        case WM_SIZE:
            Refresh();
            return 0;
        case WM_LBUTTONDOWN: {
            const HWND window = GetHandle();
            SetFocus(window);
            if (FromWindow(window) != this) return 0;
            const bool done = OnLeftButtonDown(GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam),
                                               static_cast<int>(wParam));
            return done ? 0 : DefWindowProcA(window, message, wParam, lParam);
        }
        default:
            return CRV_Control::OnMessage(message, wParam, lParam);
    }
}
