#include "toolkit/pen_colors.h"

#include <algorithm>

#include "foundation/draw_surface_window.h"
#include "platform/device_context.h"
#include "toolkit/gdi_font.h"

namespace {

constexpr int kRowHeight = 24;
constexpr int kFontSize = 10;

}  // namespace

CRV_VexoControlPenColors::CRV_VexoControlPenColors() {
    RegisterControlClass("WNDCLASS_CONTROLVEXOPENS",
                         static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)), CS_DBLCLKS);
}

bool CRV_VexoControlPenColors::OnAttached() {
    StoreInWindow();
    Render();
    return true;
}

void CRV_VexoControlPenColors::SetPens(const CRV_VexoPenSet* set) {
    set_ = set;
    Render();
}

void CRV_VexoControlPenColors::SetFirstVisible(int index) {
    first_visible_ = index;
    Render();
}

int CRV_VexoControlPenColors::CountVisibleRows() const {
    return GetHeight() / kRowHeight;
}

void CRV_VexoControlPenColors::SelectPen(const CRV_VexoStrokePen* pen) {
    selected_ = pen;
    Render();
}

void CRV_VexoControlPenColors::Render() {
    const int width = GetWidth();
    const int height = GetHeight();
    if (width <= 0 || height <= 0 ||
        !DrawSurfaceCreate(buffer_, width, height, DrawSurfaceKind::Window, GetScreenScale())) {
        return;
    }
    DrawSurfaceClear(buffer_, 0xFFFFFF);
    DrawSurfaceSetLineWidth(buffer_, 1);
    CRV_GdiFont font;
    font.SetPointSize(kFontSize);
    DrawSurfaceSelectGdiFont(buffer_, font);
    const int count = set_ ? static_cast<int>(set_->pens.size()) : 0;
    int y = 0;
    for (int index = std::max(first_visible_, 0); index < count && y < height; ++index) {
        DrawRow(*set_->pens[static_cast<std::size_t>(index)], y);
        y += kRowHeight;
    }
    DrawSurfaceBlitToWindow(GetHandle(), buffer_);
}

void CRV_VexoControlPenColors::DrawRow(const CRV_VexoStrokePen& pen, int y) {
    const CRV_IntRect row{0, y, buffer_.Width(), y + kRowHeight};
    if (selected_ && selected_->id == pen.id) DrawSurfaceFillRect(buffer_, row, 0xFFD5B5);
    DrawSurfaceStrokeRect(buffer_, row, 0xCCCCCC);
    DrawSurfaceFillRect(buffer_, {4, y + 4, 20, y + 20}, pen.color);
    DrawSurfaceSetColor(buffer_, 0);
    DrawSurfaceDrawTextInRect(buffer_, {32, y, buffer_.Width(), y + 17}, pen.name);
}

void CRV_VexoControlPenColors::OnClick(int y) {
    if (!set_ || y < 0) return;
    const auto index = static_cast<std::size_t>(first_visible_ + y / kRowHeight);
    if (index < set_->pens.size()) SelectPen(set_->pens[index].get());
}

LRESULT CRV_VexoControlPenColors::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_PAINT: {
            PAINTSTRUCT paint;
            BeginPaint(GetHandle(), &paint);
            if (buffer_.surface) DrawSurfaceBlitToWindow(GetHandle(), buffer_);
            EndPaint(GetHandle(), &paint);
            return 0;
        }
        case WM_ERASEBKGND:
            return 1;
        case WM_SIZE:
            Render();
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
        case WM_RBUTTONUP: {
            const HWND window = GetHandle();
            SetFocus(window);
            if (FromWindow(window) == this && message != WM_RBUTTONUP) {
                OnClick(GET_Y_LPARAM(lParam));
            }
            return 0;
        }
        default:
            return CRV_Control::OnMessage(message, wParam, lParam);
    }
}
