/*
 * Draws the small picture on a button: a colour, a mixed sign, a line for none, or an image. Each
 * of these builds a new bitmap and hands it to Show, which releases the former one and gives the
 * new one to the button. SetButton has to come first, since the sizes and the messages depend on
 * its window.
 */
#include "toolkit/controls/button_swatch.h"

#include <algorithm>

#include "platform/controls/controls.h"
#include "platform/drawing/bitmap.h"
#include "platform/drawing/device_context.h"
#include "toolkit/drawing/gdi_canvas.h"

namespace {

constexpr COLORREF kWhite = RGB(255, 255, 255);
constexpr COLORREF kMixed = RGB(136, 136, 136);
constexpr COLORREF kNone = RGB(255, 0, 0);

// A picture as sharp as the screen, drawn by the function.
template <typename Draw>
HBITMAP MakeBitmap(SIZE size, Draw draw) {
    const HBITMAP bitmap = CreateCompatibleBitmap(nullptr, size.cx, size.cy);
    if (!bitmap) return nullptr;
    const HDC dc = CreateCompatibleDC(nullptr);
    const HGDIOBJ previous = SelectObject(dc, bitmap);
    draw(dc);
    // The bitmap must be out of the context before the button can use it. The caller owns it from
    // here.
    SelectObject(dc, previous);
    DeleteDC(dc);
    return bitmap;
}

void Fill(HDC dc, const RECT& rect, COLORREF color) {
    const HBRUSH brush = CreateSolidBrush(color);
    FillRect(dc, rect, brush);
    DeleteObject(brush);
}

// The largest size of the picture's proportions that the button has room for.
SIZE FitInto(SIZE room, const CRV_Image& image) {
    // An image of 100 x 100 in a room of 40 x 20 first gets 40 x 40, which is too high, and then
    // 20 x 20. Small images are enlarged too.
    SIZE size{room.cx, image.height * room.cx / image.width};
    if (size.cy > room.cy) size = {image.width * room.cy / image.height, room.cy};
    // Integer division can give 0, as for 1000 x 5 in a width of 40: 5 * 40 / 1000.
    return {std::max<LONG>(size.cx, 1), std::max<LONG>(size.cy, 1)};
}

}  // namespace

void ButtonSwatch::SetButton(HWND button) {
    // Comes before button_ changes, so that the old button gets its own image back.
    Release();
    button_ = button;
    previous_image_ = SendMessageA(button, BM_GETIMAGE, IMAGE_BITMAP, 0);
}

void ButtonSwatch::Release() {
    if (!bitmap_) return;
    // The button lets go of the bitmap before it is deleted.
    SendMessageA(button_, BM_SETIMAGE, IMAGE_BITMAP, previous_image_);
    DeleteObject(bitmap_);
    bitmap_ = nullptr;
}

SIZE ButtonSwatch::Size() const {
    RECT client;
    GetClientRect(button_, &client);
    return {std::max<LONG>(client.right, 1), std::max<LONG>(client.bottom, 1)};
}

void ButtonSwatch::Show(HBITMAP bitmap) {
    // When a bitmap could not be made, the button keeps what it shows.
    if (!bitmap) return;
    Release();
    bitmap_ = bitmap;
    SendMessageA(button_, BM_SETIMAGE, IMAGE_BITMAP, reinterpret_cast<LPARAM>(bitmap));
}

void ButtonSwatch::ShowColor(COLORREF color) {
    const SIZE size = Size();
    Show(MakeBitmap(size, [&](HDC dc) { Fill(dc, {0, 0, size.cx, size.cy}, color); }));
}

void ButtonSwatch::ShowMixed() {
    const SIZE size = Size();
    Show(MakeBitmap(size, [&](HDC dc) {
        Fill(dc, {0, 0, size.cx, size.cy}, kWhite);
        Fill(dc, {0, size.cy / 2, size.cx, size.cy / 2 + 1}, kMixed);
    }));
}

void ButtonSwatch::ShowNone() {
    // Drawn larger and shrunk, the line becomes smooth.
    constexpr int kEnlarged = 4;
    const SIZE size = Size();
    CRV_GdiCanvas large;
    if (!large.Create(size.cx * kEnlarged, size.cy * kEnlarged, 24)) return;
    large.Fill(kWhite);
    large.SetColor(kNone);
    // Four pixels wide here, the line is about one pixel wide after the shrinking.
    large.SetPenWidth(kEnlarged);
    large.MoveTo(0, 0);
    large.LineTo(large.GetRect().right, large.GetRect().bottom);
    Show(MakeBitmap(size, [&](HDC dc) {
        large.StretchTo(large.GetRect(), {0, 0, size.cx, size.cy}, dc);
    }));
}

void ButtonSwatch::ShowPicture(const CRV_Image& image) {
    // Also keeps FitInto from dividing by a width or height of zero.
    if (image.IsEmpty()) return;
    const SIZE size = FitInto(Size(), image);
    CRV_Image fitted = image;
    if (size != SIZE{image.width, image.height}) fitted.Resize(size.cx, size.cy, false);
    Show(MakeBitmap(size, [&](HDC dc) {
        Fill(dc, {0, 0, size.cx, size.cy}, kWhite);
        fitted.BlendToDc(dc, 0, 0);
    }));
}
