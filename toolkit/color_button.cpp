/*
 * Shows the chosen colour as a bitmap that fills a push button, and opens the colour dialog when
 * the button is pressed. SetColor is the centre: attaching, resizing and choosing all go through
 * it, and it replaces the old bitmap with one of the current client size. The class owns that
 * bitmap and gives the button its earlier image back before deleting it.
 */
#include "toolkit/color_button.h"

#include <cstdint>

#include "platform/bitmap.h"
#include "platform/controls.h"
#include "platform/device_context.h"
#include "toolkit/buttons.h"
#include "toolkit/color_choice.h"

namespace {

// A bitmap of one colour; its rows are padded to four bytes.
HBITMAP MakeSwatch(HWND window, int width, int height, COLORREF color) {
    const HDC dc = GetDC(window);
    std::uint8_t* bits = nullptr;
    const HBITMAP bitmap = CreateDIBSection(dc, {width, height, 24}, &bits);
    ReleaseDC(window, dc);
    if (!bitmap) return nullptr;
    // A width of 5 needs 15 bytes, and (15 + 3) & ~3 makes it 16.
    const int row_bytes = (3 * width + 3) & ~3;
    for (int y = 0; y < height; ++y) {
        std::uint8_t* pixel = bits + static_cast<std::ptrdiff_t>(y) * row_bytes;
        // The bytes go in as blue, green, red, while a COLORREF has red in its lowest byte.
        for (int x = 0; x < width; ++x) {
            *pixel++ = static_cast<std::uint8_t>(color >> 16);
            *pixel++ = static_cast<std::uint8_t>(color >> 8);
            *pixel++ = static_cast<std::uint8_t>(color);
        }
    }
    return bitmap;
}

}  // namespace

CRV_ControlColorButton::~CRV_ControlColorButton() {
    FreeSwatch();
}

bool CRV_ControlColorButton::Create(HWND dialog, int id, const RECT& rect,
                                    const std::string& caption) {
    return CreateControlWindow("BUTTON", caption, BS_BITMAP | WS_TABSTOP, WS_EX_LEFT, dialog, id,
                               rect);
}

bool CRV_ControlColorButton::OnAttached() {
    // Must be asked before SetColor puts the first swatch on the button.
    previous_image_ = SendMessageA(GetHandle(), BM_GETIMAGE, IMAGE_BITMAP, 0);
    SubclassWindow();
    SetColor(color_, false);
    return true;
}

void CRV_ControlColorButton::FreeSwatch() {
    if (!swatch_) return;
    SendMessageA(GetHandle(), BM_SETIMAGE, IMAGE_BITMAP, previous_image_);
    DeleteObject(swatch_);
    swatch_ = nullptr;
}

void CRV_ControlColorButton::SetColor(COLORREF color, bool redraw) {
    // Stored first, so that the colour survives when no bitmap can be made yet; a later WM_SIZE
    // tries again.
    color_ = color;
    FreeSwatch();
    int width = 0;
    int height = 0;
    GetClientSize(width, height);
    if (width <= 0 || height <= 0) return;
    swatch_ = MakeSwatch(GetHandle(), width, height, color);
    if (!swatch_) return;
    SendMessageA(GetHandle(), BM_SETIMAGE, IMAGE_BITMAP, reinterpret_cast<LPARAM>(swatch_));
    if (redraw) Update();
}

LRESULT CRV_ControlColorButton::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (!IsButtonPress(message, wParam)) {
        const LRESULT result = CRV_Control::OnMessage(message, wParam, lParam);
        if (message == WM_SIZE) SetColor(color_, false);
        return result;
    }
    const HWND window = GetHandle();
    SetFocus(window);
    // Setting the focus runs other handlers, so the object is looked up again before it is used.
    if (FromWindow(window) == this) ChooseColor();
    return 0;
}

void CRV_ControlColorButton::ChooseColor() {
    const HWND window = GetHandle();
    COLORREF color = color_;
    const bool chosen = ChooseColorWithCustomColors(color, window);
    // The dialog handles messages while it is open, and this object may be gone afterwards. Until
    // this check only locals may be used.
    if (FromWindow(window) != this) return;
    if (chosen) SetColor(color);
    PostMessageA(GetParentWindow(), WM_COMMAND, MAKEWPARAM(GetId(), BN_CLICKED),
                 reinterpret_cast<LPARAM>(window));
}
