#pragma once

#include <string>

#include "platform/drawing/bitmap.h"
#include "platform/drawing/device_context.h"
#include "platform/drawing/font.h"
#include "raster/image.h"
#include "toolkit/drawing/gdi_font.h"

// A picture in memory that a control draws with plain pens, brushes and texts, and copies to its
// window. It has a pen, a brush and a text colour, all of the same colour.
class CRV_GdiCanvas {
public:
    CRV_GdiCanvas() = default;
    // Draws into the pixels of the surface, which must outlive the canvas.
    explicit CRV_GdiCanvas(const CRV_DrawSurface& surface);
    ~CRV_GdiCanvas() { Free(); }
    CRV_GdiCanvas(const CRV_GdiCanvas&) = delete;
    CRV_GdiCanvas& operator=(const CRV_GdiCanvas&) = delete;

    // A depth below 2 makes a picture of two colours. What the canvas held before is gone.
    [[nodiscard]] bool Create(int width, int height, int depth);
    void Free();

    [[nodiscard]] bool IsCreated() const { return dc_ != nullptr; }
    [[nodiscard]] HDC GetDC() const { return dc_; }
    [[nodiscard]] HBITMAP GetBitmap() const { return bitmap_; }
    // (0, 0, width, height)
    [[nodiscard]] const RECT& GetRect() const { return rect_; }

    void SetColor(COLORREF color);
    void SetPenWidth(int width);
    void SelectFont(const CRV_GdiFont& font);

    void Fill(COLORREF color);
    void FillRect(COLORREF color, const RECT& rect);
    void FrameRect(COLORREF color, const RECT& rect);
    // The letters stand on the line y.
    bool TextOut(const std::string& text, int x, int y);
    int DrawText(const std::string& text, RECT& rect, UINT format);
    void MoveTo(int x, int y);
    void LineTo(int x, int y);

    void DrawImage(const CRV_Image& image, int x, int y);

    // Shrunken pictures average the pixels that they cover.
    void StretchTo(const RECT& source, const RECT& destination, HDC target) const;
    // Without a destination the copy begins at the window's corner, without a source at the
    // canvas's.
    void BlitToWindow(const RECT* destination, const RECT* source, HWND window) const;
    // Straight into a window, in the desktop's own font.
    static void WriteOnWindow(HWND window, const std::string& text, int x, int y);

private:
    bool TakeBitmap(HBITMAP bitmap, int width, int height);

    HDC dc_ = nullptr;
    HBITMAP bitmap_ = nullptr;
    cairo_surface_t* surface_ = nullptr;  // that it draws into
    HBRUSH brush_ = nullptr;              // none until a colour is set
    HPEN pen_ = nullptr;
    HFONT font_ = nullptr;
    COLORREF color_ = 0;
    int text_height_ = 10;  // the point size of the font
    RECT rect_;
};
