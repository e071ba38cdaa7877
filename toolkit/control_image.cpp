/*
 * Shows a picture through two buffers. SetImage blends it at full size into picture_ and works out
 * where it goes; Paint shrinks it into back_buffer_, which has the size of the client area, and
 * copies that to the window. OnAttached must have made the back buffer before an image is
 * accepted.
 */
#include "toolkit/control_image.h"

#include "platform/windows/messages.h"

namespace {

constexpr char kWindowClass[] = "WNDCLASS_CONTROLIMAGE";

// The picture's place: never enlarged, its proportions kept, in the middle.
RECT FitInto(int client_width, int client_height, int image_width, int image_height) {
    // A 400 x 300 image in a 200 x 100 client first becomes 200 x 150, then 133 x 100, and lands
    // at left 100 - 66 = 34, top 0.
    int width = image_width;
    int height = image_height;
    if (client_width < image_width) {
        width = client_width;
        height =
            static_cast<int>(static_cast<double>(client_width) * image_height / image_width + 0.5);
    }
    // Compares the height already reduced for the width, so the result fits both ways.
    if (client_height < height) {
        width = static_cast<int>(static_cast<double>(width) * client_height / height + 0.5);
        height = client_height;
    }
    const int left = client_width / 2 - width / 2;
    const int top = client_height / 2 - height / 2;
    return {left, top, left + width, top + height};
}

}  // namespace

CRV_ControlImage::CRV_ControlImage() {
    RegisterControlClass(kWindowClass, GetSysColorBrush(COLOR_BTNFACE));
}

bool CRV_ControlImage::Create(HWND dialog, int id, const RECT& rect, const std::string&) {
    if (!CreateControlWindow(kWindowClass, "", 0, WS_EX_CLIENTEDGE, dialog, id, rect)) return false;
    return OnAttached() && FinishCreate(id, dialog);
}

bool CRV_ControlImage::OnAttached() {
    int width = 0;
    int height = 0;
    GetClientSize(width, height);
    if (!back_buffer_.Create(width, height, 32)) return false;
    StoreInWindow();
    Reset();
    return true;
}

void CRV_ControlImage::Reset() {
    // Without a picture both rectangles are the whole client area, and painting copies plain
    // background.
    source_ = destination_ = back_buffer_.GetRect();
    if (picture_.Create(source_.right, source_.bottom, 32)) Fill(false);
}

bool CRV_ControlImage::DestroyWindow() {
    back_buffer_.Free();
    picture_.Free();
    return CRV_Control::DestroyWindow();
}

void CRV_ControlImage::Fill(bool repaint) {
    picture_.Fill(background_);
    back_buffer_.Fill(background_);
    if (repaint) Repaint();
}

void CRV_ControlImage::Fill(COLORREF color) {
    background_ = color;
    // The bool picks the other overload, which fills with the colour just stored.
    Fill(true);
}

bool CRV_ControlImage::SetImage(const CRV_Image& image) {
    if (!back_buffer_.IsCreated() || image.IsEmpty()) return false;
    if (!picture_.CreateForPicture(image.width, image.height)) {
        // The old picture is given up here, and the control goes back to an empty background.
        Reset();
        return false;
    }
    // Paint writes only the destination rectangle, so the rest of a larger former picture would
    // stay visible around a smaller one.
    back_buffer_.Fill(background_);
    // The image is blended, so this colour shows through where it is transparent.
    picture_.Fill(background_);
    source_ = RECT{0, 0, image.width, image.height};
    destination_ = FitInto(back_buffer_.GetRect().right, back_buffer_.GetRect().bottom, image.width,
                           image.height);
    image.BlendToDc(picture_.GetDC(), 0, 0);
    Repaint();
    return true;
}

void CRV_ControlImage::Repaint() {
    if (GetHandle() != nullptr) InvalidateRect(GetHandle(), nullptr, FALSE);
}

void CRV_ControlImage::Paint() {
    PAINTSTRUCT paint;
    const HDC dc = BeginPaint(GetHandle(), &paint);
    picture_.StretchTo(source_, destination_, back_buffer_.GetDC());
    const RECT& client = back_buffer_.GetRect();
    BitBlt(dc, 0, 0, client.right, client.bottom, back_buffer_.GetDC(), 0, 0, SRCCOPY);
    EndPaint(GetHandle(), &paint);
}

LRESULT CRV_ControlImage::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_ERASEBKGND:
            // Says the background is done. Paint covers the whole client area, and erasing first
            // would flicker.
            return 1;
        case WM_PAINT:
            Paint();
            return 1;
        default:
            return CRV_Control::OnMessage(message, wParam, lParam);
    }
}
