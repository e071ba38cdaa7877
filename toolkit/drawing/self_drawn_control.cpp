#include "toolkit/drawing/self_drawn_control.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <utility>

#include "platform/drawing/device_context.h"
#include "toolkit/controls/menu.h"
#include "toolkit/drawing/cursor.h"
#include "toolkit/windows/keys.h"

namespace {

constexpr std::uintptr_t kTimer = 1;

HBRUSH BackgroundBrush(std::uint32_t color) {
    static std::map<std::uint32_t, HBRUSH> brushes;
    HBRUSH& brush = brushes[color];
    if (brush == nullptr) brush = CreateSolidBrush(color);
    return brush;
}

// The window's own picture has whole pixels only where the screen's scale divides evenly: so copies
// begin and end there.
CRV_IntRect Widened(const CRV_IntRect& rect) {
    constexpr int kStep = 4;
    return {rect.left / kStep * kStep, rect.top / kStep * kStep,
            (rect.right + kStep - 1) / kStep * kStep, (rect.bottom + kStep - 1) / kStep * kStep};
}

void CopyTo(HDC window, const CRV_DrawSurface& picture, const std::vector<CRV_IntRect>& parts) {
    const HDC source = CreateSurfaceDC(picture.surface.get());
    if (source == nullptr) return;
    for (const CRV_IntRect& part : parts) {
        const CRV_IntRect rect = Widened(part);
        BitBlt(window, rect.left, rect.top, rect.Width(), rect.Height(), source, rect.left,
               rect.top, SRCCOPY);
    }
    DeleteDC(source);
}

}  // namespace

SelfDrawnControl::SelfDrawnControl(const char* window_class, DialogKeys keys,
                                   std::uint32_t background)
    : keys_(keys) {
    RegisterControlClass(window_class, BackgroundBrush(background), CS_DBLCLKS);
}

bool SelfDrawnControl::OnAttached() {
    StoreInWindow();
    Redraw();
    return true;
}

// ---- the picture

void SelfDrawnControl::Invalidate() {
    is_drawn_ = false;
    if (GetHandle() != nullptr) InvalidateRect(GetHandle(), nullptr, FALSE);
}

void SelfDrawnControl::RequestPaint() {
    constexpr RECT kNone{0, 0, 1, 1};
    if (GetHandle() != nullptr) InvalidateRect(GetHandle(), &kNone, FALSE);
}

void SelfDrawnControl::Redraw() {
    if (GetHandle() != nullptr && DrawPicture()) Present();
}

bool SelfDrawnControl::DrawPicture() {
    int width = 0;
    int height = 0;
    GetClientSize(width, height);
    if (width <= 0 || height <= 0 ||
        !DrawSurfaceCreate(picture_, width, height, DrawSurfaceKind::Window, GetScreenScale())) {
        return false;
    }
    is_drawn_ = true;
    DrawSurfaceClear(picture_, 0xFFFFFF);
    DrawSurfaceSetLineWidth(picture_, 1);
    Paint(picture_);
    return true;
}

double SelfDrawnControl::GetPictureScale() {
    return GetScreenScale();
}

void SelfDrawnControl::Present() {
    if (picture_.surface == nullptr) return;
    const HDC dc = GetDC(GetHandle());
    CopyTo(dc, picture_, {picture_.extent});
    ReleaseDC(GetHandle(), dc);
}

SelfDrawnControl::ReadyPicture SelfDrawnControl::PreparePicture(const CRV_IntRect& exposed) {
    if (is_drawn_) return {&picture_, {exposed}};
    if (!DrawPicture()) return {};
    return {&picture_, {picture_.extent}};
}

void SelfDrawnControl::PaintWindow() {
    const HWND window = GetHandle();
    PAINTSTRUCT paint;
    const HDC dc = BeginPaint(window, &paint);
    const ReadyPicture ready = PreparePicture(paint.rcPaint);
    if (ready.picture != nullptr) CopyTo(dc, *ready.picture, ready.parts);
    EndPaint(window, &paint);
}

// ---- mouse, timer and cursor

void SelfDrawnControl::HoldMouse() {
    SetCapture(GetHandle());
    holds_mouse_ = true;
}

void SelfDrawnControl::ReleaseMouse() {
    holds_mouse_ = false;
    if (GetCapture() == GetHandle()) ReleaseCapture();
}

bool SelfDrawnControl::IsClick(const MouseAt& press, const MouseAt& release) {
    constexpr int kSwipe = 10;  // pixels
    return std::abs(release.x - press.x) <= kSwipe && std::abs(release.y - press.y) <= kSwipe;
}

bool SelfDrawnControl::FollowDrag(const std::function<void(int x, int y)>& move) {
    const HWND window = GetHandle();
    SetCapture(window);
    DragLoopState state = DragLoopState::Dragging;
    while (state == DragLoopState::Dragging) {
        POINT cursor;
        state = DragLoopPumpMessage(cursor, window);
        if (FromWindow(window) != this) return false;
        ScreenToClient(window, &cursor);
        move(cursor.x, cursor.y);
    }
    return state == DragLoopState::Finished;
}

void SelfDrawnControl::StartTimer(int milliseconds) {
    SetTimer(GetHandle(), kTimer, static_cast<UINT>(milliseconds), nullptr);
}

void SelfDrawnControl::StopTimer() {
    KillTimer(GetHandle(), kTimer);
}

void SelfDrawnControl::SetCursorId(int id) {
    const HCURSOR cursor = FindCursor(id);
    if (GetHandle() != nullptr)
        SetClassLongPtrA(GetHandle(), GCL_HCURSOR, reinterpret_cast<std::uintptr_t>(cursor));
    SetCursor(cursor);
}

// ---- messages

bool SelfDrawnControl::OnMouseMessage(UINT message, WPARAM keys, LPARAM place) {
    const MouseAt mouse{GET_X_LPARAM(place), GET_Y_LPARAM(place), (keys & MK_SHIFT) != 0,
                        (keys & MK_CONTROL) != 0};
    if (message == WM_MOUSEMOVE) {
        OnMove(mouse);
        return true;
    }
    const HWND window = GetHandle();
    if (message == WM_LBUTTONUP) {
        const std::optional<MouseAt> press = std::exchange(press_, std::nullopt);
        OnRelease(mouse);
        if (FromWindow(window) != this) return true;
        const int index = press ? IndexAt(*press) : -1;
        const bool is_same = index >= 0 && index == IndexAt(mouse);
        if (press && (is_same || IsClick(*press, mouse))) OnClick(*press);
        if (FromWindow(window) != this) return true;
        if (holds_mouse_) ReleaseMouse();
        LetKeysGo();
        return true;
    }
    // A field that is left may end the control.
    SetFocus(window);
    if (FromWindow(window) != this) return true;
    if (message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK) press_ = mouse;
    if (message == WM_LBUTTONDOWN) OnPress(mouse);
    if (message == WM_LBUTTONDBLCLK) OnDoubleClick(mouse);
    if (message == WM_RBUTTONDOWN) OnMenuPress(mouse);
    if (message == WM_RBUTTONUP) OnMenu(mouse);
    // After a drag that was followed, or a dialog, no release comes.
    if (FromWindow(window) == this && !holds_mouse_ && !Keys::IsMouseDown()) LetKeysGo();
    return true;
}

LRESULT SelfDrawnControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_ERASEBKGND:
            return 1;
        case WM_PAINT:
            PaintWindow();
            return 0;
        case WM_SIZE: {
            const auto size = static_cast<std::uintptr_t>(lParam);
            OnSize(LOWORD(size), HIWORD(size));
            return 0;
        }
        case WM_GETDLGCODE:
            if (keys_ == DialogKeys::Takes) return DLGC_WANTALLKEYS;
            if (keys_ == DialogKeys::TakesArrows) return DLGC_WANTARROWS;
            break;
        case WM_MOUSEMOVE:
        case WM_LBUTTONDOWN:
        case WM_LBUTTONUP:
        case WM_LBUTTONDBLCLK:
        case WM_RBUTTONDOWN:
        case WM_RBUTTONUP:
            OnMouseMessage(message, wParam, lParam);
            return 0;
        case WM_MOUSEWHEEL: {
            if (!OnWheel(GET_Y_LPARAM(static_cast<LPARAM>(wParam)))) break;
            // Something else may be under the mouse now.
            const POINT mouse = GetCursorPoint();
            OnMove({mouse.x, mouse.y});
            return 0;
        }
        case WM_CAPTURECHANGED:
            if (!holds_mouse_ || GetCapture() == GetHandle()) break;
            holds_mouse_ = false;
            OnMouseLost();
            return 0;
        case WM_KEYDOWN:
            OnKey(static_cast<int>(wParam));
            return 0;
        case WM_KEYUP:
            OnKeyReleased(static_cast<int>(wParam));
            return 0;
        case WM_CHAR:
            OnCharacter(static_cast<char32_t>(wParam));
            return 0;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            OnFocus(message == WM_SETFOCUS);
            return 0;
        case WM_TIMER:
            if (wParam == kTimer) OnTimer();
            return 0;
        default:
            break;
    }
    return CRV_Control::OnMessage(message, wParam, lParam);
}
