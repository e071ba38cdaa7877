#include "toolkit/drawing/gdi_canvas.h"

#include <utility>

#include "foundation/draw_surface_window.h"
#include "platform/windows/windows.h"

CRV_GdiCanvas::CRV_GdiCanvas(const CRV_DrawSurface& surface)
    : dc_(CreateSurfaceDC(surface.surface.get())),
      surface_(surface.surface.get()),
      rect_{0, 0, surface.Width(), surface.Height()} {
    SetBkMode(dc_, TRANSPARENT);
}

bool CRV_GdiCanvas::Create(int width, int height, int depth) {
    return TakeBitmap(depth < 2 ? CreateMonochromeBitmap(width, height)
                                : CreateCompatibleBitmap(nullptr, width, height),
                      width, height);
}

bool CRV_GdiCanvas::TakeBitmap(HBITMAP bitmap, int width, int height) {
    Free();
    if (bitmap == nullptr) return false;
    bitmap_ = bitmap;
    dc_ = CreateCompatibleDC(nullptr);
    SelectObject(dc_, bitmap_);
    SetBkMode(dc_, TRANSPARENT);
    rect_ = RECT{0, 0, width, height};
    return true;
}

void CRV_GdiCanvas::Free() {
    DeleteDC(dc_);
    DeleteObject(bitmap_);
    DeleteObject(brush_);
    DeleteObject(pen_);
    DeleteObject(font_);
    if (surface_ != nullptr) cairo_surface_mark_dirty(surface_);
    surface_ = nullptr;
    dc_ = nullptr;
    bitmap_ = nullptr;
    brush_ = nullptr;
    pen_ = nullptr;
    font_ = nullptr;
    color_ = 0;
    text_height_ = 10;
    rect_ = {};
}

void CRV_GdiCanvas::SetColor(COLORREF color) {
    if (dc_ == nullptr || (brush_ != nullptr && color == color_)) return;
    color_ = color;
    const HBRUSH old_brush = std::exchange(brush_, CreateSolidBrush(color));
    SelectObject(dc_, brush_);
    DeleteObject(old_brush);
    SetPenWidth(1);
    SetTextColor(dc_, color);
}

void CRV_GdiCanvas::SetPenWidth(int width) {
    if (dc_ == nullptr) return;
    const HPEN old = std::exchange(pen_, CreatePen(PS_SOLID, width, color_));
    SelectObject(dc_, pen_);
    DeleteObject(old);
}

void CRV_GdiCanvas::SelectFont(const CRV_GdiFont& font) {
    if (dc_ == nullptr) return;
    const HFONT old = std::exchange(font_, CreateFontIndirectA(font.GetDescription()));
    SelectObject(dc_, font_);
    DeleteObject(old);
    text_height_ = font.GetPointSize();
}

void CRV_GdiCanvas::Fill(COLORREF color) {
    FillRect(color, rect_);
}

void CRV_GdiCanvas::FillRect(COLORREF color, const RECT& rect) {
    const HBRUSH brush = CreateSolidBrush(color);
    ::FillRect(dc_, rect, brush);
    DeleteObject(brush);
}

void CRV_GdiCanvas::FrameRect(COLORREF color, const RECT& rect) {
    const HBRUSH brush = CreateSolidBrush(color);
    ::FrameRect(dc_, rect, brush);
    DeleteObject(brush);
}

bool CRV_GdiCanvas::TextOut(const std::string& text, int x, int y) {
    return TextOutA(dc_, x, y - text_height_, text);
}

int CRV_GdiCanvas::DrawText(const std::string& text, RECT& rect, UINT format) {
    return DrawTextA(dc_, text, rect, format);
}

void CRV_GdiCanvas::MoveTo(int x, int y) {
    MoveToEx(dc_, x, y);
}
void CRV_GdiCanvas::LineTo(int x, int y) {
    ::LineTo(dc_, x, y);
}

void CRV_GdiCanvas::DrawImage(const CRV_Image& image, int x, int y) {
    image.BlendToDc(dc_, x, y);
}

void CRV_GdiCanvas::StretchTo(const RECT& source, const RECT& destination, HDC target) const {
    StretchPictureToDc(destination, source, dc_, target);
}

void CRV_GdiCanvas::BlitToWindow(const RECT* destination, const RECT* source, HWND window) const {
    RECT client;
    GetClientRect(window, &client);
    const RECT& to = destination != nullptr ? *destination : client;
    const RECT& from = source != nullptr ? *source : rect_;
    const HDC dc = ::GetDC(window);
    BitBlt(dc, to.left, to.top, to.right - to.left, to.bottom - to.top, dc_, from.left, from.top,
           SRCCOPY);
    ReleaseDC(window, dc);
}

void CRV_GdiCanvas::WriteOnWindow(HWND window, const std::string& text, int x, int y) {
    const HDC dc = ::GetDC(window);
    SelectObject(dc, GetStockObject(DEFAULT_GUI_FONT));
    SetBkMode(dc, TRANSPARENT);
    TextOutA(dc, x, y, text);
    ReleaseDC(window, dc);
}
